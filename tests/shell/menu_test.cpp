/*
 * Tests which menu sections and pages open for a person on a device, and what is said where they
 * don't. The tests build MenuFacts from rights, device capabilities, page modes and the pages that
 * are made, then ask the menu functions about them without a window. Rights are passed in their
 * wire spelling, and the expected sections and pages are written as ids joined by spaces, so the
 * order counts too.
 */
#include "app/shell/menu.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

// Marks all menu pages as made, and "sell" and "drawer" besides, so that a page which stays closed
// does so for want of a right, a capability or a mode. A session exists only for a person, which
// is given here, so it can be dereferenced.
MenuFacts factsOf(std::set<QString> permissions, std::set<TerminalCapability> capabilities) {
    MenuFacts facts;
    facts.session = *terminalSessionOf(StaffAccess{u"s"_s, u"Бат"_s, {u"cashier"_s}, std::move(permissions)},
                                       TerminalDevice{.capabilities = std::move(capabilities)});
    for (const MenuPage& page : menuPages())
        facts.made.insert(page.id);
    facts.made.insert({u"sell"_s, u"drawer"_s});
    return facts;
}

std::set<QString> allRights() {
    std::set<QString> rights;
    for (const auto& name : namesOf<Permission>())
        rights.insert(wireText(name.value));
    return rights;
}

QString idsOf(const MenuFacts& facts) {
    QStringList ids;
    for (const MenuSection section : visibleSections(facts))
        ids << textOf(section).id;
    return ids.join(u' ');
}

TEST(Menu, RightsAndTheDeviceDecideTogether) {
    using enum TerminalCapability;
    const std::set<TerminalCapability> cashier{sell, catalog, reports, history};
    // Adds the reading and selling rights of a cashier to those given, so that the cases differ in
    // their menu rights alone.
    const auto with = [](std::set<QString> rights) {
        rights.insert({u"orders.create"_s, u"orders.read"_s, u"shifts.read"_s, u"catalog.read"_s});
        return rights;
    };
    EXPECT_EQ(idsOf(factsOf(with({}), cashier)), u"drawer sell catalog reports");
    // Without a menu right, whatever the other rights open is shown, as in the case above. A
    // single menu right narrows that to the sections named, so menu.sell hides three of the four.
    EXPECT_EQ(idsOf(factsOf(with({u"menu.sell"_s}), cashier)), u"sell");
    // "orders" became part of the reports.
    EXPECT_EQ(idsOf(factsOf(with({u"menu.orders"_s}), cashier)), u"reports");
    EXPECT_EQ(idsOf(factsOf({u"orders.create"_s}, cashier)), u"sell");
    EXPECT_EQ(idsOf(factsOf({u"staff.read"_s}, {})), u"customers") << "a page that needs no device";
    EXPECT_EQ(idsOf(factsOf(allRights(), {})), u"drawer sell catalog stock customers reports settings");
    EXPECT_EQ(idsOf(factsOf({}, cashier)), QString());
    // Nobody signed in means no session at all, not one without rights.
    EXPECT_EQ(terminalSessionOf(std::nullopt, {}), std::nullopt);
}

TEST(Menu, PagesStandWhereTheyAreUsedAndOnlyWhereTheBranchWorksSo) {
    MenuFacts facts = factsOf(allRights(), {});
    const auto has = [&](MenuSection section, const QString& id) {
        for (const MenuPage* page : visiblePages(facts, section)) {
            if (page->id == id) return true;
        }
        return false;
    };
    EXPECT_TRUE(has(MenuSection::settings, u"settings.branches"_s));
    // The section a page stands in doesn't follow from its id: this one is called settings and
    // stands with the customers.
    EXPECT_TRUE(has(MenuSection::customers, u"settings.staff"_s));
    EXPECT_FALSE(has(MenuSection::settings, u"settings.floorPlan"_s));
    EXPECT_FALSE(linkOpens(facts, *menuPage(u"settings.floorPlan"_s)));
    // The floor plan needs the right, the mode and the page itself. The right is there from the
    // start, so adding the mode shows it and taking the page out of the made ones hides it again.
    facts.modes.insert(PageMode::tables);
    EXPECT_TRUE(has(MenuSection::settings, u"settings.floorPlan"_s));
    facts.made.erase(u"settings.floorPlan"_s);
    EXPECT_FALSE(has(MenuSection::settings, u"settings.floorPlan"_s));
}

// A section takes two rights, one for its menu and one for what is in it. Each is tried with the
// menu right alone, which opens nothing and names the missing right, and then with both, which
// opens that section and no other. Settings have no single right that opens them, so they are
// tried in the last line alone, together with all the rest.
TEST(Menu, ARoleSeesWhatItsRightsOpen) {
    const auto roleWith = [](std::set<QString> permissions) {
        return factsOfRights({.roles = {u"role"_s}, .permissions = std::move(permissions)});
    };
    std::set<QString> menus, rights;
    for (const MenuSectionText& text : menuSections()) {
        if (text.section == MenuSection::orders) continue;
        const auto right = rightToOpen(text.section);
        menus.insert(u"menu."_s + text.id);
        EXPECT_EQ(right.has_value(), text.section != MenuSection::settings);
        if (!right) continue;
        rights.insert(wireText(*right));
        const MenuFacts bare = roleWith({u"menu."_s + text.id});
        EXPECT_FALSE(sectionOpens(bare, text.section));
        EXPECT_TRUE(emptyMenuText(bare).contains(labelOf(*right)));
        EXPECT_EQ(idsOf(roleWith({u"menu."_s + text.id, wireText(*right)})), text.id);
    }
    menus.merge(rights);
    EXPECT_EQ(idsOf(roleWith(menus)), u"drawer sell catalog stock customers reports settings");
}

// The device has all capabilities and no menu right is given, so neither holds a page back and the
// difference comes from the one right under test.
TEST(Menu, EachRightToReadOpensItsOwnPages) {
    using enum Permission;
    std::set<TerminalCapability> device;
    for (const auto& name : namesOf<TerminalCapability>())
        device.insert(name.value);
    const auto pagesOf = [&](std::set<QString> rights) {
        const MenuFacts facts = factsOf(std::move(rights), device);
        std::set<QString> ids;
        for (const MenuPage& page : menuPages())
            if (linkOpens(facts, page)) ids.insert(page.id);
        return ids;
    };
    // What opens without any right is taken off each result, or it would turn up in all the cases.
    const std::set<QString> always = pagesOf({});
    const struct {
        // The ids stand in alphabetical order because they are collected in a std::set. An empty
        // text means that the right alone adds no page.
        Permission right;
        QString pages;
    } cases[] = {
        {catalogRead,
         u"catalog.barcodes catalog.categories catalog.discountRules catalog.items catalog.tags fiscal.buna"_s},
        {inventoryRead, u"stock.count stock.stockLevels stock.storages stock.transfers"_s},
        {purchasingRead, u"stock.consignment stock.purchaseOrders stock.receiving stock.suppliers"_s},
        {ordersRead, u"reports.money reports.sales"_s},
        {ordersReadAll, u"reports.branches"_s},
        {fiscalRead, u"reports.ebarimt"_s},
        {taxRead, u"reports.tax"_s},
        {reportsRead, u"reports.goods reports.members reports.suppliers"_s},
        {reportsExport, {}},
        {customersRead, u"customers.customers"_s},
        {loyaltyRead, u"customers.loyalty customers.tiers"_s},
        {staffRead, u"settings.staff"_s},
        {rolesRead, u"settings.roles"_s},
        {shiftsRead, {}},
        {locationsRead, u"settings.branches"_s},
        {devicesRead, u"settings.deviceAccess"_s},
        {auditRead, u"settings.activityLog"_s},
        {settingsRead, u"settings.ebarimt settings.loanPolicy settings.operations settings.salesChannels"_s},
    };
    for (const auto& [right, pages] : cases) {
        QStringList opened;
        for (const QString& id : pagesOf({wireText(right)}))
            if (!always.contains(id)) opened << id;
        EXPECT_EQ(opened.join(u' '), pages) << wireText(right).toStdString();
    }
}

// Goes through the reasons one by one for the page of returns. First payments.refund is missing
// and is named. Once it is there, menu.sell has come with it and narrows the menu, so the missing
// menu is named. Without menu.sell the page opens, and without capabilities it is closed whatever
// the rights are.
TEST(Menu, ALinkThatDoesntOpenSaysWhoCanChangeThat) {
    const MenuPage& returns = *menuPage(u"reports.returns"_s);
    MenuFacts facts = factsOf({u"returns.create"_s}, {TerminalCapability::history});
    EXPECT_FALSE(linkOpens(facts, returns));
    EXPECT_EQ(linkRefusal(facts, returns), u"Эрх дутуу: Төлбөр буцаах. Эзэмшигч олгоно."_s);
    facts.session.person.permissions.insert({u"payments.refund"_s, u"menu.sell"_s});
    EXPECT_TRUE(linkRefusal(facts, returns).startsWith(u"Цэс дутуу: Тайлан."_s));
    // Reads the person anew at each call, so later changes to the facts count.
    const auto closed = [&](MenuSection section) { return sectionRefusal(facts.session.person, section); };
    EXPECT_TRUE(closed(MenuSection::settings).startsWith(u"Цэс дутуу: Тохиргоо."_s));
    // The menu of this section is there thanks to menu.sell, so the answer moves on to the right
    // that is missing behind it.
    EXPECT_EQ(closed(MenuSection::sell), u"Эрх дутуу: Борлуулалт хийх. Эзэмшигч олгоно."_s);
    facts.session.person.permissions.erase(u"menu.sell"_s);
    EXPECT_TRUE(linkOpens(facts, returns));
    EXPECT_EQ(openingRefusal(facts, returns.id), QString());
    facts.session.capabilities.clear();
    EXPECT_TRUE(linkRefusal(facts, returns).startsWith(u"Хаалттай"_s));
    EXPECT_EQ(openingRefusal(facts, returns.id), linkRefusal(facts, returns));
    EXPECT_EQ(openingRefusal(facts, u"sell"_s), closed(MenuSection::sell));
}

}  // namespace
}  // namespace zeq
