/*
 * Shows the first entries of the menu side by side, and behind a last item a sheet with the others
 * and the person's panel. `setModel` reuses the items that exist and adds or deletes only the
 * difference. Items and sheet both act through `model_`, so they follow the latest model.
 */
#include "app/shell/ui/bottom_bar.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

// Bar and sheet divide the entries at this index: of six, 0 to 3 stand in the bar, 4 and 5 in the
// sheet. With four or fewer the sheet holds only the person's panel.
constexpr size_t places = 4;
// Travels through the same answer as the entries' ids, so no entry may have this id: choosing it
// would lock.
const QString locked = u"lock"_s;

}  // namespace

BottomBar::BottomBar(QWidget* parent)
    : QWidget(parent),
      more_(new BottomBarItem(u"bar-more"_s, {u"more"_s, u"Бусад"_s, KitIconName::menu},
                              [this] { return openMore(); })),
      row_(row(this)) {
    setObjectName(u"frame-bar"_s);
    row_->add(more_, 1);
}

void BottomBar::setModel(const MenuModel& model) {
    model_ = model;
    const size_t count = std::min(places, model.entries.size());
    // Taken from the back, so each remaining item keeps the index that its callback captured.
    while (items_.size() > count) {
        delete items_.back();
        items_.pop_back();
    }
    // Becomes true if the selected entry has an item of its own. With nothing selected it starts
    // true, so the last item isn't marked either.
    bool inBar = model.selected.isEmpty();
    for (size_t i = 0; i < count; ++i) {
        const MenuEntry& entry = model.entries[i];
        if (i == items_.size()) {
            // Captures the index, not the id: a reused item then opens whichever entry stands at
            // its place now.
            items_.push_back(
                new BottomBarItem({}, entry, [this, i] { model_.select(model_.entries[i].id); }));
            row_->insertWidget(int(i), items_.back(), 1);
        }
        items_[i]->setObjectName(u"bar-"_s + entry.id);
        items_[i]->setEntry(entry);
        items_[i]->setSelected(entry.id == model.selected);
        inBar |= entry.id == model.selected;
    }
    more_->setSelected(!inBar);
}

void BottomBar::pressMore() {
    more_->press();
}

Task<> BottomBar::openMore() {
    const auto build = [this](const Answer<QString>& answer) -> QWidget* {
        auto* content = column();
        content->insets(16).gap(6);
        for (size_t i = places; i < model_.entries.size(); ++i) {
            const MenuEntry& entry = model_.entries[i];
            auto* button =
                new MenuEntryButton(u"menu-"_s + entry.id, entry, [answer, id = entry.id] { answer(id); });
            button->setSelected(entry.id == model_.selected);
            content->add(button);
        }
        auto* person = new PersonPanel([answer] { answer(locked); });
        person->setPerson(model_.person);
        content->space(12).add(person);
        auto* sheet = new QWidget;
        sheet->setObjectName(u"bar-more-sheet"_s);
        sheet->setLayout(content);
        bindKey(sheet, Qt::CTRL | Qt::Key_B, [answer] { answer.dismiss(); });
        return sheet;
    };
    const OverlayOptions options{.shape = OverlayShape::box, .name = u"Үндсэн цэс"_s};
    const auto chosen = co_await showAppDialog<QString>(this, build, options);
    if (!chosen) co_return;
    *chosen == locked ? model_.person.lock() : model_.select(*chosen);
}

}  // namespace zeq
