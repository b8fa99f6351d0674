/*
 * Follows what becomes of a till's data when its enrollment changes. Sales and their outbox
 * records are work and carry the registration they were made under, while staff rows and pending
 * edits are copies that belong to the current business. The tests store one enrollment after
 * another in an in-memory database and check who owns the work and whether the copies are still
 * there. Join codes and the reading of a policy are checked on their own.
 */
#include "app/server/device_enrollment.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/staff.h"
#include "app/database/rows/sync.h"

namespace zeq {
namespace {

using Phase = EnrollmentPhase;

class EnrollmentTest : public testing::Test {
  protected:
    // Writes the sale and its outbox operation under the same id, by which ownerOf finds both. The
    // sale takes the registration that is current at this moment.
    void sell(const QString& id) {
        LocalSaleRow sale;
        sale.id = sale.number = id;
        sale.registration = readRegistrationId(database);
        database.insert(sale);
        enqueueOutboxOperation(database, {u"order.create"_s, now(), {}, {}, id});
    }
    // Also checks that the sale and its outbox record name the same owner, since the two have to
    // move together. The sale must exist.
    QString ownerOf(const QString& sale) {
        const auto row = database.find<LocalSaleRow>(sale);
        const auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", sale);
        EXPECT_EQ(row->registration, record->registration);
        return row->registration;
    }
    // Adds one staff row and one pending edit, so copies() gives 2 while both are there and 0 once
    // they are cleared.
    void employ() {
        MirrorStaffRow row;
        row.id = u"s1"_s;
        database.put(row);
        PendingMirrorEditRow edit;
        edit.entityId = u"s1"_s;
        database.insert(edit);
    }
    qint64 copies() {
        return *database.value<qint64>(
            "SELECT (SELECT COUNT(*) FROM mirror_staff) + "
            "(SELECT COUNT(*) FROM pending_mirror_edits)");
    }

    Database database{u":memory:"_s};
};

TEST_F(EnrollmentTest, WorkFollowsTheBusinessOnceItsIdIsKnown) {
    sell(u"before joining"_s);
    storeDeviceEnrollment(database, {Phase::pending, u"ABC-123"_s});
    storeDeviceEnrollment(database, {Phase::registered, {}, u"d1"_s});
    employ();
    sell(u"id unknown"_s);
    // The same registration, now with its business's id. Sales made before joining and those made
    // while the id was unknown both go over to t1, and the copies stay.
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    EXPECT_EQ(ownerOf(u"before joining"_s), u"t1"_s);
    EXPECT_EQ(ownerOf(u"id unknown"_s), u"t1"_s);
    EXPECT_EQ(copies(), 2);
}

TEST_F(EnrollmentTest, LeavingABusinessTakesItsCopiesAndLeavesTheWork) {
    storeDeviceEnrollment(database, {Phase::registered, u"t1"_s, u"d1"_s});
    employ();
    sell(u"of t1"_s);
    // Neither being revoked nor asking t1 again clears the copies, as the till may return to the
    // same business. Only the registration with t2 does, and the sale still belongs to t1.
    storeDeviceEnrollment(database, {Phase::revoked, u"t1"_s, u"d1"_s});
    storeDeviceEnrollment(database, {Phase::pending, u"t1"_s});
    EXPECT_EQ(copies(), 2);
    storeDeviceEnrollment(database, {Phase::registered, u"t2"_s, u"d2"_s});
    EXPECT_EQ(copies(), 0);
    EXPECT_EQ(ownerOf(u"of t1"_s), u"t1"_s);
}

TEST_F(EnrollmentTest, TheNextBusinessDoesntInheritWorkOfAnUnknownOne) {
    storeDeviceEnrollment(database, {Phase::registered, {}, u"d1"_s});
    sell(u"id unknown"_s);
    forgetDeviceData(database);
    storeDeviceEnrollment(database, {Phase::registered, u"t2"_s, u"d2"_s});
    // Without a business's id the work is filed under the device. After the till has been
    // forgotten, t2 is a stranger to it and can't claim the sale, unlike in the first test, where
    // the id arrived for the same registration.
    EXPECT_EQ(ownerOf(u"id unknown"_s), u"device:d1"_s);
}

TEST_F(EnrollmentTest, AnUnsetMemberClearsTheStoredOne) {
    const DeviceEnrollment full{Phase::rejected, u"t"_s, u"d"_s, Instant(5s), u"no"_s};
    storeDeviceEnrollment(database, full);
    EXPECT_EQ(readDeviceEnrollment(database), full);
    // Storing replaces the whole enrollment: members left out are cleared and don't keep their old
    // values.
    storeDeviceEnrollment(database, {Phase::rejected, u"t"_s});
    EXPECT_EQ(readDeviceEnrollment(database)->deviceId, std::nullopt);
    // A phase the program doesn't know reads as no enrollment at all.
    database.run("UPDATE device_registrations SET phase = 'married'");
    EXPECT_EQ(readDeviceEnrollment(database), std::nullopt);
}

TEST(JoinCode, IsToldFromABusinesssId) {
    for (const auto* good : {u"ABC-123", u" abc-123 "})
        EXPECT_TRUE(isJoinCodeFormat(QString::fromUtf16(good)));
    // The check puts up with small letters and outer spaces but wants the hyphen, which
    // tidyJoinCode can add.
    for (const auto* bad : {u"ABC123", u"ABCD-123", u"АБВ-123", u"abc-12", u""})
        EXPECT_FALSE(isJoinCodeFormat(QString::fromUtf16(bad)));
    EXPECT_EQ(tidyJoinCode(u" abc123"_s), u"ABC-123"_s);
    EXPECT_EQ(tidyJoinCode(u"abc-123"_s), u"ABC-123"_s);
    // What doesn't fit the pattern comes back untouched, capitals and small letters included,
    // because an id must not be altered.
    EXPECT_EQ(tidyJoinCode(u"0197-Aa"_s), u"0197-Aa"_s);
    // SHA-256 of "abc" begins with ba7816: 12220438 % 9000 + 1000
    EXPECT_EQ(joinConfirmationCode(u"abc"_s), u"8438"_s);
}

// Strict where the policy depends on it: a version given as text throws. An optional branch of the
// wrong type is left unset, and a capability that isn't text is skipped.
TEST(DevicePolicy, IsReadStrictly) {
    Json answer{{"device_id", "d"},
                {"display_name", "Касс"},
                {"access_preset", "register"},
                {"version", 3},
                {"branch_id", 5},
                {"capabilities", {"sell", 7, "reports"}},
                {"updated_at", "2026-01-01T00:00:00Z"}};
    const DeviceAccessPolicy policy = parseDevicePolicy(answer);
    EXPECT_EQ(policy.branchId, std::nullopt);
    EXPECT_EQ(policy.capabilities, QStringList({u"sell"_s, u"reports"_s}));
    Database database(u":memory:"_s);
    storeDeviceAccessPolicy(database, policy);
    EXPECT_EQ(readDeviceAccessPolicy(database), policy);
    answer["version"] = "3";
    EXPECT_THROW(parseDevicePolicy(answer), Failure);
}

}  // namespace
}  // namespace zeq
