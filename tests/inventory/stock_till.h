#pragma once

#include "app/admin/admin_module.h"
#include "app/catalog/catalog_module.h"
#include "app/inventory/inventory_module.h"
#include "tests/sync/joined_till.h"

namespace zeq {

/// A till of the café whose owner works on what the business sells, and from where.
struct StockTill : JoinedTill {
    CatalogModule catalog{database, host, access.clientOf(u"catalog"_s)};
    AdminModule admin{database};
    InventoryModule inventory{database, host, access.clientOf(u"stock"_s)};

    /// Joins, unless the folder is that of a till that has.
    StockTill(const QString& folder, const QString& serverUrl) : JoinedTill(folder, serverUrl) {
        std::vector<TillModule> modules{access.module(), sync.module(), inventory.module()};
        for (auto more : {catalog.modules(), admin.modules()})
            std::move(more.begin(), more.end(), std::back_inserter(modules));
        host.start(std::move(modules));
        if (count("mirror_products") == 0) join(u"ZEQ-101"_s);
        until([&] { return sync.summary()->caughtUpAt.has_value(); });
        access.staff().signIn(*staffRowById(database, sampleId(u"staff-owner"_s)), AccessSource::pin);
    }

    void push() {
        waitFor(sync.push().pushOnce());
        // What names all codes of a product waits for the newest ones.
        for (int i = 0;
             i < 5 && database.value<qint64>("SELECT 1 FROM outbox_records WHERE state = 'pending'"); ++i) {
            pull();
            waitFor(sync.push().pushOnce());
        }
    }
    void pull() { waitFor(sync.pull().pullOnce()); }
    Thousandths level(const QString& product, const QString& storage) {
        return host.answer(StockOfItemsQuery{{}, storage, {product}}).value(product);
    }
    /// What the server didn't take.
    std::string faults() {
        QStringList faults;
        for (const auto& row : database.all<OutboxRecordRow>("WHERE state <> 'accepted' ORDER BY seq"))
            faults << row.payload + u' ' + row.state + u' ' + row.reasonCode.value_or(QString());
        return faults.join(u'\n').toStdString();
    }
};

}  // namespace zeq
