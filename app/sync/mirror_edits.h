#pragma once

#include <QSet>
#include <QString>
#include <functional>
#include <optional>

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// A record of the server that the till has a copy of.
struct MirrorEntityKey {
    QString entityType;
    QString entityId;
    bool operator==(const MirrorEntityKey&) const = default;
};
inline size_t qHash(const MirrorEntityKey& key, size_t seed = 0) {
    return qHashMulti(seed, key.entityType, key.entityId);
}

/// While a write of this till waits for the server, the copy shows what the till wrote, and
/// `pending_mirror_edits` keeps the row as the server last had it.
bool hasPendingMirrorEdit(Database& database, const MirrorEntityKey& key);
QSet<MirrorEntityKey> pendingMirrorEdits(Database& database);

std::optional<Json> readMirrorRow(Database& database, const MirrorEntityKey& key);
/// None: the row goes.
void restoreMirrorRow(Database& database, const MirrorEntityKey& key, const std::optional<Json>& row);

/// What the operation has changed ahead of the server, in the order of its records.
std::vector<PendingMirrorEditRow> mirrorEditsOf(Database& database, const QString& operationId);

/// What they changed in their records, as `queued_changes` keeps it.
Json changesOfRows(Database& database, const std::vector<PendingMirrorEditRow>& edits);

/// Whether the server hasn't got a record that the write found here, such as a barcode that it refused.
bool buildsOnMissing(Database& database, const std::vector<PendingMirrorEditRow>& edits);

/// Lets `change` write what the server sent, keeps that for later and shows it with the till's changes.
void applyHeldChange(Database& database, const MirrorEntityKey& key, const std::function<void()>& change);

/// The server gives some records an id of its own: what waits for the till's row of the same thing waits for
/// the server's from now on. False: nothing did.
bool adoptOwnRow(Database& database, const MirrorEntityKey& server, const Json& row);
/// The row is this till's own until the feed brings it, or has missed it twice.
void awaitFeed(Database& database, const MirrorEntityKey& key);
bool isAwaited(Database& database, const MirrorEntityKey& key);
/// Once a pull has brought all that was taken: what it didn't bring is gone.
void removeForgottenRows(Database& database);

/// The server took the operation's writes. Gives the kinds whose copies changed by it.
EntityKinds settleAcceptedEdits(Database& database, const QString& operationId);
/// The operation's writes will never reach the server: its copies are as before, with what other writes of
/// the same records change.
EntityKinds revertRefusedEdits(Database& database, const QString& operationId);

}  // namespace zeq
