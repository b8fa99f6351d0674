/*
 * Builds check and radio rows from RowTile, and paints a separate toggle as a switch or a box. A
 * press reports the state that is asked for, not the present one. KitToggle doesn't change itself
 * then: its owner answers with setOn(), so a refused change leaves it as it was.
 */
#include "app/kit/choices/choice_rows.h"

#include "app/kit/marks/choice_marks.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

constexpr RowStyle plainRow{
    .subtitleLines = 4, .side = 12, .edge = 8, .radius = 14, .leastHeight = 48, .isCard = false};

RowTile* toggleRow(const QString& key, RowContent content, std::function<void(bool)> changed) {
    auto* tile = new RowTile(key, plainRow, std::move(content));
    // The state is read at the press, not when the row is built. Without a callback the row gets
    // no press handler.
    if (changed) tile->whenPressed([tile, changed = std::move(changed)] { changed(!tile->isChecked()); });
    return tile;
}

}  // namespace

RowTile* checkRow(const QString& key, const QString& title, const QString& description,
                  std::function<void(bool)> changed) {
    return toggleRow(key, {.title = title, .subtitle = description, .toggle = RowToggle::check},
                     std::move(changed));
}

RowTile* radioRow(const QString& key, const QString& title, const QString& description,
                  std::function<void()> chosen) {
    return toggleRow(key, {.title = title, .subtitle = description, .toggle = RowToggle::radio},
                     [chosen = std::move(chosen)](bool on) {
                         // Pressing the row that is already chosen asks for "off", which is
                         // dropped: a radio choice ends only when another is made.
                         if (on) chosen();
                     });
}

KitToggle::KitToggle(const QString& key, const QString& name, Form form, QWidget* parent)
    : Control(key, parent), form_(form), on_([this] { update(); }) {
    setAccessibleName(name);
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
}

// `isOn_` holds the new state at once and only the drawing follows, over 160 while visible. A
// hidden toggle jumps, so it doesn't move when it first appears.
void KitToggle::setOn(bool on) {
    isOn_ = on;
    on_.to(on ? 1 : 0, {isVisible() ? 160 : 0});
}

void KitToggle::whenChanged(std::function<void(bool)> changed) {
    // An empty function removes the handler; wrapped in the lambda below it would be called at the
    // press.
    if (!changed) return whenPressed(nullptr);
    whenPressed([this, changed = std::move(changed)] { changed(!isOn_); });
}

// The box is small, its place is large enough for a finger.
QSizeF KitToggle::wishedSize() const {
    return form_ == Form::box ? QSizeF(40, 40) : switchSize;
}

void KitToggle::paint(Canvas& canvas, QRectF box) {
    // The animated value, from 0 to 1, is painted and not `isOn_`, so the mark moves between the
    // states.
    if (form_ == Form::toggle) return paintSwitch(canvas, box, on_.value(), canAct());
    // Centres the mark in the larger place that takes the press.
    const double inset = (box.width() - boxMarkSize) / 2;
    if (hover() > 0)
        canvas.fill(box.adjusted(3, 3, -3, -3), 999, withOpacity(canvas.surface().accentTint, hover()));
    paintCheckBox(canvas, box.adjusted(inset, inset, -inset, -inset), on_.value(), canAct());
}

Label* settingsCaption(const QString& text) {
    return new Label(text, {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted});
}

Label* noteText(const QString& text, const QString& key, Qt::Alignment alignment) {
    auto* note = paragraph(text, {.colour = &AppColors::mutedText}, alignment);
    note->setObjectName(key);
    return note;
}

}  // namespace zeq
