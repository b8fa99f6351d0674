/*
 * Builds the main menu at the left edge and brings it up to date from a MenuModel. The layout is
 * made once, while rows, texts and callbacks come with setModel, which has to run before the first
 * press because it supplies select_ and lock_. Two flags carry the folded state: compact_ is what
 * was asked for, shownCompact_ what the parts show now. showCompact brings them together, taking
 * the menu's real width into account.
 */
#include "app/shell/ui/side_menu.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

constexpr double fullWidth = 196;

Label* line(int size, TextWeight weight, ThemeColour colour) {
    return new Label({}, {.size = size, .weight = weight, .colour = colour, .lineHeight = 1.25},
                     {.fit = TextFit::shrink});
}

QWidget* lockButton(const QString& key, std::function<void()> lock) {
    auto* button = iconOnlyButton(key, KitIconName::lock, u"Түгжих"_s, KitIconButtonStyle::plain, 36);
    button->whenPressed(std::move(lock));
    return button;
}

}  // namespace

PersonPanel::PersonPanel(std::function<void()> lock, QWidget* parent)
    : QWidget(parent),
      mark_(new PersonMark(36)),
      name_(line(14, TextWeight::bold, &SurfaceTheme::ink)),
      clock_(line(12, TextWeight::regular, &SurfaceTheme::inkMuted)) {
    setObjectName(u"menu-person"_s);
    auto* texts = column();
    texts->add(name_).add(clock_);
    row(this)->gap(10).add(mark_).add(texts, 1).add(lockButton(u"menu-lock"_s, std::move(lock)));
}

void PersonPanel::setPerson(const SignedInPerson& person) {
    mark_->setName(person.name);
    name_->setText(person.name);
    clock_->setText(person.clock);
}

// The members are set up in the order of the header, not of this list: actions_ has to precede
// brand_ and mark_, which read its tile, and rows_ has to precede entries_, which is built on it.
// Both locks look up lock_ when pressed, as it is still empty here.
SideMenu::SideMenu(const QString& key, Actions actions, QWidget* parent)
    : QWidget(parent),
      actions_(std::move(actions)),
      title_(line(16, TextWeight::heavy, &SurfaceTheme::ink)),
      subtitle_(line(12, TextWeight::regular, &SurfaceTheme::inkMuted)),
      brand_(new BrandTile(actions_.tile)),
      rows_(column()),
      entries_(rows_),
      mark_(new PersonMark(40, actions_.tile)),
      smallLock_(lockButton(u"menu-lock-small"_s, [this] { lock_(); })),
      person_(new PersonPanel([this] { lock_(); })) {
    setObjectName(key);
    setAccessibleName(u"Үндсэн цэс"_s);
    auto* texts = column();
    texts->add(title_).add(subtitle_);
    heading_ = holder(texts);
    auto* top = row();
    top->gap(12).add(brand_).add(heading_, 1);
    rows_->gap(6);

    auto* content = column();
    content->insets(6).add(top).space(22).add(rows_).stretch();
    if (actions_.fold) {
        fold_ = new MenuEntryButton(u"menu-fold"_s, {}, actions_.fold);
        content->add(fold_).space(6);
    }
    content->add(mark_, 0, Qt::AlignHCenter).add(smallLock_, 0, Qt::AlignHCenter).add(person_);
    column(this)->add(new ScrollBox(holder(content)), 1);
    shownCompact_ = true;
    showCompact();
    whenReshaped(this, [this] { showCompact(); });
}

void SideMenu::setModel(const MenuModel& model) {
    select_ = model.select;
    lock_ = model.person.lock;
    title_->setText(model.title);
    subtitle_->setText(model.subtitle);
    setShown(subtitle_, !model.subtitle.isEmpty());
    mark_->setName(model.person.name);
    person_->setPerson(model.person);

    ids_.clear();
    for (const MenuEntry& entry : model.entries)
        ids_ << entry.id;
    // The press reads select_ through this, so a button made for an earlier model still calls the
    // newest callback.
    entries_.set(ids_, [this](const QString& id) {
        auto* button = new MenuEntryButton(u"menu-"_s + id, {}, [this, id] { select_(id); });
        // A new button must take on the shown state here, since showCompact returns early while
        // that state stays the same and would never reach it.
        button->setCompact(shownCompact_);
        return button;
    });
    for (const MenuEntry& entry : model.entries) {
        MenuEntryButton* button = entries_.at(entry.id);
        button->setEntry(entry);
        button->setSelected(entry.id == model.selected);
    }
}

// Notes the wish only. After setCompact(false) the rows stay compact until the menu has grown wide
// enough, and the reshape hook from the constructor then brings the labels.
void SideMenu::setCompact(bool compact) {
    compact_ = compact;
    showCompact();
}

// While the menu unfolds, its labels wait until there is room for them.
void SideMenu::showCompact() {
    // The half unit allows for rounding between pixels and units: 195.6 units count as full width,
    // 195.4 as compact.
    const bool compact = compact_ || lookOf(this).units(double(width())) < fullWidth - 0.5;
    // Without rows the parts are set even if the state is the same, so the constructor's call
    // always gets through.
    if (compact == shownCompact_ && !ids_.isEmpty()) return;
    shownCompact_ = compact;
    for (const QString& id : ids_)
        entries_.at(id)->setCompact(compact);
    setShown(heading_, !compact);
    setShown(mark_, compact);
    setShown(smallLock_, compact);
    setShown(person_, !compact);
    if (!fold_) return;
    // Icon and label tell what a press leads to: the compact menu offers to unfold, the full one
    // to fold.
    fold_->setEntry({u"fold"_s, compact ? u"Цэс дэлгэх"_s : u"Цэс хураах"_s,
                     compact ? KitIconName::chevronRight : KitIconName::chevronLeft});
    fold_->setCompact(compact);
}

}  // namespace zeq
