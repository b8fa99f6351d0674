/*
 * Tells the till which widget to make for each page id. addTillPages() builds no page itself: it
 * registers makers, and a maker runs later with the parent its page is to have. The helpers above
 * it put together what a page needs from other features, mostly as callbacks, so that a cart can
 * open the tables' or members' dialogs without knowing them. Makers and callbacks reach the
 * features through a reference to the till, which therefore has to outlive them all.
 */
#include "app/shell/ui/till_pages.h"

#include "app/admin/branch_office.h"
#include "app/admin/role_office.h"
#include "app/admin/sale_modes.h"
#include "app/admin/staff_office.h"
#include "app/admin/ui/branches_page.h"
#include "app/admin/ui/business_type_page.h"
#include "app/admin/ui/policies_page.h"
#include "app/admin/ui/roles_page.h"
#include "app/admin/ui/service_charge_page.h"
#include "app/admin/ui/staff_page.h"
#include "app/bookings/bookings_module.h"
#include "app/bookings/ui/booking_page.h"
#include "app/bookings/ui/hours_page.h"
#include "app/bookings/ui/rooms_page.h"
#include "app/catalog/catalog_module.h"
#include "app/catalog/ui/catalog_pages.h"
#include "app/catalog/ui/item_form.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/counts/counts_module.h"
#include "app/counts/ui/count_page.h"
#include "app/drawer/drawer_module.h"
#include "app/drawer/ui/drawer_page.h"
#include "app/fiscal/classification_rows.h"
#include "app/fiscal/filing_checks.h"
#include "app/fiscal/ui/branch_setup_page.h"
#include "app/fiscal/ui/e_receipt_page.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/ui/movement_panel.h"
#include "app/inventory/ui/stock_pages.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/kitchen/ui/counter/counter_screen.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/kitchen/ui/kitchen_routes_page.h"
#include "app/kitchen/ui/numbering_page.h"
#include "app/kitchen/ui/unsent_lines.h"
#include "app/members/members_module.h"
#include "app/members/ui/member_editor.h"
#include "app/members/ui/members_desk.h"
#include "app/members/ui/repayment_window.h"
#include "app/printing/hardware_module.h"
#include "app/printing/printing_module.h"
#include "app/printing/ui/hardware_page.h"
#include "app/printing/ui/without_dishes.h"
#include "app/receipts/ui/payments_page.h"
#include "app/receipts/ui/receipts_page.h"
#include "app/receipts/ui/returns_page.h"
#include "app/reports/audit_log.h"
#include "app/reports/reports_module.h"
#include "app/reports/ui/audit_page.h"
#include "app/reports/ui/movements_page.h"
#include "app/reports/ui/report_screen.h"
#include "app/sale/ui/sell_page.h"
#include "app/shell/ui/this_till_page.h"
#include "app/tables/tables_module.h"
#include "app/tables/ui/floor_editor.h"
#include "app/tables/ui/table_page.h"
#include "app/tables/ui/table_panels.h"
#include "app/tables/ui/void_reason.h"

namespace zeq {

namespace {

using Maker = std::function<QWidget*(QWidget* parent)>;

// What an order needs of features whose screens stand above the order's own.
CartDialogs cartDialogs(Till& till) {
    // The sell page and the counter page both take this set, so an order asks the same questions
    // in either. The features are fetched when a callback runs, not when the set is made.
    // KitchenProblems is created without a parent, so whoever asks for it has to place it.
    // Designated initialisers must keep the order in which CartDialogs declares its fields.
    return {.pickVoidReason =
                [&till](const QWidget* from, QString what) {
                    return pickVoidReason(from, till.host(), std::move(what));
                },
            .confirmUnsentLines =
                [&till](const QWidget* from) { return confirmUnsentKitchenLines(from, till.host()); },
            .moveTable = [&till](const QWidget* from) { return openMoveTablePanel(from, till.tables()); },
            .takeRepayment =
                [&till](const QWidget* from, MemberProfile member) {
                    return takeRepayment(from, {till.members(), till.host()}, std::move(member));
                },
            .kitchenProblems =
                [&till](const QString& tableId) { return new KitchenProblems(till.host(), tableId); },
            .showReceipts = [&till](const QWidget* from) { return showReceipts(from, till.host()); }};
}

// Gives the staff and roles pages one entry for each menu section but the earlier sales: its name,
// a test of whether a person's rights open it, and the right that would. The test goes through
// sectionOpens(), so the rule isn't written a second time here.
StaffDesk staffDesk(Till& till) {
    std::vector<RoleMenu> menus;
    for (const MenuSectionText& text : menuSections()) {
        // Earlier sales are part of the reports.
        if (text.section == MenuSection::orders) continue;
        // Copies the section alone. The test is kept in `menus` after the loop has ended, so it
        // shouldn't lean on the loop's `text`.
        const auto opens = [section = text.section](const StaffAccess& person) {
            return sectionOpens(factsOfRights(person), section);
        };
        menus.push_back({text.id, text.label, opens, rightToOpen(text.section)});
    }
    return {till.staff(), till.roles(), till.host(), std::move(menus)};
}

/// A product's form that begins as a service, or shows one.
Task<QString> openService(Till& till, const QWidget* from, const QString& id, ItemFormStart start) {
    // Set here over whatever the caller passed, so callers fill in only the starting texts. The
    // tax code is asked for only where this till files receipts.
    start.kind = ItemKind::service;
    start.needsTaxCode = tillFilesReceipts(till.host());
    const CatalogDesk desk{till.catalog(), till.host()};
    // The id is looked up among the products as they stand at the press, so a service added since
    // the page opened is found too.
    return editItem(from, desk, desk.states().products->find(id), start);
}

// Made for the service charge page. A new service begins with a code word and a price of 0 already
// filled in, unlike the one opened from the bookings, which begins with an empty start.
ServiceGoods serviceGoods(Till& till) {
    const auto open = [&till](const QWidget* from, const QString& id) {
        return openService(till, from, id, {.code = u"Үйлчилгээ"_s, .price = u"0"_s});
    };
    // What would stop the tables' payments.
    const auto filingProblem = [&till](const Product& service) {
        // Runs the receipt check on a made-up line that holds nothing but the product, so a
        // problem shows while the service is being chosen and not when a guest pays.
        return fiscalLinesCheck(till.host(), {{.product = service}});
    };
    return {open, filingProblem};
}

// The three callbacks ask the till anew at each call. The desk can therefore be made once and
// still follow later changes to the kitchen's routes and the sale modes.
HardwareDesk hardwareDesk(Till& till) {
    const auto stations = [&till] {
        QStringList names;
        for (const StationChoice& station : stationChoices({}, *till.kitchen().routes()))
            names << station.name;
        return names;
    };
    const auto chooseDishes = [&till] {
        const SaleModeSetup& setup = *till.host().answer(SaleModeSetupQuery{});
        // Tables come before the counter: a business with both is led to the tables' kitchen page,
        // one with only a counter to the counter's. With neither there are no dishes to send yet,
        // so it goes to the page where the way of selling is chosen.
        till.host().write(OpenMenuChange{{},
                                         setup.has(SaleMode::table)     ? u"settings.kitchenPrinting"_s
                                         : setup.has(SaleMode::counter) ? u"settings.counterKitchenPrinting"_s
                                                                        : u"settings.salesChannels"_s});
    };
    const auto servesDishes = [&till] { return till.host().answer(SaleModeSetupQuery{})->servesDishes(); };
    return {till.devices(), till.printing(), stations, chooseDishes, servesDishes};
}

}  // namespace

// `theme` and `preferences` are held by reference in the display page's maker, so they have to
// live as long as the till's pages can be opened. Whether this is a preview is asked once, during
// registration, and not again when a page is made.
void addTillPages(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences) {
    // Every id in `pages` gets the same maker. Each call adds a part of its own, even under a
    // module id used before: "sell" is given three times, for the sale, the tables and the floor
    // plan.
    const auto add = [&till](const QString& module, const QStringList& pages, const Maker& make) {
        TillModule part{.id = module};
        for (const QString& page : pages)
            part.pages.push_back({page, make});
        till.addModule(std::move(part));
    };

    add(u"drawer"_s, {u"drawer"_s}, [&till](QWidget* parent) {
        // The last argument lets the drawer's page lock the till without knowing the shell.
        return new DrawerPage(DrawerDesk{till.drawer(), till.host(), [&till] { till.lock(); }}, parent);
    });

    add(u"sell"_s, {u"sell"_s},
        [&till](QWidget* parent) { return new SellPage(till.host(), cartDialogs(till), parent); });

    add(u"sell"_s, {u"sell.table"_s},
        [&till](QWidget* parent) { return new TablePage(till.tables(), till.host(), parent); });

    add(u"booking"_s, {u"sell.booking"_s}, [&till](QWidget* parent) {
        // An empty start: the form opens as a service, with no code or price suggested.
        const auto service = [&till](const QWidget* from, const QString& id) {
            return openService(till, from, id, {});
        };
        return new BookingPage(till.bookings(), till.host(), service, parent);
    });
    add(u"booking"_s, {u"settings.bookingResources"_s},
        [&till](QWidget* parent) { return new RoomsPage(till.bookings(), till.host(), parent); });
    add(u"booking"_s, {u"settings.bookingHours"_s},
        [&till](QWidget* parent) { return new HoursPage(till.bookings(), till.host(), parent); });

    // The module and the page id's first word are separate things: this page is named under
    // "settings" but belongs to "sell". A page moved by its name alone would stay with its old
    // module.
    add(u"sell"_s, {u"settings.floorPlan"_s},
        [&till](QWidget* parent) { return new FloorEditor(till.tables(), till.host(), parent); });
    // The catalogue and the stock bring ready lists of pages with their makers, so they are added
    // directly and not through `add`.
    till.addModule({.id = u"catalog"_s, .pages = catalogPages({till.catalog(), till.host()})});
    till.addModule({.id = u"stock"_s, .pages = stockPages({till.inventory(), till.host()})});
    add(u"stock"_s, {u"stock.count"_s}, [&till](QWidget* parent) {
        return new CountPage({till.counts(), till.host()}, parent);
    });

    // Copied into the makers that use it, because this local is gone when they run. A capture by
    // reference would dangle.
    const HardwareDesk hardware = hardwareDesk(till);
    add(u"hardware"_s, {u"settings.hardware"_s},
        [hardware](QWidget* parent) { return new HardwarePage(hardware, parent); });

    const MembersDesk members{till.members(), till.host()};
    // Besides its pages this module carries a handler, so a member can be registered by sending
    // the command, with no page of the members open. The desk is copied into it for the same
    // reason as the hardware's.
    till.addModule({.id = u"customers"_s,
                    .handlers = {carriesOut<RegisterMemberCommand>([members](RegisterMemberCommand command) {
                        return registerMember(members, std::move(command));
                    })},
                    .pages = memberPages(members)});

    // Two ids for one page, so that tables and counter can each lead to it. The page isn't told
    // which id opened it, since a maker receives only the parent.
    add(u"kitchen"_s, {u"settings.kitchenPrinting"_s, u"settings.counterKitchenPrinting"_s},
        [&till](QWidget* parent) { return new KitchenRoutesPage(till.kitchen(), till.host(), parent); });

    add(u"ordernumbers"_s, {u"sell.counter"_s},
        [&till](QWidget* parent) { return new CounterPage(till.host(), cartDialogs(till), parent); });
    add(u"ordernumbers"_s, {u"settings.counterNumbering"_s},
        [&till](QWidget* parent) { return new NumberingPage(till.orderNumbers(), till.host(), parent); });

    add(u"branches"_s, {u"settings.branches"_s},
        [&till](QWidget* parent) { return new BranchesPage(till.branches(), till.host(), parent); });
    // The desk is made inside the maker, so its list of menus is put together anew for each page.
    add(u"staff"_s, {u"settings.staff"_s},
        [&till](QWidget* parent) { return new StaffPage(staffDesk(till), parent); });
    add(u"staff"_s, {u"settings.roles"_s},
        [&till](QWidget* parent) { return new RolesPage(staffDesk(till), parent); });
    add(u"fiscal"_s, {u"reports.ebarimt"_s},
        [&till](QWidget* parent) { return new EReceiptPage(till.host(), parent); });
    // The makers below keep a reference to `report`, so the list that reportDefinitions() returns
    // has to live as long as they do. The preview's seven days are set here and not in the maker;
    // otherwise opening the page again would undo a period the person had chosen.
    for (const ReportDefinition& report : reportDefinitions()) {
        // Only a server knows what the other branches sell.
        if (till.isPreview() && report.pageId == u"reports.branches") continue;
        // Whoever tries it early in the day sees a business all the same.
        if (till.isPreview()) till.reports().period(report.id).set({.preset = ReportPeriod::last7Days});
        add(u"reports"_s, {report.pageId},
            [&till, &report](QWidget* parent) { return new ReportScreen(till.reports(), report, parent); });
    }
    // A part of the report of goods.
    add(u"stock"_s, {u"stock.movements"_s}, [&till](QWidget* parent) {
        // The list of movements comes from the reports but a single one is shown by the inventory.
        // This callback joins them, so the page needs no inventory of its own.
        const auto open = [&till](const QWidget* from, StockMovement movement) {
            return showMovement(from, {till.inventory(), till.host()}, std::move(movement));
        };
        return new MovementsPage(till.reports(), open, parent);
    });
    add(u"audit"_s, {u"settings.activityLog"_s},
        [&till](QWidget* parent) { return new AuditLogPage(till.audit(), till.host(), parent); });
    add(u"orders"_s, {u"orders.receipts"_s},
        [&till](QWidget* parent) { return new ReceiptsPage(till.host(), parent); });
    add(u"orders"_s, {u"reports.returns"_s},
        [&till](QWidget* parent) { return new ReturnsPage(till.host(), parent); });
    add(u"payments"_s, {u"payments.payments"_s},
        [&till](QWidget* parent) { return new PaymentsPage(till.host(), parent); });
    add(u"fiscal"_s, {u"settings.ebarimt"_s},
        [&till](QWidget* parent) { return new BranchSetupPage(till.host(), parent); });

    add(u"tenants"_s, {u"settings.salesChannels"_s}, [&till, hardware](QWidget* parent) {
        // Whoever adds the kitchen's printer first is led here by it.
        const auto goOn = [hardware](const QWidget* from) {
            // Closes a loop with chooseDishes. With no way of selling chosen, the hardware page
            // leads here; once "counter" is chosen, the same callback leads on to the counter's
            // kitchen page. The printers still without dishes are looked up at that moment, not
            // when this page was made.
            tellWithoutDishes(from, hardware, printersWithoutDishes(hardware), hardware.chooseDishes);
        };
        return new BusinessTypePage(till.branches(), till.host(), goOn, parent);
    });
    add(u"policies"_s, {u"settings.operations"_s},
        [&till](QWidget* parent) { return new PoliciesPage(till.branches(), till.host(), parent); });
    add(u"policies"_s, {u"settings.serviceCharge"_s}, [&till](QWidget* parent) {
        // The goods are handed over as callbacks, so the page can open a service's form and check
        // it without knowing the catalogue or the receipts.
        return new ServiceChargePage(till.branches(), till.host(), serviceGoods(till), parent);
    });

    add(u"settings"_s, {u"settings.deviceAccess"_s},
        [&till](QWidget* parent) { return new ThisTillPage(till, parent); });
    add(u"settings"_s, {u"settings.accessibility"_s, u"settings.window"_s},
        [&till, &theme, &preferences](QWidget* parent) {
            // One screen answers both ids. It is the only page given the theme and the
            // preferences, which belong to the caller and not to the till.
            return new DisplaySettingsScreen(till, theme, preferences, parent);
        });
}

}  // namespace zeq
