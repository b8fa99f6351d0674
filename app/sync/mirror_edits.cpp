#include "app/sync/mirror_edits.h"

#include "app/database/mirrors.h"
#include "app/database/rows/sync.h"
#include "app/database/stored_row.h"

namespace zeq {

namespace {

std::optional<Json> storedRowText(const std::optional<QString>& text) {
    if (!text) return {};
    const auto row = parseJson(text->toUtf8());
    return row && row->is_object() ? row : std::nullopt;
}

std::vector<PendingMirrorEditRow> editsOf(Database& database, const QString& operationId) {
    return database.all<PendingMirrorEditRow>("WHERE operation_id = ? ORDER BY id", operationId);
}

/// None: such records have no versions.
std::optional<qint64> versionOf(const Json& row) {
    const auto version = row.find("version");
    const bool isVersion = version != row.end() && version->is_number_integer();
    return isVersion ? std::optional(version->get<qint64>()) : std::nullopt;
}

bool wasSentOnce(Database& database, const QString& operationId) {
    return database.value<qint64>("SELECT attempts FROM outbox_records WHERE operation_id = ?",
                                  operationId) == 1;
}

}  // namespace

bool hasPendingMirrorEdit(Database& database, const MirrorEntityKey& key) {
    return database
        .value<qint64>("SELECT 1 FROM pending_mirror_edits WHERE entity_type = ? AND entity_id = ? LIMIT 1",
                       key.entityType, key.entityId)
        .has_value();
}

QSet<MirrorEntityKey> pendingMirrorEdits(Database& database) {
    QSet<MirrorEntityKey> keys;
    Rows rows = database.query("SELECT DISTINCT entity_type, entity_id FROM pending_mirror_edits");
    while (rows.next())
        keys.insert({rows.get<QString>(0), rows.get<QString>(1)});
    return keys;
}

std::optional<Json> readMirrorRow(Database& database, const MirrorEntityKey& key) {
    return storedRow(database, mirrorTableFor(key.entityType), key.entityId);
}

void restoreMirrorRow(Database& database, const MirrorEntityKey& key, const std::optional<Json>& row) {
    const Table& table = mirrorTableFor(key.entityType);
    if (row) {
        restoreStoredRow(database, table, *row);
    } else {
        database.run("DELETE FROM " + table.name() + " WHERE id = ?", key.entityId);
    }
}

void applyHeldChange(Database& database, const MirrorEntityKey& key, const std::function<void()>& change) {
    auto shown = readMirrorRow(database, key);
    change();
    const auto fromServer = readMirrorRow(database, key);
    // A full resync must not take it for a record that the server no longer sends.
    if (shown && fromServer) (*shown)["generation"] = fromServer->at("generation");
    const auto version = fromServer ? fromServer->value("version", Json()) : Json();
    // A row that the till knows already is no news, however often it comes.
    database.run(
        "UPDATE pending_mirror_edits SET before_row = ?1, "
        "feed_held = feed_held OR ?2 IS NULL OR json_extract(before_row, '$.version') IS NOT ?2 "
        "WHERE entity_type = ?3 AND entity_id = ?4",
        fromServer ? std::optional(jsonText(*fromServer)) : std::nullopt,
        version.is_number_integer() ? std::optional(version.get<qint64>()) : std::nullopt, key.entityType,
        key.entityId);
    restoreMirrorRow(database, key, shown);
}

EntityKinds settleAcceptedEdits(Database& database, const QString& operationId) {
    EntityKinds changed;
    for (const PendingMirrorEditRow& edit : editsOf(database, operationId)) {
        const MirrorEntityKey key{edit.entityType, edit.entityId};
        database.remove<PendingMirrorEditRow>(edit.id);
        if (!edit.feedHeld || hasPendingMirrorEdit(database, key)) continue;
        const auto fromServer = storedRowText(edit.beforeRow), shown = readMirrorRow(database, key);
        // The till has deleted it, and the server has agreed.
        if (!shown) continue;
        // The server's row is from before the write that it has just taken: the feed brings the newer one.
        // Where no version tells, it is: the server had never seen the write when it sent the row.
        if (fromServer) {
            const auto version = versionOf(*fromServer);
            if (version ? version < versionOf(*shown) : wasSentOnce(database, operationId)) continue;
        }
        restoreMirrorRow(database, key, fromServer);
        changed.insert(edit.entityType);
    }
    return changed;
}

EntityKinds revertRefusedEdits(Database& database, const QString& operationId) {
    EntityKinds changed;
    for (const PendingMirrorEditRow& edit : editsOf(database, operationId)) {
        database.remove<PendingMirrorEditRow>(edit.id);
        database.run(
            "UPDATE pending_mirror_edits SET before_row = ?, feed_held = feed_held OR ? "
            "WHERE entity_type = ? AND entity_id = ? AND id > ?",
            edit.beforeRow, edit.feedHeld, edit.entityType, edit.entityId, edit.id);
        restoreMirrorRow(database, {edit.entityType, edit.entityId}, storedRowText(edit.beforeRow));
        changed.insert(edit.entityType);
    }
    return changed;
}

}  // namespace zeq
