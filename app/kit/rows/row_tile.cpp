/*
 * Wraps the row painting in a control that can be pressed, focused and filled with live widgets.
 * Changes to content, selection or widgets first update the fields, then ask for a new size and
 * run arrange(), which also runs on each reshape. heightAt(), arrange() and paint() all split the
 * row by belowHeight() and trailingWidth(), so texts and widgets don't meet. Arrow keys move the
 * focus among sibling rows, while enterRows() brings it in from outside.
 */
#include "app/kit/rows/row_tile.h"

#include <QKeyEvent>

#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/motion/motion_effect.h"

namespace zeq {

/// Those that can be pressed, from the top.
static std::vector<RowTile*> openRows(const QWidget* place, Qt::FindChildOptions where) {
    // Child order need not be the order on screen, hence the sort by height in `place`. It is
    // stable, so rows at the same height keep their child order.
    std::vector<RowTile*> rows;
    for (RowTile* row : place->findChildren<RowTile*>(QString(), where)) {
        if (row->isVisible() && row->isEnabled() && row->hasWork()) rows.push_back(row);
    }
    std::ranges::stable_sort(rows, {},
                             [place](const RowTile* row) { return row->mapTo(place, QPoint()).y(); });
    return rows;
}

RowTile::RowTile(const QString& key, RowStyle style, RowContent content, QWidget* parent)
    : Control(key, parent), style_(style), on_([this] { update(); }), flash_(this) {
    setContent(std::move(content));
    whenReshaped(this, [this] { arrange(); });
}

void RowTile::setContent(RowContent content) {
    content_ = std::move(content);
    setAccessibleName(content_.title);
    // While the row is blocked its description is left alone, as the subtitle isn't what it shows
    // then.
    if (blockedReason().isEmpty()) setAccessibleDescription(content_.subtitle);
    sizeChanged();
    arrange();
    update();
}

void RowTile::setSelected(bool selected) {
    if (selected == selected_) return;
    // Set before the size is asked for, because belowHeight() counts the lower widget only while
    // this is true.
    selected_ = selected;
    if (below_) setShown(below_, selected);
    sizeChanged();
    arrange();
    stateChanged();
}

void RowTile::setHighlighted(bool highlighted) {
    highlighted_ = highlighted;
    update();
}

void RowTile::setOn(bool on) {
    // Holds the goal at once, so isChecked() is right during the glide; `on_` only drives the
    // painting. A row that isn't visible jumps there.
    isOn_ = on;
    on_.to(on ? 1 : 0, {isVisible() ? 160 : 0});
}

void RowTile::addTrailing(QWidget* widget) {
    // Qt hides a widget when its parent changes, so show() has to follow. The filter is there for
    // later showing and hiding, which changes the room for the texts.
    widget->setParent(this);
    widget->installEventFilter(this);
    widget->show();
    trailing_.push_back(widget);
    sizeChanged();
    arrange();
}

void RowTile::setBelow(QWidget* widget) {
    below_ = widget;
    below_->setParent(this);
    below_->setVisible(selected_);
    sizeChanged();
    arrange();
}

QAccessible::Role RowTile::accessibleRole() const {
    // A box or switch decides the role before anything else; only plain rows are told apart by
    // whether a press does something.
    switch (content_.toggle) {
        case RowToggle::toggle:
        case RowToggle::check:
            return QAccessible::CheckBox;
        case RowToggle::radio:
            return QAccessible::RadioButton;
        case RowToggle::none:
            break;
    }
    return hasWork() ? QAccessible::Button : QAccessible::ListItem;
}

// Measuring and painting both use this copy, so a long reason gets the height it needs. `content_`
// keeps the real subtitle for when the block ends.
RowContent RowTile::shownContent() const {
    RowContent content = content_;
    if (!blockedReason().isEmpty()) content.subtitle = blockedReason();
    return content;
}

double RowTile::trailingWidth() const {
    double width = 0;
    for (const QWidget* widget : trailing_) {
        // isHidden() is false for a widget whose parent just isn't on screen yet, so a row can be
        // measured before it is shown. Hints are in pixels and are turned into the look's units.
        if (!widget->isHidden()) width += look().units(widget->sizeHint().width()) + 10;
    }
    return width;
}

// Counts hidden widgets too, so the row doesn't change its height for them as they come and go.
double RowTile::trailingHeight() const {
    double height = 0;
    for (const QWidget* widget : trailing_)
        height = std::max(height, look().units(widget->sizeHint().height()));
    return height;
}

// What stands there may go on in a second line.
double RowTile::belowHeight(double width) const {
    if (!below_ || !selected_) return 0;
    // Wrapping is asked for in pixels at the width arrange() will give: 400 with side 16 leaves
    // 368 units. The 8 added below is the gap above the widget.
    const int inside = look().px(width - 2 * style_.side);
    const int height =
        below_->hasHeightForWidth() ? below_->heightForWidth(inside) : below_->sizeHint().height();
    return look().units(height) + 8;
}

std::optional<double> RowTile::heightAt(double width) const {
    const double row = rowHeight(look(), style_, shownContent(), width, trailingWidth());
    // Controls need less air than texts: one of 40 in a style with edge 12 asks for 40 + 2 * 8 =
    // 56.
    return std::max(row, trailingHeight() + 2 * std::min(style_.edge, 8.0)) + belowHeight(width);
}

QSizeF RowTile::wishedSize() const {
    const double width = rowWidth(look(), style_, shownContent(), trailingWidth());
    // heightAt() has a value for every width, so it can be dereferenced unchecked.
    return {width, *heightAt(width)};
}

QSizeF RowTile::leastSize() const {
    return {std::min(wishedSize().width(), 120 + trailingWidth()), std::max(style_.leastHeight, 32.0)};
}

const Shadows* RowTile::shadows() const {
    const SurfaceTheme& theme = look().surface();
    if (selected_ && style_.selection == RowSelection::accent) return &theme.shadowAccent;
    // A null pointer means no shadow: for rows without a card, and for cards that are selected or
    // look disabled.
    return style_.isCard && !selected_ && looksEnabled() ? &theme.shadowCard : nullptr;
}

std::optional<FocusMark> RowTile::focusMark() const {
    std::optional<FocusMark> mark = Control::focusMark();
    if (!mark || style_.isCard) return mark;
    // Rows without a card stand close.
    mark->gap = 0;
    // On the gradient the mark needs the colour made for it to stand out.
    if (selected_ && style_.selection == RowSelection::accent) mark->colour = look().surface().onAccent;
    return mark;
}

void RowTile::pressureChanged() {
    // Rows in a list stay where they are: only cards give way.
    if (style_.isCard) motionOf(this).set({.scale = 1 - 0.04 * pressure()});
    update();
}

RowState RowTile::state() const {
    return {.enabled = looksEnabled(),
            .selected = selected_,
            .highlighted = highlighted_,
            .hover = hover(),
            .pressure = pressure(),
            .on = on_.value()};
}

void RowTile::arrange() {
    const Look& look = this->look();
    const double width = box().width();
    const double below = belowHeight(width), row = box().height() - below;
    double right = width - rowEndWidth(look, style_, shownContent(), state());
    // Backwards, so the widget added last stands nearest the end. With width 400, an end of 14 and
    // widgets of 40 and 60, the second starts at 326 and the first at 276. After its gap `right`
    // is 266, just 386 less the 120 of trailingWidth().
    for (auto each = trailing_.rbegin(); each != trailing_.rend(); ++each) {
        if ((*each)->isHidden()) continue;
        QSize size = (*each)->sizeHint();
        if ((*each)->sizePolicy().verticalPolicy() == QSizePolicy::Expanding) size.setHeight(look.px(row));
        right -= look.units(size.width());
        (*each)->setGeometry(look.px(right), (look.px(row) - size.height()) / 2, size.width(), size.height());
        right -= 10;
    }
    if (below_ && selected_) {
        // Starts 8 below the texts' lower edge, inside the row's own padding. Being 8 lower than
        // `below`, it ends one edge above the tile's bottom.
        below_->setGeometry(look.px(style_.side), look.px(row - style_.edge + 8),
                            look.px(width - 2 * style_.side), look.px(below - 8));
    }
}

bool RowTile::eventFilter(QObject* object, QEvent* event) {
    const auto type = event->type();
    // These come even while the row itself is off screen, unlike plain show and hide events.
    if (type == QEvent::ShowToParent || type == QEvent::HideToParent) {
        sizeChanged();
        arrange();
    }
    return Control::eventFilter(object, event);
}

void RowTile::keyPressEvent(QKeyEvent* event) {
    const int step = event->key() == Qt::Key_Down ? 1 : event->key() == Qt::Key_Up ? -1 : 0;
    // For other keys the list stays empty, so `next` is 0, fails the range check and the key goes
    // to Control.
    const auto rows = step ? openRows(parentWidget(), Qt::FindDirectChildrenOnly) : std::vector<RowTile*>();
    const auto next = std::ranges::find(rows, this) - rows.begin() + step;
    // At its ends the page around the list scrolls on.
    if (next < 0 || next >= std::ssize(rows)) return Control::keyPressEvent(event);
    RowTile* row = rows[size_t(next)];
    // A list that is one stop for the Tab key stays one.
    const Qt::FocusPolicy policy = row->focusPolicy();
    // The two rows swap policies: if only this one could be reached by Tab, only the new one can
    // afterwards. The old policy must be read before it is overwritten.
    row->setFocusPolicy(focusPolicy());
    row->setFocus(Qt::TabFocusReason);
    setFocusPolicy(policy);
    revealInScrollArea(row, row->box());
}

void RowTile::paint(Canvas& canvas, QRectF box) {
    const RowState state = this->state();
    if (flash_.strength() > 0) {
        canvas.fill(box, style_.radius, withOpacity(canvas.surface().accentTint, flash_.strength()));
    }
    // The ground reaches below the actions, the texts stay above them.
    paintRowGround(canvas, box, style_, state);
    paintRowContent(canvas, box.adjusted(0, 0, 0, -belowHeight(box.width())), style_, shownContent(), state,
                    trailingWidth());
}

// Looks through nested widgets too, while the arrow keys stay among direct siblings. Without a
// fitting row the focus stays where it was.
bool enterRows(const QWidget* place) {
    const auto rows = openRows(place, Qt::FindChildrenRecursively);
    if (!rows.empty()) rows.front()->setFocus(Qt::TabFocusReason);
    return !rows.empty();
}

RowTile* settingSwitch(const QString& key, const QString& title, const QString& subtitle,
                       std::function<void(bool)> changed) {
    auto* tile = new RowTile(key, rowStyles::setting,
                             {.title = title, .subtitle = subtitle, .toggle = RowToggle::toggle});
    // The switch doesn't move by itself: `changed` gets the opposite of the current value, and the
    // caller confirms it with setOn(). An empty `changed` would throw when pressed. The tile has
    // no parent yet, so the caller must place it.
    tile->whenPressed([tile, changed = std::move(changed)] { changed(!tile->isChecked()); });
    return tile;
}

}  // namespace zeq
