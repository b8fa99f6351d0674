/*
 * Turns whole numbers, days and times into text, and texts back into values. Quantities are
 * integers with a fixed number of decimals, so the point is set by cutting the string of digits,
 * and nothing is rounded. The sign is kept apart from the digits and added at the end. The parsers
 * check the form first and give nothing when it doesn't fit.
 */
#include "app/core/text.h"

#include <QHash>

#include "app/core/decimal_text.h"

namespace zeq {

namespace {

QString digitsOf(qint64 value) {
    // The smallest number has no positive twin.
    return QString::number(value < 0 ? quint64(0) - quint64(value) : quint64(value));
}

}  // namespace

// 1500 with 3 decimals is cut into "1" and "500", which gives "1.5". 5 is first filled up to
// "0005", so that a digit is left before the point: "0.005".
QString decimalText(qint64 value, int decimals) {
    const QString digits = digitsOf(value).rightJustified(decimals + 1, u'0');
    QString fraction = digits.right(decimals);
    while (fraction.endsWith(u'0'))
        fraction.chop(1);
    QString text = value < 0 ? u"-"_s : QString();
    text += digits.chopped(decimals);
    if (!fraction.isEmpty()) text += u'.' + fraction;
    return text;
}

QString groupedDigits(qint64 value) {
    QString text = digitsOf(value);
    // From the right, so that the places still to come don't move: "1234567" becomes "1234 567",
    // then "1 234 567". A number of three digits gets no blank in front.
    for (qsizetype at = text.size() - 3; at > 0; at -= 3)
        text.insert(at, u' ');
    return value < 0 ? u'-' + text : text;
}

QString formatMoney(Tugriks amount) {
    return groupedDigits(amount.value) + u" ₮"_s;
}

QString formatThousandths(Thousandths quantity) {
    return decimalText(quantity.value, 3);
}

QString formatMillionths(Millionths quantity) {
    return decimalText(quantity.value, 6);
}

// A minus is in the text already, and zero gets no sign.
static QString withPlus(qint64 change, const QString& text) {
    return change > 0 ? u'+' + text : text;
}

QString changeText(Tugriks change) {
    return withPlus(change.value, formatMoney(change));
}

QString changeText(Thousandths change) {
    return withPlus(change.value, formatThousandths(change));
}

QString formatPercent(BasisPoints rate) {
    return decimalText(rate.value, 2);
}

std::optional<Millionths> parseDecimalMillionths(const QString& text) {
    // Twelve digits times a million stay below 10^18, which fits into qint64.
    static const QRegularExpression form(u"\\A([+-]?)([0-9]{1,12})(?:\\.([0-9]{1,6}))?\\z"_s);
    const auto match = form.match(text.trimmed());
    if (!match.hasMatch()) return {};
    // Filled up on the right: the "5" of "1.5" means 500000. Without decimals this is "000000".
    const qint64 fraction = match.captured(3).leftJustified(6, u'0').toLongLong();
    const qint64 value = match.captured(2).toLongLong() * 1'000'000 + fraction;
    // The sign is read by itself, since the "0" of "-0.5" would lose it.
    return Millionths(match.captured(1) == u"-" ? -value : value);
}

QString dayText(QDate day) {
    return day.toString(u"yyyy-MM-dd"_s);
}

std::optional<QDate> parseDay(const QString& text) {
    static const QRegularExpression form(u"[0-9]{4}-[0-9]{2}-[0-9]{2}"_s);
    if (!matchesWhole(form, text)) return {};
    const QDate day = QDate::fromString(text, u"yyyy-MM-dd"_s);
    // "2026-02-30" has the form but is no day.
    return day.isValid() ? std::optional(day) : std::nullopt;
}

QString clockText(Instant moment) {
    const int minute = minuteOfDay(moment);
    return u"%1:%2"_s.arg(minute / 60, 2, 10, QChar(u'0')).arg(minute % 60, 2, 10, QChar(u'0'));
}

bool matchesWhole(const QRegularExpression& form, const QString& text) {
    // Anchored as a whole: otherwise the first alternative that fits a part would hide the one that fits all.
    // Never destroyed: see utf8View().
    static thread_local auto& anchored = *new QHash<QString, QRegularExpression>;
    auto found = anchored.find(form.pattern());
    if (found == anchored.end()) {
        // Without the group, "\A" would hold for the first alternative only and "\z" for the last.
        const QRegularExpression whole(u"\\A(?:"_s + form.pattern() + u")\\z"_s, form.patternOptions());
        found = anchored.insert(form.pattern(), whole);
    }
    return found->match(text).hasMatch();
}

QString truncated(const QString& text, int length) {
    if (text.size() <= length) return text;
    // When the cut would fall inside a surrogate pair, the text gets one unit shorter than
    // `length`.
    return text.left(length > 0 && text[length - 1].isHighSurrogate() ? length - 1 : length);
}

QString firstCharacters(const QString& text, int count) {
    qsizetype at = 0;
    // A pair moves on by two units; half a pair that stands alone counts as a character. Of "a", a
    // pair and "b", two characters are three units.
    for (; at < text.size() && count > 0; --count)
        at += text[at].isHighSurrogate() && at + 1 < text.size() && text[at + 1].isLowSurrogate() ? 2 : 1;
    return text.left(at);
}

}  // namespace zeq
