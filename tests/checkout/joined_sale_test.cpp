#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/shell/till.h"
#include "tests/checkout/selling_till.h"
#include "tests/shop/sample_business.h"
#include "tests/shop/shop_server.h"
#include "tests/support/flow.h"
#include "tests/support/print.h"

namespace zeq {
namespace {

/// The whole till, joined to the business's server, with a cashier signed in.
class JoinedSale : public testing::Test {
  protected:
    shop::ShopServer server;
    QTemporaryDir folder;
    WindowChannel windows;
    std::optional<Till> till;
    std::optional<PlayedMembers> members;

    void SetUp() override {
        server.start();
        till.emplace(Till::Place{folder.path(), {}, server.url()}, windows);
        members.emplace(till->database());
        till->addModule(members->module());
        till->start();
        until([&] { return !till->access().signIn().state()->isBusy(); });
        run(till->access().signIn().sendJoinRequest(u"ZEQ-101"_s));
        run(till->access().signIn().checkJoinStatus());
        until([&] { return till->sync().summary()->caughtUpAt.has_value(); });
        PinSignIn& signIn = till->access().pinSignIn();
        signIn.choosePinPerson(shop::sampleId(u"staff-manager"_s));
        signIn.setPinDigits(u"2222"_s);
        run(signIn.submitPinSignIn());
        ASSERT_TRUE(*till->access().signedIn());
    }

    template <class Condition>
    static void until(Condition condition) {
        const Instant end = now() + 30s;
        while (!condition() && now() < end)
            QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
        ASSERT_TRUE(condition());
    }
    static Task<Done> done(Task<> task) {
        co_await std::move(task);
        co_return Done{};
    }
    static void run(Task<> task) { waitFor(done(std::move(task))); }

    SaleOrderController& order() { return till->host().answer(CurrentOrderQuery{}); }
    void add(const char16_t* name, qint64 quantity) {
        for (const Product& product : *till->host().answer(CatalogProductsQuery{})) {
            if (product.name != QStringView(name)) continue;
            editOrder(order(), addProductToOrder, product);
            editOrder(order(), setOrderLineQuantity, product.id, Thousandths(quantity));
            return;
        }
        FAIL() << "no such product";
    }
    PaymentTender tender(PaymentKind kind, Tugriks amount) {
        for (const PaymentMethod& method : *till->host().answer(PaymentMethodsQuery{})) {
            if (method.kind == kind)
                return {.methodId = method.id, .methodName = method.name, .kind = kind, .amount = amount};
        }
        return {};
    }
};

TEST_F(JoinedSale, ReachesTheServerWholeAndOnce) {
    const QString member = server.cafe().book.rows(u".customer"_s).begin()->first;
    server.stop();
    editOrder(order(), [&](SaleOrder& order) {
        order.customerId = member;
        order.discount = BasisPoints(500);
    });
    add(u"Сүүтэй цай", 3000);
    add(u"Улаан дарс 0.75 л", 1000);
    const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
    CheckoutPayment payment{.credit = Tugriks(10'000)};
    payment.tenders = {tender(PaymentKind::card, Tugriks(20'000)),
                       tender(PaymentKind::cash, totals.due - Tugriks(30'000))};
    const auto outcome = waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), totals, payment}));
    ASSERT_TRUE(std::holds_alternative<LocalReceipt>(outcome));

    server.start(server.http().port());
    until([&] {
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });
    for (const auto& row : till->database().all<OutboxRecordRow>()) {
        EXPECT_EQ(row.state, u"accepted")
            << row.operationType.toStdString() << ' ' << row.reasonCode.value_or(QString()).toStdString();
        EXPECT_EQ(server.timesApplied(row.operationId), 1);
    }
    const auto& orders = server.cafe().book.rows(u".order"_s);
    ASSERT_EQ(orders.size(), 1u);
    const Json& sold = orders.begin()->second;
    EXPECT_EQ(sold["state"], "completed");
    EXPECT_EQ(sold["total"], totals.due.value);
    EXPECT_EQ(sold["captured"], totals.due.value - 10'000);
    EXPECT_EQ(sold["customer_id"], member.toStdString());
}

}  // namespace
}  // namespace zeq
