#include "app/admin/branch_office.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/database/database.h"
#include "app/inventory/inventory_module.h"
#include "app/kit/overlays/layer.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/members/members_module.h"
#include "app/reports/report_definition.h"
#include "app/reports/reports_module.h"
#include "app/server/till_access.h"
#include "app/shell/menu.h"
#include "app/tables/tables_module.h"
#include "tests/shell/office_and_till.h"

namespace zeq {
namespace {

const QString ownersOnly = u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s;
const QString guestId = shop::sampleId(u"staff-guest"_s), guestRoleId = shop::sampleId(u"role-guest"_s),
              deputyId = shop::sampleId(u"role-deputy"_s), chiefId = shop::sampleId(u"role-chief"_s);

Answer textOf(const std::optional<Refusal>& refusal) {
    return refusal ? Answer(refusal->text) : Answer();
}

QString branchOf(Till& till) {
    return till.host().answer(CurrentBranchQuery{})->id;
}

/// The same work is done again and again.
int another() {
    static int last = 100;
    return ++last;
}

Answer addTag(Till& till) {
    return textOf(till.catalog().saveTag({.name = u"Эко %1"_s.arg(another())}));
}
Answer addSupplier(Till& till) {
    Supplier supplier{.name = u"Шинэ нийлүүлэгч"_s};
    return textOf(till.inventory().places().save(supplier));
}
Answer addStorage(Till& till) {
    Storage storage{
        .branchId = branchOf(till), .name = u"Хойд агуулах"_s, .code = QString::number(another())};
    return textOf(till.inventory().places().save(storage));
}
Answer changeBranch(Till& till) {
    Branch branch = *till.host().answer(CurrentBranchQuery{})->record;
    branch.phone = u"77001122"_s;
    return textOf(till.branches().save(std::move(branch)));
}
Answer addRoom(Till& till) {
    return textOf(till.bookings().saveResource({.branchId = branchOf(till),
                                                .name = u"Цэнхэр өрөө"_s,
                                                .color = u"#7361E6"_s,
                                                .kind = ResourceKind::room}));
}
Answer changeHours(Till& till) {
    WeeklyHours hours;
    hours.days[0] = {9 * 60, 18 * 60};
    return textOf(till.bookings().saveHours(hours));
}
Answer addTable(Till& till) {
    const auto result = till.tables().store().save(
        {.branchId = branchOf(till), .name = QString::number(another()), .zone = u"Танхим"_s});
    return textOf(result);
}
Answer routeDishes(Till& till) {
    till.kitchen().saveRoutes(
        {{.categoryId = till.host().answer(CatalogCategoriesQuery{})->front().id, .station = u"bar"_s}});
    return {};
}
Answer changePolicies(Till& till) {
    BranchPolicies policies = *till.host().answer(BranchPoliciesQuery{{}, branchOf(till)});
    policies.branchId = branchOf(till);
    policies.maxManualDiscount = BasisPoints(700);
    till.branches().savePolicies(policies, {});
    return {};
}
Answer addMember(Till& till) {
    const QString number = QString::number(another());
    return textOf(till.members().editing().save(
        {.name = u"Д. Туяа "_s + number, .phone = u"88001"_s + number, .consentAt = now()}));
}
Answer recount(Till& till) {
    const Product& product = *till.host().answer(CatalogProductsQuery{})->begin();
    till.inventory().adjustStock(product.id, till.host().answer(StoragesQuery{})->front().id,
                                 Thousandths(1000), u"count"_s);
    return {};
}
Answer receive(Till& till) {
    const Product& product = *till.host().answer(CatalogProductsQuery{})->begin();
    const auto outcome =
        till.inventory().receiveGoods({.isPurchase = true,
                                       .storageId = till.host().answer(StoragesQuery{})->front().id,
                                       .lines = {{product.id, Thousandths(1000), Tugriks(500)}}});
    const auto* refusal = std::get_if<Refusal>(&outcome);
    return refusal ? Answer(refusal->text) : Answer();
}

Answer transfer(Till& till) {
    const Product& product = *till.host().answer(CatalogProductsQuery{})->begin();
    const auto& storages = *till.host().answer(StoragesQuery{});
    return textOf(till.inventory().transfers().dispatch({.fromStorageId = storages.at(0).id,
                                                         .toStorageId = storages.at(1).id,
                                                         .lines = {{product.id, Thousandths(1000)}}}));
}
StaffMember memberOf(Till& till, const QString& id) {
    return *std::ranges::find(*till.staff().staff(), id, &StaffMember::id);
}
Answer saveStaff(Till& till, StaffForm form) {
    return textOf(waitFor(till.staff().save(std::move(form))));
}
Answer addStaff(Till& till) {
    return saveStaff(till, {.member = {.displayName = u"Б. Сүхээ"_s}});
}
Answer changePin(Till& till) {
    return saveStaff(till, {memberOf(till, guestId), u"4321"_s, u"4321"_s});
}
Answer changeOwnPin(Till& till) {
    const QString id = (*till.access().signedIn())->staffId;
    return saveStaff(till, {memberOf(till, id), u"8642"_s, u"8642"_s});
}
Answer promote(Till& till) {
    const StaffMember member = memberOf(till, shop::sampleId(u"staff-cashier"_s));
    return saveStaff(till,
                     {.member = member, .roleId = member.roleIds.contains(deputyId) ? chiefId : deputyId});
}
Answer addRole(Till& till) {
    return textOf(
        till.roles().save({.name = u"Туслах %1"_s.arg(another()), .permissions = {u"menu.sell"_s}}));
}
Answer closeAndOpenDay(Till& till) {
    DrawerModule& drawer = till.drawer();
    const auto refusal = drawer.closeDay(drawer.closeOf(drawer.closeForm()));
    if (!refusal) drawer.openDay(Tugriks(50'000));
    return textOf(refusal);
}
Answer changeProgram(Till& till) {
    return textOf(till.members().points().saveProgram(*till.members().points().program()));
}

/// The server can't ask where nothing is sent, or where that doesn't say who decided it: a sale names who
/// took the money, not who made it cheaper.
constexpr bool tillAlone = false;

/// What one right opens: the key that shows it, and the work behind the key.
struct Case {
    const char* name;
    Permission right;
    std::function<Answer(Till& till)> work;
    /// Empty: the key needs more than the right.
    QString page = {};
    QString key = {};
    /// To see the page, or to do the rest of the work.
    Permission beside = Permission::settingsRead;
    /// Another right that opens the same.
    std::optional<Permission> instead = {};
    /// Who has the right still needs something else.
    Answer then = {};
    bool isAskedByServer = true;
};

class Rights : public OfficeAndTill {
  protected:
    /// One who may do nothing, and two roles that only an owner's deputy gives.
    void addPeople() override {
        shop::Book& book = server.cafe().book;
        const auto addRole = [&](const QString& id, const char* code, const Json& rights) {
            book.put(u"roles"_s, id,
                     {{"code", code}, {"display_name", code}, {"is_system", false}, {"permissions", rights}});
        };
        addRole(guestRoleId, "guest", {"menu.sell"});
        addRole(deputyId, "deputy", {"menu.sell", "roles.write"});
        addRole(chiefId, "chief", {"menu.sell", "roles.write"});
        Json guest = *book.find(u"staff"_s, shop::sampleId(u"staff-cashier"_s));
        guest.update({{"display_name", "Зочин"}, {"role_ids", {guestRoleId}}});
        book.put(u"staff"_s, guestId, guest);
    }

    Answer sellCheaper() {
        order().set({});
        add(u"Кола 0.5 л", 1000);
        if (editOrder(order(), setDiscountFromText, u"5"_s, highestDiscount(till->host())))
            return missingRightText(Permission::ordersDiscount);
        const CheckoutPayment cash{.tenders = {tender(PaymentKind::cash, price().due)}};
        const auto outcome = waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), cash}));
        const auto* refusal = std::get_if<SaleRefusal>(&outcome);
        return refusal ? Answer(refusal->text) : Answer();
    }
    Answer dropOrder() {
        order().set({});
        add(u"Кола 0.5 л", 1000);
        const QString number = waitFor(till->host().carryOut(HoldOrderCommand{}));
        run(till->host().carryOut(DropHeldOrderCommand{{}, number}));
        return {};
    }
    Answer takeDishBack() {
        const QString table = shop::sampleId(u"table-1"_s);
        EXPECT_FALSE(till->tables().open().open(table));
        add(u"Кола 0.5 л", 1000);
        const QString dish = order()->lines.front().product.id;
        till->host().write(MarkKitchenSentChange{{}, table, {{dish, {now(), Thousandths(1000)}}}});
        run(till->host().carryOut(VoidSentLineCommand{{}, dish, Thousandths(1000), {}, {}, u"Удсан"_s}));
        EXPECT_TRUE(order()->lines.empty());
        return {};
    }
    Answer takeBackOne(const LocalReceipt& sale) {
        const QString refusal = refusalOf(request(sale, {{0, Thousandths(1000)}}));
        return refusal.isEmpty() ? Answer() : refusal;
    }
    Answer fileForOrganisation(const LocalReceipt& sale) {
        const ReceiptBuyer buyer{
            QString::fromLatin1(sample::taxpayers()[1].code), u"Байгууллага"_s, {}, true};
        const auto outcome = waitFor(
            till->host().carryOut(CorrectReceiptCommand{{}, CorrectionKind::organisation, sale, buyer}));
        const auto* refusal = std::get_if<Refusal>(&outcome);
        return refusal ? Answer(refusal->text) : Answer();
    }
};

// The key, the module and the server ask for the same right, and for no other.
TEST_F(Rights, OpenTheSameOnScreenInTheTillAndAtTheServer) {
    using enum Permission;
    add(u"Кола 0.5 л", 9000);
    const LocalReceipt sale = sell({.tenders = {tender(PaymentKind::cash, price().due)}});
    const auto takeBackGoods = [&](Till&) { return takeBackOne(sale); };
    const Case cases[] = {
        {"tag", catalogWrite, addTag, u"catalog.tags"_s, u"tags-new"_s, catalogRead},
        {"supplier", catalogWrite, addSupplier, u"stock.suppliers"_s, u"suppliers-new"_s, purchasingRead},
        {"storage", locationsWrite, addStorage, u"stock.storages"_s, u"storages-new"_s, inventoryRead},
        {"branch", locationsWrite, changeBranch, u"settings.branches"_s, u"branches-new"_s, locationsRead},
        {"room", locationsWrite, addRoom, u"settings.bookingResources"_s, u"resources-new"_s},
        {"hours", locationsWrite, changeHours},
        {"table", locationsWrite, addTable, u"settings.floorPlan"_s, u"floor-new"_s, locationsRead},
        {"kitchen", locationsWrite, routeDishes},
        {"policies", settingsWrite, changePolicies},
        {"member", customersWrite, addMember, u"customers.customers"_s, u"customers-new"_s, customersRead},
        {"recount", inventoryAdjust, recount},
        {"delivery", purchasingWrite, receive, u"stock.receiving"_s, u"receiving-new"_s, purchasingRead},
        {"return", returnsCreate, takeBackGoods, {}, {}, paymentsRefund},
        {"refund", paymentsRefund, takeBackGoods, {}, {}, returnsCreate},
        {"given-up return",
         returnsCreate,
         [](Till& till) {
             return till.host().write(GiveReturnUpChange{{}, u"gone"_s}), Answer();
         },
         {},
         {},
         settingsRead,
         {},
         {},
         tillAlone},
        {"transfer", inventoryTransfer, transfer, u"stock.transfers"_s, u"transfers-new"_s, inventoryRead},
        {"staff", staffWrite, addStaff, u"settings.staff"_s, u"staff-new"_s, staffRead},
        {"PIN", staffResetPin, changePin},
        {"own PIN", staffResetPin, changeOwnPin},
        {"role", rolesWrite, addRole, u"settings.roles"_s, u"roles-new"_s, rolesRead},
        {"promotion", rolesWrite, promote},
        {"day", shiftsManage, closeAndOpenDay, {}, {}, shiftsRead, settingsWrite},
        {"discount",
         ordersDiscount,
         [&](Till&) { return sellCheaper(); },
         {},
         {},
         ordersCreate,
         {},
         {},
         tillAlone},
        {"held order",
         ordersVoid,
         [&](Till&) { return dropOrder(); },
         {},
         {},
         settingsRead,
         {},
         {},
         tillAlone},
        {"e-receipt",
         fiscalRetry,
         [&](Till&) { return fileForOrganisation(sale); },
         {},
         {},
         settingsRead,
         {},
         {},
         tillAlone},
        {"dish", kitchenVoid, [&](Till&) { return takeDishBack(); }, {}, {}, settingsRead, {}, {}, tillAlone},
        {"points", loyaltyWrite, changeProgram, {}, {}, loyaltyRead, {}, ownersOnly, tillAlone},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::set<Permission> others = allRights();
        others.erase(c.right);
        if (c.instead) others.erase(*c.instead);
        grant(others);
        if (!c.key.isEmpty()) EXPECT_FALSE(isOpen(c.page, c.key));
        EXPECT_EQ(tryOut(c.work), missingRightText(c.right));

        // Taken away while the till has no line: what it let somebody do stays done.
        server.knowsPresentRightsOnly = !c.isAskedByServer;
        grant({c.right, c.beside});
        grantAtServer(others);
        EXPECT_EQ(tryOut(c.work), c.then);
        EXPECT_EQ(missedByServer(), std::set<QString>());
        if (!c.isAskedByServer) continue;

        server.knowsPresentRightsOnly = true;
        grant({c.right, c.beside});
        EXPECT_EQ(tryOut(c.work), c.then);
        grantAtServer(others);
        EXPECT_EQ(missedByServer(), std::set<QString>{wireText(c.right)});

        grant({c.right, c.beside});
        if (!c.key.isEmpty()) EXPECT_TRUE(isOpen(c.page, c.key));
        EXPECT_EQ(tryOut(c.work), c.then);
        EXPECT_EQ(missedByServer(), std::set<QString>());
    }
}

// The sale's page closes at once, but a payment window that is open ends its sale: the money may have come.
TEST_F(Rights, ThatAreTakenWhileSomebodyPaysCostNoSale) {
    grant(allRights());
    till->drawer().openDay(Tugriks(50'000));
    add(u"Кола 0.5 л", 1000);
    grant({Permission::ordersRead});
    for (int i = 0; i < 3; ++i)
        waitFor(till->sync().pull().pullOnce());
    const CheckoutPayment cash{.tenders = {tender(PaymentKind::cash, price().due)}};
    const auto outcome = waitFor(till->host().carryOut(CompleteSaleCommand{{}, *order(), price(), cash}));
    EXPECT_TRUE(std::holds_alternative<LocalReceipt>(outcome));
    EXPECT_EQ(missedByServer(), std::set<QString>());
}

// A page needs no right that isn't named at its door: neither to open nor for what it reads.
TEST_F(Rights, ThatOpenAPageOpenWhatItReads) {
    NoticeQueue& notices = layerOf(&window->stage()).notices();
    for (const MenuPage& page : menuPages()) {
        // This café serves tables, too.
        if (page.mode == PageMode::onlyCounter) continue;
        SCOPED_TRACE(page.id.toStdString());
        std::set<Permission> rights;
        for (const auto& right : {page.right, page.secondRight})
            if (right) rights.insert(*right);
        grant(rights);
        // The page before has closed, and says so.
        notices.set({});
        server.http().forgetRequests();
        till->host().write(OpenMenuChange{{}, page.id});
        settle();
        EXPECT_TRUE(notices->empty()) << notices->front().text.toStdString();
        // What the page asks for goes first.
        for (int i = 0; i < 2; ++i)
            waitFor(till->sync().pull().pullOnce());
        for (const shop::HttpRequest& request : server.http().requestsTo(u"/v1/sync/read"_s))
            EXPECT_NE(server.answer(request).status, 403) << request.body.toStdString();
    }
}

// A key that leads to another page is closed to whom that page is closed, and to nobody else.
TEST_F(Rights, ThatOpenAPageOpenTheWayToIt) {
    using enum Permission;
    const struct {
        QString from;
        QString key;
        std::set<Permission> rights;
        /// Empty: the way is closed.
        QString there;
    } ways[] = {
        {u"sell"_s, u"sell-open-day"_s, {ordersCreate, settingsWrite}, u"drawer-open-day"_s},
        {u"sell"_s, u"sell-open-day"_s, {ordersCreate, shiftsManage}, u"drawer-open-day"_s},
        {u"sell"_s, u"sell-open-day"_s, {ordersCreate, shiftsRead}},
        {u"stock.stockLevels"_s, u"stock-receive"_s, {inventoryRead, purchasingWrite}},
        {u"stock.stockLevels"_s,
         u"stock-receive"_s,
         {inventoryRead, purchasingRead, purchasingWrite},
         u"receiving-new"_s},
    };
    for (const auto& way : ways) {
        SCOPED_TRACE(way.key.toStdString());
        grant(way.rights);
        EXPECT_EQ(isOpen(way.from, way.key), !way.there.isEmpty());
        if (way.there.isEmpty()) continue;
        findSpot(window.get(), way.key).press();
        until([&] { return bool(findSpot(window.get(), way.there)); }, way.there);
    }
}

// What a customer is owed could be closed for good by whoever has it on their screen.
TEST_F(Rights, ThatDealWithCustomersShowTheMoneyThatGoesBack) {
    using enum Permission;
    arrived(PaymentKind::qpay, Tugriks(5'000));
    const std::pair<std::set<Permission>, bool> people[] = {{{inventoryRead, inventoryAdjust}, false},
                                                            {{ordersCreate}, true},
                                                            {{catalogRead, catalogWrite}, false},
                                                            {{reportsRead, ordersRead}, true}};
    for (const auto& [rights, isShown] : people) {
        grant(rights);
        EXPECT_EQ(bool(findSpot(window.get(), u"refunds-status"_s)), isShown)
            << labelOf(*rights.begin()).toStdString();
    }
}

// Who may open a report isn't refused behind its door.
TEST_F(Rights, ThatOpenAReportOpenItsFigures) {
    const ReportTab month{.days = {today().addDays(-30), today()}};
    for (const ReportDefinition& report : reportDefinitions()) {
        const MenuPage& page = *menuPage(report.pageId);
        std::set<Permission> rights{*page.right};
        if (page.secondRight) rights.insert(*page.secondRight);
        grant(rights);
        for (const ReportTabDefinition& tab : report.tabs) {
            if (!tab.requests) continue;
            std::vector<ReportRequest> requests = tab.requests(month);
            if (tab.needsOnlyFirst) requests.resize(1);
            for (const ReportRequest& request : requests)
                EXPECT_EQ(int(waitFor(till->reports().answers().read(request)).state),
                          int(ReportReading::State::answered))
                    << report.id.toStdString() << ' ' << tab.slug.toStdString() << ' '
                    << request.path.toStdString();
        }
    }
}

}  // namespace
}  // namespace zeq
