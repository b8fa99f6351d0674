/*
 * Plays purchase orders and consignments from the first scan to the end, on a page that each test
 * puts on the stage itself. The helpers work on that shared stage, so a test has to fill it before
 * it calls them. What is pressed and typed is checked in the fields and then in the inventory's
 * orders, consignments and stock levels, which the page and the tests share. Pictures are kept
 * along the way.
 */
#include <gtest/gtest.h>

#include "app/database/preview_tables.h"
#include "app/inventory/ui/consignments_page.h"
#include "app/inventory/ui/purchase_orders_page.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/fields/select_field.h"
#include "tests/inventory/stock_office.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"
#include "tests/support/scan.h"

namespace zeq {
namespace {

class SuppliesScreens : public testing::Test {
  protected:
    StockOffice office;
    StockDesk desk{office.inventory, office.host};
    // Empty until the test chooses its page, by which time the constructor has filled the office.
    // As the last member it is destroyed first, while the desk and the office that the page uses
    // still exist.
    std::optional<ShownStage> shown;

    SuppliesScreens() {
        addPreviewTables(office.database);
        office.fill();
        office.database.put(MirrorSupplierRow{.id = u"apu"_s, .name = u"АПУ"_s, .active = true});
        office.database.put(barcodeRow(u"milk"_s, u"8650001"_s));
        office.database.put(barcodeRow(u"rice"_s, u"8650002"_s));
    }
    void type(const QString& key, const QString& text) {
        auto* field = shown->stage.findChild<KitTextField*>(key);
        ASSERT_TRUE(field) << key.toStdString();
        field->input()->setFocus();
        field->input()->selectAll();
        QTest::keyClicks(field->input(), text, Qt::NoModifier, 0);
        settle();
    }
    QString textOf(const QString& key) {
        auto* field = shown->stage.findChild<KitTextField*>(key);
        return field ? field->text() : u"missing"_s;
    }
    void scan(const QString& code) { scanInto(&shown->stage, code); }
    void picture(const QString& name) {
        keepPictures(u"supplies-"_s + name, shown->stage, shown->theme,
                     {{1366, 768}, {1024, 768}, {600, 960}});
    }
    // Reads the field again after the choice, so a picker that closes without taking the supplier
    // is noticed here and not at the submit.
    void chooseSupplier(const QString& field) {
        shown->press(field);
        shown->press(u"picker-row-АПУ"_s);
        EXPECT_EQ(shown->stage.findChild<SelectField*>(field)->text(), u"АПУ"_s);
    }
};

TEST_F(SuppliesScreens, AnOrderIsScannedSentAndReceived) {
    shown.emplace(new PurchaseOrdersPage(desk), QSize(1366, 768));
    picture(u"1-no-orders"_s);
    shown->press(u"purchase-orders-new"_s);
    picture(u"2-new-order"_s);
    scan(u"8650001"_s);
    scan(u"8650001"_s);
    scan(u"8650002"_s);
    // Milk is counted in pieces, so two scans make 2. Rice is weighed: its scan adds the line but
    // leaves the quantity empty.
    EXPECT_EQ(textOf(u"po-line-0-qty"_s), u"2"_s);
    EXPECT_EQ(textOf(u"po-line-1-qty"_s), QString()) << "rice waits for its weight";
    type(u"po-line-0-cost"_s, u"2500"_s);
    type(u"po-line-1-qty"_s, u"1,5"_s);
    type(u"po-line-1-cost"_s, u"1200"_s);
    auto* expected = shown->stage.findChild<SelectField*>(u"po-expected"_s);
    expected->setFocus();
    // Eight digits without separators are read as a day, and 30 February is thrown out at once:
    // the field is empty again, with an error. The next day is typed into it without clearing
    // anything.
    QTest::keyClicks(expected, u"20260230"_s);
    EXPECT_EQ(expected->text(), QString()) << "there is no such day";
    EXPECT_FALSE(expected->error().isEmpty());
    QTest::keyClicks(expected, u"2026/5/7"_s);
    shown->press(u"po-submit"_s);
    EXPECT_TRUE(office.inventory.orders().all()->empty()) << "nobody is to bring it";
    picture(u"3-order"_s);
    chooseSupplier(u"po-supplier"_s);
    shown->press(u"po-submit"_s);
    EXPECT_TRUE(shown->stage.layer().notices()->empty()) << "nothing is wrong any more";
    ASSERT_EQ(office.inventory.orders().all()->size(), 1u);
    // Fetched anew at each call, so the status after the receipt is the present one and not that
    // of an old copy.
    const auto order = [&] { return office.inventory.orders().all()->at(0); };
    // Two milk at 2500 are 5000, and 1.5 rice at 1200 are 1800.
    EXPECT_EQ(order().total(), Tugriks(5000 + 1800));
    EXPECT_EQ(order().expectedOn, QDate(2026, 5, 7));

    picture(u"4-orders"_s);
    shown->press(u"purchase-orders-row-"_s + order().id);
    picture(u"5-sent-order"_s);
    shown->press(u"po-receive"_s);
    picture(u"6-receiving"_s);
    // The receipt takes its quantities and costs from the order, so it can be saved without
    // typing: rice arrives as 1500 thousandths.
    EXPECT_EQ(textOf(u"receive-line-0-cost"_s), u"2 500"_s);
    shown->press(u"receive-save"_s);
    EXPECT_EQ(order().status, PurchaseOrderStatus::received);
    EXPECT_EQ(office.level(u"rice"_s, u"room"_s), 1500);
}

TEST_F(SuppliesScreens, AConsignmentIsStartedCountedAndSettled) {
    shown.emplace(new ConsignmentsPage(desk), QSize(1366, 768));
    picture(u"7-no-consignments"_s);
    shown->press(u"consignment-new"_s);
    scan(u"8650001"_s);
    scan(u"8650001"_s);
    EXPECT_EQ(textOf(u"consignment-line-0-qty"_s), u"1"_s) << "a second scan counts nothing";
    type(u"consignment-line-0-qty"_s, u"10"_s);
    type(u"consignment-line-0-cost"_s, u"1500"_s);
    chooseSupplier(u"consignment-supplier"_s);
    picture(u"8-new-consignment"_s);
    shown->press(u"consignment-start"_s);
    ASSERT_EQ(office.inventory.consignments().all()->size(), 1u);
    const auto consignment = [&] { return office.inventory.consignments().all()->at(0); };

    shown->press(u"consignment-row-"_s + consignment().id);
    // Milk goes by the piece, so one and a half sold is refused and nothing is owed.
    type(u"consignment-line-0-sold"_s, u"1,5"_s);
    shown->press(u"consignment-record"_s);
    EXPECT_EQ(consignment().owed(), Tugriks(0)) << "pieces are whole";
    // A figure that isn't recorded yet makes dismissing ask first, and "no" leads back to the same
    // window. It is set to 0 again, so that only the sale is recorded below.
    type(u"consignment-line-0-received"_s, u"1200"_s);
    picture(u"8-typed-figures"_s);
    shown->press(u"consignment-dismiss"_s);
    ASSERT_TRUE(shown->spot(u"question-yes"_s)) << "what was typed would be gone";
    shown->press(u"question-no"_s);
    type(u"consignment-line-0-received"_s, u"0"_s);
    type(u"consignment-line-0-sold"_s, u"3"_s);
    // Return in a line records nothing; the button does. Three sold at 1500 are then 4500 owed,
    // and the field is emptied, so the same sale isn't counted twice.
    shown->key(Qt::Key_Return);
    EXPECT_EQ(consignment().owed(), Tugriks(0)) << "the other lines aren't counted yet";
    shown->press(u"consignment-record"_s);
    EXPECT_EQ(textOf(u"consignment-line-0-sold"_s), QString());
    EXPECT_EQ(consignment().owed(), Tugriks(4500));
    picture(u"9-consignment"_s);
    shown->press(u"consignment-settle"_s);
    shown->press(u"consignment-settle-confirm"_s);
    EXPECT_EQ(consignment().settlement(), SettlementStatus::settled);
    shown->press(u"consignment-close"_s);
    shown->press(u"consignment-close-confirm"_s);
    EXPECT_FALSE(consignment().isActive());
    EXPECT_EQ(office.level(u"milk"_s, u"room"_s), 0);

    // A window stands for a moment longer than what it shows.
    Consignments& consignments = office.inventory.consignments();
    // A copy, because consignment() gives the newest one from here on. The ids are compared below
    // to make sure that the second is really the one at the front.
    const Consignment first = consignment();
    const StockQuantityLine line{first.lines[0].productId, Thousandths(1000), Tugriks(1500)};
    ASSERT_FALSE(consignments.start({first.supplierId, first.storageId, {}, {line}}));
    const QString second = consignment().id;
    ASSERT_NE(second, first.id);
    settle();
    shown->press(u"consignment-row-"_s + second);
    ASSERT_TRUE(shown->spot(u"consignment-close"_s));
    // Closed through the inventory while its window is open; a false result means that it worked.
    // The window must then take its own close button away.
    ASSERT_FALSE(consignments.close(second));
    settle();
    EXPECT_FALSE(shown->spot(u"consignment-close"_s));
}

/// Both are marked at their places, and nothing is sent.
TEST_F(SuppliesScreens, AWrongDayAndAWrongLineShowTogether) {
    shown.emplace(new PurchaseOrdersPage(desk), QSize(1366, 768));
    shown->press(u"purchase-orders-new"_s);
    scan(u"8650001"_s);
    auto* expected = shown->stage.findChild<SelectField*>(u"po-expected"_s);
    EXPECT_EQ(expected->decoration().hint, u"ЖЖЖЖ-СС-ӨӨ"_s);
    expected->setFocus();
    // There is no month 13, and the scanned milk has no cost either. One submit has to mark both:
    // the cursor goes to the day, the cost has its error, and no notice is shown on top.
    QTest::keyClicks(expected, u"2026-13-1"_s);
    shown->press(u"po-submit"_s);
    EXPECT_EQ(expected->error(), u"Огноог ЖЖЖЖ-СС-ӨӨ хэлбэрээр оруулна уу."_s);
    EXPECT_TRUE(expected->hasFocus());
    EXPECT_FALSE(shown->stage.findChild<KitTextField*>(u"po-line-0-cost"_s)->error().isEmpty());
    EXPECT_TRUE(shown->stage.layer().notices()->empty());
    picture(u"2-wrong-day"_s);
}

}  // namespace
}  // namespace zeq
