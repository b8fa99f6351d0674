/*
 * Sets up the data and the running host that the admin tests share. The constructor starts the
 * host with the admin modules and one small module that answers for the staff and catalogue
 * queries, then writes two branches, one set of rules and one service in a single transaction.
 * Tests change things through branches, staff or the database, and read the outcome back with
 * rules() and centre(), which go to the database at each call.
 */
#pragma once

#include "app/admin/admin_module.h"
#include "app/admin/branch_office.h"
#include "app/admin/branch_reader.h"
#include "app/catalog/catalog_states.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/sales.h"
#include "app/inventory/storage.h"
#include "app/server/staff_access.h"
#include "tests/support/office.h"

namespace zeq {

/// A business with two branches, whose owner sits at the till.
struct Business : Office {
    // The members below take the database and the host by name from Office, which as the base is
    // made before them.
    AdminModule admin{database};
    CatalogStates catalog{database};
    BranchOffice branches{database, host, clientOf(u"branches"), clientOf(u"policies")};
    // Handed out by reference in the constructor, so a test that sets it changes what the host's
    // query answers.
    Observable<std::optional<StaffAccess>> staff{StaffAccess{.staffId = u"bold"_s, .roles = {u"owner"_s}}};

    Business() {
        std::vector<TillModule> modules = admin.modules();
        // These handlers keep a pointer to this Business, so it must stay where it was made for as
        // long as the host can call them. AddStorageChange is accepted and does nothing.
        modules.push_back(
            {.id = u"stock"_s,
             .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                          answers<CatalogProductsQuery>([this](auto&) -> auto& { return catalog.products; }),
                          writes<AddStorageChange>([](auto&) {})}});
        host.start(tillModules(std::move(modules)));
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
            // Unlike centre, this branch gets no code, address, phone or active flag here; a test
            // that needs it active sets that itself.
            database.put(MirrorBranchRow{.id = u"east"_s,
                                         .name = u"Зүүн салбар"_s,
                                         .timezone = u"Asia/Ulaanbaatar"_s,
                                         .salesChannels = u"[\"register\"]"_s});
            // 1000 basis points are 10 percent.
            database.put(MirrorOperationalPolicyRow{.id = u"rules"_s,
                                                    .stockPolicy = u"allow_negative"_s,
                                                    .maxManualDiscountBasisPoints = BasisPoints(1000),
                                                    .voidNeedsReason = true});
            database.put(MirrorProductRow{.id = u"service"_s,
                                          .kind = u"service"_s,
                                          .name = u"Үйлчилгээ"_s,
                                          .unit = u"pcs"_s,
                                          .priceCurrency = u"MNT"_s,
                                          .active = true});
        });
    }
    BranchPolicies rules() { return readBranchPolicies(database, u"centre"_s); }
    // The row must exist, as the result of find is used unchecked. An archived branch still has
    // its row.
    Branch centre() { return branchFromRow(*database.find<MirrorBranchRow>(u"centre"_s)); }
};

}  // namespace zeq
