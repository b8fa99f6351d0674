#include "app/shell/ui/step_indicator.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double rowGap = 12;
const TextStyle titleStyle{18, TextWeight::heavy, {}, 1.3};
const TextStyle descriptionStyle{13, TextWeight::strong, {}, 1.3};
const TextStyle stripStyle{13, TextWeight::heavy, {}, 1.3};
constexpr double markerCell = 44;

const QString& stripName(const StepItem& step) {
    return step.shortTitle.isEmpty() ? step.title : step.shortTitle;
}

}  // namespace

StepIndicator::StepIndicator(Form form, std::vector<StepItem> steps, QWidget* parent)
    : Control({}, parent), form_(form), steps_(std::move(steps)), place_([this] {
          update();
          updateShadowOf(this);
      }) {
    setSizePolicy(QSizePolicy::Preferred, form == Form::column ? QSizePolicy::Expanding : QSizePolicy::Fixed);
}

void StepIndicator::setCurrent(int current) {
    current_ = current;
    place_.to(highlighted(), {isVisible() ? 300 : 0});
    update();
}

QString StepIndicator::accessibleValue() const {
    const StepItem& step = steps_[static_cast<size_t>(highlighted())];
    return u"%1/%2 %3"_s.arg(highlighted() + 1).arg(count()).arg(step.title);
}

QSizeF StepIndicator::wishedSize() const {
    const double scale = look().textScale;
    if (form_ == Form::strip) return {320, std::max(48.0, lineHeight(stripStyle, scale) + 24)};
    return {300, count() * std::max(96.0, 28 + 4 + 48 * scale) + (count() - 1) * rowGap};
}

QSizeF StepIndicator::leastSize() const {
    return form_ == Form::strip ? QSizeF(160, wishedSize().height())
                                : QSizeF(140, count() * 56 + (count() - 1) * rowGap);
}

void StepIndicator::paintMarker(Canvas& canvas, QRectF circle, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    // On the way to the next step colours and marks go along with the light.
    const double way = place_.isMoving() ? place_.value() - index : current_ - index;
    const bool done = way > 0.5;
    const double light = std::max(0.0, 1 - std::abs(way));
    const bool active = !done && light >= 0.5;
    if (active) canvas.shadow(circle, 999, theme.shadowAccent);
    const AppTheme& all = *canvas.look.theme;
    canvas.fill(circle, 999, mixed(way > 0 ? theme.accentTint : theme.well, all.accentGround, light));
    canvas.hairline(circle, 999, withOpacity(way > 0 ? theme.accentLine : all.wellLine, 1 - light));
    if (done) {
        const double size = circle.width() / 2;
        canvas.icon({circle.center() - QPointF(size, size) / 2, QSizeF(size, size)}, KitIconName::check,
                    theme.accent);
        return;
    }
    const TextStyle number{qRound(0.42 * circle.width()),
                           TextWeight::heavy,
                           active ? theme.onAccent : theme.inkMuted,
                           1,
                           0,
                           true};
    paintText(canvas.painter, circle, QString::number(index + 1), number,
              {.alignment = Qt::AlignCenter, .fit = TextFit::overflow});
}

void StepIndicator::paintColumnRow(Canvas& canvas, QRectF row, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    const StepItem& step = steps_[static_cast<size_t>(index)];
    paintMarker(canvas, {row.left() + 18, row.center().y() - 22, 44, 44}, index);
    const double title = canvas.height(titleStyle);
    const double description = canvas.height(descriptionStyle);
    QRectF text(row.left() + 78, row.center().y() - (title + 4 + description) / 2, row.width() - 96, title);
    canvas.text(text, step.title, withColour(titleStyle, index <= current_ ? theme.ink : theme.inkMuted),
                {.fit = TextFit::shrink});
    text.translate(0, title + 4);
    text.setHeight(description);
    canvas.text(text, step.description, withColour(descriptionStyle, theme.inkMuted),
                {.fit = TextFit::shrink});
}

double StepIndicator::stripNameWidth(int index) const {
    return textWidth(stripName(steps_[static_cast<size_t>(index)]), stripStyle, look().textScale) + 1;
}

bool StepIndicator::showsAllNames() const {
    const double room = (box().width() - 8) / count() - 16 - 26;
    for (int i = 0; i < count(); ++i) {
        if (stripNameWidth(i) > room) return false;
    }
    return true;
}

QRectF StepIndicator::stripCell(int index) const {
    const QRectF inside = box().adjusted(4, 4, -4, -4);
    if (showsAllNames()) {
        const double width = inside.width() / count();
        return {inside.left() + index * width, inside.top(), width, inside.height()};
    }
    const double left = inside.left() + index * markerCell;
    const double rest = inside.width() - (count() - 1) * markerCell;
    if (index == highlighted()) return {left, inside.top(), rest, inside.height()};
    const double moved = index > highlighted() ? rest - markerCell : 0;
    return {left + moved, inside.top(), markerCell, inside.height()};
}

void StepIndicator::paintStripCell(Canvas& canvas, QRectF cell, int index) const {
    const SurfaceTheme& theme = canvas.surface();
    if (index != highlighted() && !showsAllNames()) {
        return paintMarker(canvas, {cell.center() - QPointF(10, 10), QSizeF(20, 20)}, index);
    }
    const QString& title = stripName(steps_[static_cast<size_t>(index)]);
    const double text = std::min(stripNameWidth(index), cell.width() - 8 - 26);
    const double left = cell.center().x() - (26 + text) / 2;
    paintMarker(canvas, {left, cell.center().y() - 10, 20, 20}, index);
    canvas.text({left + 26, cell.top(), text, cell.height()}, title,
                withColour(stripStyle, index == current_ ? theme.ink : theme.inkMuted),
                {.fit = TextFit::shrink});
}

QRectF StepIndicator::highlight() const {
    const QRectF all = box();
    if (form_ == Form::strip) {
        const int before = qFloor(place_.value());
        const QRectF from = stripCell(before);
        const QRectF to = stripCell(std::min(before + 1, count() - 1));
        return between(from, to, place_.value() - before);
    }
    const double height = (all.height() - (count() - 1) * rowGap) / count();
    return {0, place_.value() * (height + rowGap), all.width(), height};
}

// The column has no ground of its own, so its highlight's shadow lies on what is below.
std::vector<ShadowCaster::Cast> StepIndicator::partShadows() const {
    if (form_ == Form::strip) return {};
    return {partCast(highlight(), 18, look().surface().shadowCard)};
}

void StepIndicator::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    if (form_ == Form::strip) {
        canvas.well(box, 14);
        canvas.shadow(highlight(), 10, theme.shadowCard);
        canvas.fill(highlight(), 10, theme.card);
        for (int i = 0; i < count(); ++i)
            paintStripCell(canvas, stripCell(i), i);
        return;
    }
    const double height = (box.height() - (count() - 1) * rowGap) / count();
    canvas.fill(highlight(), 18, theme.card);
    for (int i = 0; i < count(); ++i)
        paintColumnRow(canvas, {0, i * (height + rowGap), box.width(), height}, i);
}

}  // namespace zeq
