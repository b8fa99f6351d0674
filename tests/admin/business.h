/*
 * Sets up a small business for the tests of the offices: two branches, three roles, three people,
 * one rule row and a service product, all in the test's own database. The constructor first makes
 * the server unreachable, then starts a host with the admin's modules and one more that answers
 * for sign-in, catalog and stock, and at last puts the rows. Tests change who is signed in through
 * staff, edit through branches, people and roles, and read the outcome from the rows or from the
 * queued requests.
 */
#pragma once

#include "app/admin/admin_module.h"
#include "app/admin/branch_office.h"
#include "app/admin/branch_reader.h"
#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"
#include "app/catalog/catalog_states.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/sales.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/server/staff_access.h"
#include "tests/support/office.h"

namespace zeq {

/// A business with two branches, whose owner sits at the till.
struct Business : Office {
    // These members are built on the base's database, host and client, which exist before them.
    AdminModule admin{database};
    CatalogStates catalog{database};
    BranchOffice branches{database, host, client(), client()};
    StaffOffice people{database, host, client()};
    RoleOffice roles{database, host, client()};
    // Who is signed in. A test sets another person here to try what their rights allow; the
    // offices learn it through the query answered below.
    Observable<std::optional<StaffAccess>> staff{StaffAccess{.staffId = u"bold"_s, .roles = {u"owner"_s}}};

    // One room in centre, whatever the database holds.
    Live<std::vector<Storage>> storages{
        database, [](Database&) { return std::vector{Storage{.id = u"room"_s, .branchId = u"centre"_s}}; }};
    // Amounts are in thousandths: 2000 are two whole units of tea in that room.
    static Task<StockLevelList> readLevels() {
        co_return std::make_shared<const std::vector<StockLevel>>(
            std::vector{StockLevel{u"tea"_s, u"room"_s, Thousandths(2000)}});
    }

    Business() {
        // Offline until a test sets another answer. Edits must therefore succeed without the
        // server and leave their requests in the queue.
        http.setAnswer([](auto&) -> HttpAnswer { ScriptedHttp::offline(); });
        std::vector<TillModule> modules = admin.modules();
        // The handlers return auto&, so they hand out the members themselves: a later staff.set()
        // is seen by whoever asked, which a copy would prevent.
        modules.push_back(
            {.id = u"stock"_s,
             .handlers = {
                 answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                 answers<CatalogProductsQuery>([this](auto&) -> auto& { return catalog.products; }),
                 answers<StoragesQuery>([this](auto&) -> auto& { return storages; }),
                 carriesOut<ReadStockLevelsCommand>([](ReadStockLevelsCommand) { return readLevels(); })}});
        host.start(std::move(modules));
        // One transaction, so that the rows become visible together and not as a half-filled
        // business.
        database.transaction([&] {
            database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"centre"_s});
            database.put(MirrorBranchRow{.id = u"centre"_s,
                                         .code = u"001"_s,
                                         .name = u"Төв салбар"_s,
                                         .timezone = u"Asia/Ulaanbaatar"_s,
                                         .addressLine1 = u"Их тойруу 1"_s,
                                         .phone = u"7700-1234"_s,
                                         .salesChannels = u"[\"register\"]"_s,
                                         .active = true});
            // active isn't set here, which leaves centre as the one open branch.
            database.put(MirrorBranchRow{.id = u"east"_s,
                                         .name = u"Зүүн салбар"_s,
                                         .timezone = u"Asia/Ulaanbaatar"_s,
                                         .salesChannels = u"[\"register\"]"_s});
            // No branchId: these rules are the business's and hold for both branches. 1000 basis
            // points are 10 percent.
            database.put(MirrorOperationalPolicyRow{.id = u"rules"_s,
                                                    .stockPolicy = u"allow_negative"_s,
                                                    .maxManualDiscountBasisPoints = BasisPoints(1000),
                                                    .voidNeedsReason = true});
            // The owner's list of permissions is empty, because the code owner alone grants
            // everything.
            role(u"owner"_s, u"Эзэмшигч"_s, {});
            role(u"cashier"_s, u"Кассчин"_s, {u"menu.sell"_s, u"menu.drawer"_s, u"orders.create"_s});
            // A role of one person's own: its code is person: followed by the id of the staff row.
            role(u"person:saraa"_s, u"Сараа"_s, {u"menu.sell"_s});
            member(u"bold"_s, u"Болд"_s, u"owner"_s);
            member(u"saraa"_s, u"Сараа"_s, u"person:saraa"_s);
            member(u"tuya"_s, u"Туяа"_s, u"cashier"_s);
            database.put(MirrorProductRow{.id = u"service"_s,
                                          .kind = u"service"_s,
                                          .name = u"Үйлчилгээ"_s,
                                          .unit = u"pcs"_s,
                                          .priceCurrency = u"MNT"_s,
                                          .active = true});
        });
    }
    // The code serves as the id too, so members name their role by it. Putting the same code again
    // replaces the role.
    void role(const QString& code, const QString& name, const QStringList& permissions) {
        database.put(MirrorRoleRow{.id = code,
                                   .code = code,
                                   .displayName = name,
                                   .isSystem = code == u"owner",
                                   .permissions = jsonText(permissions),
                                   .version = 2});
    }
    // Version 5 is what the first edit of a member sends as if_match. The hash matches no PIN; it
    // is there so that the member counts as having one.
    void member(const QString& id, const QString& name, const QString& role) {
        database.put(MirrorStaffRow{.id = id,
                                    .branchId = u"centre"_s,
                                    .displayName = name,
                                    .pinHash = u"hash"_s,
                                    .status = u"active"_s,
                                    .roleIds = jsonText(QStringList{role}),
                                    .version = 5});
    }
    // Gives a copy, so a test can edit it without touching the till until it is saved. The id must
    // exist: the result of the search is dereferenced unchecked.
    StaffMember known(const QString& id) { return *std::ranges::find(*people.staff(), id, &StaffMember::id); }
    /// The methods and paths of all queued writes.
    QStringList requests() {
        QStringList texts;
        for (const Json& payload : queued())
            texts << payload["method"].get<QString>() + u' ' + payload["path"].get<QString>();
        return texts;
    }

    // Reads the database at each call, so it shows the rules after an edit, too.
    BranchPolicies rules() { return readBranchPolicies(database, u"centre"_s); }
    Branch centre() { return branchFromRow(*database.find<MirrorBranchRow>(u"centre"_s)); }
};

}  // namespace zeq
