/*
 * Carries out one sale that uses nearly everything at once and compares the results word for word.
 * SetUp() prepares a member with points and debt, a table, a service charge and a discount rule;
 * bill() builds the order and a payment that covers it exactly. One test reads the operations
 * waiting for the server, the other the rows and the snapshot that stay in the till's database.
 * The expected numbers depend on each other, so a changed price, rate or tender has to be followed
 * through both tests.
 */
#include <gmock/gmock.h>

#include "app/checkout/sale_history.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/dining_tables.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::FieldsAre;

// The 250 milliseconds are there to be lost or kept: the snapshot keeps them, the operations for
// the server are cut to whole seconds.
const Instant noon = *parseIso(u"2026-05-01T12:30:15.250+08:00"_s);

/// A table's bill with everything that a bill can have.
class ScriptedSale : public testing::Test {
  protected:
    ManualClock clock{noon};
    SellingTill till;

    void SetUp() override {
        till.fill();
        // The member's points: PlayedMembers keeps them in the counter row that has the member's
        // id.
        till.database.put(LocalSequenceRow{u"bat"_s, 500});
        // With the 20 000 on credit from bill() the debt becomes 32 000, still under the limit of
        // 100 000 that PlayedMembers sets.
        till.members.debts[u"bat"_s] = Tugriks(12'000);
        till.database.put(
            MirrorDiningTableRow{.id = u"t7"_s, .branchId = u"branch"_s, .name = u"Терасс 7"_s});
        // The price of 0 is only a start. The charge sets it: 10 % of 4275 + 28 357 + 42 750 = 75
        // 382 gives 7538. Stock isn't tracked, so the charge moves no goods.
        till.addProduct(u"service"_s, 0, {.kind = u"service"_s, .taxCategoryId = u"vat"_s});
        till.database.put(MirrorOperationalPolicyRow{.id = u"policy"_s,
                                                     .branchId = u"branch"_s,
                                                     .stockPolicy = u"allow_negative"_s,
                                                     .serviceChargeBasisPoints = BasisPoints(1000),
                                                     .serviceChargeProductId = u"service"_s});
        MirrorDiscountRuleRow rule{.id = u"spring"_s, .name = u"Хавар"_s, .kind = u"percent"_s};
        // 10 % off tea alone: two at 2500 make 5000, so the rule takes 500.
        rule.percentBp = BasisPoints(1000);
        rule.targetType = u"product"_s;
        // Target ids are kept as the text of a JSON list.
        rule.targetIds = u"[\"tea\"]"_s;
        rule.active = true;
        till.database.put(rule);
    }

    /// 2 teas, 1.5 kg of cheese and a bottle of wine, 5 % off, with 10 % service charge.
    CompleteSaleCommand bill() {
        // set() replaces the whole order, so it has to come before the products are added.
        till.order().set(
            {.source = {SaleMode::table, u"t7"_s}, .discount = BasisPoints(500), .customerId = u"bat"_s});
        // Quantities are in thousandths: 2000 is two pieces, 1500 of cheese is 1.5 kg.
        till.add(u"tea"_s, 2000);
        till.add(u"cheese"_s, 1500);
        till.add(u"wine"_s);
        // The spaces around the note are there to be trimmed; both the operation and the snapshot
        // hold it without them.
        editOrder(till.order(), setOrderLineNote, u"tea"_s, u" сүүгүй "_s);
        // Points and credit pay 20 300. The tenders add 30 000 + 2620 + 10 000 + 20 000, which
        // makes 82 920, just what is due.
        CheckoutPayment payment{.pointsUsed = 300, .pointsValue = Tugriks(300), .credit = Tugriks(20'000)};
        const PaymentTender card{.methodId = u"card"_s, .methodName = u"Карт"_s, .kind = PaymentKind::card};
        // Three copies of the card tender, told apart below: the first becomes a QPay payment, the
        // second a deposit, and the third stays a plain card payment.
        payment.tenders = {SellingTill::cash(Tugriks(30'000)), card, card, card};
        // 50 000 handed over for 30 000; the operation for the server names only the 30 000.
        payment.tenders[0].received = Tugriks(50'000);
        payment.tenders[1].kind = PaymentKind::qpay;
        payment.tenders[1].attemptId = u"attempt"_s;
        payment.tenders[1].amount = Tugriks(2620);
        payment.tenders[2].deposit = true;
        payment.tenders[2].amount = Tugriks(10'000);
        payment.tenders[3].amount = Tugriks(20'000);
        // settled() prices the order as it stands now, so the products, the note and the discount
        // have to be in it already.
        return till.settled(payment);
    }

    /// The operations as the server gets them; ids that are made anew each time count by what they say.
    std::vector<std::pair<QString, QString>> operations(const QString& saleId) {
        std::vector<std::pair<QString, QString>> result;
        for (const auto& row : till.database.all<OutboxRecordRow>("ORDER BY seq")) {
            EXPECT_EQ(row.groupId, saleId);
            // Compares both ways: order.create carries the sale's own id, and no other operation
            // does.
            EXPECT_EQ(row.operationId == saleId, row.operationType == u"order.create");
            EXPECT_EQ(row.occurredAt, std::chrono::floor<std::chrono::seconds>(noon));
            EXPECT_EQ(row.registration, u"tenant");
            EXPECT_EQ(row.state, u"pending");
            result.emplace_back(row.operationType, row.payload);
        }
        return result;
    }
};

TEST_F(ScriptedSale, TellsTheServerInItsOrder) {
    const auto outcome = waitFor(till.host.carryOut(bill()));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));
    // The order comes first and its completion last. Those in between that refer to an order leave
    // its id null; groupId ties them to the sale. Tea's discount is the rule's 500 plus 5 % of the
    // remaining 4500, which makes 725; cheese gets 5 % of 29 850, which is 1492.5 and rounds to
    // 1493. The service charge goes as a rate, not as a line. Only the cash and the plain card
    // tender become captures; the QPay payment and the deposit don't.
    EXPECT_THAT(
        operations(std::get<LocalReceipt>(outcome).id),
        ElementsAre(
            FieldsAre(
                u"order.create"_s,
                uR"({"channel":"table","branch_id":"branch","customer_id":"bat","staff_id":"saraa","currency":"MNT",)"
                R"("reference":"0001","service_charge_basis_points":1000,"lines":[)"
                R"({"product_id":"tea","quantity":"2","unit_price":{"amount":2500,"currency":"MNT","exponent":0},)"
                R"("discount_amount":{"amount":725,"currency":"MNT","exponent":0},"discount_reason":"Хавар, 5%",)"
                R"("note":"сүүгүй"},)"
                R"({"product_id":"cheese","quantity":"1.5","unit_price":{"amount":19900,"currency":"MNT","exponent":0},)"
                R"("discount_amount":{"amount":1493,"currency":"MNT","exponent":0},"discount_reason":"5%"},)"
                R"({"product_id":"wine","quantity":"1","unit_price":{"amount":45000,"currency":"MNT","exponent":0},)"
                R"("discount_amount":{"amount":2250,"currency":"MNT","exponent":0},"discount_reason":"5%"}]})"_s),
            FieldsAre(
                u"stock.movement"_s,
                uR"({"movements":[{"product_id":"tea","storage_id":"storage","delta":"-2","reason":"Борлуулалт",)"
                R"("source_type":"order","source_id":null,"note":"0001"},)"
                R"({"product_id":"cheese","storage_id":"storage","delta":"-1.5","reason":"Борлуулалт",)"
                R"("source_type":"order","source_id":null,"note":"0001"},)"
                R"({"product_id":"wine","storage_id":"storage","delta":"-1","reason":"Борлуулалт",)"
                R"("source_type":"order","source_id":null,"note":"0001"}]})"_s),
            FieldsAre(
                u"loan.charge"_s,
                uR"({"customer_id":"bat","order_id":null,"branch_id":"branch",)"
                R"("amount":{"amount":20000,"currency":"MNT","exponent":0},"actor_label":"Сараа","note":"0001"})"_s),
            FieldsAre(
                u"payment.capture"_s,
                uR"({"order_id":null,"method_id":"cash","amount":{"amount":30000,"currency":"MNT","exponent":0}})"_s),
            FieldsAre(
                u"payment.capture"_s,
                uR"({"order_id":null,"method_id":"card","amount":{"amount":20000,"currency":"MNT","exponent":0}})"_s),
            FieldsAre(u"order.complete"_s, uR"({"order_id":null})"_s)));
}

TEST_F(ScriptedSale, StandsInTheDatabaseAsItWasSold) {
    const auto outcome = waitFor(till.host.carryOut(bill()));
    const LocalReceipt receipt = std::get<LocalReceipt>(outcome);
    // A finished sale leaves an empty order behind, ready for the next customer.
    EXPECT_EQ(*till.order(), SaleOrder());

    const auto row = *till.database.find<LocalSaleRow>(receipt.id);
    EXPECT_EQ(row.number, u"0001");
    EXPECT_EQ(row.branchId, u"branch");
    EXPECT_EQ(row.storageId, u"storage");
    EXPECT_EQ(row.registration, u"tenant");
    // Items of 87 388, service charge included, less 3968 from the order's discount and 500 from
    // the rule.
    EXPECT_EQ(row.dueAmount.value, 82'920);
    // The id is new each time, so it is replaced before the texts are compared. Everything else
    // has to match, even the order of the keys. The order's discount leaves the service line
    // alone. VAT is the sum over the lines: 388.64 + 2577.91 + 3851.35 + 685.27 = 7503.17, stored
    // as 750317 hundredths. Wine alone bears city tax, 42 750 / 111 = 385.14. Keys such as `note`,
    // `deposit` and `service_charge_bp` stand only where they apply.
    EXPECT_EQ(
        QString(row.snapshot).replace(receipt.id, u"SALE"_s),
        uR"({"id":"SALE","number":"0001","completed_at":"2026-05-01T04:30:15.250Z","branch_id":"branch",)"
        R"("storage_id":"storage","actor":"Сараа","staff_id":"saraa","customer_id":"bat","discount_bp":500,"lines":[)"
        R"({"item":{"id":"tea","sku":"tea","name":"tea","kind":"good","unit":"pcs","price":2500,)"
        R"("tax_category_ids":["vat"],"category_id":null,"track_stock":true},"quantity":2000,"note":"сүүгүй"},)"
        R"({"item":{"id":"cheese","sku":"cheese","name":"cheese","kind":"good","unit":"kg","price":19900,)"
        R"("tax_category_ids":["vat"],"category_id":null,"track_stock":true},"quantity":1500},)"
        R"({"item":{"id":"wine","sku":"wine","name":"wine","kind":"good","unit":"pcs","price":45000,)"
        R"("tax_category_ids":["vat","city"],"category_id":null,"track_stock":true},"quantity":1000},)"
        R"({"item":{"id":"service","sku":"service","name":"service","kind":"service","unit":"pcs","price":7538,)"
        R"("tax_category_ids":["vat"],"category_id":null,"track_stock":false},"quantity":1000,)"
        R"("service_charge_bp":1000}],"totals":{"items_total":87388,"discount_total":3968,)"
        R"("rule_discount_total":500,"due":82920,"lines":[)"
        R"({"amount":5000,"discount":225,"payable":4275,"rule_discount":500,)"
        R"("rules":[{"rule_id":"spring","name":"Хавар","amount":500}]},)"
        R"({"amount":29850,"discount":1493,"payable":28357,"rule_discount":0,"rules":[]},)"
        R"({"amount":45000,"discount":2250,"payable":42750,"rule_discount":0,"rules":[]},)"
        R"({"amount":7538,"discount":0,"payable":7538,"rule_discount":0,"rules":[]}],"taxes":[)"
        R"({"id":"vat","code":"VAT","name":"VAT","rate_bp":1000,"amount_minor":750317,"exponent":2,"included":true},)"
        R"({"id":"city","code":"CITY","name":"CITY","rate_bp":100,"amount_minor":38514,"exponent":2,"included":true}],)"
        R"("rules":[{"rule_id":"spring","name":"Хавар","amount":500}]},"payments":[)"
        R"({"method_id":"cash","method_name":"Бэлэн мөнгө","kind":"cash","amount":30000,"received":50000,"attempt_id":null},)"
        R"({"method_id":"card","method_name":"Карт","kind":"qpay","amount":2620,"received":null,"attempt_id":"attempt"},)"
        R"({"method_id":"card","method_name":"Карт","kind":"card","amount":10000,"received":null,"attempt_id":null,"deposit":true},)"
        R"({"method_id":"card","method_name":"Карт","kind":"card","amount":20000,"received":null,"attempt_id":null}],)"
        R"("points_redeemed":300,"points_value":300,"points_earned":0,"loan_amount":20000,"loan_reason":"",)"
        R"("loan_balance_after":32000,"table_name":"Терасс 7"})"_s);
    // What the catalogue alone knows of a product isn't part of a sale; here there is nothing of it.
    EXPECT_EQ(SaleHistory(till.database).find(receipt.id), receipt);

    const auto movements = till.database.all<LocalStockMovementRow>("ORDER BY rowid");
    // Three movements for four lines, because the service charge has no stock.
    ASSERT_EQ(movements.size(), 3u);
    for (const auto& movement : movements) {
        // One operation covers all the goods of the sale, just as the server gets a single
        // stock.movement.
        EXPECT_EQ(movement.operationId, movements[0].operationId);
        EXPECT_EQ(movement.sourceRef, u"0001");
        EXPECT_EQ(movement.storageId, u"storage");
        EXPECT_EQ(movement.actorLabel, u"Сараа");
    }
    EXPECT_EQ(movements[1].itemId, u"cheese");
    // Goods that leave the storage count as negative: 1.5 kg sold is -1500.
    EXPECT_EQ(movements[1].delta.value, -1500);

    const auto entry = till.database.first<LocalLoanEntryRow>("");
    ASSERT_TRUE(entry);
    EXPECT_EQ(entry->customerId, u"bat");
    EXPECT_EQ(entry->amount.value, 20'000);
    // The 12 000 owed before plus the 20 000 of this sale.
    EXPECT_EQ(entry->balanceAfter.value, 32'000);
    EXPECT_EQ(entry->type, u"sale");
    EXPECT_EQ(entry->reason, u"Борлуулалт");
    // The entry's id is also the id of the operation that tells the server about the charge.
    EXPECT_TRUE(
        till.database.value<qint64>("SELECT 1 FROM outbox_records WHERE operation_id = ?", entry->id));
    // 500 points less the 300 spent; this sale earned none.
    EXPECT_EQ(till.database.find<LocalSequenceRow>(u"bat"_s)->value, 200);
}

}  // namespace
}  // namespace zeq
