/*
 * Sales are carried out on a till with an in-memory database, and TaxService takes the place of
 * the feature that files receipts. The till files only after fileAtTill() has stored its settings.
 * A sale then ends as a LocalReceipt, as a SaleRefusal or with a thrown Failure, and the tests
 * compare that with the outbox, the local sales and the order left on the till. The fields of
 * TaxService are set before paying, to make it refuse, answer late or fail to withdraw.
 */
#include <gmock/gmock.h>

#include "app/checkout/checkout_texts.h"
#include "app/database/rows/fiscal.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// The feature that files receipts, as the test wants it.
struct TaxService {
    // Sales are noted here before any refusal is given, so a refused sale is listed too.
    std::vector<SaleToFile> filed;
    QStringList accepted, withdrawn;
    // Empty means that the receipt is granted; any other text is returned as the refusal.
    QString refusal;
    bool canWithdraw = true;
    // While this is set, file() waits until the test calls give() on it, which keeps a sale open
    // between payment and receipt.
    std::optional<Pending<int>> answerLate;

    // The command is taken by value, because the coroutine may be suspended and still needs the
    // sale when it goes on.
    Task<std::variant<SaleFiling, Refusal>> file(FileSaleCommand command) {
        if (answerLate) co_await *answerLate;
        filed.push_back(command.sale);
        if (!refusal.isEmpty()) co_return Refusal{refusal};
        // The answer is the same whatever was sold. It suits a taxed sale of 5000, whose VAT of
        // 45455 hundredths is 454.55, one eleventh of the total.
        co_return SaleFiling{.saleId = command.sale.saleId,
                             .receiptType = u"B2C_RECEIPT"_s,
                             .receiptId = u"000123"_s,
                             .date = *parseIso(u"2026-05-01T04:30:00Z"_s),
                             .total = Tugriks(5000),
                             .vat = Hundredths(45455),
                             .taxTypes = {{u"VAT_ABLE"_s, Tugriks(5000), Hundredths(45455)}}};
    }
    Task<bool> withdraw(WithdrawFilingCommand command) {
        withdrawn.push_back(command.reason);
        co_return canWithdraw;
    }
    // The handlers keep a pointer to this object, so it must stay where it is for as long as the
    // till can call them.
    TillModule module() {
        return {.id = u"fiscal"_s,
                .handlers = {
                    carriesOut<FileSaleCommand>([this](FileSaleCommand command) { return file(command); }),
                    carriesOut<WithdrawFilingCommand>(
                        [this](WithdrawFilingCommand command) { return withdraw(command); }),
                    writes<AcceptFilingChange>(
                        [this](auto& change) { accepted.push_back(change.filing.receiptId); }),
                }};
    }
};

class CompleteSale : public testing::Test {
  protected:
    // Declared before the till, and so built before it and destroyed after it.
    TaxService service;
    SellingTill till{u":memory:"_s, {service.module()}};

    void SetUp() override {
        till.fill();
        // Quantities are in thousandths: 2000 are two teas, which come to 5000 ₮.
        till.add(u"tea"_s, 2000);
    }

    // The presence of this row makes the till file. The identity must be readable JSON, and
    // creditSale may say that sales on credit aren't filed.
    static void fileAtTill(SellingTill& till, const QString& creditSale = {}) {
        till.database.put(FiscalTerminalSettingsRow{
            .filing = u"till"_s, .identity = u"{}"_s, .registration = u"tenant"_s, .creditSale = creditSale});
    }
    SaleOutcome complete(CheckoutPayment payment) {
        return waitFor(till.host.carryOut(till.settled(payment)));
    }
    SaleOutcome payCash() { return complete({.tenders = {SellingTill::cash(till.price().due)}}); }
    /// Credit and points for the first 1000 ₮, the rest in cash.
    CheckoutPayment memberPays(qint64 credit, qint64 points) {
        // A point is worth 1 ₮ here. With 5000 ₮ due, memberPays(1000, 0) gives 4000 in cash and
        // 1000 on credit.
        return {.tenders = {SellingTill::cash(till.price().due - Tugriks(credit + points))},
                .pointsUsed = points,
                .pointsValue = Tugriks(points),
                .credit = Tugriks(credit)};
    }
    // In the order in which the records were queued, which is the order that matters to the
    // server.
    QStringList operations() {
        QStringList types;
        for (const auto& row : till.database.all<OutboxRecordRow>("ORDER BY seq"))
            types.push_back(row.operationType);
        return types;
    }
    // Reads a single record, so a test that files twice has to empty the outbox in between.
    // Without a record the text is empty.
    QString filingRecord() {
        return till.database
            .value<QString>(
                "SELECT payload FROM outbox_records WHERE operation_type = 'fiscal.record_filing'")
            .value_or(QString());
    }
    // A sale that fails must leave no trace in the database and must keep the order, so that the
    // cashier can try again.
    void expectNothingSold() {
        EXPECT_THAT(operations(), IsEmpty());
        EXPECT_EQ(till.database.value<qint64>("SELECT COUNT(*) FROM local_sales"), 0);
        EXPECT_FALSE(till.order()->lines.empty());
    }
};

TEST_F(CompleteSale, NumbersCountForEachBusiness) {
    const auto sell = [&] {
        // A kept sale empties the order, so every further sale needs something in it. The first
        // one sells the teas of SetUp() as well.
        till.add(u"tea"_s);
        return std::get<LocalReceipt>(payCash()).number;
    };
    EXPECT_EQ(sell(), u"0001");
    EXPECT_EQ(sell(), u"0002");
    // Numbers are padded to four digits but may grow longer. They have to be compared as numbers:
    // as text 9999 stands above 10000, and the last sale here would be given 10000 a second time
    // instead of 10001.
    till.database.run("UPDATE local_sales SET number = '9999' WHERE number = '0002'");
    EXPECT_EQ(sell(), u"10000");
    // Under another tenant counting starts afresh, and on the way back it goes on where it had
    // stopped.
    till.database.run("UPDATE device_registrations SET tenant_id = 'other'");
    EXPECT_EQ(sell(), u"0001");
    till.database.run("UPDATE device_registrations SET tenant_id = 'tenant'");
    EXPECT_EQ(sell(), u"10001");
}

TEST_F(CompleteSale, SellsNothingWhileNobodyKnowsWhetherItFiles) {
    fileAtTill(till);
    // This is broken JSON, so the till can't tell whether it has to file. It must throw before
    // anything is stored.
    till.database.run("UPDATE fiscal_terminal_settings SET identity = '{'");
    EXPECT_THROW(payCash(), Failure);
    expectNothingSold();
}

TEST_F(CompleteSale, RefusesBeforeAnythingIsFiledOrKept) {
    // pay is a function because it also prepares the till, and that must not happen before its
    // turn. The changes pile up: the settings deleted for the third case are still gone in the
    // fourth.
    struct Case {
        const char* name;
        std::function<CheckoutPayment()> pay;
        SaleFailureKind kind;
    };
    till.order().set([order = *till.order()]() mutable {
        order.customerId = u"bat"_s;
        return order;
    }());
    // The member has 500 points. Using 500 is refused because the till files, and 501 is refused
    // later because it is one too many.
    till.database.put(LocalSequenceRow{u"bat"_s, 500});
    fileAtTill(till);
    const Case cases[] = {
        {"too much credit",
         [&] {
             till.members.debts[u"bat"_s] = Tugriks(100'000);
             return memberPays(1000, 0);
         },
         SaleFailureKind::loan},
        {"points on a till that files", [&] { return memberPays(0, 500); }, SaleFailureKind::points},
        {"points that aren't there",
         [&] {
             // Stops the till from filing, so that the missing point is the only reason left to
             // refuse.
             till.database.run("DELETE FROM fiscal_terminal_settings");
             return memberPays(0, 501);
         },
         SaleFailureKind::points},
        {"a branch without storages",
         [&] {
             till.database.run("DELETE FROM mirror_storages");
             return memberPays(0, 0);
         },
         SaleFailureKind::noStorage},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        const auto outcome = complete(c.pay());
        ASSERT_TRUE(std::holds_alternative<SaleRefusal>(outcome));
        EXPECT_EQ(std::get<SaleRefusal>(outcome), (SaleRefusal{c.kind, refusalText(c.kind)}));
        expectNothingSold();
        EXPECT_THAT(service.filed, IsEmpty());
        // A refusal must not use up any points.
        EXPECT_EQ(till.database.find<LocalSequenceRow>(u"bat"_s)->value, 500);
    }
}

TEST_F(CompleteSale, FilesTaxedLinesFirstAndTellsTheServer) {
    fileAtTill(till);
    // The haircut is untaxed, so it is sold with the teas but must be missing from what is filed.
    till.add(u"haircut"_s);
    const CheckoutPayment payment{
        .tenders = {SellingTill::cash(Tugriks(3000)), SellingTill::cash(Tugriks(32'000))},
        .buyer = ReceiptBuyer{.consumerNumber = u"12345678"_s}};
    const auto receipt = std::get<LocalReceipt>(complete(payment));
    ASSERT_EQ(service.filed.size(), 1u);
    const SaleToFile& filed = service.filed[0];
    // The sale has its id before it is filed, and the receipt kept afterwards bears the same one.
    EXPECT_EQ(filed.saleId, receipt.id);
    EXPECT_EQ(filed.buyer, payment.buyer);
    ASSERT_EQ(filed.lines.size(), 1u);
    EXPECT_EQ(filed.lines[0].amount.value, 5000);
    ASSERT_EQ(filed.tenders.size(), 2u);
    // The tenders are cut down to the taxed 5000: the first 3000 count in full, and only 2000 of
    // the 32000 are left to fill it up.
    EXPECT_EQ(filed.tenders[1].amount.value, 2000);
    EXPECT_FALSE(filed.tenders[1].received);
    EXPECT_THAT(service.accepted, ElementsAre(u"000123"_s));
    // The filing is queued behind the sale's other records, so the server hears of the sale first.
    EXPECT_EQ(operations().last(), u"fiscal.record_filing");
    EXPECT_EQ(
        filingRecord(),
        uR"({"order_id":null,"outcome":"filed","receipt_type":"B2C_RECEIPT","ddtd":"000123",)"
        R"("date":"2026-05-01T04:30:00.000Z","total_amount":{"amount":5000,"currency":"MNT","exponent":0},)"
        R"("total_vat":{"amount":45455,"currency":"MNT","exponent":2},)"
        R"("total_city_tax":{"amount":0,"currency":"MNT","exponent":2},"sub_totals":[{"tax_type":"VAT_ABLE",)"
        R"("total_amount":{"amount":5000,"currency":"MNT","exponent":0},)"
        R"("total_vat":{"amount":45455,"currency":"MNT","exponent":2},)"
        R"("total_city_tax":{"amount":0,"currency":"MNT","exponent":2}}]})"_s);
}

TEST_F(CompleteSale, SaysWhyASaleHasNoReceipt) {
    // With this setting a sale on credit goes through without being filed, and the server is told
    // the reason.
    fileAtTill(till, u"not_filed"_s);
    editOrder(till.order(), [](SaleOrder& order) { order.customerId = u"bat"_s; });
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(complete(memberPays(1000, 0))));
    EXPECT_TRUE(filingRecord().contains(u"\"not_filed_reason\":\"credit_sale\""));
    // filingRecord() would otherwise still find the record of the first sale.
    till.database.run("DELETE FROM outbox_records");
    till.add(u"haircut"_s);
    payCash();
    EXPECT_TRUE(filingRecord().contains(u"\"not_filed_reason\":\"untaxed\""));
    EXPECT_THAT(service.filed, IsEmpty());
}

TEST_F(CompleteSale, ARefusedReceiptEndsTheSale) {
    fileAtTill(till);
    // The text must reach the cashier word for word.
    service.refusal = u"Татварын алба татгалзлаа."_s;
    EXPECT_EQ(std::get<SaleRefusal>(payCash()), (SaleRefusal{SaleFailureKind::fiscal, service.refusal}));
    expectNothingSold();
}

TEST_F(CompleteSale, AReceiptWhoseSaleCantBeKeptIsWithdrawn) {
    fileAtTill(till);
    // Lets the receipt be granted and then makes the storing of the sale fail, since every sale
    // writes to the outbox.
    till.database.run(
        "CREATE TRIGGER full BEFORE INSERT ON outbox_records BEGIN SELECT RAISE(ABORT, 'disk full'); END");
    // The cashier is told something different depending on whether the receipt could be withdrawn.
    for (const bool gone : {true, false}) {
        service.canWithdraw = gone;
        EXPECT_EQ(std::get<SaleRefusal>(payCash()),
                  (SaleRefusal{SaleFailureKind::fiscal, unkeptFilingText(gone)}));
        expectNothingSold();
    }
    EXPECT_THAT(service.withdrawn, ElementsAre(u"Failure"_s, u"Failure"_s));
    // Without filing there is nothing to withdraw, so the error itself reaches the caller instead
    // of a refusal.
    till.database.run("DELETE FROM fiscal_terminal_settings");
    EXPECT_THROW(payCash(), Failure);
    expectNothingSold();
}

TEST_F(CompleteSale, GoesOnWhenTheScreenHasGone) {
    fileAtTill(till);
    // Keeps the sale waiting for its receipt while the screen that started it is closed.
    service.answerLate.emplace();
    {
        struct Screen {
            // Parameters are copied into the coroutine's frame, except the till, which is a
            // reference and outlives the screen.
            static Task<> pay(SellingTill& till, CompleteSaleCommand sale) {
                co_await till.host.carryOut(std::move(sale));
            }
        };
        // Leaving this block destroys the flow while it waits. The sale belongs to the host and
        // has to go on without it.
        Flows screen;
        screen.start(Screen::pay(till, till.settled({.tenders = {SellingTill::cash(Tugriks(5000))}})));
        // What comes in meanwhile isn't sold: the customer has paid for something else.
        till.add(u"tea"_s, 9000);
    }
    // A second payment can't begin while the first is still open.
    EXPECT_THROW(payCash(), Failure);
    service.answerLate->give(1);
    settle();
    // Only the two teas that were settled count: 5000 ₮ and 2000 thousandths taken from stock,
    // without the nine added later.
    EXPECT_EQ(till.database.value<Tugriks>("SELECT due_amount FROM local_sales"), Tugriks(5000));
    EXPECT_EQ(till.database.value<Thousandths>("SELECT delta FROM local_stock_movements"),
              Thousandths(-2000));
}

// Whoever took its money was dismissed, and the next person puts away what stands there.
TEST_F(CompleteSale, WhatIsBeingKeptCantBePutAside) {
    fileAtTill(till);
    service.answerLate.emplace();
    // The sale is started without waiting for it, so that the order can be put aside in the middle
    // of it.
    Started sale(till.host.carryOut(till.settled({.tenders = {SellingTill::cash(Tugriks(5000))}})));
    EXPECT_EQ(waitFor(till.host.carryOut(HoldOrderCommand{})), QString());
    service.answerLate->give(1);
    EXPECT_TRUE(std::holds_alternative<LocalReceipt>(waitFor(sale.answer())));
    // Holding reported no error, but it must not leave a copy behind: the goods would be sold and
    // still be waiting on the till.
    EXPECT_TRUE(till.host.answer(HeldOrdersQuery{})->empty());
    EXPECT_TRUE(till.order()->lines.empty());
}

TEST_F(CompleteSale, NamesAMemberOnceTheServerKnowsHim) {
    // Answers whether the sale's record names the customer. That record's operation id is the id
    // of the sale.
    const auto sell = [&] {
        till.add(u"tea"_s);
        editOrder(till.order(), [](SaleOrder& order) { order.customerId = u"new"_s; });
        const QString id = std::get<LocalReceipt>(payCash()).id;
        return till.database.value<QString>("SELECT payload FROM outbox_records WHERE operation_id = ?", id)
            ->contains(u"customer_id");
    };
    // The server has rejected the creation of this customer, so a sale that named him would refer
    // to somebody it doesn't know.
    till.database.insert(
        OutboxRecordRow{.operationId = u"creation"_s,
                        .operationType = u"api.call"_s,
                        .payload = uR"({"method":"POST","path":"/customers","body":{"id":"new"}})"_s,
                        .state = u"rejected"_s,
                        .registration = u"tenant"_s});
    EXPECT_FALSE(sell());
    till.database.run("UPDATE outbox_records SET state = 'accepted' WHERE operation_id = 'creation'");
    EXPECT_TRUE(sell());
}

}  // namespace
}  // namespace zeq
