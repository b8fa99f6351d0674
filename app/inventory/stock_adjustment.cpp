/*
 * Turns an amount as typed, with its mode and reason, into the change that is to be booked. The
 * other checks build on change: losesMuch weighs its result against the stock, and refusal tells
 * which field keeps it from being booked. Nothing is stored here, and the current quantity comes
 * from the caller each time.
 */
#include "app/inventory/stock_adjustment.h"

#include <cstdlib>

#include "app/core/literals.h"
#include "app/core/usual_texts.h"

namespace zeq {

template <>
std::span<const Name<StockAmountMode>> namesOf<StockAmountMode>() {
    static constexpr Name<StockAmountMode> names[] = {
        {StockAmountMode::newAmount, u"newAmount", u"Шинэ тоо"},
        {StockAmountMode::change, u"change", u"Нэмэх, хасах"},
    };
    return names;
}

template <>
std::span<const Name<StockAmountReason>> namesOf<StockAmountReason>() {
    using enum StockAmountReason;
    static constexpr Name<StockAmountReason> names[] = {
        {counted, u"counted", u"Тоолсон"},     {damaged, u"damaged", u"Гэмтсэн"},
        {missing, u"missing", u"Алга болсон"}, {expired, u"expired", u"Хугацаа дууссан"},
        {other, u"other", u"Бусад"},
    };
    return names;
}

// With 5 in stock, a new amount of 3 gives -2. In change mode 2 damaged pieces give -2 as well,
// and so does a typed -2, because a loss drops the sign first.
std::optional<Thousandths> StockAdjustment::change(Thousandths current, ItemUnit unit) const {
    const auto typed = parseQuantityThousandths(amount, unit);
    if (!typed) return {};
    if (mode == StockAmountMode::newAmount) return *typed - current;
    return takesOff() ? Thousandths(-std::abs(typed->value)) : *typed;
}

static bool isLoss(StockAmountReason reason) {
    using enum StockAmountReason;
    return reason == damaged || reason == missing || reason == expired;
}

bool StockAdjustment::takesOff() const {
    return mode == StockAmountMode::change && isLoss(reason);
}

bool StockAdjustment::losesMuch(Thousandths current, ItemUnit unit) const {
    // From 10, a new amount of 3 loses 7 and leaves 3, fewer than went, so it counts; 6 doesn't,
    // nor does 0. Taking off 12 counts because -2 would be left. An amount that doesn't read loses
    // 0.
    const qint64 lost = -change(current, unit).value_or(Thousandths()).value, left = current.value - lost;
    // Books that are below nought already tell nothing.
    return isLoss(reason) && current.value > 0 && (takesOff() ? left < 0 : left > 0 && left < lost);
}

QString StockAdjustment::reasonText() const {
    const QString more = note.trimmed();
    // This reason says nothing by itself, so without a note the text is empty, and refusal then
    // asks for one.
    if (reason == StockAmountReason::other) return more;
    return more.isEmpty() ? labelOf(reason) : labelOf(reason) + u": "_s + more;
}

bool StockAdjustment::isLarge(ItemUnit unit) const {
    const auto typed = parseQuantityThousandths(amount, unit);
    // In thousandths: from 999 units up, in either direction.
    return typed && std::abs(typed->value) >= 999'000;
}

std::optional<Refusal> StockAdjustment::refusal(Thousandths current, ItemUnit unit) const {
    const auto wanted = change(current, unit);
    if (!wanted) return Refusal{u"Тоо бичнэ үү"_s, u"stock-amount-field"_s};
    if (wanted->isZero()) return Refusal{u"Тоо өөрчлөгдөөгүй"_s, u"stock-amount-field"_s};
    if (reasonText().isEmpty()) return Refusal{fillInText, u"stock-amount-note"_s};
    return {};
}

}  // namespace zeq
