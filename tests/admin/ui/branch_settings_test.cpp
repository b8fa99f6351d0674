/*
 * Drives three settings pages as a user would, by pressing and typing into parts found by key, and
 * checks what reaches the database. Each test makes its own Business, puts one page on a
 * ShownStage and reads the branch or its rules back after a save. Some tests also change the
 * modes, the staff or the products behind the open page, which must take this up without being
 * made again. After such a change settle() comes before the next press or check.
 */
#include <gtest/gtest.h>

#include "app/admin/ui/business_type_page.h"
#include "app/admin/ui/policies_page.h"
#include "app/admin/ui/service_charge_page.h"
#include "app/kit/fields/kit_text_field.h"
#include "tests/admin/business.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

// The key must name a KitTextField: for another widget the cast gives null, and the callers use
// the result at once.
KitTextField* field(ShownStage& shown, const QString& key) {
    return qobject_cast<KitTextField*>(shown.spot(key).widget);
}
// Selecting everything first makes the clicked keys replace the old text instead of adding to it.
void type(ShownStage& shown, const QString& key, const QString& text) {
    field(shown, key)->input()->selectAll();
    QTest::keyClicks(field(shown, key)->input(), text);
    settle();
}
bool isEnabled(ShownStage& shown, const QString& key) {
    return shown.spot(key).widget->isEnabled();
}

}  // namespace

TEST(BusinessTypePage, OneWayOfSellingIsLeft) {
    Business business;
    std::vector<TillModule> modules = business.host.modules();
    // The host starts again with a page for sell.counter and none for tables. So table can't be
    // the one way of selling that is left, while counter can.
    modules[0].pages = {{u"sell.counter"_s, [](QWidget*) { return nullptr; }}};
    business.host.start(std::move(modules));
    ShownStage shown(new BusinessTypePage(business.branches, business.host), {1366, 768});
    shown.press(u"business-type-register"_s);
    shown.press(u"business-type-table"_s);
    EXPECT_FALSE(isEnabled(shown, u"channels-save"_s)) << "the last one stays, and tables have no screen";
    shown.press(u"business-type-counter"_s);
    keepPictures(u"business-type"_s, shown.stage, shown.theme);
    // Register goes off only now that counter is on, which leaves counter alone in the saved list.
    shown.press(u"business-type-register"_s);
    shown.press(u"channels-save"_s);
    EXPECT_EQ(business.centre().saleModes, std::vector{SaleMode::counter});
    EXPECT_FALSE(isEnabled(shown, u"channels-save"_s));

    shown.press(u"business-type-register"_s);
    // The page holds an unsaved press on register while booking is added behind it. The save must
    // join both: {counter, booking} with register added gives all three, in the fixed order.
    business.branches.setSaleModes(u"centre"_s, {SaleMode::counter, SaleMode::booking});
    settle();
    shown.press(u"channels-save"_s);
    EXPECT_EQ(business.centre().saleModes,
              (std::vector{SaleMode::registerSale, SaleMode::counter, SaleMode::booking}))
        << "what a colleague switched on meanwhile stays";
}

TEST(PoliciesPage, SavesTheRulesOfTheBranch) {
    Business business;
    ShownStage shown(new PoliciesPage(business.branches, business.host), {1366, 768});
    // Business stores 1000 basis points, which the field shows as 10 percent.
    EXPECT_EQ(field(shown, u"policy-max-discount"_s)->text(), u"10"_s);
    EXPECT_FALSE(isEnabled(shown, u"policies-save"_s));
    // A rate above 100 still lets the button be pressed; the refusal shows as the field's error.
    type(shown, u"policy-max-discount"_s, u"101"_s);
    shown.press(u"policies-save"_s);
    EXPECT_FALSE(field(shown, u"policy-max-discount"_s)->error().isEmpty());
    keepPictures(u"policies"_s, shown.stage, shown.theme);
    // The comma counts as a decimal sign: 12,5 percent is saved as 1250 basis points.
    type(shown, u"policy-max-discount"_s, u"12,5"_s);
    shown.press(u"policy-stock-block"_s);
    EXPECT_FALSE(shown.spot(u"policy-void-reason"_s)) << "nothing is sent to a kitchen";
    // The switch for the void reason shows up once the branch has tables. What was typed and
    // pressed before this change must survive it, as the one save below stores all three settings.
    business.branches.setSaleModes(u"centre"_s, {SaleMode::registerSale, SaleMode::table});
    settle();
    shown.press(u"policy-void-reason"_s);
    shown.press(u"policies-save"_s);
    EXPECT_EQ(business.rules().maxManualDiscount, BasisPoints(1250));
    EXPECT_EQ(business.rules().stockPolicy, StockPolicy::block);
    EXPECT_FALSE(business.rules().voidNeedsReason);
    EXPECT_FALSE(isEnabled(shown, u"policies-save"_s));
    // This person has no roles, so the open page has to lock its fields when the till changes
    // hands.
    business.staff.set(StaffAccess{.staffId = u"bat"_s});
    settle();
    EXPECT_FALSE(isEnabled(shown, u"policy-max-discount"_s));
}

TEST(ServiceChargePage, NeedsARateAndTheServiceThatStandsForIt) {
    Business business;
    // The catalogue's form: a service is made without a code, and gets one the second time.
    QStringList opened;
    // An empty id asks for a new service and gives back the id table. A given id changes nothing
    // here and gives back an empty one; the call itself is noted in opened, which filingProblem
    // reads.
    const auto open = [&](const QWidget*, QString id) -> Task<QString> {
        opened << id;
        if (!id.isEmpty()) co_return QString();
        business.database.put(MirrorProductRow{.id = u"table"_s,
                                               .kind = u"service"_s,
                                               .name = u"Ширээ"_s,
                                               .unit = u"pcs"_s,
                                               .priceCurrency = u"MNT"_s,
                                               .active = true});
        co_return u"table"_s;
    };
    // Only table can lack a code, and only until open has been called with its id.
    const auto filingProblem = [&](const Product& service) {
        const bool lacksCode = service.id == u"table" && !opened.contains(u"table"_s);
        return lacksCode ? std::optional(u"Код алга."_s) : std::nullopt;
    };
    ShownStage shown(new ServiceChargePage(business.branches, business.host, {open, filingProblem}),
                     {1366, 768});
    shown.press(u"service-charge-on"_s);
    // Too high, a second decimal and zero all get the same message, while 12.5 below is accepted.
    for (const auto& wrong : {u"31"_s, u"12.55"_s, u"0"_s}) {
        type(shown, u"service-charge-percent"_s, wrong);
        shown.press(u"service-charge-save"_s);
        EXPECT_EQ(field(shown, u"service-charge-percent"_s)->error(), u"Хувь буруу."_s);
    }
    type(shown, u"service-charge-percent"_s, u"12.5"_s);
    shown.press(u"service-charge-save"_s);
    EXPECT_TRUE(business.rules().serviceCharge.isZero()) << "no service was chosen";
    keepPictures(u"service-charge"_s, shown.stage, shown.theme);
    shown.press(u"service-charge-item"_s);
    shown.press(u"service-charge-item-service"_s);
    shown.press(u"service-charge-save"_s);
    EXPECT_EQ(business.rules().serviceCharge, BasisPoints(1250));
    EXPECT_EQ(business.rules().serviceChargeProductId, u"service"_s);

    // The first press calls open with an empty id, and the save is held back because table has no
    // code yet. The second press passes table, after which filingProblem finds nothing and the
    // save goes through.
    shown.press(u"service-charge-open-item"_s);
    shown.press(u"service-charge-save"_s);
    EXPECT_EQ(business.rules().serviceChargeProductId, u"service"_s) << "no receipt could name the new one";
    shown.press(u"service-charge-open-item"_s);
    shown.press(u"service-charge-save"_s);
    EXPECT_EQ(opened, (QStringList{QString(), u"table"_s}));
    EXPECT_EQ(business.rules().serviceChargeProductId, u"table"_s);

    // The saved rules still name table when its row goes, so the page has to look the product up
    // again and not rely on the id alone.
    business.database.run("DELETE FROM mirror_products WHERE id = 'table'");
    settle();
    EXPECT_EQ(static_cast<Label*>(shown.spot(u"service-charge-no-item"_s).widget)->text(),
              u"Бараа сонгоно уу."_s)
        << "nobody is charged by it any more";
}
