#include "app/admin/branch_office.h"
#include "app/bookings/bookings_module.h"
#include "app/catalog/catalog.h"
#include "app/catalog/catalog_module.h"
#include "app/core/barred.h"
#include "app/core/open_page.h"
#include "app/database/database.h"
#include "app/inventory/inventory_module.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kitchen/kitchen_module.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/members/members_module.h"
#include "app/server/staff_access.h"
#include "app/server/till_access.h"
#include "app/shell/ui/till_pages.h"
#include "app/shell/ui/till_window.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/checkout/joined_till.h"

namespace zeq {
namespace {

using Answer = std::optional<QString>;

Answer textOf(const std::optional<Refusal>& refusal) {
    return refusal ? Answer(refusal->text) : Answer();
}

QString branchOf(Till& till) {
    return till.host().answer(CurrentBranchQuery{})->id;
}

Answer addTag(Till& till) {
    return textOf(till.catalog().saveTag({.name = u"Эко"_s}));
}
Answer addSupplier(Till& till) {
    Supplier supplier{.name = u"Шинэ нийлүүлэгч"_s};
    return textOf(till.inventory().places().save(supplier));
}
Answer addStorage(Till& till) {
    Storage storage{.branchId = branchOf(till), .name = u"Хойд агуулах"_s, .code = u"N"_s};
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
    const auto result =
        till.tables().store().save({.branchId = branchOf(till), .name = u"Цонх"_s, .zone = u"Танхим"_s});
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
    return textOf(
        till.members().editing().save({.name = u"Д. Туяа"_s, .phone = u"88001122"_s, .consentAt = now()}));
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

/// What one right opens: the key that shows it, and the work behind the key.
struct Case {
    const char* name;
    Permission right;
    Answer (*work)(Till& till);
    /// Empty: the key needs more than the right.
    QString page = {};
    QString key = {};
    /// To see the page.
    Permission beside = Permission::settingsRead;
};

class Rights : public JoinedTill {
  protected:
    void addPages() override { addTillPages(*till, theme, preferences); }
    void SetUp() override {
        setMotionPreferences({.animationsDisabled = true});
        JoinedTill::SetUp();
        window = std::make_unique<TillWindow>(*till, theme, preferences);
        window->resize(1366, 768);
        window->show();
        settle();
    }
    void TearDown() override { window.reset(); }

    /// To the person who is signed in.
    void grant(const std::set<Permission>& rights) {
        Json codes = Json::array();
        for (const Permission right : rights)
            codes.push_back(wireText(right));
        const QString id = shop::sampleId(u"role-manager"_s);
        Json role = *server.cafe().book.find(u"roles"_s, id);
        role["permissions"] = codes;
        server.cafe().book.amend(u"roles"_s, id, role);
        waitFor(till->sync().pull().pullOnce());
        const auto& person = till->access().signedIn();
        until([&] {
            return *person && std::ranges::all_of(namesOf<Permission>(), [&](const auto& each) {
                return (*person)->hasPermission(each.value) == rights.contains(each.value);
            });
        });
        settle();
    }
    bool isOpen(const Case& c) {
        till->host().write(OpenMenuChange{{}, c.page});
        until([&] { return bool(findSpot(window.get(), c.key)); }, c.key);
        settle();
        return static_cast<Control*>(findSpot(window.get(), c.key).widget)->canAct();
    }
    Answer tryOut(const Case& c) {
        try {
            return c.work(*till);
        } catch (const Barred& barred) {
            return barred.text();
        }
    }
    void send() {
        until([&] {
            till->sync().push().start();
            return till->sync().summary()->pending == 0;
        });
    }

    Theme theme;
    Observable<DisplayPreferences> preferences;
    std::unique_ptr<TillWindow> window;
};

// The key, the module and the server ask for the same right, and for no other.
TEST_F(Rights, OpenTheSameOnScreenInTheTillAndAtTheServer) {
    using enum Permission;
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
    };
    std::set<Permission> all;
    for (const auto& each : namesOf<Permission>())
        all.insert(each.value);
    for (const Case& c : cases) {
        SCOPED_TRACE(c.name);
        std::set<Permission> others = all;
        others.erase(c.right);
        grant(others);
        if (!c.key.isEmpty()) EXPECT_FALSE(isOpen(c));
        EXPECT_EQ(tryOut(c), missingRightText(c.right));

        grant({c.right, c.beside});
        if (!c.key.isEmpty()) EXPECT_TRUE(isOpen(c));
        EXPECT_EQ(tryOut(c), Answer());
        send();
        for (const RefusedOperation& refused : readRefusals(till->database()))
            ADD_FAILURE()
                << refused.record.reasonMessage.value_or(refused.record.operationType).toStdString();
        till->database().run("DELETE FROM outbox_records WHERE state = 'rejected'");
    }
}

}  // namespace
}  // namespace zeq
