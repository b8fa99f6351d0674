/*
 * Turns one JSON answer of the feed into a checked page. A fault in the page's frame leaves
 * parseSyncPullPage as an exception, while a fault within one change is caught in readChange and
 * noted on that change, so the others still count.
 */
#include "app/sync/sync_page.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

QString filledText(const Fields& fields, const char* key) {
    QString text = fields.text(key);
    if (text.isEmpty()) fields.refuse(key);
    return text;
}

bool readIsDelete(const Fields& change) {
    const QString operation = change.text("op");
    if (operation != u"insert" && operation != u"update" && operation != u"delete") change.refuse("op");
    return operation == u"delete";
}

void readInto(SyncChange& change, const Json& entry) {
    if (!entry.is_object()) throw FeedFormatException(u"change"_s);
    const Fields fields(entry, {});
    // The order decides what a report can say: with the id read before the other checks, a later
    // fault is reported together with it.
    change.format = findEntityFormat(filledText(fields, "entity_type"));
    change.entityId = filledText(fields, "entity_id");
    change.isDelete = readIsDelete(fields);
    // The number isn't kept; reading it only checks that it is there and is an integer.
    fields.integer("seq");
    const Json& entity = fields.member("entity");
    if (!entity.is_null() && !entity.is_object()) fields.refuse("entity");
    if (!change.format || change.isDelete || entity.is_null()) return;

    const Fields record(entity, QString::fromUtf8(change.format->kind));
    // The row would otherwise be written under an id that isn't its own.
    if (record.optionalText("id") != change.entityId) record.refuse("id");
    change.row = readEntity(*change.format, entity);
}

SyncChange readChange(const Json& entry) {
    SyncChange change;
    try {
        readInto(change, entry);
    } catch (const FeedFormatException& error) {
        // Without an id the blank at the end is trimmed away, and only the path remains.
        change.malformed = (error.path() + u' ' + change.entityId).trimmed();
    }
    return change;
}

}  // namespace

SyncPullPage parseSyncPullPage(const Json& answer) {
    const Fields fields(answer, {});
    SyncPullPage page;
    const Json& changes = fields.member("changes");
    if (!changes.is_array()) fields.refuse("changes");
    page.nextCursor = filledText(fields, "next_cursor");
    page.hasMore = fields.flag("has_more");
    page.shopName = textAt(answer, "shop_name").trimmed();
    page.changes.reserve(changes.size());
    for (const Json& entry : changes)
        page.changes.push_back(readChange(entry));
    return page;
}

}  // namespace zeq
