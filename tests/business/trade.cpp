/*
 * Tallies sales and kitchen work per product from the server's book. archive() adds old records to
 * archived_ and removes them, and sums() starts from there and adds what the book still holds, so
 * each counted record enters once.
 */
#include "tests/business/trade.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/core/text.h"

namespace zeq {

namespace {

// "1.5" becomes 1500; the text must be a valid decimal.
qint64 thousandthsOf(const Json& line) {
    return toThousandths(*parseDecimalMillionths(line["quantity"].get<QString>())).value;
}

void addOrder(Trade::Sums& sums, const Json& order) {
    EXPECT_EQ(order["state"], "completed");
    // Returned goods are counted from the sold line's own "returned" field instead.
    if (order.contains("returns")) return;
    ++sums.sales;
    for (const Json& line : order["lines"]) {
        const QString id = line["product_id"].get<QString>();
        sums.sold[id] += thousandthsOf(line);
        sums.returned[id] += line.value("returned", qint64(0));
    }
}

void addOperation(Trade::Sums& sums, const Json& record) {
    const Json& operation = record["operation"];
    if (operation["operation_type"] != "kitchen.ticket") return;
    const Json& ticket = operation["payload"];
    if (ticket["printed"] != true) return;
    // A void at a table lowers what was cooked: 3 less 1 is 2. Without a table it goes to
    // calledOff.
    const bool isVoid = ticket["kind"] == "void", isOfTable = ticket.contains("table_id");
    for (const Json& line : ticket["lines"]) {
        const QString id = line["product_id"].get<QString>();
        if (isVoid && !isOfTable)
            sums.calledOff[id] += thousandthsOf(line);
        else
            sums.cooked[id] += (isVoid ? -1 : 1) * thousandthsOf(line);
    }
}

}  // namespace

Trade::Sums Trade::sums() const {
    Sums sums = archived_;
    for (const auto& [id, order] : book_.rows(u".order"_s))
        addOrder(sums, order);
    for (const auto& [id, operation] : book_.rows(u".operation"_s))
        addOperation(sums, operation);
    return sums;
}

void Trade::archive(Instant before) {
    const auto putAway = [&](const QString& kind, auto add) {
        // Ids are gathered first, so that no row is removed while the rows are walked through.
        QStringList old;
        for (const auto& [id, record] : book_.rows(kind)) {
            if (*parseIso(record["updated_at"].get<QString>()) >= before) continue;
            add(archived_, record);
            old << id;
        }
        for (const QString& id : old)
            book_.remove(kind, id);
    };
    putAway(u".order"_s, addOrder);
    putAway(u".operation"_s, addOperation);
    // These are dropped without being counted.
    for (const QString& kind : {u".payment"_s, u".movement"_s})
        putAway(kind, [](Sums&, const Json&) {});
}

}  // namespace zeq
