/*
 * Sells on a test till and checks what its two searchable lists, sales and payments, give back,
 * and how money asked for by phone is matched up later. The tests sell and take returns through
 * the fixture's helpers, then put a query to the till's host and compare the rows. Payment
 * requests are settled by hand with CheckPaymentRequestChange, which plays the answer of the
 * payment service. Some tests call openTill() halfway, so what they check afterwards has to
 * outlive the till that wrote it.
 */
#include <gmock/gmock.h>

#include "app/core/text.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"
#include "app/fiscal/fiscal_module.h"
#include "app/members/credit_ledger.h"
#include "app/members/members_module.h"
#include "app/receipts/payment_list.h"
#include "app/receipts/receipt_copy.h"
#include "app/receipts/receipt_rows.h"
#include "app/sync/refusals.h"
#include "tests/receipts/returning_till.h"

namespace zeq {
namespace {

using testing::ElementsAre;

class Receipts : public ReturningTill {
  protected:
    // Keeps the order of the rows, so a comparison with several numbers also checks that the
    // newest sale comes first.
    QStringList found(const QString& search) {
        QStringList numbers;
        for (const KeptSaleRow& row : till->host().answer(ReceiptRowsQuery{.search = search}))
            numbers += row.sale.number;
        return numbers;
    }
    // Quantities are in thousandths, so 1000 is one piece. The goods must be on the order before
    // price() is asked, because the tender has to cover exactly what is due.
    LocalReceipt sold(const char16_t* name, qint64 quantity = 1000) {
        add(name, quantity);
        return sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    }
};

TEST_F(Receipts, AreFoundByNumberGoodsAndMember) {
    // This refers to the host's own list, which fills some time after the till has opened. The
    // wait sees it change; front() on the empty list would be undefined behaviour.
    const auto& members = *till->host().answer(MembersQuery{});
    until([&] { return !members.empty(); });
    sold(u"Кола 0.5 л");
    // The member goes onto the open order before its bread does, so of the three sales it belongs
    // to 0002 alone.
    editOrder(order(), [&](SaleOrder& order) { order.customerId = members.front().id; });
    sold(u"Багет");
    sold(u"Кола 0.5 л");
    EXPECT_EQ(found({}), (QStringList{u"0003"_s, u"0002"_s, u"0001"_s}));
    EXPECT_EQ(found(u"0002"_s), QStringList{u"0002"_s});
    // The search is in small letters and leaves out the end of the name, and still finds both
    // sales of "Кола 0.5 л".
    EXPECT_EQ(found(u"кола 0.5"_s), (QStringList{u"0003"_s, u"0001"_s}));
    EXPECT_EQ(found(members.front().name.toLower()), QStringList{u"0002"_s});
    EXPECT_EQ(found(u"no such thing"_s), QStringList());
    const auto& products = *till->host().answer(CatalogProductsQuery{});
    const auto bread = std::ranges::find(products, u"Багет"_s, &Product::name);
    EXPECT_EQ(found(bread->barcodes.front()), QStringList{u"0002"_s});
    // Whatever a service charge stands for is in sales that don't take it from the stock.
    const QString branch = till->host().answer(CurrentBranchQuery{})->id;
    // 1000 basis points are 10%. With bread as the product behind the charge, its name finds the
    // two sales of cola as well: 3 rows, where its barcode found one a moment ago.
    till->database().put(MirrorOperationalPolicyRow{.id = u"charge"_s,
                                                    .branchId = branch,
                                                    .serviceChargeBasisPoints = BasisPoints(1000),
                                                    .serviceChargeProductId = bread->id,
                                                    .version = 99});
    EXPECT_EQ(found(u"багет"_s).size(), 3);
    // Nor does a bundle: what it consists of does.
    addPreviewTables(till->database());
    auto bundle = till->database().find<MirrorProductRow>(bread->id).value();
    // One whole bread makes up the bundle. The bundle itself was not sold in these sales, so what
    // is found below comes through this component.
    till->database().put(BundleComponentRow{u"bundle"_s, 0, bundle.id, Thousandths(1000)});
    // The bread's row is reused under a new id, and the component above already refers to that id.
    // The new name differs from "Багет" in its ending, so a search for it can't match the bread's
    // own name.
    bundle.id = bundle.sku = u"bundle"_s;
    bundle.name = u"Багц"_s;
    bundle.kind = u"composite"_s;
    till->database().put(bundle);
    EXPECT_EQ(found(u"багц"_s).size(), 3);

    // Behind the newest one.
    const auto all = till->host().answer(ReceiptRowsQuery{});
    // The query holds a pointer into `all`, which therefore has to outlive it. Cola was sold in
    // 0003 and 0001; behind 0003 only 0001 is left.
    const auto rest = till->host().answer(ReceiptRowsQuery{.search = u"кола"_s, .behind = &all.front().sale});
    ASSERT_EQ(rest.size(), 1u);
    EXPECT_EQ(rest.front().sale.number, u"0001"_s);
}

TEST_F(Receipts, ACopyShowsTheEReceiptThatCountsNow) {
    const LocalReceipt sale = sold(u"Кола 0.5 л", 3000);
    // Filings and returns are asked for again at each call, so the same lambda shows the copy
    // before and after a return.
    const auto copy = [&] {
        return receiptForCopy(sale, till->host().answer(FilingsOfSaleQuery{{}, sale.id}), returnsOf(sale));
    };
    const auto inForce = [&] { return QString::fromStdString(taxService.receipts().back()["id"]); };
    EXPECT_EQ(copy().sale, sale);
    EXPECT_EQ(copy().record->receiptId, inForce());
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // One of three pieces is back, so the copy is for two thirds. Multiplying both sides avoids a
    // division: at a price p, 2p * 3 equals 3p * 2.
    EXPECT_EQ(copy().sale.totals.due.value * 3, sale.totals.due.value * 2);
    EXPECT_EQ(copy().record->receiptId, inForce());
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(2000)}})), QString());
    // Once 1000 and 2000 have come back nothing of the 3000 is left. The copy then shows the sale
    // as it was sold, without an e-receipt.
    EXPECT_EQ(copy(), (ReceiptCopy{sale, {}}));
}

TEST_F(Receipts, PaymentsTellWhatCameAndWhatIsStillAwaited) {
    add(u"Кола 0.5 л", 1000);
    const Tugriks due = price().due;
    const LocalReceipt sale = sell({.tenders = {arrived(PaymentKind::qpay, due)}});
    EXPECT_EQ(refusalOf(request(sale, {{0, Thousandths(1000)}})), QString());
    // Asked for, and the till died before anybody had looked.
    const PaymentRequest asked =
        till->host().write(TakePaymentChange{{}, method(PaymentKind::storepay), Tugriks(700)});
    openTill();

    const auto rows = [&](bool onlyOpen) {
        std::vector<std::tuple<QString, qint64, PaymentStanding>> rows;
        PaymentsWanted wanted;
        wanted.onlyOpen = onlyOpen;
        for (const PaymentListRow& row : till->host().answer(PaymentListQuery{{}, wanted}))
            rows.emplace_back(row.reference, row.amount.value, row.standing);
        return rows;
    };
    using enum PaymentStanding;
    // A return counts with a minus. The request that no sale has used has no number to show, hence
    // the dash. With onlyOpen the confirmed payment drops out, which leaves 2 of the 3.
    EXPECT_THAT(rows(false), testing::UnorderedElementsAre(std::tuple(u"—"_s, 700, waiting),
                                                           std::tuple(u"RT-0001"_s, -due.value, toReturn),
                                                           std::tuple(u"№0001"_s, due.value, confirmed)));
    EXPECT_EQ(rows(true).size(), 2u);
    const auto newest = till->host().write(TakePaymentChange{{}, method(PaymentKind::storepay), Tugriks(1)});
    // The number after the last dash goes on by one although the till was opened anew in between,
    // so the count isn't kept in memory alone.
    EXPECT_EQ(newest.reference.section(u'-', -1).toInt(), asked.reference.section(u'-', -1).toInt() + 1);

    // The first check brings no answer, the second a no, and both are counted. The yes that
    // follows can't turn the declined request round.
    till->host().write(CheckPaymentRequestChange{{}, asked.reference, {}});
    EXPECT_EQ(till->host().write(CheckPaymentRequestChange{{}, asked.reference, false}).checks, 2);
    // Settled once and for all.
    EXPECT_EQ(till->host().write(CheckPaymentRequestChange{{}, asked.reference, true}).state,
              PaymentRequestState::declined);
}

TEST_F(Receipts, PaymentsAreFoundByNumberAndRequest) {
    sold(u"Кола 0.5 л");
    add(u"Кола 0.5 л", 1000);
    const LocalReceipt byPhone = sell({.tenders = {arrived(PaymentKind::qpay, price().due)}});
    EXPECT_EQ(refusalOf(request(byPhone, {{0, Thousandths(1000)}})), QString());
    const auto found = [&](const QString& search) {
        QStringList references;
        PaymentsWanted wanted;
        wanted.search = search;
        for (const PaymentListRow& row : till->host().answer(PaymentListQuery{{}, wanted}))
            references += row.reference;
        return references;
    };
    // Three rows come from two sales: the cash for 0001, the phone payment for 0002, and the money
    // that goes back for 0002 as RT-0001.
    EXPECT_EQ(found({}).size(), 3);
    EXPECT_EQ(found(u"0002"_s), QStringList{u"№0002"_s});
    EXPECT_EQ(found(u"№0001"_s), QStringList{u"№0001"_s});
    EXPECT_EQ(found(u"rt-0001"_s), QStringList{u"RT-0001"_s});
    // The id of the payment attempt finds the payment itself, not the return that was made of it.
    EXPECT_EQ(found(byPhone.payments.front().attemptId->toLower()), QStringList{u"№0002"_s});
    // The word means cash, and just one of the three was paid that way: the query doesn't narrow
    // its rows by it.
    EXPECT_EQ(found(u"бэлэн"_s).size(), 3) << "the list itself sieves what most payments have";
}

/// The sale failed, and its buyer comes back after midnight.
TEST_F(Receipts, MoneyThatArrivedIsOfferedForADay) {
    // The clock is put right first, because now() already includes the error set before. If it
    // were an hour fast, going ten minutes further would otherwise set an error of ten minutes
    // instead of seventy.
    const auto turnClockTo = [](Instant time) {
        setClockWrong({});
        setClockWrong(time - now());
    };
    const Instant midnight = startOfDay(today().addDays(1));
    const PaymentMethod qpay = method(PaymentKind::qpay);
    turnClockTo(midnight - 5min);
    const auto asked = till->host().write(TakePaymentChange{{}, qpay, Tugriks(4900)});
    till->host().write(CheckPaymentRequestChange{{}, asked.reference, true});
    const auto offered = [&](qint64 amount) {
        return till->host().answer(UnusedPaymentQuery{{}, qpay.id, Tugriks(amount)}).has_value();
    };
    // Ten minutes after the request, but on the next date, the money is still offered, and for its
    // exact amount only. At midnight + 24h a day and five minutes have passed, and the offer is
    // over.
    turnClockTo(midnight + 5min);
    EXPECT_TRUE(offered(4900));
    EXPECT_FALSE(offered(9800));
    turnClockTo(midnight + 24h);
    EXPECT_FALSE(offered(4900));
}

/// A member pays by phone, and the money shows when they have gone.
TEST_F(Receipts, MoneyThatComesLateRepaysTheDebtOnce) {
    const auto& members = *till->host().answer(MembersQuery{});
    until([&] { return !members.empty(); });
    const MemberProfile member = members.front();
    till->host().write(ChargeMemberCreditChange{{}, newUuidV7(), u"0001"_s, member.id, {}, Tugriks(5000)});
    CreditLedger& credit = till->members().credit();
    const PaymentMethod qpay = method(PaymentKind::qpay);
    const PaymentRequest asked = credit.awaitRepayment(member, Tugriks(3000), qpay);
    EXPECT_EQ(asked.detail, member.name);
    // Asking again for the same member, amount and method gives back the request that is still
    // open, so the sum awaited stays at 3000.
    EXPECT_EQ(credit.awaitRepayment(member, Tugriks(3000), qpay).reference, asked.reference)
        << "nobody pays twice";
    EXPECT_EQ(credit.awaitedFrom(member.id), Tugriks(3000));
    // `credit` belongs to the till before this call, which is why the ledger is fetched from the
    // new one below.
    openTill();
    signIn();
    till->host().write(CheckPaymentRequestChange{{}, asked.reference, true});
    until([&] { return till->members().credit().debtOf(member.id) == Tugriks(2000); });
    EXPECT_EQ(till->members().credit().awaitedFrom(member.id), Tugriks());
    // The arrived money was booked by itself: 5000 - 3000 = 2000. Taking it in by hand once more
    // must add nothing, so the entries remain two, the charge and one repayment.
    till->members().credit().takeArrived();
    EXPECT_EQ(till->members().credit().debtOf(member.id), Tugriks(2000));
    EXPECT_EQ(till->members().credit().entriesOf(member.id).size(), 2u);

    // The rest is paid twice: in cash, and by the phone after all.
    CreditLedger& books = till->members().credit();
    const PaymentRequest late = books.awaitRepayment(member, Tugriks(2000), qpay);
    EXPECT_EQ(books.repay(member.id, Tugriks(2000), method(PaymentKind::cash)), std::nullopt);
    // The cash repayment is sent before the phone's money shows, so the server has a settled debt
    // by the time the second one reaches it.
    waitFor(till->host().carryOut(PushNowCommand()));
    till->host().write(CheckPaymentRequestChange{{}, late.reference, true});
    // The four entries are the charge, the 3000, the cash and the late 2000. After the next push
    // the debt is zero rather than -2000, and the surplus is found among the refusals.
    until([&] { return books.entriesOf(member.id).size() == 4; });
    waitFor(till->host().carryOut(PushNowCommand()));
    EXPECT_EQ(books.debtOf(member.id), Tugriks());
    const auto refusals = readRefusals(till->database());
    ASSERT_FALSE(refusals.empty()) << "somebody has to give it back";
    EXPECT_EQ(refusals.back().record.operationType, u"loan.repayment"_s);
    EXPECT_EQ(refusals.back().subject, member.name + u" · "_s + formatMoney(Tugriks(2000)));
}

}  // namespace
}  // namespace zeq
