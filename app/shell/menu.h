#pragma once

#include <QString>
#include <set>
#include <vector>

#include "app/kit/look/kit_icon_name.h"
#include "app/server/staff_access.h"
#include "app/server/terminal_device.h"

namespace zeq {

/// The sections of the main menu, in its order.
enum class MenuSection { drawer, sell, orders, catalog, stock, customers, reports, settings };

struct MenuSectionText {
    MenuSection section;
    QString id;
    QString label;
    KitIconName icon;
};
const std::vector<MenuSectionText>& menuSections();
const MenuSectionText& textOf(MenuSection section);

/// How a branch works: pages of the other ways of working aren't shown.
enum class PageMode {
    any,
    tables,
    /// Guests are called by numbers, or the kitchen's tickets have some: both ways of serving dishes.
    numbers,
    /// Numbers are called, and no tables are served.
    onlyCounter,
    appointments
};

/// A page of the menu. `id` is the group's name, a dot and the page's own name, which keys its card.
struct MenuPage {
    QString id;
    MenuSection section;
    int order;
    QString title;
    QString subtitle;
    KitIconName icon;
    /// What the device must be meant for; none: on every till.
    std::optional<TerminalCapability> capability;
    /// What the person must be allowed; none: everybody.
    std::optional<Permission> right = {};
    PageMode mode = PageMode::any;
    /// For pages whose work takes two.
    std::optional<Permission> secondRight = {};

    QString name() const { return id.mid(id.indexOf(u'.') + 1); }
};
/// Every page that the till knows, by section and order. The menu, hubs, links and breadcrumbs all read it.
const std::vector<MenuPage>& menuPages();
const MenuPage* menuPage(const QString& id);

/// What the signed-in person may open on this till.
struct TerminalSession {
    StaffAccess person;
    std::set<TerminalCapability> capabilities;
    bool fullAccess = false;
    bool operator==(const TerminalSession&) const = default;
};
/// None: nobody is signed in, and nothing may be opened.
std::optional<TerminalSession> terminalSessionOf(const std::optional<StaffAccess>& person,
                                                 const TerminalDevice& terminal);

/// All that decides about the menu.
struct MenuFacts {
    TerminalSession session;
    /// The ids of pages that a started feature makes; "sell" and "drawer" are the screens of those sections.
    std::set<QString> made;
    std::set<PageMode> modes{PageMode::any};
};

MenuFacts menuFactsOf(const Host& host, const std::optional<TerminalSession>& session);

bool sessionAllows(const TerminalSession& session, TerminalCapability capability);
bool canOpenPage(const TerminalSession& session, const MenuPage& page);
/// The menu rights of a role: one right for a section bars the sections without one.
bool menuRightsAllow(const StaffAccess& person, MenuSection section);
/// The facts of a till that works in every way: what a person's rights alone decide.
MenuFacts factsOfRights(const StaffAccess& person);
/// The first right that a section needs for something in it to open; none: something always does.
std::optional<Permission> rightToOpen(MenuSection section);

bool sectionOpens(const MenuFacts& facts, MenuSection section);
/// The pages of the section's hub, in their order.
std::vector<const MenuPage*> visiblePages(const MenuFacts& facts, MenuSection section);
std::vector<MenuSection> visibleSections(const MenuFacts& facts);
MenuSection firstSection(const MenuFacts& facts);
/// Whether a link may lead this person to the page.
bool linkOpens(const MenuFacts& facts, const MenuPage& page);
/// Why a link doesn't, and who can change it.
QString linkRefusal(const MenuFacts& facts, const MenuPage& page);
/// Why a section doesn't open for this person any more.
QString sectionRefusal(const StaffAccess& person, MenuSection section);
/// The same by the id of a page or section; empty: it opens.
QString openingRefusal(const MenuFacts& facts, const QString& id);
/// Why this person has no menu at all.
QString emptyMenuText(const MenuFacts& facts);

}  // namespace zeq
