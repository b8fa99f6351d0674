/*
 * Converts amounts, scaled numbers and Ulaanbaatar clock texts to and from the forms that the tax
 * service and people read.
 */
#include "app/fiscal/pos_api_values.h"

#include "app/core/decimal_text.h"
#include "app/core/text.h"

namespace zeq {

static constexpr auto ulaanbaatar = 8h;

QString posApiAmountText(Hundredths amount) {
    // Padding to three digits keeps one before the point: 5 becomes "005" and then "0.05". The
    // sign is added apart, so -5 gives "-0.05".
    const QString digits = QString::number(qAbs(amount.value)).rightJustified(3, u'0');
    return (amount.value < 0 ? u"-"_s : QString()) + digits.chopped(2) + u'.' + digits.right(2);
}

QString formatMoney(Hundredths amount) {
    const QString text = posApiAmountText(amount);
    const QString sign = amount.value < 0 ? u"-"_s : QString();
    return sign + groupedDigits(qAbs(amount.value) / 100) + text.right(3) + u" ₮"_s;
}

QString ScaledDecimal::toText() const {
    return decimalText(value, scale);
}

std::optional<Instant> parseUtc8DateTime(const QString& text) {
    static const QRegularExpression form(
        u"\\A([0-9]{4})-([0-9]{2})-([0-9]{2})[ T]([0-9]{2}):([0-9]{2}):([0-9]{2})"_s);
    const auto match = form.match(text.trimmed());
    if (!match.hasMatch()) return {};
    const auto part = [&](int at) { return match.captured(at).toInt(); };
    // A month or day beyond its range counts on, as the service's own clock texts do.
    const QDate first = QDate(part(1), 1, 1).addMonths(part(2) - 1).addDays(part(3) - 1);
    // "0000-00-00" and "0001-01-01" mean never.
    if (first.year() < 2000) return {};
    // The time is added as durations, so 24:00:00 runs on into the next day.
    return startOfDay(first) + std::chrono::hours(part(4)) + std::chrono::minutes(part(5)) +
           std::chrono::seconds(part(6));
}

QString toUtc8DateTimeText(Instant moment) {
    // The moment is shifted by eight hours before it is cut: 20:30:05 UTC on 1 March reads
    // "2026-03-02 04:30:05".
    const QString text = isoText(moment + ulaanbaatar);
    return text.left(10) + u' ' + text.mid(11, 8);
}

}  // namespace zeq
