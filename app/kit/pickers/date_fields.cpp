/*
 * Reads a day from the keyboard or a calendar, and a range of days from a calendar alone. Keys
 * collect in typed_ through type(); settle() has readDate() turn that text into a day, or refuses
 * it. After type() at most one of typed_ and ended_ holds text: a day still being written, or one
 * just completed. Neither field stores what it reports: changed_ gets the new value, and day_ or
 * range_ follows when the owner calls setValue() or setRange().
 */
#include "app/kit/pickers/date_fields.h"

#include <QKeyEvent>
#include <QRegularExpression>

#include "app/core/day_text.h"
#include "app/core/elapsed.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

/// Without a year it is this year's, and around New Year the next or the last one's.
std::optional<QDate> nearDay(int month, int dayOfMonth, const DayBounds& bounds) {
    // The first year whose day exists, is allowed and is less than three months old wins. On
    // 2026-12-20 "1/5" is too old as 2026-01-05 and becomes 2027-01-05. On 2026-01-10 "12/31"
    // becomes 2025-12-31 if the bounds allow no day after today.
    for (const int years : {0, 1, -1}) {
        const QDate day(today().year() + years, month, dayOfMonth);
        if (day.isValid() && bounds.allow(day) && day > today().addMonths(-3)) return day;
    }
    return std::nullopt;
}

/// "26/12/31", unless somebody who begins with the day may have meant another one.
std::optional<QDate> shortDay(int first, int month, int last) {
    const auto near = [month](int year, int dayOfMonth) {
        const QDate day(2000 + year, month, dayOfMonth);
        return day.isValid() && std::abs(day.year() - today().year()) < 2 ? std::optional(day) : std::nullopt;
    };
    // Read year first and day first; a reading counts when its year is at most one away from this
    // one. In 2026 "26/12/31" passes, as 2031 is too far off; "26/12/27" is refused, as 2027-12-26
    // fits too; "26/12/26" passes, as both agree.
    const auto day = near(first, last), turned = near(last, first);
    return turned && turned != day ? std::nullopt : day;
}

/// As a person types it: "2026/12/31", "2026-1-5", "20261231", "26/12/31", "12/31".
std::optional<QDate> readDate(const QString& text, const DayBounds& bounds) {
    static const QRegularExpression whole(
        u"\\A([0-9]{4})(?:[-/.]([0-9]{1,2})[-/.]([0-9]{1,2})\\.?|([0-9]{2})([0-9]{2}))\\z"_s);
    static const QRegularExpression brief(u"\\A(?:([0-9]{2})[-/.])?([0-9]{1,2})[-/.]([0-9]{1,2})\\.?\\z"_s);
    std::optional<QDate> day;
    if (const auto match = whole.match(text); match.hasMatch()) {
        // One of the two forms leaves its groups empty, so joining them gives the part that
        // matched: for "20261231" that is "" and "12".
        const auto part = [&match](int one, int other) {
            return (match.captured(one) + match.captured(other)).toInt();
        };
        day = QDate(match.captured(1).toInt(), part(2, 4), part(3, 5));
    } else if (const auto parts = brief.match(text); parts.hasMatch()) {
        const int month = parts.captured(2).toInt(), last = parts.captured(3).toInt();
        const QString first = parts.captured(1);
        day = first.isEmpty() ? nearDay(month, last, bounds) : shortDay(first.toInt(), month, last);
    }
    return day && day->isValid() && bounds.allow(*day) ? day : std::nullopt;
}

}  // namespace

DateField::DateField(const QString& key, const QString& label, QWidget* parent)
    : SelectField(key, {.label = label}, parent) {
    setMark(KitIconName::calendar, &AppColors::accentText);
}

void DateField::setValue(std::optional<QDate> day) {
    if (day != day_) {
        refuse({});
        // A new day leaves ended_ alone: the owner may set it in answer to the last digit, and
        // Backspace must still be able to correct that digit.
        if (!day) ended_.clear();
    }
    day_ = day;
    showDay();
}

void DateField::showDay() {
    const QString day = day_ ? formatSlashDate(*day_) : QString();
    setText(typed_.isEmpty() ? day : typed_);
}

void DateField::refuse(const QString& slip) {
    isUntold_ = !slip.isEmpty();
    toldAt_.reset();
    setSlip(slip);
}

void DateField::type(const QString& text) {
    typed_ = text;
    refuse({});
    // What the form said was said of the day before.
    setError({});
    showDay();
    // Separators don't count: "2026/12/31" settles at its eighth digit, while "2026-1-5" has six
    // and waits for Enter, endTyping() or the loss of focus. ended_ is filled first because
    // settle() empties typed_.
    const bool isWhole = std::ranges::count_if(typed_, [](QChar each) { return each.isDigit(); }) == 8;
    ended_ = isWhole ? typed_ : QString();
    if (isWhole) settle();
}

void DateField::settle() {
    // typed_ is emptied before showDay(), so a refused text gives way to the day that stood there.
    const auto day = readDate(std::exchange(typed_, {}), bounds_);
    showDay();
    refuse(day ? QString() : wrong_);
    if (day) attempt(this, objectName(), [this, day] { changed_(*day); });
}

QString DateField::endTyping() {
    if (!typed_.isEmpty()) settle();
    // With calls at 0, 0.4 and 1.5 seconds the first two return wrong_; the third clears the
    // refusal and returns an empty text.
    if (!isUntold_) return {};
    // The second half of a double click comes before anybody can have read it.
    if (!toldAt_) toldAt_ = now();
    if (hasPassed(1s, *toldAt_)) refuse({});
    return isUntold_ ? wrong_ : QString();
}

void DateField::keyPressEvent(QKeyEvent* event) {
    static const QString signs = u"0123456789-/."_s;
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    const bool isWritten = event->text().size() == 1 && signs.contains(event->text());
    const bool erases = event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete;
    auto* clear = findChild<Control*>(objectName() + u"-clear"_s);
    const bool isStroke = isWritten && !event->text().front().isDigit();
    // The order matters: Enter and Backspace are checked against ended_ before the branches for an
    // empty typed_, or they would reach SelectField or the clear button. A digit behind a whole
    // day starts a new text.
    if (isStroke && typed_.isEmpty())
        event->accept();  // behind a whole day: "2026.12.31."
    else if (isWritten && canAct())
        type(typed_ + event->text());
    else if (isEnter && !std::exchange(ended_, {}).isEmpty())
        event->accept();
    else if (event->key() == Qt::Key_Backspace && !ended_.isEmpty())
        type(ended_.chopped(1));
    else if (typed_.isEmpty() && erases && clear)
        clear->press();
    else if (typed_.isEmpty())
        SelectField::keyPressEvent(event);
    else if (event->key() == Qt::Key_Backspace)
        type(typed_.chopped(1));
    else if (isEnter)
        settle();
    else
        event->ignore();
}

void DateField::focusOutEvent(QFocusEvent* event) {
    SelectField::focusOutEvent(event);
    ended_.clear();
    if (!typed_.isEmpty()) settle();
}

void DateField::whenChanged(std::function<void(QDate)> call) {
    changed_ = std::move(call);
    whenPressed(changed_ ? Work([this] { return choose(); }) : Work());
}

Task<> DateField::choose() {
    // Shared, as the calendar keeps a copy of the callback. A digit typed there closes it without
    // a day, so typing goes on in the field.
    const auto typed = std::make_shared<QString>();
    const DatePrompt prompt{.title = decoration().label,
                            .bounds = bounds_,
                            .typed = [typed](const QString& digit) { *typed += digit; }};
    const auto day = co_await pickDate(this, day_.value_or(prompt.today), prompt);
    // A mouse opens the calendar for those who type, too.
    if (!typed->isEmpty()) {
        setFocus(Qt::OtherFocusReason);
        type(*typed);
    }
    if (!day) co_return;
    // setValue() clears a refusal only for a different day, so picking the day that already stands
    // there has to clear it here.
    refuse({});
    changed_(*day);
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
    // The same widths as in paint(): 14, the icon's 18, 8 and 14, with 1 to spare. A text 120.3
    // wide asks for 121 + 55 = 176.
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
