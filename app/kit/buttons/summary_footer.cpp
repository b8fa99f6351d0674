/*
 * Shows summary figures and one primary action on an accent ground, and draws that action's button
 * as well. isBeside decides whether the action stands right of the figures or below them;
 * heightAt, arrange and paint all ask it, so the height, the action's place and the figures agree.
 * Lengths are in the look's units: the action's size hint and position are converted on the way
 * in, and its geometry on the way out. setRows carries running counts over to the new rows by key.
 */
#include "app/kit/buttons/summary_footer.h"

#include <QPaintEvent>

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double rowGap = 56;
constexpr double aboveGap = 24;
/// Longer reasons go on below.
constexpr double widestReason = 280;
const TextStyle labelStyle{14, TextWeight::strong, {}, 1.3};
const TextStyle reasonStyle{13, TextWeight::strong, {}, 1.3};

TextStyle valueStyle(bool wide) {
    return {wide ? 32 : 24, TextWeight::heavy, {}, 1.15, wide ? -0.8 : -0.4};
}

}  // namespace

PanelPrimaryAction::PanelPrimaryAction(const QString& key, const QString& label, KitIconName icon,
                                       QWidget* parent)
    : Control(key, parent), label_(label), icon_(icon) {
    setAccessibleName(label);
}

void PanelPrimaryAction::setLabel(const QString& label) {
    if (change(label_, label)) setAccessibleName(label);
}

void PanelPrimaryAction::setHint(const QString& hint) {
    change(hint_, hint);
}

// A frame in the accent's colour can't be seen on the accent.
std::optional<FocusMark> PanelPrimaryAction::focusMark() const {
    std::optional<FocusMark> mark = Control::focusMark();
    if (mark) mark->colour = look().surface().onAccent;
    return mark;
}

const Shadows* PanelPrimaryAction::shadows() const {
    return canAct() ? &look().surface().shadowOnAccent : nullptr;
}

double PanelPrimaryAction::contentWidth() const {
    const double scale = look().textScale;
    const double hint = hint_.isEmpty() ? 0 : 8 + textWidth(hint_, reasonStyle, scale);
    // The 28 is the icon of 20 and a gap of 8. The hint counts whenever it has text, whatever
    // showsHint says, so hiding it doesn't change the wished width.
    return 28 + std::ceil(textWidth(label_, labelStyle({}), scale)) + hint + 2;
}

QSizeF PanelPrimaryAction::wishedSize() const {
    const double scale = look().textScale;
    const double reason = std::ceil(textWidth(blockedReason(), reasonStyle, scale)) + 2;
    // A reason may widen the button up to 280 and wraps beyond that. With content of 150 and a
    // reason of 400 the width is 48 + 280 = 328.
    const double width = std::max(contentWidth(), std::min(reason, widestReason));
    const double lines = lineHeight(labelStyle({}), scale) + reasonHeight(width);
    return {48 + width, std::max(64.0, lines + 20)};
}

double PanelPrimaryAction::reasonHeight(double width) const {
    return blockedReason().isEmpty() ? 0
                                     : textHeight(blockedReason(), reasonStyle, width, 0, look().textScale);
}

void PanelPrimaryAction::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    canvas.fill(box, radius(), withOpacity(theme.onAccent, canAct() ? 1 : 0.82));
    if (hover() > 0) canvas.fill(box, radius(), withOpacity(theme.accentDeep, 0.08 * hover()));
    // White stays white in the dark theme too: its own deep accent is made for this ground.
    const QColor ink = withOpacity(theme.accentDeep, canAct() ? 1 : 0.6);
    const double line = canvas.height(labelStyle(ink));
    const double room = box.width() - 24;
    // Measured again for the real width, which may differ from the wished one and break the lines
    // elsewhere.
    const double reason = reasonHeight(room);
    const double scale = std::min(1.0, room / contentWidth());
    const double hint = showsHint() ? 8 + canvas.width(hint_, reasonStyle) : 0;
    const double label = canvas.width(label_, labelStyle(ink));
    QPainter& painter = canvas.painter;
    painter.save();
    // The label moves up by half the reason's height, so both together are centred. With a line of
    // 20 and a reason of 18 the label spans -19 to 1 around the middle and the reason 1 to 19.
    painter.translate(box.center() - QPointF(0, reason / 2));
    painter.scale(scale, scale);
    double x = -(28 + label + hint) / 2;
    canvas.icon({x, -10, 20, 20}, icon_, ink);
    x += 28;
    canvas.text({x, -line / 2, label + 2, line}, label_, labelStyle(ink), {.fit = TextFit::overflow});
    if (showsHint()) {
        canvas.text({x + label + 8, -line / 2, hint, line}, hint_,
                    withColour(reasonStyle, withOpacity(theme.accentDeep, 0.72)), {.fit = TextFit::overflow});
    }
    painter.restore();
    if (reason == 0) return;
    canvas.text({box.left() + 12, box.center().y() + line / 2 - reason / 2, room, reason}, blockedReason(),
                withColour(reasonStyle, withOpacity(theme.accentDeep, 0.9)),
                {.alignment = Qt::AlignCenter, .lines = 0});
}

PanelSummaryFooter::PanelSummaryFooter(PanelPrimaryAction* action, QWidget* parent)
    : Control(u"action-bar"_s, parent), action_(action) {
    // The footer owns the action from here on and deletes it as its child. Changing the parent
    // hides a widget, so it has to be shown again.
    action_->setParent(this);
    action_->show();
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Minimum);
    shineOnce(this, 22);
    sizeChanged();
}

void PanelSummaryFooter::setRows(std::vector<SummaryRow> rows) {
    std::vector<Figure> figures;
    for (SummaryRow& row : rows) {
        // The key is how a row finds its earlier figure; rows without one are recognised by their
        // label.
        if (row.key.isEmpty()) row.key = u"figure-"_s + row.label;
        const auto known =
            std::ranges::find_if(figures_, [&](const Figure& each) { return each.row.key == row.key; });
        Figure figure;
        // The count moves over, so a changed figure goes on from what it shows now. If two rows
        // share a key, the first takes the count and the second gets a new one.
        if (known != figures_.end()) figure.count = std::move(known->count);
        if (row.target && !figure.count) {
            figure.count = std::make_unique<CountUp>([this] { update(); }, *row.target);
        }
        if (row.target) figure.count->set(*row.target);
        figure.row = std::move(row);
        figures.push_back(std::move(figure));
    }
    // Only now may the old figures go, as the loop searches them and takes their counts.
    figures_ = std::move(figures);
    QStringList spoken;
    for (const Figure& figure : figures_)
        spoken << figure.row.label + u' ' + figure.row.value;
    // Screen readers get the final values, not the numbers passed through while counting.
    setAccessibleName(spoken.join(u", "_s));
    sizeChanged();
    update();
}

QString PanelSummaryFooter::shownText(const Figure& figure) const {
    const SummaryRow& row = figure.row;
    // The target has to be tested first, because a figure without one may have no count. Once the
    // count arrives, the row's own text is shown instead of a formatted number.
    if (!row.target || !row.format || figure.count->shown() == *row.target) return row.value;
    return row.format(figure.count->shown());
}

double PanelSummaryFooter::figureHeight(bool wide) const {
    return lineHeight(labelStyle, look().textScale) + lineHeight(valueStyle(wide), look().textScale);
}

double PanelSummaryFooter::figureWidth(const Figure& figure, bool wide) const {
    const double scale = look().textScale;
    // Measured with the final value, so the layout stands still while the number runs. A wider
    // number on the way is shrunk by paintFigure.
    return std::ceil(std::max(textWidth(figure.row.label, labelStyle, scale),
                              textWidth(figure.row.value, valueStyle(wide), scale))) +
           2;
}

double PanelSummaryFooter::actionHeight() const {
    return look().units(action_->sizeHint().height());
}

double PanelSummaryFooter::figuresWidth(double gap) const {
    // Starting at minus one gap leaves gaps only between figures: 100 and 120 with a gap of 24
    // give 244.
    double width = -gap;
    for (const Figure& figure : figures_)
        width += figureWidth(figure, true) + gap;
    return width;
}

bool PanelSummaryFooter::isBeside(double width) const {
    const double action = look().units(action_->sizeHint().width());
    return figures_.empty() ? isWide(width)
                            : isWide(width) && 24 + figuresWidth(aboveGap) + 16 + action + 16 <= width;
}

double PanelSummaryFooter::figuresScale(double width) const {
    // Needs at least one figure, since figuresWidth is negative without any; heightAt and paint
    // check that first. At a width of 540, figures of 600 are scaled to 500 / 600, about 0.83.
    return std::min(1.0, (width - 24 - 16) / figuresWidth(aboveGap));
}

std::optional<double> PanelSummaryFooter::heightAt(double width) const {
    // Side by side the higher of the two counts, with 16 above and below. Stacked, both are added
    // with 12 between them.
    if (isBeside(width)) return std::max(figureHeight(true), actionHeight()) + 32;
    const double figures = figures_.empty() ? 0
                           : isWide(width)  ? figureHeight(true) * figuresScale(width) + 12
                                            : figureHeight(false) + 12;
    return 32 + figures + actionHeight();
}

QSizeF PanelSummaryFooter::wishedSize() const {
    const double width =
        24 + figuresWidth(rowGap) + 2 * rowGap + 16 + look().units(action_->sizeHint().width());
    // heightAt has a value on every path here, so it can be read without a check.
    return {width, *heightAt(width)};
}

QSizeF PanelSummaryFooter::leastSize() const {
    return {240, *heightAt(560)};
}

void PanelSummaryFooter::arrange() {
    const Look& look = this->look();
    const QRectF box = this->box();
    QRectF place;
    if (isBeside(box.width())) {
        const double width = look.units(action_->sizeHint().width());
        place = {box.right() - 16 - width, box.center().y() - actionHeight() / 2, width, actionHeight()};
    } else {
        place = {16, box.bottom() - 16 - actionHeight(), box.width() - 32, actionHeight()};
    }
    // The place was worked out in units, while widget geometry is in pixels.
    action_->setGeometry(QRectF(place.topLeft() * look.scale, place.size() * look.scale).toRect());
}

void PanelSummaryFooter::resizeEvent(QResizeEvent*) {
    arrange();
}

bool PanelSummaryFooter::event(QEvent* event) {
    // A layout request also comes when the action's size hint changes, for instance with a new
    // label. That can move it from beside the figures to below them, so height and place are both
    // renewed.
    if (event->type() == QEvent::LayoutRequest || event->type() == lookChangeEvent()) {
        sizeChanged();
        arrange();
    }
    return Control::event(event);
}

void PanelSummaryFooter::paintFigure(Canvas& canvas, QRectF box, const Figure& figure, bool wide,
                                     Qt::Alignment side) const {
    const QColor white = canvas.surface().onAccent;
    const double label = canvas.height(labelStyle);
    canvas.text({box.left(), box.top(), box.width(), label}, figure.row.label,
                withColour(labelStyle, withOpacity(white, 0.78)), {.alignment = side | Qt::AlignTop});
    canvas.text({box.left(), box.top() + label, box.width(), box.height() - label}, shownText(figure),
                withColour(valueStyle(wide), withOpacity(white, figure.row.muted ? 0.78 : 1)),
                {.alignment = side | Qt::AlignTop, .fit = TextFit::shrink});
}

void PanelSummaryFooter::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, radius(), diagonalAccentGradient(canvas.surface(), box));
    if (figures_.empty()) return;
    if (!isWide(box.width())) {
        // A narrow footer has room for the first and the last figure only. At a width of 340 each
        // gets (340 - 32 - 12) / 2 = 148, and the second starts at 176 and ends 16 before the
        // edge.
        const double half = (box.width() - 32 - 12) / (figures_.size() > 1 ? 2 : 1);
        const QRectF first(16, 16, half, figureHeight(false));
        paintFigure(canvas, first, figures_.front(), false, Qt::AlignLeft);
        if (figures_.size() > 1) {
            paintFigure(canvas, first.translated(half + 12, 0), figures_.back(), false, Qt::AlignRight);
        }
        return;
    }
    const bool beside = isBeside(box.width());
    // Beside the action, the room ends 16 before its left edge, so arrange must have placed it by
    // now.
    const double room = (beside ? canvas.look.units(action_->x()) : box.width()) - 24 - 16;
    const double scale = beside ? 1 : figuresScale(box.width());
    // What the figures leave over is shared among the gaps. In a room of 500, three figures of 300
    // together leave 100 for each of the two gaps, which is then capped at 56. Dividing by the
    // scale is needed because the figures are laid out before shrinking.
    const double spare =
        figures_.size() < 2 ? 0 : (room / scale - figuresWidth(0)) / double(figures_.size() - 1);
    const double gap = std::min(rowGap, spare);
    const double height = figureHeight(true);
    canvas.painter.translate(24, beside ? box.center().y() : 16 + height * scale / 2);
    canvas.painter.scale(scale, scale);
    double x = 0;
    for (const Figure& figure : figures_) {
        const double width = figureWidth(figure, true);
        paintFigure(canvas, {x, -height / 2, width, height}, figure, true, Qt::AlignLeft);
        x += width + gap;
    }
}

void PanelSummaryFooter::paintEvent(QPaintEvent* event) {
    // The base class has to finish first: its painter must be closed before another one opens on
    // this widget, and the shadows belong on top of the painted ground. Child widgets are painted
    // afterwards, so the action covers its own shadow.
    Control::paintEvent(event);
    QPainter painter(this);
    paintShadowsBelow(this, painter, event->rect());
}

}  // namespace zeq
