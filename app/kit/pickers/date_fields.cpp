#include "app/kit/pickers/date_fields.h"

#include "app/core/literals.h"

namespace zeq {

DateField::DateField(const QString& key, const QString& label, QWidget* parent)
    : SelectField(key, {.label = label}, parent) {
    setMark(KitIconName::calendar, &AppColors::accentText);
}

void DateField::setValue(std::optional<QDate> day) {
    day_ = day;
    setText(day ? formatSlashDate(*day) : QString());
}

void DateField::whenChanged(std::function<void(QDate)> call) {
    changed_ = std::move(call);
    whenPressed(changed_ ? Work([this] { return choose(); }) : Work());
}

Task<> DateField::choose() {
    const DatePrompt prompt{.title = decoration().label, .bounds = bounds_};
    const auto day = co_await pickDate(this, day_.value_or(prompt.today), prompt);
    if (day) changed_(*day);
}

DateRangeField::DateRangeField(const QString& key, const QString& title, QWidget* parent)
    : Control(key, parent), title_(title), range_{today(), today()} {
    setAccessibleName(title);
}

void DateRangeField::setRange(DateRange range) {
    change(range_, range);
}

void DateRangeField::whenChanged(std::function<void(DateRange)> call) {
    changed_ = std::move(call);
    whenPressed(changed_ ? Work([this] { return choose(); }) : Work());
}

Task<> DateRangeField::choose() {
    const DatePrompt prompt{.title = title_, .bounds = bounds_};
    const auto range = co_await showDateRangePicker(this, range_, prompt);
    if (range) changed_(*range);
}

TextStyle DateRangeField::style() const {
    const SurfaceTheme& theme = look().surface();
    return {15,  TextWeight::bold, hasWork() && isEnabled() ? theme.ink : fadedThemeColor(theme), 1.3, 0,
            true};
}

QSizeF DateRangeField::wishedSize() const {
    const double scale = look().textScale;
    const double text = textWidth(formatDateRange(range_), style(), scale);
    return {std::ceil(text) + 1 + 14 + 18 + 8 + 14, std::max(48.0, lineHeight(style(), scale) + 16)};
}

const Shadows* DateRangeField::shadows() const {
    return &look().surface().shadowCard;
}

void DateRangeField::paint(Canvas& canvas, QRectF box) {
    canvas.fill(box, radius(), mixed(canvas.surface().card, canvas.surface().accentWash, hover()));
    canvas.icon({14, box.center().y() - 9, 18, 18}, KitIconName::calendar, canvas.colours().accentText);
    canvas.text(box.adjusted(14 + 18 + 8, 0, -14, 0), formatDateRange(range_), style(),
                {.fit = TextFit::shrink});
}

}  // namespace zeq
