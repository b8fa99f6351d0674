/*
 * Words for the time and the kind of a stock movement. Days are told apart by business day, not by
 * hours passed.
 */
#include "app/inventory/ui/stock_texts.h"

#include "app/core/date_range.h"
#include "app/core/text.h"

namespace zeq {

// movementTimeText compares with these two texts to learn the day, so both functions must use the
// same constants.
static const QString todayText = u"Өнөөдөр"_s;
static const QString yesterdayText = u"Өчигдөр"_s;

// A time after now counts as today. 29 days still give a number, 30 give the date.
QString relativeDayText(Instant time, Instant now) {
    const qint64 days = businessDay(time).daysTo(businessDay(now));
    if (days < 1) return todayText;
    if (days == 1) return yesterdayText;
    return days >= 30 ? formatSlashDate(businessDay(time)) : QString::number(days) + u" хоног"_s;
}

QString movementTimeText(Instant time, Instant now) {
    const QString text = relativeDayText(time, now);
    if (text == todayText) return text + u' ' + clockText(time);
    return text == yesterdayText ? text : formatSlashDate(businessDay(time));
}

// Only an order looks at the sign: below zero is a sale, anything else a return.
QString movementText(const StockMovement& movement) {
    switch (movement.source) {
        case MovementSource::order:
            return movement.delta < Thousandths() ? u"Борлуулсан"_s : u"Буцаасан"_s;
        case MovementSource::transfer:
            return u"Шилжүүлсэн"_s;
        case MovementSource::receipt:
            return u"Орлого авсан"_s;
        case MovementSource::adjustment:
            return u"Тоо зассан"_s;
        case MovementSource::recount:
            return u"Тоолсон"_s;
        case MovementSource::consignment:
            return u"Консигнаци"_s;
    }
    // Reached only by a value outside the cases above.
    return {};
}

}  // namespace zeq
