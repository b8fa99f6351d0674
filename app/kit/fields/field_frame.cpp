/*
 * Lays out, colours and paints the frame around a field's input, and places the input and the
 * buttons at its end. What changes the height goes through sizeChanged() and arrange(); what
 * changes the look goes through stateChanged(), which moves the label and dresses the input again.
 * The form's error and the field's own slip are merged into error_, which heights, colours and the
 * mark then read. arrange() and paint() both take the input's place from inputBox(), so the widget
 * and what is painted around it stay together. Before a form is saved, the free endTyping() goes
 * through its fields.
 */
#include "app/kit/fields/field_frame.h"

#include <QApplication>
#include <QMouseEvent>

#include "app/kit/fields/error_line.h"
#include "app/kit/fields/field_ground.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/status_glyph.h"
#include "app/kit/stage.h"

namespace zeq {

namespace {

constexpr double iconSize = 20;
constexpr int inputSize = 16;

// The label takes 15 units, which grow with the text scale, and 16 more stay free. At scale 1 a
// text of 20 gives 51, so the least height of 56 holds; a text of 30 gives 61, or 50 without a
// label.
double heightAround(double texts, FieldShape shape, double scale) {
    return shape == FieldShape::plain ? std::max(48.0, texts + 20) : std::max(56.0, texts + 15 * scale + 16);
}

}  // namespace

// Shares heightAround() with frameHeight(), so the two agree for a field of one line that isn't
// compact and keeps the usual inputStyle().
double fieldHeight(const Look& look, FieldShape shape) {
    return heightAround(lineHeight({inputSize, TextWeight::strong}, look.textScale), shape, look.textScale);
}

FieldFrame::FieldFrame(const QString& key, FieldDecoration decoration, QWidget* parent)
    : Control(key, parent), decoration_(std::move(decoration)), floating_([this] { update(); }) {
    // Read from the member, because the parameter has been moved from by now.
    setAccessibleName(decoration_.label);
}

void FieldFrame::setDecoration(FieldDecoration decoration) {
    if (decoration == decoration_) return;
    decoration_ = std::move(decoration);
    setAccessibleName(decoration_.label);
    // Without a label the hint has to name the input for a screen reader.
    if (input_) input_->setAccessibleName(decoration_.label.isEmpty() ? decoration_.hint : decoration_.label);
    sizeChanged();
    arrange();
    dressInput();
    update();
}

// The form's error is kept even while a slip covers it, and shows again once the slip is emptied.
void FieldFrame::setError(const QString& error) {
    formError_ = error;
    showError();
}

void FieldFrame::setSlip(const QString& slip) {
    slip_ = slip;
    showError();
}

void FieldFrame::showError() {
    // With the form's error "A" and the slip "B" this gives "B"; after setSlip("") it gives "A"
    // again.
    const QString& error = slip_.isEmpty() ? formError_ : slip_;
    if (error == error_) return;
    error_ = error;
    if (input_) input_->setAccessibleDescription(error);
    // The error's line adds to the height, and its mark takes room from the input.
    sizeChanged();
    arrange();
    stateChanged();
    // Comes last, so that a listener finds the frame already arranged for the new error.
    emit errorChanged(error_);
}

// The frame becomes the parent, and its event filter notices when the widget is shown or hidden.
// The list keeps a plain pointer, so the widget has to live as long as the frame.
void FieldFrame::addTrailing(QWidget* widget, const QWidget* before) {
    widget->setParent(this);
    widget->installEventFilter(this);
    // With no widget to go before, or one that isn't in the list, the search ends at the list's
    // end and the new one is appended.
    trailing_.insert(std::ranges::find(trailing_, before), widget);
    arrange();
}

void FieldFrame::setOnAccent(bool onAccent) {
    isOnAccent_ = onAccent;
    dressInput();
    stateChanged();
}

void FieldFrame::setCompact(bool compact) {
    isCompact_ = compact;
    sizeChanged();
    dressInput();
    arrange();
}

void FieldFrame::setMarked(bool marked) {
    if (marked == isMarked_) return;
    isMarked_ = marked;
    stateChanged();
}

// Runs the virtual dressInput(), so a derived field calls this when its own pointer to the input
// is already set, as KitTextField does in the body of its constructor. The focus proxy sends focus
// given to the frame on to the input.
void FieldFrame::setInput(QWidget* input) {
    input_ = input;
    input_->setParent(this);
    input_->setAccessibleName(decoration_.label.isEmpty() ? decoration_.hint : decoration_.label);
    input_->installEventFilter(this);
    setFocusProxy(input_);
    dressInput();
    arrange();
}

void FieldFrame::setFilled(bool filled) {
    // Text inputs report at each change of their text; only the step between empty and filled
    // moves the label.
    if (filled == filled_) return;
    filled_ = filled;
    stateChanged();
}

void FieldFrame::setLines(int lines) {
    lines_ = lines;
    sizeChanged();
    arrange();
}

TextStyle FieldFrame::inputStyle() const {
    const SurfaceTheme& theme = look().surface();
    const int size = isCompact_ ? 12 : inputSize;
    // The accent goes before the disabled state: on a banner the text keeps its colour in both.
    if (isOnAccent_) return {size, TextWeight::strong, theme.onAccent};
    return {size, TextWeight::strong, isEnabled() ? theme.ink : fadedThemeColor(theme)};
}

QPalette FieldFrame::inputColours() const {
    const SurfaceTheme& theme = look().surface();
    QPalette colours;
    // The frame paints the ground itself, and an opaque input would cover it.
    colours.setColor(QPalette::Base, Qt::transparent);
    colours.setColor(QPalette::Text, inputStyle().colour);
    // An error colours the hint and shows it at full strength, which matters where
    // setErrorInside() leaves no line below. On the accent the hint keeps its colour.
    const QColor hint = isOnAccent_        ? theme.onAccent
                        : error_.isEmpty() ? theme.inkMuted
                                           : theme.dangerTone.ink;
    colours.setColor(QPalette::PlaceholderText, withOpacity(hint, isOnAccent_        ? 0.6
                                                                  : error_.isEmpty() ? 0.8
                                                                                     : 1));
    colours.setColor(QPalette::Highlight, isOnAccent_ ? theme.accentDeep : look().theme->accentGround);
    colours.setColor(QPalette::HighlightedText, theme.onAccent);
    return colours;
}

QString FieldFrame::dressText(QWidget* input) const {
    const Look& look = this->look();
    const TextStyle style = inputStyle();
    const QFont font = fontOf(style, look.scale * look.textScale);
    if (input->font() != font) input->setFont(font);
    const QPalette colours = inputColours();
    if (input->palette() != colours) input->setPalette(colours);
    // In an empty field without focus the label lies where the hint would stand, so the hint waits
    // for the focus.
    const bool showsHint = decoration().label.isEmpty() || inputHasFocus();
    return showsHint ? decoration().hint : QString();
}

bool FieldFrame::inputHasFocus() const {
    return input_ ? input_->hasFocus() : hasFocus();
}

bool FieldFrame::isRaised() const {
    return isEnabled() && error_.isEmpty() && (filled_ || isHovered() || underMouse() || inputHasFocus());
}

// It lies in the page.
const Shadows* FieldFrame::shadows() const {
    return nullptr;
}

void FieldFrame::stateChanged() {
    Control::stateChanged();
    // The target is 1 with a value or the focus and 0 without; paint() reads the way between them
    // from floating_.
    const bool floats = filled_ || inputHasFocus();
    floating_.to(floats ? 1 : 0, {isVisible() ? 120 : 0});
    // The hint would stand on the label otherwise.
    if (input_) dressInput();
}

double FieldFrame::frameHeight() const {
    const double scale = look().textScale;
    const double text = lineHeight(inputStyle(), scale) * lines_;
    // A compact field has this height whatever its label and number of lines.
    if (isCompact_) return 32 * scale;
    return heightAround(text, decoration_.label.isEmpty() ? FieldShape::plain : FieldShape::labelled, scale);
}

double FieldFrame::errorHeight(double width) const {
    if (!marksError()) return 0;
    // The gap of 8 and the width less side() are the same as in paint(); if they differed, the
    // text could wrap into more lines than there is room for.
    return 8 + errorLineHeight(look(), error_, width - side());
}

QSizeF FieldFrame::wishedSize() const {
    double width = 240;
    if (decoration_.label.isEmpty() && !isCompact_) {
        // The field's own width cancels out here, so only the sides, the icon and what stands at
        // the end remain. With sides of 16 and nothing else that is 32, and a hint 300 wide asks
        // for 32 + 300 + 4 = 336.
        const double around = box().width() - inputBox().width();
        width = std::max(width,
                         std::ceil(around + textWidth(decoration_.hint, inputStyle(), look().textScale)) + 4);
    }
    return {width, frameHeight() + errorHeight(width)};
}

QSizeF FieldFrame::leastSize() const {
    return {96, frameHeight()};
}

std::optional<double> FieldFrame::heightAt(double width) const {
    // Without an error line the height doesn't depend on the width; with one, the text may wrap.
    if (!marksError()) return std::nullopt;
    return frameHeight() + errorHeight(width);
}

QRectF FieldFrame::surfaceBox() const {
    // Leaves out the error line, so that the fill and the focus mark end above it.
    return {0, 0, box().width(), frameHeight()};
}

std::optional<FocusMark> FieldFrame::focusMark() const {
    const SurfaceTheme& theme = look().surface();
    const QColor colour = !error_.isEmpty() ? theme.dangerSolid
                          : isOnAccent_     ? withOpacity(theme.onAccent, 0.8)
                                            : theme.accent;
    return FocusMark{surfaceBox(), radius(), 0, colour};
}

// At the end a mark takes 28, a button 24 wide takes 28 with its gap, and a suffix 10 wide takes
// 16: together 72. arrange() steps by the same 28 and 4.
double FieldFrame::trailingWidth() const {
    const Look& look = this->look();
    double width = marksError() ? 28 : 0;
    for (const QWidget* widget : trailing_) {
        // isHidden() and not isVisible(): before the field is on screen no child is visible, yet
        // its room has to count.
        if (!widget->isHidden()) width += look.units(widget->sizeHint().width()) + 4;
    }
    if (!decoration_.suffix.isEmpty())
        width += textWidth(decoration_.suffix, inputStyle(), look.textScale) + 6;
    return width;
}

QRectF FieldFrame::inputBox() const {
    const QRectF surface = surfaceBox();
    const double left = side() + (decoration_.icon ? iconSize + 10 : 0);
    const double text = lineHeight(inputStyle(), look().textScale) * lines_;
    // A labelled field keeps its text 6 above the bottom edge, which leaves the top to the label:
    // in a height of 56 a text of 20 runs from 30 to 50. Without a label it is centred.
    const double top =
        decoration_.label.isEmpty() ? (surface.height() - text) / 2 : surface.height() - text - 6;
    return {left, top, surface.width() - left - side() - trailingWidth(), text};
}

void FieldFrame::arrange() {
    const Look& look = this->look();
    const QRectF input = inputBox();
    // Qt's inputs keep two pixels free at their sides.
    if (input_) {
        input_->setGeometry(look.px(input.x()) - 2, look.px(input.y()), look.px(input.width()) + 4,
                            look.px(input.height()));
    }
    // From the right edge inwards, so the last widget in the list stands outermost. It ends 12
    // from the edge, or 40 beside a mark, which itself begins at 32.
    double right = surfaceBox().width() - 12 - (marksError() ? 28 : 0);
    for (auto widget = trailing_.rbegin(); widget != trailing_.rend(); ++widget) {
        if ((*widget)->isHidden()) continue;
        const QSize size = (*widget)->sizeHint();
        right -= look.units(size.width());
        (*widget)->setGeometry(look.px(right), (look.px(frameHeight()) - size.height()) / 2, size.width(),
                               size.height());
        right -= 4;
    }
}

void FieldFrame::resizeEvent(QResizeEvent*) {
    arrange();
    // What is wrong is said below it, where the page may have been cut.
    const QWidget* focus = QApplication::focusWidget();
    // Only the field with the focus scrolls the page, or several wrong ones would pull it about
    // between them.
    const bool isAttended = focus && (focus == this || isAncestorOf(focus));
    if (!error_.isEmpty() && isAttended) revealInScrollArea(this, box());
}

bool FieldFrame::event(QEvent* event) {
    // Control goes first, so that what follows sees the state after the event.
    const bool result = Control::event(event);
    if (event->type() == lookChangeEvent() || event->type() == QEvent::Show) {
        dressInput();
        arrange();
    }
    // The fill depends on the hover through isRaised().
    if (event->type() == QEvent::HoverEnter || event->type() == QEvent::HoverLeave) stateChanged();
    return result;
}

bool FieldFrame::eventFilter(QObject* object, QEvent* event) {
    const auto type = event->type();
    if (object == input_ && (type == QEvent::FocusIn || type == QEvent::FocusOut)) {
        // After the input has taken note of it.
        QMetaObject::invokeMethod(
            this, [this] { stateChanged(); }, Qt::QueuedConnection);
    }
    // A trailing widget that comes or goes changes the room for the input and the place of its
    // neighbours.
    if (object != input_ && (type == QEvent::ShowToParent || type == QEvent::HideToParent)) arrange();
    return Control::eventFilter(object, event);
}

void FieldFrame::mousePressEvent(QMouseEvent* event) {
    if (hasWork()) return Control::mousePressEvent(event);
    // A press on the label, the icon or the free space around the input starts the typing too.
    if (input_ && isEnabled()) input_->setFocus(Qt::MouseFocusReason);
}

void FieldFrame::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    const QRectF surface = surfaceBox();
    // The first case that fits wins: a marked field with an error is painted as an error, and a
    // disabled one doesn't show its mark.
    const QColor fill = !error_.isEmpty() ? theme.dangerTone.wash
                        : isOnAccent_     ? withOpacity(theme.onAccent, inputHasFocus() ? 0.22 : 0.14)
                        : !isEnabled()    ? withOpacity(theme.well, 0.6)
                        : isMarked_       ? theme.accentTint
                        : isRaised()      ? theme.card
                                          : mixed(theme.card, theme.well, 0.4);
    isOnAccent_ ? canvas.fill(surface, radius(), fill) : paintFieldGround(canvas, surface, radius(), fill);

    const QColor quiet = isOnAccent_   ? withOpacity(theme.onAccent, 0.78)
                         : isEnabled() ? theme.inkMuted
                                       : fadedThemeColor(theme);
    const QRectF input = inputBox();
    if (decoration_.icon) {
        canvas.icon({side(), surface.center().y() - iconSize / 2, iconSize, iconSize}, *decoration_.icon,
                    quiet);
    }
    if (!decoration_.label.isEmpty()) {
        // Between its place as a placeholder and the small line above the value.
        const double up = floating_.value();
        // The stronger colour and weight come when the label is past half of its way.
        const QColor colour = up > 0.5 && inputHasFocus() && error_.isEmpty() && !isOnAccent_
                                  ? canvas.colours().accentText
                                  : quiet;
        const TextStyle small{12, up > 0.5 ? TextWeight::bold : TextWeight::strong, colour, 1.25};
        // The small label is 12 high and the waiting one 15, so the scale runs from 1.25 down to
        // 1; halfway it is 1.125, a size of 13.5.
        const double scale = 1 + (1 - up) * (15.0 / 12 - 1);
        const double height = canvas.height(small) * scale;
        // In a field of several lines it waits where the first one begins.
        const double still = lines_ > 1 ? 16 : (surface.height() - height) / 2;
        // In one line it glides from the middle to 7 below the top edge. A label 15 high is drawn
        // 18.75 high while it waits, so in a frame of 56 it starts at about 18.6.
        const double top = still * (1 - up) + 7 * up;
        paintText(canvas.painter,
                  {input.left(), top, input.width() + (up < 0.5 ? trailingWidth() : 0), height},
                  decoration_.label, small, {}, canvas.look.textScale * scale);
    }
    // While the label waits in the empty field, a suffix would stand beside no value.
    if (!decoration_.suffix.isEmpty() && (filled_ || inputHasFocus() || decoration_.label.isEmpty())) {
        const TextStyle style = withColour(inputStyle(), quiet);
        canvas.text(
            {input.right() + 6, input.top(), canvas.width(decoration_.suffix, style) + 1, input.height()},
            decoration_.suffix, style);
    }
    // Also ends here when the error is shown inside: the fill and the hint have told of it
    // already.
    if (!marksError()) return;
    paintStatusGlyph(canvas, StatusGlyphKind::problem,
                     {surface.right() - 32, surface.center().y() - 10, 20, 20});
    const double below = surface.bottom() + 8;
    paintErrorLine(canvas, {side(), below, box.width() - side(), box.height() - below}, error_);
}

// Gives the first slip that is found, or nothing when all could be read. Its field gets the focus
// and is scrolled into view.
std::optional<Refusal> endTyping(const QWidget& form) {
    std::optional<Refusal> unread;
    for (FieldFrame* field : form.findChildren<FieldFrame*>()) {
        // Fields hidden within the form are passed over. It is asked relative to the form, so a
        // form that isn't on screen itself still has its fields read.
        const QString slip = field->isVisibleTo(&form) ? field->endTyping() : QString();
        // No early end after the first slip: the fields behind it have to finish their typing as
        // well.
        if (slip.isEmpty() || unread) continue;
        unread = Refusal{slip, field->objectName()};
        // This reason makes a text input put its caret at the end, if nothing is selected.
        field->setFocus(Qt::OtherFocusReason);
        revealInScrollArea(field, field->box());
    }
    return unread;
}

}  // namespace zeq
