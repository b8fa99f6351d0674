/*
 * Checks what the offices for staff, roles and branches accept, what they refuse and in which
 * words, and which requests an accepted edit queues. Each test starts from the filled Business,
 * sets who is signed in where rights matter, and saves a form or an edited copy. A refusal is
 * compared by its text, and several tests then make sure that refused edits have queued nothing.
 * Accepted ones are checked in the rows, by their versions and by the order of the requests.
 */
#include <gtest/gtest.h>

#include "app/server/pin_hash.h"
#include "tests/admin/business.h"

namespace zeq {
namespace {

// An accepted edit gives an empty text, so one comparison covers both outcomes.
QString refusalOf(const std::optional<Refusal>& refusal) {
    return refusal ? refusal->text : QString();
}

// Saving staff is a task; save() waits for its end, so that rows and queue can be checked on the
// next line.
struct OfficeTest : testing::Test, Business {
    QString save(const StaffForm& form) { return refusalOf(waitFor(people.save(form))); }
};

TEST_F(OfficeTest, WhoSignsInNeedsAPinAndARole) {
    // The blanks around the name are cut off on saving: the row is found below as plain Ану.
    const StaffMember fresh{.displayName = u" Ану "_s, .canSignIn = true};
    // The order of the checks shows here: the second form lacks both PIN and role, and the PIN is
    // asked for first. In the last one only the repetition is filled in, which counts as an
    // attempt at a new PIN even for somebody who has one.
    struct {
        StaffForm form;
        const char16_t* refusal;
    } const cases[] = {
        {{.member = {.displayName = u" "_s}}, u"Энэ талбарыг бөглөнө үү."},
        {{.member = fresh}, u"ПИН оруулна уу."},
        {{fresh, u"1234"_s, u"1234"_s}, u"Үүрэг сонгоно уу."},
        {{fresh, u"12a4"_s, u"12a4"_s, u"cashier"_s}, u"4 оронтой тоо оруулна уу."},
        {{fresh, u"1234"_s, u"1243"_s, u"cashier"_s}, u"Хоёр ПИН таарахгүй байна."},
        {{.member = known(u"tuya"_s), .pinAgain = u"1234"_s}, u"4 оронтой тоо оруулна уу."},
    };
    for (const auto& one : cases)
        EXPECT_EQ(save(one.form), QString::fromUtf16(one.refusal));
    EXPECT_TRUE(requests().isEmpty());

    EXPECT_EQ(save({fresh, u"1234"_s, u"1234"_s, u"cashier"_s}), QString());
    const auto row = *database.first<MirrorStaffRow>("WHERE display_name = 'Ану'");
    // The row keeps a hash, never compared as text: verifyPin() has to accept the PIN that was
    // typed.
    EXPECT_TRUE(waitFor(verifyPin(row.pinHash.value_or(QString()), u"1234"_s)));
    EXPECT_EQ(row.roleIds, u"[\"cashier\"]"_s);
    // Taking somebody on queues two requests, the person and then the role. The PIN has none of
    // its own here, unlike a later change.
    EXPECT_EQ(requests(),
              (QStringList{u"POST /staff/employees"_s, u"PUT /staff/employees/"_s + row.id + u"/role"_s}));
}

TEST_F(OfficeTest, OnlyWhatChangedIsSent) {
    StaffMember tuya = known(u"tuya"_s);
    // Neither the person nor a role is changed, so the PIN's request is the only one, and it names
    // the stored version 5.
    save({tuya, u"4321"_s, u"4321"_s});
    EXPECT_EQ(queued().back()["if_match"], "\"5\"");
    tuya.phone = u"9911"_s;
    // Phone and PIN differ from before, so two requests follow. The role named is the one that
    // Tuya has already, and it isn't sent.
    save({tuya, u"1234"_s, u"1234"_s, u"cashier"_s});
    EXPECT_EQ(requests(), (QStringList{u"PUT /staff/employees/tuya/pin"_s, u"PUT /staff/employees/tuya"_s,
                                       u"PUT /staff/employees/tuya/pin"_s}));
    // Each of the three requests raises the version by one: 5 becomes 8.
    EXPECT_EQ(database.find<MirrorStaffRow>(u"tuya"_s)->version, 8);

    // Whoever is suspended keeps PIN and role for the day they come back.
    tuya.status = StaffStatus::suspended;
    save({tuya});
    EXPECT_TRUE(known(u"tuya"_s).canSignIn);
    EXPECT_TRUE(known(u"tuya"_s).hasPin);
    // Taking away the sign-in, unlike a suspension, clears both PIN and role.
    tuya.canSignIn = false;
    save({tuya});
    EXPECT_FALSE(known(u"tuya"_s).hasPin);
    EXPECT_TRUE(known(u"tuya"_s).roleIds.isEmpty());
}

TEST_F(OfficeTest, WhoWorksEverywhereStaysThereUntilSomebodySaysOtherwise) {
    // Reads the row afresh at each call, past the copy that the test edits.
    const auto branch = [&] { return database.find<MirrorStaffRow>(u"tuya"_s)->branchId; };
    StaffMember tuya = known(u"tuya"_s);
    tuya.branchId.reset();
    EXPECT_EQ(save({tuya}), QString());
    // An empty branch goes out as an explicit null: the person works in all branches.
    EXPECT_EQ(queued().back()["body"]["branch_id"], Json());
    tuya.phone = u"99112233"_s;
    EXPECT_EQ(save({tuya}), QString());
    // Another edit must not quietly put the till's own branch in place of the null.
    EXPECT_EQ(queued().back()["body"]["branch_id"], Json());
    EXPECT_EQ(branch(), std::nullopt);
    tuya.branchId = u"east"_s;
    EXPECT_EQ(save({tuya}), QString());
    EXPECT_EQ(branch(), u"east"_s);
    EXPECT_EQ(queued().size(), 3u);
}

TEST_F(OfficeTest, ABranchHasAZoneThatExists) {
    Branch branch = centre();
    // Looks like a zone but is none. The refusal names the field, so that the form can point to
    // it.
    branch.timezone = u"Asia/UlaanbaatarSalon"_s;
    const auto refusal = branches.save(branch);
    ASSERT_TRUE(refusal);
    EXPECT_EQ(refusal->field, u"branch-timezone"_s);
    branch.timezone = u"Asia/Hovd"_s;
    EXPECT_FALSE(branches.save(branch));
}

TEST_F(OfficeTest, APersonsOwnRoleGoesWithANewOne) {
    save({.member = known(u"saraa"_s), .roleId = u"cashier"_s});
    EXPECT_FALSE(database.find<MirrorRoleRow>(u"person:saraa"_s));
    // The edit touches the person and the role that nobody holds any more. Left behind,
    // person:saraa would belong to no one.
    EXPECT_EQ(touched(), u"staff saraa, roles person:saraa"_s);
}

TEST_F(OfficeTest, NobodyLocksThemselvesOut) {
    // Tuya may edit staff but is no owner.
    staff.set(StaffAccess{.staffId = u"tuya"_s, .permissions = {u"staff.write"_s}});
    StaffMember tuya = known(u"tuya"_s), bold = known(u"bold"_s);
    tuya.canSignIn = bold.canSignIn = false;
    EXPECT_EQ(save({tuya}), u"Өөрийгөө унтрааж болохгүй."_s);
    const QString ownerOnly = u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s;
    EXPECT_EQ(save({bold}), ownerOnly);
    EXPECT_EQ(refusalOf(people.terminate(u"bold"_s)), ownerOnly);
    // The sign-in has to be on again, or its refusal would come before the one about the
    // suspension.
    tuya.canSignIn = true;
    tuya.status = StaffStatus::suspended;
    EXPECT_EQ(save({tuya}), u"Өөрийгөө түр хаах боломжгүй."_s);
    EXPECT_EQ(refusalOf(people.terminate(u"tuya"_s)), u"Өөрийгөө ажлаас чөлөөлөх боломжгүй."_s);
    EXPECT_TRUE(requests().isEmpty());
    EXPECT_FALSE(people.terminate(u"saraa"_s));
    // Whoever is dismissed stays in the list with another status; the row isn't removed.
    EXPECT_EQ(known(u"saraa"_s).status, StaffStatus::terminated);
    staff.set(StaffAccess{.staffId = u"bold"_s, .roles = {u"owner"_s}});
    // Even an owner can't switch off the sign-in of an owner; bold still has canSignIn set to
    // false from above.
    EXPECT_EQ(save({bold}), u"Эзэмшигч үргэлж нэвтэрнэ"_s);
}

TEST_F(OfficeTest, NobodyWithoutTheRightChangesStaffOrRoles) {
    staff.set(StaffAccess{.staffId = u"saraa"_s, .permissions = {u"orders.create"_s}});
    StaffMember tuya = known(u"tuya"_s);
    // The text names the missing right. Changing a PIN asks for a right of its own, not for the
    // one to edit staff.
    EXPECT_EQ(save({tuya, u"4321"_s, u"4321"_s}), u"Эрх дутуу: ПИН солих. Эзэмшигч олгоно."_s);
    const QString noRoles = missingRightText(Permission::rolesWrite);
    // A role can't be taken by its future holder either: Saraa is signed in and asks for owner
    // herself.
    EXPECT_EQ(save({.member = known(u"saraa"_s), .roleId = u"owner"_s}), noRoles);
    tuya.displayName = u"Өөр"_s;
    EXPECT_EQ(save({tuya}), missingRightText(Permission::staffWrite));
    EXPECT_EQ(refusalOf(people.terminate(u"tuya"_s)), missingRightText(Permission::staffWrite));
    EXPECT_EQ(refusalOf(roles.save({.name = u"Шинэ"_s, .permissions = {u"menu.sell"_s}})), noRoles);
    EXPECT_EQ(refusalOf(branches.archive(u"east"_s)), missingRightText(Permission::locationsWrite));
    EXPECT_TRUE(requests().isEmpty());
}

TEST_F(OfficeTest, WhoTakesPeopleOnGivesNoRightThatTheyLack) {
    // Each manager has staff.write, so a refusal below comes from the rights of the role that is
    // given or taken.
    const auto managerWith = [](std::set<QString> rights) {
        rights.insert(u"staff.write"_s);
        return StaffAccess{.staffId = u"tuya"_s, .permissions = std::move(rights)};
    };
    const StaffMember fresh{.displayName = u"Ану"_s, .canSignIn = true};
    const auto takeOn = [&](const QString& role) { return save({fresh, u"1234"_s, u"1234"_s, role}); };
    const QString noRoles = missingRightText(Permission::rolesWrite);
    staff.set(managerWith({}));
    // The cashier's role holds orders.create, which this manager lacks.
    EXPECT_EQ(takeOn(u"cashier"_s), noRoles);
    staff.set(managerWith({u"orders.create"_s}));
    EXPECT_EQ(takeOn(u"owner"_s), noRoles);
    EXPECT_EQ(save({.member = known(u"bold"_s), .roleId = u"cashier"_s}), noRoles) << "an owner's role stays";
    EXPECT_TRUE(requests().isEmpty());
    // Now orders.create is covered. The role's menu.sell and menu.drawer are still not among the
    // manager's rights, but they don't stand in the way.
    EXPECT_EQ(takeOn(u"cashier"_s), QString());
    EXPECT_EQ(save({.member = known(u"saraa"_s), .roleId = u"cashier"_s}), QString());
}

TEST_F(OfficeTest, NobodyTakesOverTheRightsOfOthersByTheirPin) {
    const StaffForm pin{known(u"tuya"_s), u"4321"_s, u"4321"_s};
    staff.set(StaffAccess{.staffId = u"saraa"_s, .permissions = {u"staff.reset_pin"_s}});
    // Tuya may create orders and Saraa may not: with Tuya's new PIN she could sign in as her and
    // do so. The text names that right.
    EXPECT_EQ(save(pin), u"Танаас илүү эрхтэй: Борлуулалт хийх. ПИН-ийг нь эзэмшигч солино."_s);
    EXPECT_TRUE(requests().isEmpty());
    staff.set(StaffAccess{.staffId = u"saraa"_s, .permissions = {u"staff.reset_pin"_s, u"orders.create"_s}});
    EXPECT_EQ(save(pin), QString());
    // Their own is theirs.
    staff.set(StaffAccess{.staffId = u"tuya"_s, .permissions = {u"staff.reset_pin"_s}});
    EXPECT_EQ(save(pin), QString());
}

// An owner who grants one of them alone would hear of it from the first customer who brings something back.
TEST(Role, NamesTheRightWithoutWhichAnotherOpensNothing) {
    // The two rights need each other: taking goods back and paying the money out.
    const QString goods = wireText(Permission::returnsCreate), money = wireText(Permission::paymentsRefund);
    EXPECT_EQ(missingBeside({.permissions = {goods}}, goods), Permission::paymentsRefund);
    EXPECT_EQ(missingBeside({.permissions = {goods}}, money), std::nullopt) << "nobody granted it";
    // It works in both directions: with the money's right alone, that of the goods is missing.
    EXPECT_EQ(missingBeside({.permissions = {money}}, money), Permission::returnsCreate);
    EXPECT_EQ(missingBeside({.permissions = {goods, money}}, goods), std::nullopt);
    // An owner has all rights, whatever the list says, so nothing is missing.
    EXPECT_EQ(missingBeside({.code = u"owner"_s, .permissions = {goods}}, goods), std::nullopt);
}

TEST_F(OfficeTest, ARoleHasANameOfItsOwnAndAMenu) {
    // The owner's role stands first in the list.
    const Role owner = roles.roles()->front();
    ASSERT_EQ(owner.name, u"Эзэмшигч"_s);
    struct {
        Role role;
        const char16_t* refusal;
    } const cases[] = {
        {{.name = u" "_s}, u"Энэ талбарыг бөглөнө үү."},
        {{.name = u" кассчин "_s, .permissions = {u"menu.sell"_s}}, u"Ийм нэртэй үүрэг байна."},
        {{.name = u"Зөөгч"_s, .permissions = {u"roles.write"_s}}, u"Дор хаяж нэг цэс асаана уу."},
        {owner, u"Эзэмшигч — бүх эрхтэй. Өөрчлөхгүй."}};
    // Names are compared without outer blanks and regardless of case, so " кассчин " collides with
    // Кассчин. A role with roles.write alone opens no menu and is refused.
    for (const auto& one : cases)
        EXPECT_EQ(refusalOf(roles.save(one.role)), QString::fromUtf16(one.refusal));
    // A personal role's name is nobody else's business.
    EXPECT_FALSE(roles.save(
        {.name = u"Сараа"_s, .permissions = {u"menu.sell"_s, u"catalog.read"_s, u"roles.write"_s}}));
    const Json sent = queued().back()["body"];
    // The rights go out sorted, and roles.write isn't among them though the form had it.
    EXPECT_EQ(sent["permissions"], Json({"catalog.read", "menu.sell"}));
    EXPECT_EQ(sent["code"].get<QString>().size(), 37);

    const auto find = [&](const QString& name) {
        return *std::ranges::find(*roles.roles(), name, &Role::name);
    };
    // Tuya still holds this role, and removing it would leave her without one.
    EXPECT_EQ(refusalOf(roles.remove(find(u"Кассчин"_s))), u"1 ажилтантай. Эхлээд үүргийг нь солино."_s);
    EXPECT_FALSE(roles.remove(find(u"Сараа"_s)));
    // Owner and cashier remain. Saraa's personal role is still stored, but the list doesn't show
    // it.
    EXPECT_EQ(roles.roles()->size(), 2u);
}

TEST_F(OfficeTest, TheServerMayKnowMoreRights) {
    http.setAnswer([](auto&) {
        return ScriptedHttp::json(
            200, R"({"permissions":null,"data":[{"code":"catalog.read"},{"code":"kitchen.void"},
            {"code":"menu.sell"},{"code":"robots.write"}]})");
    });
    roles.refreshPermissions();
    // The refresh returns before the answer is in, so the test waits for the four codes.
    until([&] { return roles.permissions()->size() == 4; });
    const auto settings = permissionsOfMenu(u"settings"_s, *roles.permissions());
    ASSERT_EQ(settings.size(), 1u);
    // A right that the till doesn't know is still offered, under settings and with its code as the
    // label.
    EXPECT_EQ(settings[0].label, u"robots.write"_s);
    EXPECT_EQ(permissionsOfMenu(u"catalog"_s, *roles.permissions())[0].label, u"Бараа харах"_s);
    // menu.sell is the switch of the menu itself and isn't listed among the rights inside it.
    EXPECT_TRUE(permissionsOfMenu(u"sell"_s, *roles.permissions()).empty());
}

TEST_F(OfficeTest, OneBranchStaysOpen) {
    // east isn't active, so centre is the last open branch.
    EXPECT_EQ(refusalOf(branches.archive(u"centre"_s)), u"Сүүлчийн нээлттэй салбарыг архивлах боломжгүй."_s);
    Branch east = branchFromRow(*database.find<MirrorBranchRow>(u"east"_s));
    east.active = true;
    east.saleModes = {};
    EXPECT_FALSE(branches.save(east));
    // Saving without any sale mode doesn't empty the stored list: the register stays.
    EXPECT_EQ(branchFromRow(*database.find<MirrorBranchRow>(u"east"_s)).saleModes.size(), 1u);
    // With east open the same call goes through.
    EXPECT_FALSE(branches.archive(u"centre"_s));
    EXPECT_FALSE(centre().active);
}

}  // namespace
}  // namespace zeq
