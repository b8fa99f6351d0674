/*
 * Checks how the till reads branches, their rules and payment methods from its database, and what
 * an edit leaves behind there and in the queue of writes. The tests put rows directly and then
 * read them through the reader functions, or through the answer of a started host, which follows
 * later changes of the rows. Edits go through the writer and are checked twice: in the changed
 * row, and in the request that was queued with its if_match.
 */
#include <gmock/gmock.h>

#include "app/admin/admin_module.h"
#include "app/admin/branch_reader.h"
#include "app/admin/branch_writer.h"
#include "app/admin/payment_method.h"
#include "app/database/outbox.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/drawer.h"
#include "app/server/device_policy.h"
#include "tests/support/office.h"

namespace zeq {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// The fixture is built anew for each test, so no row outlives the test that put it. office stands
// first because database, writer and admin are built on it. host is started only by the tests that
// ask it something, after admin's modules are there to be handed over.
class BranchTest : public testing::Test {
  protected:
    Office office;
    Database& database = office.database;
    BranchWriter writer{database, office.client(), office.client()};
    AdminModule admin{database};
    Host host;

    // The newest queued write; the queue must not be empty, since back() needs an element.
    Json lastWrite() { return office.queued().back(); }
    /// The till stands in the centre, which sells in this way only.
    const Live<SaleModeSetup>& sellOnly(const QString& channel) {
        // The column holds a JSON list as text: for table it becomes ["table"], in place of the
        // four entries that centre starts with.
        centre.salesChannels = u"[\""_s + channel + u"\"]"_s;
        database.put(centre);
        database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"centre"_s});
        host.start(admin.modules());
        // Handed out by reference, so that a test can keep it and read the modes again after each
        // change of a row.
        return host.answer(SaleModeSetupQuery{});
    }

    // A row with gaps and odd values: a blank second address line, no city, code or phone, one
    // channel listed twice and one, kiosk, that is no sale mode. Version 3 is what the first
    // write's if_match builds on.
    MirrorBranchRow centre{.id = u"centre"_s,
                           .name = u"Төв"_s,
                           .addressLine1 = u"Их тойруу 1"_s,
                           .addressLine2 = u" "_s,
                           .district = u"СБД"_s,
                           .countryCode = u"MN"_s,
                           .salesChannels = u"[\"booking\",\"register\",\"booking\",\"kiosk\"]"_s,
                           .active = true,
                           .fiscalBranchNo = u"001"_s,
                           .version = 3};
};

TEST_F(BranchTest, ARowsGapsAreEmptyTexts) {
    const Branch branch = branchFromRow(centre);
    // The blank line2 and the absent city leave no stray commas: what remains is joined by ", ".
    EXPECT_EQ(branch.address, u"Их тойруу 1, СБД"_s);
    // The doubled booking counts once, kiosk is dropped, and the order is that of the till's
    // modes, not of the text, which names booking first.
    EXPECT_THAT(branch.saleModes, ElementsAre(SaleMode::registerSale, SaleMode::booking));
    EXPECT_EQ(branch.code + branch.phone, QString());
    // Without brackets the text is no JSON list: that gives no modes instead of a failure.
    EXPECT_THAT(branchFromRow({.salesChannels = u"register"_s}).saleModes, IsEmpty());
}

TEST_F(BranchTest, TheTillsOwnBranchIsTheAssignedOneElseTheFirst) {
    EXPECT_EQ(readCurrentBranch(database), CurrentBranch{});
    database.put(centre);
    database.put(MirrorBranchRow{.id = u"east"_s, .name = u"Зүүн"_s});
    // With no assignment the first branch stands in. That is east, though it was put later and its
    // id sorts after centre: its name comes first in the alphabet.
    EXPECT_EQ(readCurrentBranch(database).id, u"east"_s);
    EXPECT_FALSE(readCurrentBranch(database).assigned);
    database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"centre"_s});
    EXPECT_EQ(readCurrentBranch(database).record->name, u"Төв"_s);
    // The assigned branch also moves to the front of the list.
    EXPECT_EQ(readBranches(database)[0].id, u"centre"_s);
    database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"unknown"_s});
    // An assignment to a branch whose row isn't there still counts as assigned, with an empty
    // record. It doesn't fall back to the first branch, while the list returns to its usual order.
    EXPECT_EQ(readCurrentBranch(database), (CurrentBranch{true, u"unknown"_s, {}}));
    EXPECT_EQ(readBranches(database)[0].id, u"east"_s);
}

TEST_F(BranchTest, ATillMovesOnceItsDayIsClosedAndItsGuestsHavePaid) {
    database.put(centre);
    database.put(MirrorBranchRow{.id = u"east"_s, .name = u"Зүүн"_s, .salesChannels = u"[\"register\"]"_s});
    database.put(MirrorDiningTableRow{.id = u"t1"_s, .branchId = u"centre"_s});
    const QString registration = readRegistrationId(database);
    // closedAt is left empty, so this day is still open.
    LocalDrawerDayRow day{.id = u"day"_s, .registration = registration, .branchId = u"centre"_s};
    database.put(day);
    database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"east"_s});
    // The first value is the branch where the till still works, the second the one that it will
    // move to.
    EXPECT_EQ(readTillBranch(database), (TillBranch{u"centre"_s, u"east"_s}));
    const LocalParkedOrderRow guests{
        .id = u"table:t1"_s, .kind = u"table"_s, .slot = u"t1"_s, .registration = registration};
    database.put(guests);
    day.closedAt = now();
    // The day is closed now, but the parked order of table t1 still holds the till in centre.
    database.put(day);
    EXPECT_EQ(readTillBranch(database), (TillBranch{u"centre"_s, u"east"_s}));

    // The branch doesn't serve tables any more: those guests still have to pay.
    host.start(admin.modules());
    EXPECT_TRUE(host.answer(SaleModeSetupQuery{})->has(SaleMode::table));
    database.remove<LocalParkedOrderRow>(guests.id);
    // With the last parked order gone the move takes place, and no target remains.
    EXPECT_EQ(readTillBranch(database), (TillBranch{u"east"_s, {}}));
    EXPECT_FALSE(host.answer(SaleModeSetupQuery{})->has(SaleMode::table));
}

TEST_F(BranchTest, TheRegisterStaysUntilItsLastOrderIsPaid) {
    const auto& modes = sellOnly(u"table"_s);
    EXPECT_FALSE(modes->has(SaleMode::registerSale));
    for (const QString& kind : {u"current"_s, u"held"_s}) {
        // The kind serves as the id too, so that the same text removes the row below.
        database.put(
            LocalParkedOrderRow{.id = kind, .kind = kind, .registration = readRegistrationId(database)});
        EXPECT_TRUE(modes->has(SaleMode::registerSale)) << "no table could be opened";
        database.remove<LocalParkedOrderRow>(kind);
        EXPECT_FALSE(modes->has(SaleMode::registerSale));
    }
}

// The salon doesn't take appointments any more: whoever has one comes, and may have paid ahead.
TEST_F(BranchTest, AppointmentsHaveTheirPageUntilTheLastGuestHasCome) {
    const auto& modes = sellOnly(u"register"_s);
    EXPECT_FALSE(modes->has(SaleMode::booking));
    // Booked for tomorrow in the till's branch: this alone brings the page back, though the branch
    // sells by register only.
    MirrorAppointmentRow guest{
        .id = u"a"_s, .branchId = u"centre"_s, .startsAt = now() + 24h, .state = u"booked"_s};
    database.put(guest);
    EXPECT_TRUE(modes->has(SaleMode::booking));
    guest.state = u"cancelled"_s;
    database.put(guest);
    EXPECT_FALSE(modes->has(SaleMode::booking));
    // Somebody has to be told that their hour is lost.
    const OutboxRecordRow lost{.operationId = u"b"_s,
                               .operationType = u"appointment.book"_s,
                               .payload = u"{}"_s,
                               .state = u"rejected"_s,
                               .registration = readRegistrationId(database)};
    database.put(lost);
    EXPECT_TRUE(modes->has(SaleMode::booking));
    database.run("UPDATE outbox_records SET state = 'aside'");
    EXPECT_FALSE(modes->has(SaleMode::booking));
}

TEST_F(BranchTest, AnUntouchedAddressKeepsItsPartsAndAnotherBecomesOneLine) {
    database.put(centre);
    Branch branch = branchFromRow(centre);
    branch.phone = u"7000"_s;
    writer.save(branch);
    // Only the phone was changed, so the address goes out in its stored parts, even the blank
    // line2.
    EXPECT_EQ(
        jsonText(lastWrite()["body"]["address"]),
        u"{\"line1\":\"Их тойруу 1\",\"line2\":\" \",\"district\":\"СБД\",\"city\":\"\",\"country_code\":\"MN\"}"_s);
    // A changed text can't be split into parts again: all of it goes into line1 and the others are
    // emptied, except the country code.
    branch.address = u"Энхтайваны өргөн чөлөө 5"_s;
    writer.save(branch);
    EXPECT_EQ(jsonText(lastWrite()["body"]["address"]),
              u"{\"line1\":\"Энхтайваны өргөн чөлөө 5\",\"line2\":\"\",\"district\":\"\",\"city\":\"\","
              "\"country_code\":\"MN\"}"_s);
    // The row began with version 3, the first save raised it to 4, and the second names that 4.
    EXPECT_EQ(lastWrite()["if_match"], "\"4\"");
    writer.archive(u"centre"_s);
    const auto row = *database.find<MirrorBranchRow>(u"centre"_s);
    EXPECT_FALSE(row.active);
    // Archiving must not wipe columns such as the fiscal number, nor the address saved before.
    EXPECT_EQ(row.fiscalBranchNo, u"001"_s);
    EXPECT_EQ(row.addressLine1, branch.address);
}

TEST_F(BranchTest, RulesOfTheBranchGoBeforeThoseOfTheBusiness) {
    EXPECT_EQ(readBranchPolicies(database, u"b"_s), BranchPolicies{.branchId = u"b"_s});
    // With no stored rules at all there is nothing to build the edit on, so saving throws.
    EXPECT_THROW(writer.savePolicies({.branchId = u"b"_s}), Failure);
    // A row without a branchId holds the rules of the whole business.
    database.put(MirrorOperationalPolicyRow{.id = u"all"_s,
                                            .stockPolicy = u"sometimes"_s,
                                            .maxManualDiscountBasisPoints = BasisPoints(500),
                                            .version = 4});
    EXPECT_EQ(readBranchPolicies(database, u"b"_s).stockPolicy, StockPolicy::block)
        << "the strict one for any other";

    BranchPolicies policies = readBranchPolicies(database, u"b"_s);
    policies.serviceCharge = BasisPoints(1000);
    policies.serviceChargeProductId = u"service"_s;
    writer.savePolicies(policies);
    EXPECT_EQ(readBranchPolicies(database, u"b"_s), policies);
    // Branch b had no row of its own: the edit was based on the business's row, so its version 4
    // is named, with the prefix that says whose it is.
    EXPECT_EQ(lastWrite()["if_match"], "\"business-4\"");
    EXPECT_EQ(office.touched(), u"operational_policy till-policy-b"_s);
    EXPECT_EQ(
        jsonText(lastWrite()["body"]),
        u"{\"stock_policy\":\"block\",\"max_manual_discount_basis_points\":500,\"void_needs_reason\":false,"
        "\"service_charge_basis_points\":1000,\"service_charge_product_id\":\"service\"}"_s);

    // A second row for the same branch, with generation 2, goes before the one that the till made
    // above: its absent service charge is read, not the 1000 basis points.
    database.put(
        MirrorOperationalPolicyRow{.id = u"server"_s, .branchId = u"b"_s, .version = 9, .generation = 2});
    EXPECT_EQ(readBranchPolicies(database, u"b"_s).serviceCharge, BasisPoints());
    writer.savePolicies(policies);
    // Now the branch's own row is the base. Saving raises its version from 9 to 10 and leaves the
    // generation alone.
    EXPECT_EQ(lastWrite()["if_match"], "\"branch-9\"");
    EXPECT_EQ(database.find<MirrorOperationalPolicyRow>(u"server"_s)->version, 10);
    EXPECT_EQ(database.find<MirrorOperationalPolicyRow>(u"server"_s)->generation, 2);
}

TEST(PaymentMethods, AreOfferedInTheirOrderAndUnknownKindsLeftOut) {
    Database database(u":memory:"_s);
    // Crypto has the lowest place but an unknown kind, so it is dropped rather than listed first.
    // QPay and cash share place 1, where QPay comes first though it was put later; being disabled
    // marks it but keeps it in the list.
    for (const auto& [name, kind, place] : {std::tuple(u"Карт"_s, u"card"_s, 2),
                                            {u"Бэлэн"_s, u"cash"_s, 1},
                                            {u"QPay"_s, u"qpay"_s, 1},
                                            {u"Крипто"_s, u"coin"_s, 0}})
        database.put(MirrorPaymentMethodRow{name, kind, kind, name, name != u"QPay", place});
    QStringList names;
    for (const PaymentMethod& method : readPaymentMethods(database))
        names.push_back(method.name + (method.enabled ? u"+"_s : u"-"_s));
    EXPECT_THAT(names, ElementsAre(u"QPay-"_s, u"Бэлэн+"_s, u"Карт+"_s));
}

}  // namespace
}  // namespace zeq
