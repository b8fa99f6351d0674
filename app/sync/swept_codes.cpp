/*
 * Finds codes that this till gave to products, that the server took lately and that seem lost
 * since, and queues them once more. The outbox is read anew on each call, and each code found
 * there is held against the till's copies of codes and products, so the verdict is only as fresh
 * as those copies.
 */
#include "app/sync/swept_codes.h"

#include <vector>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/server/server_write.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/push_plan.h"
#include "app/sync/refusals.h"

namespace zeq {

namespace {

struct NewCode {
    OutboxRecordRow record;
    QString productId;
    QString code;
};

std::vector<NewCode> newCodes(Database& database) {
    std::vector<NewCode> codes;
    // The unary plus keeps SQLite from using an index for the registration or the order, which
    // leaves the time range to narrow the search.
    for (OutboxRecordRow& record : database.all<OutboxRecordRow>(
             "WHERE resolved_at >= ? AND operation_type = 'api.call' AND +registration = ? AND state IN "
             "('accepted', 'duplicate') ORDER BY +seq",
             now() - 2 * codeIsSafeAfter, readRegistrationId(database))) {
        const Json payload = storedJson(record.payload);
        if (kindOfOperation(record.operationType, payload) != u"POST /catalog/products/*/barcodes") continue;
        const Fields call(payload, {}, Fields::lenient);
        const auto body = call.optionalObject("body");
        // Split at slashes, "/catalog/products/P1/barcodes" has an empty part 0 and P1 as part 3.
        // Path and code come from the parsed payload, so the record can be moved out first.
        codes.push_back({std::move(record), call.optionalText("path").value_or(QString()).section(u'/', 3, 3),
                         body ? body->optionalText("code").value_or(QString()) : QString()});
    }
    return codes;
}

/// Whether somebody at this till has changed the product's codes since.
bool wasChangedHere(Database& database, const NewCode& made) {
    // IS, unlike =, also matches where both groups are null.
    return database
        .value<qint64>(
            "SELECT 1 FROM outbox_records WHERE seq > ? AND +registration = ? AND +group_id IS ? AND "
            "operation_type = 'api.call' AND payload ->> '$.method' = 'PUT' LIMIT 1",
            made.record.seq, made.record.registration, made.record.groupId)
        .has_value();
}

// A row under another product means that the code belongs elsewhere now, so it isn't sent. Without
// a row, the product must still exist here, and no later PUT of its group may have been queued.
bool isSwept(Database& database, const NewCode& made) {
    const auto row = database.first<MirrorBarcodeRow>("WHERE code = ?", made.code);
    // This till's own row stands until the feed has missed it twice.
    if (row) return row->productId == made.productId && isAwaited(database, {u"barcode"_s, row->id});
    return database.find<MirrorProductRow>(made.productId) && !wasChangedHere(database, made);
}

}  // namespace

bool hasNewCodes(Database& database) {
    return !newCodes(database).empty();
}

bool sendSweptCodesAgain(Database& database) {
    bool any = false;
    for (NewCode& made : newCodes(database)) {
        if (!isSwept(database, made)) continue;
        any = true;
        // Row, waiting mark and queued write are stored together or not at all.
        database.transaction([&] {
            const auto row = database.first<MirrorBarcodeRow>("WHERE code = ?", made.code);
            // A row that still exists keeps its id; only a missing one gets a new id.
            const MirrorBarcodeRow own =
                row.value_or(MirrorBarcodeRow{newUuidV7(), made.productId, made.code, {}, false, now()});
            database.put(own);
            awaitFeed(database, {u"barcode"_s, own.id});
            queueAnew(database, made.record);
        });
    }
    return any;
}

}  // namespace zeq
