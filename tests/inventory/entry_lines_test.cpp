/*
 * Tests how scanned products become the lines of a purchase or a transfer, and how the text typed
 * into them is read. addToEntryLines() makes a line or raises its quantity, amount() and totalOf()
 * work out the money, and checkEntryLines() writes its findings into the lines themselves.
 */
#include "app/inventory/entry_lines.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

const Product milk{.id = u"milk"_s, .cost = Tugriks(12'500)};
const Product rice{.id = u"rice"_s, .unit = ItemUnit::kilogram};

TEST(EntryLines, ASecondScanCountsUp) {
    std::vector<EntryLine> lines;
    // The result is the index of the line, new or found again.
    EXPECT_EQ(addToEntryLines(lines, milk, EntryKind::purchase), 0);
    EXPECT_EQ(addToEntryLines(lines, rice, EntryKind::purchase), 1);
    EXPECT_EQ(lines[0].cost, u"12 500"_s);
    EXPECT_EQ(lines[1].cost, QString());
    lines[1].quantity = u"2,5"_s;
    EXPECT_EQ(addToEntryLines(lines, rice, EntryKind::purchase), 1);
    // A comma is read as the decimal mark, and 2.5 + 1 is written back with a point.
    EXPECT_EQ(lines[1].quantity, u"3.5"_s);
    lines[0].quantity = u"олон"_s;
    // Text that is no number counts as nothing, so the scan makes it 1.
    addToEntryLines(lines, milk, EntryKind::purchase);
    EXPECT_EQ(lines[0].quantity, u"1"_s);

    lines.clear();
    addToEntryLines(lines, rice, EntryKind::transfer);
    EXPECT_EQ(lines[0].quantity, QString()) << "it waits for its weight";
    lines[0].quantity = u"2.5"_s;
    // In a transfer a scan leaves a typed weight as it is; in the purchase above it added 1.
    addToEntryLines(lines, rice, EntryKind::transfer);
    EXPECT_EQ(lines[0].quantity, u"2.5"_s);
}

TEST(EntryLines, EachLineTellsWhatIsWrongWithIt) {
    const QString wrongCount = wrongQuantityText(), wrongCost = wrongCostText();
    struct Case {
        const Product& product;
        const char16_t* quantity;
        const char16_t* cost;
        std::optional<qint64> amount;
        QString quantityError;
        QString costError;
    };
    // Amounts round half up: 1.5 × 1001 = 1501.5 gives 1502, and 0.001 × 499 gives 0 while 0.001 ×
    // 500 gives 1. The last amount would be about 10^24, beyond 64 bits, and the error goes to the
    // cost.
    const Case cases[] = {
        {rice, u"1.5", u"1 001", 1502, {}, {}},
        {rice, u"1,5", u"1 200 ₮", 1800, {}, {}},
        {rice, u"0.001", u"499", 0, {}, {}},
        {rice, u"0.001", u"500", 1, {}, {}},
        {milk, u"1.5", u"100", {}, wrongCount, {}},
        {milk, u"0", u"100", 0, wrongCount, {}},
        {milk, u"2", u"", {}, {}, wrongCost},
        {milk, u"", u"12.5", {}, wrongCount, wrongCost},
        {milk, u"999999999", u"999999999999999", {}, {}, wrongCost},
    };
    for (const Case& c : cases) {
        std::vector<EntryLine> lines{{c.product, QString::fromUtf16(c.quantity), QString::fromUtf16(c.cost)}};
        const auto amount = lines[0].amount();
        const std::string name = lines[0].quantity.toStdString() + " at " + lines[0].cost.toStdString();
        EXPECT_EQ(amount ? std::optional(amount->value) : std::nullopt, c.amount) << name;
        const bool isRight = c.quantityError.isEmpty() && c.costError.isEmpty();
        EXPECT_EQ(checkEntryLines(lines, EntryKind::purchase).has_value(), isRight) << name;
        EXPECT_EQ(lines[0].quantityError, c.quantityError) << name;
        EXPECT_EQ(lines[0].costError, c.costError) << name;
    }
    std::vector<EntryLine> lines{{milk, u"2"_s, u"100"_s}, {milk, u"3"_s, u"10"_s}};
    EXPECT_EQ(totalOf(lines), Tugriks(230));
    lines[1].cost.clear();
    // One unknown cost leaves the total unknown, not 200.
    EXPECT_EQ(totalOf(lines), std::nullopt);
    EXPECT_EQ(checkEntryLines(lines, EntryKind::transfer)->size(), 2u) << "costs don't matter there";
}

}  // namespace
}  // namespace zeq
