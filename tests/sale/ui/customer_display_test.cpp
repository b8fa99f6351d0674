/*
 * Puts a customer window beside the selling window and checks that it follows the till: idle,
 * order, paying, thanks and back. Scans and order edits go in through the register, while the
 * stages of a payment are set straight into the till's LastSaleState. The window is then examined
 * by the keys of its parts, and amounts are read from the snapshot it is fed with.
 */
#include "app/checkout/checkout.h"
#include "app/database/database.h"
#include "app/sale/order_edits.h"
#include "app/shell/ui/customer_window.h"
#include "tests/sale/ui/selling_window.h"

namespace zeq {
namespace {

/// What stands on the other side of the counter.
class CustomerDisplay : public SellingWindow {
  protected:
    // The base is set up first, since the customer window is built on its windows and theme, and
    // the day is opened before anything is sold.
    void SetUp() override {
        SellingWindow::SetUp();
        openDay();
        customer = std::make_unique<CustomerWindow>(windows, theme);
        customer->resize(1366, 768);
        customer->show();
        settle();
    }
    bool sees(const QString& key) { return bool(findSpot(customer.get(), key)); }
    // Does nothing unless ZEQ_PICTURES names a folder. Otherwise it saves four pictures, two
    // themes in two sizes, and puts the size back; the theme stays light.
    void look(const QString& name) {
        const QString folder = qEnvironmentVariable("ZEQ_PICTURES");
        if (folder.isEmpty()) return;
        QDir().mkpath(folder);
        for (const auto& [mode, choice] :
             {std::pair(u"dark"_s, ThemeModeChoice::dark), std::pair(u"light"_s, ThemeModeChoice::light)}) {
            theme.choose(choice);
            for (const QSize size : {QSize(1366, 768), QSize(768, 1024)}) {
                customer->resize(size);
                settle();
                customer->grab().save(
                    u"%1/customer-%2-%3-%4.png"_s.arg(folder, name, mode, QString::number(size.width())));
            }
        }
        customer->resize(1366, 768);
        settle();
    }
    std::unique_ptr<CustomerWindow> customer;
};

TEST_F(CustomerDisplay, FollowsTheSale) {
    EXPECT_TRUE(sees(u"customer-idle"_s));
    look(u"1-idle"_s);
    for (const char16_t* name : {u"Круассан", u"Хар шоколад 70% 100 г", u"Кола 1.5 л", u"Багет"})
        scan(codeOf(QString::fromUtf16(name)));
    // 1000 basis points are 10 %, the same discount as the text "10".
    editOrder(order(), setDiscountFromText, u"10"_s, BasisPoints(1000));
    settle();
    ASSERT_TRUE(sees(u"customer-order"_s));
    EXPECT_TRUE(sees(u"customer-discount"_s));
    look(u"2-order"_s);

    // Priced while the order still has its lines; it is emptied below, but the finished sale needs
    // these totals.
    const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
    auto& status = till->host().answer(LastSaleState{});
    status.set({.stage = LastSaleStatus::posting, .due = totals.due});
    settle();
    ASSERT_TRUE(sees(u"customer-paying"_s));
    EXPECT_EQ(windows.customerSnapshot()->remaining, totals.due);
    look(u"3-paying"_s);

    // The customer hands over 5000 more than is due, which is why the change must show beside the
    // thanks.
    const LocalReceipt sale{.completedAt = now(),
                            .totals = totals,
                            .payments = {{.amount = totals.due, .received = totals.due + Tugriks(5000)}}};
    order().set({});
    status.set({.stage = LastSaleStatus::posted, .receipt = sale});
    settle();
    ASSERT_TRUE(sees(u"customer-thanks"_s));
    EXPECT_TRUE(sees(u"customer-change"_s));
    look(u"4-thanks"_s);
    // The next customer doesn't wait for the thanks to end.
    scan(codeOf(u"Багет"_s));
    EXPECT_TRUE(sees(u"customer-order"_s));
}

TEST_F(CustomerDisplay, FollowsThePrices) {
    scan(codeOf(u"Багет"_s));
    const Tugriks before = windows.customerSnapshot()->due;
    // The rules are changed in the database behind the window's back, with the order untouched, so
    // a higher sum proves that it was priced again.
    till->database().run("UPDATE mirror_tax_rules SET inclusive = 0");
    settle();
    EXPECT_GT(windows.customerSnapshot()->due, before) << "the taxes come on top now";
}

TEST_F(CustomerDisplay, TheThanksEnd) {
    // The clock stands under the test's control, so the thanks can run out without 21 seconds of
    // real waiting.
    ManualClock clock(now());
    const LocalReceipt sale{.completedAt = now(), .totals = {}};
    till->host().answer(LastSaleState{}).set({.stage = LastSaleStatus::posted, .receipt = sale});
    settle();
    EXPECT_TRUE(sees(u"customer-thanks"_s));
    clock.advance(21s);
    settle();
    EXPECT_TRUE(sees(u"customer-idle"_s));
}

}  // namespace
}  // namespace zeq
