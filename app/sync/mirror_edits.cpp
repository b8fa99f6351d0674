#include "app/sync/mirror_edits.h"

#include <algorithm>

#include "app/core/literals.h"
#include "app/database/mirrors.h"
#include "app/database/record_changes.h"
#include "app/database/rows/sync.h"
#include "app/database/stored_row.h"
#include "app/sync/entity_formats.h"

namespace zeq {

namespace {

std::optional<Json> storedRowText(const std::optional<QString>& text) {
    if (!text) return {};
    const auto row = parseJson(text->toUtf8());
    return row && row->is_object() ? row : std::nullopt;
}

/// Where a write's changes of the record stand.
std::string keyIn(const QString& entityType, const QString& entityId) {
    return (entityType + u':' + entityId).toStdString();
}

/// None: an earlier release queued the write, or the cell is damaged.
std::optional<Json> changesOf(Database& database, const PendingMirrorEditRow& edit) {
    const Json rows = storedJson(
        database.value<QString>("SELECT rows FROM queued_changes WHERE operation_id = ?", edit.operationId));
    const std::string key = keyIn(edit.entityType, edit.entityId);
    const Json changes = rows.contains(key) ? rows[key] : Json();
    const auto isWhole = [](const Json& change) { return change.is_array() && change.size() == 2; };
    return changes.is_object() && std::ranges::all_of(changes, isWhole) ? std::optional(changes)
                                                                        : std::nullopt;
}

/// The row as this till shows it while its writes wait. None: an earlier release queued one of them.
std::optional<Json> withWaitingChanges(Database& database, const MirrorEntityKey& key, Json row) {
    for (const auto& edit : database.all<PendingMirrorEditRow>(
             "WHERE entity_type = ? AND entity_id = ? ORDER BY id", key.entityType, key.entityId)) {
        const auto changes = changesOf(database, edit);
        if (!changes) return {};
        row = withChanges(std::move(row), *changes);
    }
    return row;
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

/// The version that the server's record had at least when it took the write.
std::optional<qint64> writtenVersion(Database& database, const QString& operationId) {
    const auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", operationId);
    if (!record) return {};
    if (const auto version = versionOf(storedJson(record->response))) return version;
    const Json payload = storedJson(record->payload);
    bool isNumber = false;
    const qint64 seen = textAt(payload, "if_match").remove(u'"').toLongLong(&isNumber);
    return isNumber ? std::optional(seen + 1) : std::nullopt;
}

/// The server's row once it has taken the write. `written`: see above.
Json rowWithWrite(Database& database, const PendingMirrorEditRow& edit, const Json& changes,
                  std::optional<qint64> written) {
    Json row = storedRowText(edit.beforeRow).value_or(Json());
    const auto version = versionOf(row);
    // The feed may have brought it with the write in it already. Where no version tells, it hasn't: the
    // server had never seen the write when it sent the row.
    const bool isIn = edit.feedHeld &&
                      (version && written ? *version >= *written : !wasSentOnce(database, edit.operationId));
    if (isIn) return row;
    row = withChanges(std::move(row), changes);
    if (written && versionOf(row)) row["version"] = *written;
    return row;
}

/// Of rows that the feed has to bring, or they are gone. It may be a moment behind: the second pull decides.
constexpr qint64 awaited = -1, missedOnce = -2;
const QString forgottenRows = u"forgotten_rows:"_s;

void show(Database& database, const MirrorEntityKey& key, Json row) {
    const bool isAwaited = row.is_object() && row.value("generation", qint64(0)) < 0;
    restoreMirrorRow(database, key, row.is_null() ? std::nullopt : std::optional(std::move(row)));
    if (isAwaited) awaitFeed(database, key);
}

/// The columns by which two rows of the kind stand for the same thing; empty: nothing tells.
QByteArrayList naturalKeyOf(const QString& entityType, const Json& row) {
    const EntityFormat* format = findEntityFormat(entityType);
    if (!format || !row.is_object()) return {};
    const auto isSet = [&](const QByteArray& column) {
        return !row.value(column.constData(), Json()).is_null();
    };
    const auto columns = std::ranges::find_if(
        format->naturalKeys, [&](const QByteArrayList& key) { return std::ranges::all_of(key, isSet); });
    return columns == format->naturalKeys.end() ? QByteArrayList() : *columns;
}

/// Other rows that stand for the same thing.
QStringList twinsOf(Database& database, const MirrorEntityKey& key, const Json& row) {
    const QByteArrayList columns = naturalKeyOf(key.entityType, row);
    if (columns.isEmpty()) return {};
    QByteArrayList values;
    for (const QByteArray& column : columns)
        values << "?2 ->> '$." + column + '\'';
    Rows rows =
        database.query("SELECT id FROM " + mirrorTableFor(key.entityType).name() + " WHERE id <> ?1 AND (" +
                           columns.join(", ") + ") = (" + values.join(", ") + ')',
                       key.entityId, jsonText(row));
    QStringList ids;
    while (rows.next())
        ids << rows.get<QString>(0);
    return ids;
}

/// The write of an earlier release.
bool settleOldEdit(Database& database, const PendingMirrorEditRow& edit) {
    const MirrorEntityKey key{edit.entityType, edit.entityId};
    if (!edit.feedHeld || hasPendingMirrorEdit(database, key)) return false;
    const auto fromServer = storedRowText(edit.beforeRow), shown = readMirrorRow(database, key);
    // The till has deleted it, and the server has agreed.
    if (!shown) return false;
    // The server's row is from before the write that it has just taken: the feed brings the newer one.
    if (fromServer) {
        const auto version = versionOf(*fromServer);
        if (version ? version < versionOf(*shown) : wasSentOnce(database, edit.operationId)) return false;
    }
    restoreMirrorRow(database, key, fromServer);
    return true;
}

}  // namespace

std::vector<PendingMirrorEditRow> mirrorEditsOf(Database& database, const QString& operationId) {
    return database.all<PendingMirrorEditRow>("WHERE operation_id = ? ORDER BY id", operationId);
}

Json changesOfRows(Database& database, const std::vector<PendingMirrorEditRow>& edits) {
    Json rows = Json::object();
    for (const PendingMirrorEditRow& edit : edits)
        rows[keyIn(edit.entityType, edit.entityId)] =
            changesBetween(storedRowText(edit.beforeRow).value_or(Json()),
                           readMirrorRow(database, {edit.entityType, edit.entityId}).value_or(Json()));
    return rows;
}

bool buildsOnMissing(Database& database, const std::vector<PendingMirrorEditRow>& edits) {
    return std::ranges::any_of(edits, [&](const PendingMirrorEditRow& edit) {
        const auto changes = edit.beforeRow ? std::nullopt : changesOf(database, edit);
        return changes && !changes->contains("id");
    });
}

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
    const auto changed = withWaitingChanges(database, key, fromServer.value_or(Json()));
    changed ? show(database, key, *changed) : restoreMirrorRow(database, key, shown);
}

bool adoptOwnRow(Database& database, const MirrorEntityKey& server, const Json& row) {
    bool isAdopted = false;
    for (const QString& id : twinsOf(database, server, row)) {
        for (const auto& edit : database.all<PendingMirrorEditRow>("WHERE entity_type = ? AND entity_id = ?",
                                                                   server.entityType, id)) {
            isAdopted = true;
            database.run("UPDATE pending_mirror_edits SET entity_id = ? WHERE id = ?", server.entityId,
                         edit.id);
            auto queued = database.find<QueuedChangesRow>(edit.operationId);
            if (!queued) continue;
            Json rows = storedJson(queued->rows);
            const std::string ownKey = keyIn(edit.entityType, id);
            const Json changes = rows.value(ownKey, Json::object());
            // What it made is there already.
            const bool isMade = changes.contains("id") && changes["id"][0].is_null();
            rows.erase(ownKey);
            rows[keyIn(server.entityType, server.entityId)] = isMade ? Json::object() : changes;
            queued->rows = jsonText(rows);
            database.put(*queued);
        }
    }
    return isAdopted;
}

void awaitFeed(Database& database, const MirrorEntityKey& key) {
    database.run("UPDATE " + mirrorTableFor(key.entityType).name() + " SET generation = ? WHERE id = ?",
                 awaited, key.entityId);
    database.put(LocalSequenceRow{forgottenRows + key.entityType, 1});
}

bool isAwaited(Database& database, const MirrorEntityKey& key) {
    return database
        .value<qint64>(
            "SELECT 1 FROM " + mirrorTableFor(key.entityType).name() + " WHERE id = ? AND generation < 0",
            key.entityId)
        .has_value();
}

void removeForgottenRows(Database& database) {
    Rows kinds = database.query("SELECT name FROM local_sequences WHERE value = 1 AND name LIKE ?",
                                forgottenRows + u'%');
    QStringList names;
    while (kinds.next())
        names << kinds.get<QString>(0);
    for (const QString& name : names) {
        const QString kind = name.mid(forgottenRows.size());
        const QByteArray& table = mirrorTableFor(kind).name();
        database.run("DELETE FROM " + table +
                         " WHERE generation = ? AND id NOT IN (SELECT entity_id FROM pending_mirror_edits "
                         "WHERE entity_type = ?)",
                     missedOnce, kind);
        database.run("UPDATE " + table + " SET generation = ? WHERE generation = ?", missedOnce, awaited);
        const bool areLeft =
            database.value<qint64>("SELECT 1 FROM " + table + " WHERE generation < 0 LIMIT 1").has_value();
        database.put(LocalSequenceRow{name, areLeft});
    }
}

EntityKinds settleAcceptedEdits(Database& database, const QString& operationId) {
    EntityKinds changed;
    auto written = writtenVersion(database, operationId);
    for (const PendingMirrorEditRow& edit : mirrorEditsOf(database, operationId)) {
        const MirrorEntityKey key{edit.entityType, edit.entityId};
        const auto changes = changesOf(database, edit);
        database.remove<PendingMirrorEditRow>(edit.id);
        if (!changes) {
            if (settleOldEdit(database, edit)) changed.insert(edit.entityType);
            continue;
        }
        // Only the first record's is told.
        const Json row = rowWithWrite(database, edit, *changes, std::exchange(written, std::nullopt));
        // The server may have given it an id of its own, and somebody may delete it before the feed tells.
        const bool isOwn = !edit.beforeRow && !edit.feedHeld && !naturalKeyOf(edit.entityType, row).isEmpty();
        Json found = row;
        if (isOwn) found["generation"] = awaited;
        database.run("UPDATE pending_mirror_edits SET before_row = ? WHERE entity_type = ? AND entity_id = ?",
                     row.is_null() ? std::nullopt : std::optional(jsonText(found)), key.entityType,
                     key.entityId);
        // A full resync has just forgotten it, and the feed will tell.
        if (row.is_null() && !edit.feedHeld) {
            awaitFeed(database, key);
            continue;
        }
        // The feed may have brought it under the id that the server gave it.
        const bool isTwin =
            isOwn && !twinsOf(database, key, row).isEmpty() && !hasPendingMirrorEdit(database, key);
        const auto shown = isTwin ? std::optional(Json()) : withWaitingChanges(database, key, row);
        if (!shown) continue;
        if (*shown != readMirrorRow(database, key).value_or(Json())) {
            show(database, key, *shown);
            changed.insert(edit.entityType);
        }
        if (isOwn) awaitFeed(database, key);
    }
    return changed;
}

EntityKinds revertRefusedEdits(Database& database, const QString& operationId) {
    EntityKinds changed;
    for (const PendingMirrorEditRow& edit : mirrorEditsOf(database, operationId)) {
        const MirrorEntityKey key{edit.entityType, edit.entityId};
        database.remove<PendingMirrorEditRow>(edit.id);
        database.run(
            "UPDATE pending_mirror_edits SET before_row = ?, feed_held = feed_held OR ? "
            "WHERE entity_type = ? AND entity_id = ? AND id > ?",
            edit.beforeRow, edit.feedHeld, edit.entityType, edit.entityId, edit.id);
        const Json row = storedRowText(edit.beforeRow).value_or(Json());
        show(database, key, withWaitingChanges(database, key, row).value_or(row));
        changed.insert(edit.entityType);
    }
    return changed;
}

}  // namespace zeq
