/*
 * Decides which menu sections and pages open, and words the refusal for those that don't. The
 * person's menu entries and rights, the till's capabilities, the pages that were made and the sale
 * modes all have a say. visiblePages and sectionOpens weigh them together; the refusal functions
 * go through them again to name the one that stands in the way. Selling and the drawer are screens
 * without a list of pages and follow rules of their own.
 */
#include "app/shell/menu.h"

#include <algorithm>

#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/drawer/drawer.h"

namespace zeq {

const std::vector<MenuSectionText>& menuSections() {
    using enum MenuSection;
    // textOf uses the section's value as an index, so this order has to match the enum. It is also
    // the order in which visibleSections gives them.
    static const std::vector<MenuSectionText> all{
        {drawer, u"drawer"_s, u"Өдөр"_s, KitIconName::cashDrawer},
        {sell, u"sell"_s, u"Борлуулах"_s, KitIconName::sell},
        {orders, u"orders"_s, u"Захиалга"_s, KitIconName::orders},
        {catalog, u"catalog"_s, u"Каталог"_s, KitIconName::catalog},
        {stock, u"stock"_s, u"Нөөц"_s, KitIconName::inventory},
        {customers, u"customers"_s, u"Харилцаа"_s, KitIconName::customers},
        {reports, u"reports"_s, u"Тайлан"_s, KitIconName::report},
        {settings, u"settings"_s, u"Тохиргоо"_s, KitIconName::settings},
    };
    return all;
}

const MenuSectionText& textOf(MenuSection section) {
    return menuSections()[size_t(section)];
}

const MenuPage* menuPage(const QString& id) {
    const auto& all = menuPages();
    const auto found =
        std::find_if(all.begin(), all.end(), [&](const MenuPage& page) { return page.id == id; });
    return found == all.end() ? nullptr : &*found;
}

std::optional<TerminalSession> terminalSessionOf(const std::optional<StaffAccess>& person,
                                                 const TerminalDevice& terminal) {
    if (!person) return {};
    TerminalSession session{*person, terminal.capabilities, person->hasFullAccess()};
    // Full access also fills the set, so that code which reads only the capabilities comes to the
    // same answer as sessionAllows.
    if (session.fullAccess) {
        for (const auto& name : namesOf<TerminalCapability>())
            session.capabilities.insert(name.value);
    }
    return session;
}

static std::set<PageMode> pageModesOf(const SaleModeSetup& setup) {
    // `any` is in every set, so pages for all modes always pass. Tables and onlyCounter exclude
    // each other, and a business without dishes has neither. Dishes with tables and booking give
    // any, numbers, tables and appointments.
    std::set<PageMode> modes{PageMode::any};
    if (setup.servesDishes()) {
        modes.insert(PageMode::numbers);
        modes.insert(setup.has(SaleMode::table) ? PageMode::tables : PageMode::onlyCounter);
    }
    if (setup.has(SaleMode::booking)) modes.insert(PageMode::appointments);
    return modes;
}

MenuFacts menuFactsOf(const Host& host, const std::optional<TerminalSession>& session) {
    MenuFacts facts;
    // With nobody signed in the default session stays, and the pages and modes are filled in all
    // the same.
    if (session) facts.session = *session;
    for (const ModulePage* page : host.pages())
        facts.made.insert(page->id);
    facts.modes = pageModesOf(*host.answer(SaleModeSetupQuery{}));
    return facts;
}

bool sessionAllows(const TerminalSession& session, TerminalCapability capability) {
    return session.fullAccess || session.capabilities.contains(capability);
}

namespace {

/// None: the person's rights are enough.
std::optional<Permission> missingRight(const StaffAccess& person, const MenuPage& page) {
    // In this order, so the refusal names the page's first right when both are missing.
    for (const auto& right : {page.right, page.secondRight}) {
        if (right && !person.hasPermission(*right)) return right;
    }
    return {};
}

}  // namespace

// The capability is the till's side and the rights are the person's. A page that names no
// capability isn't held back by the till.
bool canOpenPage(const TerminalSession& session, const MenuPage& page) {
    return (!page.capability || sessionAllows(session, *page.capability)) &&
           !missingRight(session.person, page);
}

// Menu entries limit only those who have at least one. {"menu.sell", ordersRead} opens sell but
// not stock; {ordersRead} alone passes for both. An owner passes through hasPermission.
bool menuRightsAllow(const StaffAccess& person, MenuSection section) {
    const QString prefix = u"menu."_s;
    if (person.hasPermission(prefix + textOf(section).id)) return true;
    return std::none_of(person.permissions.begin(), person.permissions.end(),
                        [&](const QString& permission) { return permission.startsWith(prefix); });
}

namespace {

bool isScreen(MenuSection section) {
    return section == MenuSection::sell || section == MenuSection::drawer;
}

// Only for the two screens: whatever isn't sell is judged as the drawer.
bool screenAllows(const StaffAccess& person, MenuSection section) {
    if (section == MenuSection::sell) return person.hasPermission(Permission::ordersCreate);
    return person.hasPermission(Permission::shiftsRead) || mayCloseDrawerDay(person);
}

// Reports took over what "orders" once held: either right opens them.
bool rightsAllow(const StaffAccess& person, MenuSection section) {
    return menuRightsAllow(person, section) ||
           (section == MenuSection::reports && menuRightsAllow(person, MenuSection::orders));
}

const QString closedTill = u"Хаалттай: энэ кассанд уг хэсгийг нээгээгүй. Эзэмшигчээс асууна уу."_s;

QString menuRefusal(const StaffAccess& person, MenuSection section) {
    // If the person's menu entries allow the section, the cause must lie with the till. That holds
    // only when the caller has ruled out a missing right before.
    if (rightsAllow(person, section)) return closedTill;
    return u"Цэс дутуу: %1. Эзэмшигч «Үүрэг» хуудсанд асаана."_s.arg(textOf(section).label);
}

}  // namespace

// The facts of an imagined till with every page made, every page's mode on and nothing closed, so
// that the person's rights alone decide what opens.
MenuFacts factsOfRights(const StaffAccess& person) {
    MenuFacts facts{.session = {.person = person, .fullAccess = true}};
    for (const MenuPage& page : menuPages()) {
        facts.made.insert(page.id);
        facts.modes.insert(page.mode);
    }
    for (const MenuSectionText& text : menuSections()) {
        // Screens have no entry among the pages that would add their ids, and sectionOpens asks
        // for them.
        if (isScreen(text.section)) facts.made.insert(text.id);
    }
    return facts;
}

// The right to name when a section stays shut. None: the section has a page that asks for no
// right, or no pages at all.
std::optional<Permission> rightToOpen(MenuSection section) {
    if (section == MenuSection::sell) return Permission::ordersCreate;
    if (section == MenuSection::drawer) return Permission::shiftsRead;
    const MenuPage* first = nullptr;
    for (const MenuPage& page : menuPages()) {
        if (page.section != section) continue;
        if (!page.right) return {};
        // The page that comes first in the menu decides; of two with the same order, the earlier
        // in the list.
        if (!first || page.order < first->order) first = &page;
    }
    return first ? first->right : std::nullopt;
}

std::vector<const MenuPage*> visiblePages(const MenuFacts& facts, MenuSection section) {
    std::vector<const MenuPage*> pages;
    if (!rightsAllow(facts.session.person, section)) return pages;
    for (const MenuPage& page : menuPages()) {
        if (page.section == section && facts.made.contains(page.id) && facts.modes.contains(page.mode) &&
            canOpenPage(facts.session, page)) {
            pages.push_back(&page);
        }
    }
    // Stable, so pages with the same order stay as menuPages() lists them.
    std::stable_sort(pages.begin(), pages.end(),
                     [](const auto* a, const auto* b) { return a->order < b->order; });
    return pages;
}

bool sectionOpens(const MenuFacts& facts, MenuSection section) {
    if (!isScreen(section)) return !visiblePages(facts, section).empty();
    // Both screens need the till's capability to sell, the drawer too.
    return facts.made.contains(textOf(section).id) && rightsAllow(facts.session.person, section) &&
           screenAllows(facts.session.person, section) &&
           sessionAllows(facts.session, TerminalCapability::sell);
}

std::vector<MenuSection> visibleSections(const MenuFacts& facts) {
    std::vector<MenuSection> sections;
    for (const auto& text : menuSections()) {
        if (sectionOpens(facts, text.section)) sections.push_back(text.section);
    }
    return sections;
}

MenuSection firstSection(const MenuFacts& facts) {
    // Sell goes first although the drawer stands before it in the menu. It is also the answer when
    // nothing opens, so the result alone doesn't prove that the section opens.
    if (sectionOpens(facts, MenuSection::sell)) return MenuSection::sell;
    const auto sections = visibleSections(facts);
    return sections.empty() ? MenuSection::sell : sections.front();
}

bool linkOpens(const MenuFacts& facts, const MenuPage& page) {
    const auto pages = visiblePages(facts, page.section);
    // Compares addresses: `page` has to be the element of menuPages() itself, as menuPage() gives
    // it. A copy would never be found.
    return std::find(pages.begin(), pages.end(), &page) != pages.end();
}

// For a page that linkOpens has turned down. What was never made comes first, as no right would
// help there; then a missing right, then the menu entry or the till.
QString linkRefusal(const MenuFacts& facts, const MenuPage& page) {
    if (!facts.made.contains(page.id)) return u"Энэ хувилбарт хараахан нээгдээгүй."_s;
    const auto right = missingRight(facts.session.person, page);
    return right ? missingRightText(*right) : menuRefusal(facts.session.person, page.section);
}

QString sectionRefusal(const StaffAccess& person, MenuSection section) {
    const auto right = rightToOpen(section);
    // A screen is judged by screenAllows, since the drawer also opens without shiftsRead for those
    // who may close the day. `right` is set whenever this is true: both screens have one, and the
    // other branch tests it.
    const bool isMissing =
        isScreen(section) ? !screenAllows(person, section) : right && !person.hasPermission(*right);
    return isMissing ? missingRightText(*right) : menuRefusal(person, section);
}

// Empty when the page or section opens, and also for an id that is neither. Pages are looked up
// before sections.
QString openingRefusal(const MenuFacts& facts, const QString& id) {
    if (const MenuPage* page = menuPage(id))
        return linkOpens(facts, *page) ? QString() : linkRefusal(facts, *page);
    for (const MenuSectionText& text : menuSections()) {
        if (text.id == id && !sectionOpens(facts, text.section))
            return sectionRefusal(facts.session.person, text.section);
    }
    return {};
}

QString emptyMenuText(const MenuFacts& facts) {
    const StaffAccess& person = facts.session.person;
    // If something would open on the imagined till, the person's rights are enough and this till
    // is what keeps the menu empty.
    if (!visibleSections(factsOfRights(person)).empty()) return closedTill;
    QStringList missing;
    for (const auto& text : menuSections()) {
        const auto right = rightToOpen(text.section);
        // Names the right only for sections that the person's role lists. {"menu.sell"} alone
        // gives the label of ordersCreate: the entry is there, the right to sell isn't.
        if (right && person.permissions.contains(u"menu."_s + text.id)) missing << labelOf(*right);
    }
    const QString what = missing.isEmpty() ? u"Таны үүрэгт эрх алга."_s
                                           : u"Таны үүрэгт эрх дутуу: %1."_s.arg(missing.join(u", "_s));
    return what + u" Эзэмшигч «Харилцаа» цэсний «Үүрэг» хуудсанд нэмнэ."_s;
}

}  // namespace zeq
