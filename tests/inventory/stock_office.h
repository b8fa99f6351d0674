/*
 * Sets up the inventory for tests together with the catalog and admin modules, on the database and
 * host of Office. The constructor gathers the modules, adds plain answers to the sign-in queries
 * and starts the host once with the whole list; rows are put afterwards. Sample products and
 * storages come from fill(), which a test calls if it wants them.
 */
#pragma once

#include "app/admin/admin_module.h"
#include "app/catalog/catalog_module.h"
#include "app/catalog/new_item_tax.h"
#include "app/core/open_page.h"
#include "app/database/rows/sales.h"
#include "app/inventory/inventory_module.h"
#include "app/server/staff_access.h"
#include "tests/catalog/sample_rows.h"
#include "tests/support/office.h"
#include "tests/support/played_sync.h"

namespace zeq {

/// The inventory with what it stands on, Болд signed in and the clock at half past eleven in the evening,
/// UTC.
struct StockOffice : Office {
    // So late in UTC it is already the next day in Ulaanbaatar, and a mix-up of the two dates
    // would show.
    ManualClock clock{*parseIso(u"2026-05-01T23:30:00Z"_s)};
    CatalogModule catalog{database, host, client()};
    AdminModule admin{database};
    InventoryModule inventory{database, host, client()};
    // The handler in the constructor hands out a reference to this member, so it has to live as
    // long as the host may answer.
    Observable<std::optional<StaffAccess>> staff{
        StaffAccess{.staffId = u"bold"_s, .displayName = u"Болд"_s, .roles = {u"owner"_s}}};

    StockOffice() {
        std::vector<TillModule> modules = catalog.modules();
        for (TillModule& module : admin.modules())
            modules.push_back(std::move(module));
        modules.push_back(inventory.module());
        modules.push_back({.id = u"auth"_s,
                           .handlers = {answers<SignedInStaffQuery>([this](auto&) -> auto& { return staff; }),
                                        answers<OpenMenuRefusalQuery>([](auto&) { return QString(); }),
                                        answers<PaysVatQuery>([](auto&) { return std::optional<bool>(); }),
                                        answers<CurrentActorQuery>([](auto&) {
                                            return CurrentActor{ActorKind::device, u"Болд"_s};
                                        })}});
        modules.push_back(PlayedSync::module());
        host.start(std::move(modules));
        database.put(MirrorTaxCategoryRow{u"vat"_s, u"VAT"_s});
    }

    /// Milk by the piece, rice by weight, a haircut; the storage "room" of the branch "east" and "shop" of
    /// "west".
    void fill() {
        for (const auto& [id, name, unit, kind] : {std::tuple(u"milk"_s, u"Сүү"_s, u"pcs"_s, u"good"_s),
                                                   {u"rice"_s, u"Будаа"_s, u"kg"_s, u"good"_s},
                                                   {u"haircut"_s, u"Үс засах"_s, u"pcs"_s, u"service"_s}}) {
            MirrorProductRow row = productRow(id, name);
            row.unit = unit;
            row.kind = kind;
            // Milk and rice are counted; the haircut, a service, is not.
            row.trackStock = kind == u"good";
            database.put(row);
        }
        // Each of the two storages is the default of its own branch.
        database.put(MirrorStorageRow{u"room"_s, u"east"_s, {}, u"Агуулах"_s, true, true});
        database.put(MirrorStorageRow{u"shop"_s, u"west"_s, {}, u"Лангуу"_s, true, true});
    }
    void blockNegativeStock() {
        database.put(MirrorOperationalPolicyRow{.id = u"rules"_s, .stockPolicy = u"block"_s});
    }
    // In thousandths: 1500 stands for 1.5.
    qint64 level(const QString& item, const QString& storage) {
        return host.answer(StockOfItemsQuery{{}, storage, {item}}).value(item).value;
    }
};

}  // namespace zeq
