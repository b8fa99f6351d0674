/*
 * Checks how mirrored staff and role rows become what a person may do: combined rights, who may
 * sign in and is offered, staff changes applied locally, permission labels and refusals. Rows go
 * into an in-memory database or a map of roles and are read back through the functions under test,
 * with no server involved. The test of staff changes works on one person throughout, so its later
 * expectations build on what earlier calls wrote.
 */
#include <gtest/gtest.h>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/server/permissions.h"
#include "app/server/staff_access.h"
#include "app/server/staff_changes.h"
#include "app/server/staff_records.h"

namespace zeq {
namespace {

// The permissions are passed as the stored JSON text and not checked here, which lets a test hand
// over a broken one.
MirrorRoleRow role(const char16_t* id, const char16_t* code, const char16_t* permissions) {
    MirrorRoleRow row;
    row.id = QString::fromUtf16(id);
    row.code = QString::fromUtf16(code);
    row.permissions = QString::fromUtf16(permissions);
    return row;
}

TEST(StaffRecords, ASecondRoleTakesNoMenuAway) {
    const RolesById roles{{u"c"_s, role(u"c", u"cashier", uR"(["orders.create"])")},
                          {u"r"_s, role(u"r", u"books", uR"(["menu.reports","orders.read"])")}};
    // A menu entry narrows what a role shows. Cashier names none and so has no such limit, and a
    // plain union would impose the limit of the other role on it. The combined rights therefore
    // lose menu.reports, while the ordinary rights of both are joined.
    EXPECT_EQ(rightsOfRoles({u"r"_s}, roles).permissions, (std::set{u"menu.reports"_s, u"orders.read"_s}));
    EXPECT_EQ(rightsOfRoles({u"c"_s, u"r"_s}, roles).permissions,
              (std::set{u"orders.create"_s, u"orders.read"_s}));
}

TEST(StaffRecords, OnlyActivePeopleWithARightSignIn) {
    RolesById roles;
    for (const auto& row : {role(u"o", u"owner", u"[]"), role(u"c", u"cashier", uR"(["orders.create"])"),
                            role(u"e", u"empty", u"not json")})
        roles[row.id] = row;
    // An active person may sign in with a role that gives rights or with a PIN hash. The owner
    // role is enough with an empty list, and an unknown role id beside it does no harm. Unreadable
    // JSON counts as no rights, and no role or PIN helps somebody who isn't active.
    struct {
        const char16_t* status;
        const char16_t* roleIds;
        const char16_t* pin;
        bool mayIn;
    } cases[] = {
        {u"active", uR"(["c"])", u"", true},     {u"active", uR"(["o","gone"])", u"", true},
        {u"active", uR"(["e"])", u"", false},    {u"active", u"[]", u"$hash", true},
        {u"active", u"broken", u"", false},      {u"suspended", uR"(["o"])", u"$hash", false},
        {u"terminated", u"[]", u"$hash", false},
    };
    for (const auto& [status, roleIds, pin, mayIn] : cases) {
        MirrorStaffRow row;
        row.status = QString::fromUtf16(status);
        row.roleIds = QString::fromUtf16(roleIds);
        row.pinHash = QString::fromUtf16(pin);
        const StaffMember member = staffMemberFromRow(row, roles);
        EXPECT_EQ(member.canSignIn, mayIn) << row.status.toStdString() << row.roleIds.toStdString();
        EXPECT_EQ(member.hasPin, !row.pinHash->isEmpty());
    }
}

TEST(StaffRecords, OffersThePeopleOfThisBranch) {
    Database database(u":memory:"_s);
    // Each round adds one person with a PIN and one without, and the empty text leaves branchId
    // unset. For b1 this offers its own person and the one without a branch, 2 in all. With no
    // branch given, all 3 who have a PIN are offered.
    for (const char16_t* branch : {u"b1", u"b2", u""}) {
        MirrorStaffRow row;
        row.id = u"of "_s + QString::fromUtf16(branch);
        if (*branch) row.branchId = QString::fromUtf16(branch);
        row.status = u"active"_s;
        row.pinHash = u"$hash"_s;
        database.put(row);
        // The new id makes the second put add a row instead of replacing the first.
        row.id += u" without PIN"_s;
        row.pinHash = QString();
        database.put(row);
    }
    EXPECT_EQ(staffOfferedForSignIn(database, u"b1"_s).size(), 2u);
    EXPECT_EQ(staffOfferedForSignIn(database, {}).size(), 3u);
}

TEST(StaffChanges, CountOnThisTillAtOnce) {
    Database database(u":memory:"_s);
    StaffMember member{
        .id = u"s1"_s, .displayName = u"Бат"_s, .email = u"Bat@Example.mn"_s, .canSignIn = true};
    applyStaffCreated(database, member, u"$hash"_s);
    MirrorStaffRow row = *staffRowById(database, u"s1"_s);
    EXPECT_EQ(row.email, u"bat@example.mn"_s);
    EXPECT_EQ(row.phone, std::nullopt);
    EXPECT_EQ(row.version, 1);
    // The row holds the address in lower case and the member doesn't, so the comparison must not
    // take a difference in case for a change.
    EXPECT_FALSE(staffRecordDiffers(row, member));

    database.put(role(u"mine", u"person:s1", u"[]"));
    database.put(role(u"other", u"person:s2", u"[]"));
    // A personal role is known by its code, "person:" and the staff id, and is looked for only
    // among the role ids handed over. The one given here belongs to s2.
    EXPECT_FALSE(findPersonalRole(database, u"s1"_s, {u"other"_s}));
    const auto personal = findPersonalRole(database, u"s1"_s, {u"other"_s, u"mine"_s});
    ASSERT_TRUE(personal);
    applyStaffRole(database, u"s1"_s, u"cashier"_s, personal);
    // Assigning the shared role also deletes the personal one, so of the two roles only that of s2
    // is left.
    EXPECT_EQ(rolesById(database).size(), 1u);
    EXPECT_EQ(staffRowById(database, u"s1"_s)->roleIds, uR"(["cashier"])"_s);

    // The new version counts from the number passed in: 4 gives 5.
    applyStaffPin(database, u"s1"_s, u"$new"_s, 4);
    EXPECT_EQ(staffRowById(database, u"s1"_s)->version, 5);
    member.phone = u"99112233"_s;
    // This row is the copy read after creation, still without a phone, so the new number makes it
    // differ.
    EXPECT_TRUE(staffRecordDiffers(row, member));
    applyStaffEdited(database, member);
    EXPECT_EQ(staffRowById(database, u"s1"_s)->pinHash, u"$new"_s);
    // An edit keeps the PIN as long as the person may sign in. Taking that away clears both the
    // PIN hash and the roles.
    member.canSignIn = false;
    applyStaffEdited(database, member);
    row = *staffRowById(database, u"s1"_s);
    EXPECT_EQ(row.pinHash, std::nullopt);
    EXPECT_EQ(row.roleIds, u"[]"_s);
    applyStaffTerminated(database, u"s1"_s);
    EXPECT_EQ(staffRowById(database, u"s1"_s)->status, u"terminated"_s);
}

TEST(Permissions, HaveALabelWhateverTheServerSends) {
    // The server's label comes first if it isn't empty, then the built-in one, then the code
    // itself. Without a code there is no permission at all, which shows as "none" here.
    const auto labelOf = [](const Json& object) {
        return permissionInfoFromJson(object).value_or(PermissionInfo{{}, u"none"_s}).label;
    };
    EXPECT_EQ(labelOf({{"code", "catalog.read"}, {"label_mn", ""}}), u"Бараа харах"_s);
    EXPECT_EQ(labelOf({{"code", "catalog.read"}, {"label_mn", "Үзэх"}}), u"Үзэх"_s);
    EXPECT_EQ(labelOf({{"code", "moon.land"}}), u"moon.land"_s);
    EXPECT_EQ(labelOf({{"code", ""}, {"label_mn", "Үзэх"}}), u"none"_s);
}

TEST(Rights, AreRefusedInOneOrder) {
    const QString signIn = u"Өөрчлөхийн тулд нэрээрээ нэвтэрнэ үү."_s;
    const QString noRight = u"Эрх дутуу: Бараа засах. Эзэмшигч олгоно."_s;
    const QString ownerOnly = u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s;
    const StaffAccess manager{.roles = {u"manager"_s},
                              .permissions = {u"locations.write"_s, u"staff.reset_pin"_s}};
    const StaffAccess owner{.roles = {u"owner"_s}};
    // A missing sign-in is told first, then a missing right, and only then that the setting is the
    // owner's. The manager lacks the catalog right, so the second refusal wins although the last
    // argument is true.
    EXPECT_EQ(permissionRefusal(std::nullopt, Permission::locationsWrite, true), signIn);
    EXPECT_EQ(permissionRefusal(manager, Permission::catalogWrite, true), noRight);
    EXPECT_EQ(permissionRefusal(manager, Permission::locationsWrite, true), ownerOnly);
    EXPECT_EQ(permissionRefusal(manager, Permission::locationsWrite), std::nullopt);
    // The owner role passes with an empty list of permissions, so rights must not be judged by
    // that list alone.
    EXPECT_EQ(permissionRefusal(owner, Permission::auditRead, true), std::nullopt);
    // What no role's form offers isn't promised either.
    EXPECT_EQ(permissionRefusal(manager, Permission::rolesWrite),
              u"Эрх дутуу: Эрх олгох. Эзэмшигч өөрөө хийнэ."_s);
    EXPECT_EQ(pinChangeRefusal(manager, false), std::nullopt);
    // Holding staff.reset_pin is enough only while the second argument is false.
    EXPECT_EQ(pinChangeRefusal(manager, true), ownerOnly);
}

}  // namespace
}  // namespace zeq
