/*
 * Puts orders aside in a database in memory and takes them back, to see what survives the stored
 * snapshot. A held order gets a running number as its slot, while a table's order is stored under
 * the slot it is given and replaces what was there. Reading looks up products in the current list,
 * leaves out orders that can't be read, and shows just those of the business the device belongs
 * to.
 */
#include "app/sale/parked_orders.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

using testing::ElementsAre;

// The fraction of a second is there to show that times come back to the millisecond.
const Instant noon = *parseIso(u"2026-05-01T12:00:00.125+08:00"_s);

class ParkedOrders : public testing::Test {
  protected:
    Database database{u":memory:"_s};
    ProductList products{
        {Product{.id = u"tea"_s, .name = u"Цай"_s, .price = Tugriks(2500), .barcodes = {u"1"_s}}}};

    void join(const QString& business) { database.put(DeviceRegistrationRow{.tenantId = business}); }
    // Name and price differ from those in `products`, so a test can tell which of the two a read
    // line was given.
    static SaleOrder orderOf(const QString& productId) {
        return {.lines = {{.product = {.id = productId, .name = u"хуучин"_s, .price = Tugriks(1000)}}}};
    }
    QStringList held() {
        QStringList numbers;
        for (const ParkedOrder& order : loadParkedOrders(database, ParkedKind::held, products))
            numbers.push_back(order.slot);
        return numbers;
    }
    // Writes the row past holdOrder(), for snapshots which that would not produce. The last value
    // is the business it belongs to.
    void store(const QString& slot, const QString& snapshot) {
        database.put(LocalParkedOrderRow{u"held:"_s + slot, u"held"_s, slot, noon, snapshot, u"one"_s});
    }
};

TEST_F(ParkedOrders, ComeBackAsTheyWerePutAside) {
    SaleOrder order{
        .source = {SaleMode::counter, u"12"_s}, .discount = BasisPoints(500), .customerId = u"bat"_s};
    order.stamps = {{u"tea"_s, {u"AA"_s, u"AB"_s}}};
    order.lines = {{.product = *products.find(u"tea"_s),
                    .quantity = Thousandths(2000),
                    .note = u"сүүгүй"_s,
                    .staffId = u"saraa"_s,
                    .sentQuantity = Thousandths(1000),
                    .options = {{u"Хэмжээ"_s, u"Том"_s, Tugriks(500)}},
                    .startedAt = noon,
                    .endedAt = noon + 1h,
                    .sends = {{noon, Thousandths(1000), u"bar"_s}},
                    .serviceCharge = BasisPoints(1000)}};
    const QString number = holdOrder(database, order, u"Сараа"_s);
    EXPECT_EQ(number, u"1");
    // The name is given to holdOrder() apart from the order, and comes back as part of it.
    order.heldBy = u"Сараа"_s;
    EXPECT_EQ(takeHeldOrder(database, number, products), order);
    // Taking an order removes it, so the same number yields nothing a second time.
    EXPECT_EQ(takeHeldOrder(database, number, products), std::nullopt);
    storeParkedOrder(database, ParkedKind::table, u"t1"_s, noon, orderOf(u"gone"_s));
    storeParkedOrder(database, ParkedKind::table, u"t1"_s, noon, orderOf(u"tea"_s));
    const auto tables = loadParkedOrders(database, ParkedKind::table, products);
    ASSERT_EQ(tables.size(), 1u);
    // The listed product wins over the snapshot's old name.
    EXPECT_EQ(tables[0].order.lines[0].product.name, u"Цай");
}

TEST_F(ParkedOrders, NumbersAreNeverTakenFromOrdersThatCantBeRead) {
    join(u"one"_s);
    for (int n = 0; n < 3; ++n)
        holdOrder(database, orderOf(u"tea"_s), {});
    takeHeldOrder(database, u"2"_s, products);
    // The 2 that came free isn't given out again; the next number follows the highest one.
    EXPECT_EQ(holdOrder(database, orderOf(u"tea"_s), {}), u"4");
    store(u"5"_s, u"{damaged"_s);
    store(u"x"_s, uR"({"lines":[]})"_s);
    // The damaged order can't be listed, but its 5 still counts. A slot that is no number is
    // ignored in the count. An order for a product no longer in the list stays readable.
    EXPECT_EQ(holdOrder(database, orderOf(u"gone"_s), {}), u"6");
    EXPECT_THAT(held(), testing::UnorderedElementsAre(u"1"_s, u"3"_s, u"4"_s, u"x"_s, u"6"_s));
    join(u"two"_s);
    EXPECT_THAT(held(), ElementsAre());
    // The other business sees none of the orders, yet the count goes on after 6, as the slots
    // share one table.
    EXPECT_EQ(holdOrder(database, orderOf(u"tea"_s), {}), u"7");
}

TEST_F(ParkedOrders, ReadsWhatItCanOfALine) {
    struct Case {
        const char* name;
        const char* line;
        bool readable;
    };
    // The id isn't in `products`, so the item has to come from the snapshot itself. Its unit is
    // unknown and is read as pieces.
    const QString item =
        uR"("item":{"id":"gone","sku":"","name":"Сүү","kind":"good","unit":"crate","price":5,)"
        R"("tax_category_ids":[],"track_stock":false})"_s;
    const Case cases[] = {
        {"odd members are left out",
         R"("quantity":1000,"note":5,"staff_id":"","sent_quantity":"x","options":[7,{"group":null}],"sends":[{"quantity":5}])",
         true},
        {"no quantity", R"("note":"x")", false},
        {"an option's name of a wrong type", R"("quantity":1000,"options":[{"name":5}])", false},
        {"more money than there is", R"("quantity":9000000000000000000)", false},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        join(u"one"_s);
        store(u"1"_s, u"{\"lines\":[{%1,%2}],\"source\":{\"type\":\"drone\",\"reference\":\"x\"}}"_s.arg(
                          item, QString::fromUtf8(c.line)));
        const auto order = takeHeldOrder(database, u"1"_s, products);
        // Its only line decides: if that can't be read, no order comes back, rather than one with
        // goods missing.
        ASSERT_EQ(order.has_value(), c.readable);
        if (!order) continue;
        EXPECT_EQ(order->source, OrderSource());
        const OrderLine& line = order->lines[0];
        EXPECT_EQ(line.product.unit, ItemUnit::piece);
        // Of the odd members just the option without a name remains, as an empty one. The 1000 in
        // the text is also the default quantity, so the rest equals a fresh line.
        EXPECT_EQ(line, (OrderLine{.product = line.product, .options = {LineOption()}}));
    }
}

}  // namespace
}  // namespace zeq
