/*
 * Draws a field whose value is picked and, for drop-downs, runs the list that picks it. setText()
 * is where a value arrives: it updates the end buttons, the filled state and the painting. The
 * drop-down keeps options and a selected index and derives its text from both; a press opens the
 * list, and the choice is only reported to the callback, which has to call setSelected() for the
 * field to show it.
 */
#include "app/kit/fields/select_field.h"

#include "app/core/literals.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/marks/drawing.h"
#include "app/kit/overlays/tip.h"

namespace zeq {

SelectField::SelectField(const QString& key, FieldDecoration decoration, QWidget* parent)
    : FieldFrame(key, std::move(decoration), parent) {
    // A virtual call from the base constructor wouldn't reach this class's override, so the first
    // state is set here.
    dressInput();
}

void SelectField::setText(const QString& text) {
    if (text == text_) return;
    text_ = text;
    showEnd();
    dressInput();
    update();
}

void SelectField::setMark(KitIconName icon, ThemeColour colour) {
    mark_ = plainIcon(icon, isCompact() ? 12 : 20, std::move(colour));
    addTrailing(mark_);
    mark_->show();
}

void SelectField::addClear(const QString& key, const QString& tip, Work clear) {
    auto* button =
        iconOnlyButton(key, KitIconName::close, tip, KitIconButtonStyle::plain, isCompact() ? 24 : 32);
    button->whenPressed(std::move(clear));
    // The Tab key leads to the next field: an Enter there mustn't take back what was just chosen.
    button->setFocusPolicy(Qt::NoFocus);
    clear_ = button;
    addTrailing(clear_, mark_);
    showEnd();
}

// In a low field there is room for one of both.
void SelectField::showEnd() {
    // Without a clear button the mark stays as it is, even in a low field with a value.
    if (!clear_) return;
    clear_->setVisible(!text_.isEmpty());
    if (mark_ && isCompact()) mark_->setVisible(text_.isEmpty());
}

// A hint stands where a value would, below the label.
void SelectField::dressInput() {
    // With a label "A", a hint "B" and no text the field counts as filled; without either of the
    // two, an empty field doesn't.
    const bool showsHint = !decoration().label.isEmpty() && !decoration().hint.isEmpty();
    setFilled(!text_.isEmpty() || showsHint);
}

bool SelectField::event(QEvent* event) {
    // paint() sets isCut_, as only there the width left for the text is known. A text that was
    // drawn whole leaves the event to the base class, and so to an ordinary tooltip.
    if (event->type() == QEvent::ToolTip && isCut_) {
        showTip(this, rect(), text_);
        return true;
    }
    return FieldFrame::event(event);
}

void SelectField::paint(Canvas& canvas, QRectF box) {
    FieldFrame::paint(canvas, box);
    const SurfaceTheme& theme = canvas.surface();
    const QColor quiet = isEnabled() && hasWork() ? theme.inkMuted : fadedThemeColor(theme);
    QRectF place = inputBox();
    if (!mark_) {
        // Without an error and with the surface ending at 300, the chevron takes 268 to 286 and
        // the text ends at 260; in a low field it is 278 to 290 and 270. With an error the chevron
        // is placed from the input box's edge instead.
        const double chevron = isCompact() ? 12 : 18;
        const double end =
            error().isEmpty() ? surfaceBox().right() - (isCompact() ? 10 : 14) : place.right() + 4;
        canvas.icon({end - chevron, surfaceBox().center().y() - chevron / 2, chevron, chevron},
                    isBusy() ? KitIconName::chevronUp : KitIconName::chevronDown, quiet);
        place.setRight(end - chevron - 8);
    }
    // A name that nearly fits is worth more whole.
    const auto fitOf = [&](const QString& text) {
        // For a place 100 wide, a text of 140 shrinks (98 is less than 100), while one of 150 gets
        // an ellipsis (105).
        return 0.7 * canvas.width(text, inputStyle()) < place.width() ? TextFit::shrink : TextFit::ellipsis;
    };
    const QString& hint = decoration().hint;
    if (!text_.isEmpty()) {
        TextStyle style = inputStyle();
        if (!hasWork()) style.colour = fadedThemeColor(theme);
        isCut_ = fitOf(text_) == TextFit::ellipsis;
        canvas.text(place, text_, style, {.fit = fitOf(text_)});
    } else {
        canvas.text(place, hint, withColour(inputStyle(), quiet), {.fit = fitOf(hint)});
    }
}

KitDropdownField::KitDropdownField(const QString& key, FieldDecoration decoration, QWidget* parent)
    : SelectField(key, std::move(decoration), parent) {}

void KitDropdownField::setOptions(std::vector<PopupRow> options) {
    options_ = std::move(options);
    show();
}

// Options and selection may be set in either order, since both refresh the text and an index out
// of range shows as empty. New options keep the old index, which may then mean another row.
void KitDropdownField::setSelected(int place) {
    selected_ = place;
    show();
}

// Hides QWidget::show() within this class: here the name refreshes the text and doesn't make the
// widget visible.
void KitDropdownField::show() {
    const bool known = selected_ >= 0 && selected_ < static_cast<int>(options_.size());
    setText(known ? options_[static_cast<size_t>(selected_)].text : QString());
}

void KitDropdownField::whenChosen(std::function<void(int)> call) {
    chosen_ = std::move(call);
    whenPressed(chosen_ ? Work([this] { return choose(); }) : Work());
}

Task<> KitDropdownField::choose() {
    // A copy, because setOptions() may replace options_ while the coroutine waits; the ticks also
    // stay out of the stored rows.
    auto rows = options_;
    for (size_t i = 0; i < rows.size(); ++i)
        rows[i].checked = static_cast<int>(i) == selected_;
    const QString key = objectName() + u"-list"_s;
    const auto place = co_await chooseFromList(this, rows, key);
    if (!place) co_return;
    // Others may have come into the list or left it while it was open.
    const PopupRow& meant = rows[static_cast<size_t>(*place)];
    // If row 2 with key "b" was picked and row 0 has left meanwhile, "b" is found at 1 and 1 is
    // reported. Rows without a key are matched by text, the first one winning; a row that is gone
    // reports nothing.
    const auto now = std::ranges::find_if(options_, [&meant](const PopupRow& option) {
        return meant.key.isEmpty() ? option.text == meant.text : option.key == meant.key;
    });
    if (now != options_.end()) chosen_(static_cast<int>(now - options_.begin()));
}

KitDropdownField* filterSelect(const QString& key, const QString& name) {
    // The decoration is empty, so the name has to reach screen readers as the accessible name.
    auto* field = new KitDropdownField(key, {});
    field->setToolTip(name);
    field->setAccessibleName(name);
    return field;
}

}  // namespace zeq
