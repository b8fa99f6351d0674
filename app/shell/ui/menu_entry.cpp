/*
 * Paints the pieces of the main menu: side rows, bottom bar places, the brand tile and the
 * person's disc. Each hands its work to Control, which handles the press, and draws itself from
 * its stored entry or name and the current theme. Setters store the new value, renew the
 * accessible name or tip where it depends on it, and ask for a repaint. A side row also glides its
 * ground when it is selected, while a bar place switches at once.
 */
#include "app/shell/ui/menu_entry.h"

#include <QKeyEvent>

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/look/canvas.h"

namespace zeq {

namespace {

// Used for the ground of a side row; its icon and text change colour without a glide.
constexpr Motion lookMotion{160, {0, 0, 0.58, 1}};

}  // namespace

// The glide's callback repaints the row at each step, since paint() reads chosen_.value().
MenuEntryButton::MenuEntryButton(const QString& key, const MenuEntry& entry, Work work, QWidget* parent)
    : Control(key, parent), chosen_([this] { update(); }) {
    whenPressed(std::move(work));
    setEntry(entry);
}

void MenuEntryButton::setEntry(const MenuEntry& entry) {
    entry_ = entry;
    setAccessibleName(entry.label);
    showTip();
    update();
}

void MenuEntryButton::showTip() {
    // The label belongs in the tip just when the row is compact, because a wide row already shows
    // it.
    setToolTip(withDots({compact_ ? entry_.label : QString(), entry_.keys}));
}

void MenuEntryButton::keyPressEvent(QKeyEvent* event) {
    const int key = event->key();
    if (key != Qt::Key_Up && key != Qt::Key_Down) return Control::keyPressEvent(event);
    // Follows Qt's focus chain as Tab and Shift+Tab do, so the arrows visit the rows in their tab
    // order.
    focusNextPrevChild(key == Qt::Key_Down);
}

void MenuEntryButton::setSelected(bool selected) {
    // Repeated calls with the same value stop here and don't start the glide again.
    if (selected_ == selected) return;
    selected_ = selected;
    chosen_.to(selected ? 1 : 0, lookMotion);
    stateChanged();
}

void MenuEntryButton::setCompact(bool compact) {
    if (change(compact_, compact)) showTip();
}

const Shadows* MenuEntryButton::shadows() const {
    return selected_ ? &look().surface().shadowRaised : nullptr;
}

void MenuEntryButton::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    // The stronger of the two wins. A hovered row reaches 0.4 and a selected one 1, so a row that
    // loses its selection under the pointer fades to 0.4 and not to nothing.
    canvas.fill(box, 14, withOpacity(theme.panel, std::max(chosen_.value(), 0.4 * hover())));
    const QColor ink = selected_ ? theme.accent : theme.inkMuted;
    constexpr double icon = 20;
    // Compact at 56 wide, the icon starts at (56 - 20) / 2 = 18. In a wide row it starts at 14 and
    // the label at 14 + 20 + 12 = 46, which leaves 142 of 196 after the 8 at the right.
    const double left = compact_ ? (box.width() - icon) / 2 : 14;
    canvas.icon({left, (box.height() - icon) / 2, icon, icon}, entry_.icon, ink);
    if (compact_) return;
    canvas.text(
        box.adjusted(left + icon + 12, 0, -8, 0), entry_.label,
        {15, selected_ ? TextWeight::heavy : TextWeight::strong, selected_ ? theme.ink : theme.inkMuted, 1.2},
        {.fit = TextFit::shrink});
}

BottomBarItem::BottomBarItem(const QString& key, const MenuEntry& entry, Work work, QWidget* parent)
    : Control(key, parent) {
    whenPressed(std::move(work));
    setEntry(entry);
}

void BottomBarItem::setEntry(const MenuEntry& entry) {
    entry_ = entry;
    setAccessibleName(entry.label);
    update();
}

void BottomBarItem::setSelected(bool selected) {
    if (selected_ == selected) return;
    selected_ = selected;
    stateChanged();
}

void BottomBarItem::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    // The pill ends at 7 + 28 = 35. The label's box runs from 37 to 65, inside the wished height
    // of 68.
    const QRectF pill(box.center().x() - 24, 7, 48, 28);
    if (selected_) canvas.fill(pill, 999, theme.accentTint);
    canvas.icon({pill.center().x() - 10, pill.center().y() - 10, 20, 20}, entry_.icon,
                selected_ ? theme.accent : theme.inkMuted);
    // The bar keeps its height: its labels grow as far as they fit in it.
    paintText(canvas.painter, {2, pill.bottom() + 2, box.width() - 4, 28}, entry_.label,
              {11, selected_ ? TextWeight::heavy : TextWeight::strong,
               selected_ ? canvas.colours().accentText : theme.inkMuted, 1.2},
              {.alignment = Qt::AlignHCenter | Qt::AlignTop, .fit = TextFit::shrink},
              std::min(canvas.look.textScale, 1.5));
}

BrandTile::BrandTile(Work work, QWidget* parent) : Control(u"menu-brand"_s, parent) {
    setAccessibleName(u"Үндсэн цэс"_s);
    // Without work the tile is a mere sign and gets no tip. The test must come before `work` is
    // moved away below.
    if (work) setToolTip(accessibleName());
    whenPressed(std::move(work));
}

void BrandTile::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, 14, diagonalAccentGradient(canvas.surface(), box));
    // Fixed offsets: 12 + 20 + 12 fills the wished side of 44, so another size would need new
    // ones.
    canvas.icon({12, 12, 20, 20}, KitIconName::pos, Qt::white);
}

PersonMark::PersonMark(double side, Work work, QWidget* parent)
    : Control(u"menu-person-mark"_s, parent), side_(side) {
    whenPressed(std::move(work));
}

void PersonMark::setName(const QString& name) {
    name_ = name;
    setAccessibleName(name);
    // As with the brand tile, the tip is for a disc that can be pressed.
    if (hasWork()) setToolTip(name);
    update();
}

void PersonMark::paint(Canvas& canvas, QRectF box) {
    // With no name the disc shows "?". A name that begins with a surrogate pair gives two UTF-16
    // units, as one alone would be half a character.
    canvas.fill(box, 999, canvas.surface().accentTint);
    // A letter of its disc's size: it must not grow with the text scale out of it.
    paintText(canvas.painter, box,
              name_.isEmpty() ? u"?"_s : truncated(name_, name_[0].isHighSurrogate() ? 2 : 1),
              {16, TextWeight::heavy, canvas.colours().accentText, 1}, {.alignment = Qt::AlignCenter});
}

}  // namespace zeq
