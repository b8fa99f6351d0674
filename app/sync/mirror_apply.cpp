#include "app/sync/mirror_apply.h"

#include "app/core/literals.h"
#include "app/database/stored_row.h"

namespace zeq {

namespace {

/// Writes the changes of one page.
class PageWriter {
  public:
    PageWriter(Database& database, qint64 generation)
        : database_(database), generation_(generation), edited_(pendingMirrorEdits(database)) {}

    /// The older copy of a record that can't be read stays. A full resync mustn't take it for one that the
    /// server no longer has.
    void keepOlder(const SyncChange& change) {
        if (!change.format) return;
        database_.run("UPDATE " + change.format->table->name() + " SET generation = ? WHERE id = ?",
                      generation_, change.entityId);
    }

    /// False: there is nothing to write.
    bool write(SyncChange& change) {
        if (!change.format) return false;
        // A credit balance sent without its record is gone; other kinds say so with a deletion.
        const bool removes =
            change.isDelete || (!change.row && qstrcmp(change.format->kind, "customer_loan_balance") == 0);
        if (!removes && !change.row) return false;
        const auto action = [&] { removes ? remove(change) : put(change); };
        const MirrorEntityKey key{QString::fromUtf8(change.format->kind), change.entityId};
        edited_.contains(key) ? applyHeldChange(database_, key, action) : action();
        return true;
    }

  private:
    void remove(const SyncChange& change) {
        database_.run("DELETE FROM " + change.format->table->name() + " WHERE id = ?", change.entityId);
        for (const OwnedRows& rows : change.format->owned)
            database_.run(QByteArray("DELETE FROM ") + rows.table + " WHERE " + rows.column + " = ?",
                          change.entityId);
    }

    void put(SyncChange& change) {
        Json& row = *change.row;
        row["generation"] = generation_;
        restoreStoredRow(database_, *change.format->table, row);
        removeRivals(*change.format, row);
        if (change.format->table->name() == "mirror_operational_policies") removeTillPolicy(row["branch_id"]);
    }

    /// Other rows that stand for the same thing, such as the till's own from before the server gave its id.
    void removeRivals(const EntityFormat& format, const Json& row) {
        const auto isSet = [&](const QByteArray& column) { return !row.at(column.constData()).is_null(); };
        for (const auto& columns : format.naturalKeys) {
            if (!std::all_of(columns.begin(), columns.end(), isSet)) continue;
            const QByteArray names = columns.join(", "), &table = format.table->name();
            database_.run("DELETE FROM " + table + " WHERE id <> ?1 AND (" + names + ") = (SELECT " + names +
                              " FROM " + table + " WHERE id = ?1)",
                          row.at("id").get<QString>());
            return;
        }
    }

    void removeTillPolicy(const Json& branchId) {
        if (branchId.is_null()) return;
        const QString id = tillPolicyKey(branchId.get<QString>());
        if (edited_.contains({u"operational_policy"_s, id})) return;
        database_.run("DELETE FROM mirror_operational_policies WHERE id = ?", id);
    }

    Database& database_;
    qint64 generation_;
    QSet<MirrorEntityKey> edited_;
};

/// Removes what a full resync didn't bring. Records with a write that waits stay: the server may yet take it.
void sweepStaleMirrorRows(Database& database, qint64 generation) {
    for (const EntityFormat& format : entityFormats()) {
        database.run("DELETE FROM " + format.table->name() +
                         " WHERE generation < ? AND id NOT IN "
                         "(SELECT entity_id FROM pending_mirror_edits WHERE entity_type = ?)",
                     generation, format.kind);
    }
    // If it refuses, there is no row to fall back to.
    database.run(
        "UPDATE pending_mirror_edits SET before_row = NULL "
        "WHERE json_extract(before_row, '$.generation') < ?",
        generation);
}

}  // namespace

SyncPullStateRow readSyncPullState(Database& database) {
    return database.find<SyncPullStateRow>(1).value_or(SyncPullStateRow());
}

void beginFullResync(Database& database) {
    database.transaction([&] {
        SyncPullStateRow state = readSyncPullState(database);
        state.cursor.reset();
        ++state.generation;
        state.resyncing = true;
        database.put(state);
    });
}

PageApplyResult applySyncPullPage(Database& database, SyncPullPage page) {
    return database.transaction([&] {
        SyncPullStateRow state = readSyncPullState(database);
        PageApplyResult result;
        PageWriter writer(database, state.generation);
        for (SyncChange& change : page.changes) {
            if (!change.malformed.isEmpty()) {
                writer.keepOlder(change);
                result.malformed << change.malformed;
            } else if (writer.write(change)) {
                result.kinds.insert(QString::fromUtf8(change.format->kind));
            }
        }
        if (!page.hasMore) {
            result.swept = state.resyncing;
            if (state.resyncing) sweepStaleMirrorRows(database, state.generation);
            state.resyncing = false;
            state.caughtUpAt = now();
            // All that has been answered is in these figures, whatever the clock said then.
            database.run("UPDATE outbox_records SET resolved_at = ?1 WHERE resolved_at > ?1",
                         *state.caughtUpAt);
        }
        state.cursor = page.nextCursor;
        database.put(state);
        return result;
    });
}

QString tillPolicyKey(const QString& branchId) {
    return u"till-policy-"_s + branchId;
}

}  // namespace zeq
