/*
 * Takes the pages for branches, staff and roles through making, changing and archiving a record,
 * with the host and database of Business behind them. An editor opens some time after its row or
 * button is pressed, so the tests wait for one of its fields before they type. A save that goes
 * through closes the editor for a branch, a new person or a role, and waiting for its field to
 * vanish marks the end of it. A refused save leaves the editor open for the next step.
 */
#include <gtest/gtest.h>

#include "app/admin/ui/branches_page.h"
#include "app/admin/ui/roles_page.h"
#include "app/admin/ui/staff_page.h"
#include "app/kit/fields/kit_text_field.h"
#include "tests/admin/business.h"
#include "tests/kit/shown_stage.h"
#include "tests/support/pictures.h"

using namespace zeq;

namespace {

KitTextField* field(ShownStage& shown, const QString& key) {
    return qobject_cast<KitTextField*>(shown.spot(key).widget);
}
// A missing field ends this helper and names the key, but the test that called it goes on.
void type(ShownStage& shown, const QString& key, const QString& text) {
    ASSERT_TRUE(field(shown, key)) << key.toStdString();
    field(shown, key)->input()->selectAll();
    QTest::keyClicks(field(shown, key)->input(), text);
    settle();
}
// Waits for the part to exist and then lets the page settle, so that the next press meets a
// finished layout.
void waitToSee(ShownStage& shown, const QString& key) {
    until([&] { return bool(shown.spot(key)); });
    settle();
}

StaffDesk deskOf(Business& business) {
    const auto menu = [](const QString& id, const QString& label, Permission least) {
        // A menu opens only for somebody with both its own right and the least right that its
        // pages need: for sell these are menu.sell and ordersCreate. The id is copied because the
        // function outlives the reference it came by.
        const auto opens = [id, least](const StaffAccess& person) {
            return person.hasPermission(u"menu."_s + id) && person.hasPermission(least);
        };
        return RoleMenu{id, label, opens, least};
    };
    return {business.people,
            business.roles,
            business.host,
            {menu(u"drawer"_s, u"Өдөр"_s, Permission::shiftsRead),
             menu(u"sell"_s, u"Борлуулах"_s, Permission::ordersCreate),
             menu(u"catalog"_s, u"Каталог"_s, Permission::catalogRead),
             menu(u"reports"_s, u"Тайлан"_s, Permission::ordersRead)}};
}

}  // namespace

TEST(BranchesPage, MakesABranchAndKeepsOneOpen) {
    Business business;
    ShownStage shown(new BranchesPage(business.branches, business.host), {1366, 768});
    keepPictures(u"branches"_s, shown.stage, shown.theme);
    shown.press(u"branches-new"_s);
    waitToSee(shown, u"branch-name"_s);
    // Saving with an empty name must mark the field and keep the editor open; typing a name then
    // clears the error.
    shown.press(u"record-save"_s);
    EXPECT_EQ(field(shown, u"branch-name"_s)->error(), u"Энэ талбарыг бөглөнө үү."_s);
    keepPictures(u"branch-new"_s, shown.stage, shown.theme);
    type(shown, u"branch-name"_s, u"Shine"_s);
    EXPECT_EQ(field(shown, u"branch-name"_s)->error(), QString());
    shown.press(u"record-save"_s);
    until([&] { return !shown.spot(u"branch-name"_s); });
    // Centre, east and the new one.
    EXPECT_EQ(readBranches(business.database).size(), 3u);
    shown.press(u"branches-row-centre"_s);
    waitToSee(shown, u"branch-delete"_s);
    shown.press(u"branch-delete"_s);
    waitToSee(shown, u"branch-delete-confirm"_s);
    keepPictures(u"branch-archive"_s, shown.stage, shown.theme);
    shown.press(u"branch-delete-confirm"_s);
    // Archiving keeps the row and only clears its flag, which is why centre() can still read it.
    EXPECT_FALSE(business.centre().active);
}

TEST(StaffPage, TakesSomebodyOn) {
    Business business;
    // Business leaves east without the flag, and it is picked for the new person below.
    business.database.run("UPDATE mirror_branches SET active = 1");
    ShownStage shown(new StaffPage(deskOf(business)), {1366, 768});
    keepPictures(u"staff"_s, shown.stage, shown.theme);
    shown.press(u"staff-new"_s);
    waitToSee(shown, u"staff-name"_s);
    type(shown, u"staff-name"_s, u"Anu"_s);
    type(shown, u"staff-pin"_s, u"1234"_s);
    type(shown, u"staff-pin-repeat"_s, u"1234"_s);
    // No role or branch is picked yet, so this save must leave the editor open for the picks that
    // follow.
    shown.press(u"record-save"_s);
    shown.spot(u"staff-role-pick"_s).press();
    settle();
    shown.press(u"staff-role-cashier"_s);
    shown.spot(u"staff-branch"_s).press();
    settle();
    shown.press(u"staff-branch-east"_s);
    keepPictures(u"staff-editor"_s, shown.stage, shown.theme);
    shown.spot(u"record-save"_s).press();
    until([&] { return !shown.spot(u"staff-name"_s); });
    // Anu joins the three who were there.
    EXPECT_EQ(business.people.staff()->size(), 4u);
    EXPECT_EQ(business.database.first<MirrorStaffRow>("WHERE display_name = 'Anu'")->branchId, u"east"_s);
    shown.press(u"staff-row-bold"_s);
    waitToSee(shown, u"staff-can-sign-in"_s);
    // The editor is open for bold, the owner who is signed in, and the switch for signing in can't
    // be moved there.
    EXPECT_FALSE(static_cast<Control*>(shown.spot(u"staff-can-sign-in"_s).widget)->canAct());
    keepPictures(u"staff-owner"_s, shown.stage, shown.theme);
}

TEST(StaffPage, WhatIsTypedWhileItSavesStays) {
    Business business;
    ShownStage shown(new StaffPage(deskOf(business)), {1366, 768});
    shown.press(u"staff-row-tuya"_s);
    waitToSee(shown, u"staff-pin"_s);
    type(shown, u"staff-pin"_s, u"1234"_s);
    type(shown, u"staff-pin-repeat"_s, u"1234"_s);
    // Reads the row anew at each call, so a change of the hash tells when the save has been
    // written.
    const auto hash = [&] { return business.database.find<MirrorStaffRow>(u"tuya"_s)->pinHash; };
    const auto before = hash();
    // Pressed without settling, so that the next check runs while the new hash is still in the
    // making.
    shown.spot(u"record-save"_s).press();
    EXPECT_EQ(hash(), before) << "a PIN takes its time";
    field(shown, u"staff-pin"_s)->input()->selectAll();
    // These keys don't go through type(), whose settle could let the save finish before they
    // arrive.
    QTest::keyClicks(field(shown, u"staff-pin"_s)->input(), u"56"_s);
    until([&] { return hash() != before; });
    settle();
    // After the save the repeat field, untouched since the press, is emptied, while the newer 56
    // in the first field stays.
    EXPECT_EQ(field(shown, u"staff-pin"_s)->text(), u"56"_s);
    EXPECT_EQ(field(shown, u"staff-pin-repeat"_s)->text(), QString());
}

TEST(RolesPage, GrantsRights) {
    Business business;
    ShownStage shown(new RolesPage(deskOf(business)), {1366, 768});
    keepPictures(u"roles"_s, shown.stage, shown.theme);
    shown.press(u"roles-row-cashier"_s);
    waitToSee(shown, u"role-name"_s);
    keepPictures(u"role-editor"_s, shown.stage, shown.theme);
    shown.spot(u"role-menu-sell"_s).press();
    shown.spot(u"role-menu-drawer"_s).press();
    settle();
    // With sell and drawer switched off no menu is left, so the save is refused and the editor
    // stays.
    shown.press(u"record-save"_s);
    keepPictures(u"role-no-menu"_s, shown.stage, shown.theme);
    // With the right without which nothing in it opens.
    shown.spot(u"role-menu-catalog"_s).press();
    settle();
    shown.press(u"record-save"_s);
    until([&] { return !shown.spot(u"role-name"_s); });
    const auto cashier = std::ranges::find(*business.roles.roles(), u"cashier"_s, &Role::id);
    // Switching catalog on brought its menu right and catalog.read with it. The right
    // orders.create stays although the menu for selling went.
    EXPECT_EQ(cashier->permissions, (std::set{u"catalog.read"_s, u"menu.catalog"_s, u"orders.create"_s}));
}
