/*
 * A panel with a search field above a list of options, and the coroutine that opens it as a popup.
 * Typing runs fill(), which flattens the option tree into shown_ and builds one row for each
 * entry, so a row's index is also its index in shown_. Presses arrive in choose(), Enter in the
 * search in chooseFirst(), and the arrows are caught by an event filter, so the focus can stay in
 * the search. A single choice ends through done_ at once; with a `selection`, choices are toggled
 * and reported while the panel stays open.
 */
#include "app/kit/pickers/option_picker.h"

#include <QKeyEvent>

#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/app_dialog.h"

namespace zeq {

PickerPanel::PickerPanel(PickerMenu menu, std::function<void(PickerResult)> done, QWidget* parent)
    : QWidget(parent),
      menu_(std::move(menu)),
      done_(std::move(done)),
      search_(new KitTextField(u"picker-search"_s, {.hint = u"Хайх"_s, .icon = KitIconName::search})),
      rows_(new PopupList(u"picker-rows"_s)),
      scroll_(new ScrollBox(rows_)) {
    setObjectName(u"picker-panel"_s);
    auto* empty =
        paragraph(nothingFoundText, {.size = 13, .colour = &SurfaceTheme::inkMuted, .lineHeight = 1.4});
    empty->setObjectName(u"picker-empty"_s);
    empty_ = holder(&column()->insets(14, 12).add(empty));
    rows_->whenChosen([this](int index) { choose(index); });
    search_->setAutofocus(true);
    search_->input()->installEventFilter(this);
    connect(search_, &KitTextField::textEdited, this, &PickerPanel::fill);
    connect(search_, &KitTextField::submitted, this, &PickerPanel::chooseFirst);

    auto* all = column(this);
    all->insets(8).add(search_).add(scroll_, 1).add(empty_);
    if (!menu_.addLabel.isEmpty()) all->space(6).add(addRow());
    fill();
}

KitIconButton* PickerPanel::addRow() {
    auto* button =
        new KitIconButton(u"picker-add"_s, KitIconName::plus, menu_.addLabel, KitIconButtonStyle::well, 44);
    button->setIconColour([](const AppTheme& theme) { return theme.colours.accentText; });
    button->whenPressed([this] { done_({PickerResult::Kind::add, search_->text().trimmed()}); });
    return button;
}

bool PickerPanel::isSelected(const QString& value) const {
    return menu_.selection ? menu_.selection->contains(value) : menu_.selected == value;
}

void PickerPanel::fill() {
    const bool searching = !search_->text().trimmed().isEmpty();
    // shown_ points into menu_.options, so those options must not be changed or moved while the
    // rows are in use.
    shown_ = flattenOptions(menu_.options, search_->text());
    std::vector<PopupRow> rows;
    for (const auto& [option, groups] : shown_) {
        // A search result can stand without its parents, so the path goes into the subtitle, such
        // as "A › B", and the indent is dropped.
        rows.push_back({.key = option->rowKey(),
                        .text = option->label,
                        .enabled = option->enabled,
                        .checked = isSelected(option->value),
                        .subtitle = searching ? groups.join(u" › "_s) : QString(),
                        .indent = searching ? 0 : static_cast<int>(groups.size())});
    }
    // New rows make the old led row meaningless, so Enter goes back to taking the first that can
    // be chosen.
    isLed_ = isTicked_ = false;
    rows_->setLedFromOutside(false);
    rows_->setRows(std::move(rows));
    setShown(scroll_, !shown_.empty());
    setShown(empty_, shown_.empty());
}

void PickerPanel::choose(int index) {
    const QString value = shown_[static_cast<size_t>(index)].option->value;
    if (!menu_.selection) return done_({PickerResult::Kind::chosen, value});
    isTicked_ = true;
    // remove() returns false when the value wasn't in the set, and then it is inserted: one press
    // ticks, the next unticks.
    if (!menu_.selection->remove(value)) menu_.selection->insert(value);
    rows_->setChecked(index, isSelected(value));
    if (menu_.selectionChanged) menu_.selectionChanged(*menu_.selection);
    // What is typed next is looked for anew.
    search_->input()->selectAll();
}

// Enter is decided in this order: after a tick it ends the choice, with an empty value because
// selectionChanged has already reported the set; then comes the row the arrows led to or, with no
// search, the current row of a single choice; last the first enabled row. If none is enabled,
// nothing happens.
void PickerPanel::chooseFirst() {
    if (isTicked_) return done_({PickerResult::Kind::chosen});
    // Who looked for nothing keeps what is chosen.
    const bool keeps = !menu_.selection && search_->text().trimmed().isEmpty() && rows_->currentPart() >= 0;
    if (isLed_ || keeps) return rows_->runPart(rows_->currentPart());
    const auto first =
        std::ranges::find_if(shown_, [](const FlatOption& row) { return row.option->enabled; });
    if (first != shown_.end()) rows_->runPart(static_cast<int>(first - shown_.begin()));
}

bool PickerPanel::eventFilter(QObject* object, QEvent* event) {
    if (event->type() != QEvent::KeyPress || shown_.empty()) return QWidget::eventFilter(object, event);
    const int key = static_cast<QKeyEvent*>(event)->key();
    // Returning false passes other keys on to the input, so typing works as usual; the two arrows
    // are consumed below and don't reach it.
    if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
    isLed_ = true;
    // After an arrow, Enter means the led row again instead of ending the choice.
    isTicked_ = false;
    rows_->setLedFromOutside(true);
    rows_->moveCurrent(key == Qt::Key_Down ? 1 : -1);
    return true;
}

Task<std::optional<PickerResult>> showPickerMenu(QWidget* anchor, PickerMenu menu) {
    // The builder moves `menu` out, so it can be run only once. Capturing by reference works
    // because `menu` is a parameter by value and lives in the coroutine's frame until the dialog
    // has answered.
    const auto build = [&](const Answer<PickerResult>& answer) -> QWidget* {
        const auto done = [answer](PickerResult result) { answer(std::move(result)); };
        return new PickerPanel(std::move(menu), done);
    };
    const OverlayOptions options{.shape = OverlayShape::popup, .anchor = anchor};
    co_return co_await showAppDialog<PickerResult>(anchor, build, options);
}

}  // namespace zeq
