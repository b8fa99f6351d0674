/*
 * Gives units their codes and labels, writes quantities with them and reads typed quantities back
 * as thousandths.
 */
#include "app/core/item_unit.h"

#include "app/core/text.h"

namespace zeq {

template <>
std::span<const Name<ItemUnit>> namesOf<ItemUnit>() {
    static constexpr Name<ItemUnit> names[] = {
        {ItemUnit::piece, u"pcs", u"ш"},
        {ItemUnit::kilogram, u"kg", u"кг"},
        {ItemUnit::litre, u"l", u"л"},
    };
    // The table is static because the span only points to it.
    return names;
}

QString quantityText(Thousandths quantity, ItemUnit unit) {
    return formatThousandths(quantity) + u' ' + labelOf(unit);
}

QString changeText(Thousandths change, ItemUnit unit) {
    return changeText(change) + u' ' + labelOf(unit);
}

std::optional<Thousandths> parseQuantityThousandths(const QString& text, ItemUnit unit) {
    static const QRegularExpression form(u"\\A([-+]?)([0-9]{1,9})(?:\\.([0-9]{1,3}))?\\z"_s);
    // A comma is always a decimal sign: "1,500" is one and a half, which pieces refuse, while "1
    // 500" is 1500.
    const auto match = form.match(text.trimmed().replace(u',', u'.').remove(u' '));
    if (!match.hasMatch()) return {};
    // Filling up to three digits makes "5" 500, so "1.5" gives 1 * 1000 + 500. No fraction becomes
    // "000".
    const qint64 fraction = match.captured(3).leftJustified(3, u'0').toLongLong();
    if (unit == ItemUnit::piece && fraction != 0) return {};
    const qint64 value = match.captured(2).toLongLong() * 1000 + fraction;
    return Thousandths(match.captured(1) == u"-" ? -value : value);
}

}  // namespace zeq
