/*
 * Writes pages of the feed into the mirror tables and keeps the place that the till has reached.
 * Each call of writeSome takes one step: a portion of changes, then, after the last page of a full
 * resync, a part of the sweep, and at the end the new cursor. Rows bear the generation of the pull
 * state. A full resync raises it, so rows that still have a lower one at the end weren't brought
 * again. Records with writes of the till that wait go through applyHeldChange, which puts those
 * changes back on top of the server's row.
 */
#include "app/sync/mirror_apply.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/database/stored_row.h"
#include "app/server/server_write.h"

namespace zeq {

namespace {

/// Writes the changes of one page.
class PageWriter {
  public:
    // The waiting edits are read anew for each portion, as the till may queue further writes
    // between two of them.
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
        // Only a row with a natural key can have a twin that the till made itself, and only a twin
        // with a waiting edit has anything to hand over.
        const bool mayBeOwn = !edited_.isEmpty() && !removes && !change.format->naturalKeys.empty();
        // Adopted edits now stand under the server's id. With the old set the next line would miss
        // them and write over what the till shows.
        if (mayBeOwn && adoptOwnRow(database_, key, *change.row)) edited_ = pendingMirrorEdits(database_);
        // The action has to run inside applyHeldChange, which reads the row before and after it to
        // tell the server's state from the till's.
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
        // readEntity leaves the generation out. Without it here the sweep couldn't tell this row
        // from one that wasn't brought.
        row["generation"] = generation_;
        restoreStoredRow(database_, *change.format->table, row);
        // This comes after the row is stored, because the query takes the values to compare from
        // the table.
        removeRivals(*change.format, row);
        // This kind has no natural key, so the till's own policy for the branch is found by the id
        // that derives from the branch.
        if (change.format->table->name() == "mirror_operational_policies") removeTillPolicy(row["branch_id"]);
    }

    /// Other rows that stand for the same thing, such as the till's own from before the server gave its id.
    void removeRivals(const EntityFormat& format, const Json& row) {
        const auto isSet = [&](const QByteArray& column) { return !row.at(column.constData()).is_null(); };
        for (const auto& columns : format.naturalKeys) {
            // A list with a null in it tells nothing, so the next one is tried. The first complete
            // one decides alone: when a barcode comes with a new id, the row with another id and
            // the same code goes.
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
        const QString id = tillPolicyId(branchId.get<QString>());
        // A policy with a waiting edit stays, or the edit would lose the row that it belongs to.
        if (edited_.contains({u"operational_policy"_s, id})) return;
        database_.run("DELETE FROM mirror_operational_policies WHERE id = ?", id);
    }

    Database& database_;
    qint64 generation_;
    QSet<MirrorEntityKey> edited_;
};

/// What an operation that is refused would put back goes with its row: there is none to fall back to.
void forgetStaleRows(Database& database, qint64 generation) {
    // At generation 5 a row kept from 4 is cleared and one from 5 stays. Where there is no earlier
    // row, the comparison gives null and nothing changes.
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
        SyncPullStateRow state;
        try {
            state = readSyncPullState(database);
        } catch (...) {
            // A damaged place is what everything is fetched anew for.
            reportFailure(std::current_exception(), u"read the place in the feed"_s);
            // The count is saved even when the rest can't be read. If it began again at 1, rows
            // from generation 4 would pass for newer ones and outlast the sweep.
            state.generation =
                database.value<qint64>("SELECT CAST(generation AS INTEGER) FROM sync_pull_states")
                    .value_or(0);
        }
        state.cursor.reset();
        ++state.generation;
        state.resyncing = true;
        database.put(state);
    });
}

bool PageApply::writeSome() {
    const SyncPullStateRow state = readSyncPullState(database_);
    if (next_ < page_.changes.size()) {
        writeChanges(state.generation);
        return true;
    }
    // Only the last page may start the sweep: before it, rows that a later page brings would be
    // deleted as missing.
    if (!page_.hasMore && state.resyncing && sweepSome(state.generation)) return true;
    finish(state);
    return false;
}

void PageApply::writeChanges(qint64 generation) {
    // A page of 45 changes takes three calls, with 20, 20 and 5.
    constexpr size_t portion = 20;
    PageWriter writer(database_, generation);
    for (const size_t end = std::min(next_ + portion, page_.changes.size()); next_ < end; ++next_) {
        SyncChange& change = page_.changes[next_];
        if (!change.malformed.isEmpty()) {
            // A record that can't be read doesn't stop the page: it is reported, and the cursor
            // moves on past it.
            writer.keepOlder(change);
            result_.malformed << change.malformed;
        } else if (writer.write(change)) {
            result_.kinds.insert(QString::fromUtf8(change.format->kind));
            noteFigure(change);
        }
    }
}

// A balance is noted even when it was removed. Stock needs its row, as product and storage can't
// be told from the id alone, so its deletion passes by.
void PageApply::noteFigure(const SyncChange& change) {
    const QByteArray kind(change.format->kind);
    if (kind == "customer_loan_balance") told_.debtCame(change.entityId);
    if (kind == "stock" && change.row)
        told_.stockCame(change.row->at("product_id").get<QString>(),
                        change.row->at("storage_id").get<QString>());
}

// Records with a write that waits stay: the server may yet take it.
bool PageApply::sweepSome(qint64 generation) {
    if (sweptTables_ == entityFormats().size()) return false;
    const EntityFormat& format = entityFormats()[sweptTables_];
    const QByteArray& table = format.table->name();
    // Finds the last of the next 1000 rows, so that each step stays short whatever gaps the rowids
    // have. With rowids 1 to 2500 the steps end at 1000, 2000 and 2500; a fourth finds nothing and
    // moves on to the next table.
    const auto last = database_.value<qint64>(
        "SELECT MAX(rowid) FROM (SELECT rowid FROM " + table + " WHERE rowid > ? ORDER BY rowid LIMIT 1000)",
        sweptRows_);
    if (last) {
        database_.run("DELETE FROM " + table +
                          " WHERE rowid > ? AND rowid <= ? AND generation < ? AND id NOT IN "
                          "(SELECT entity_id FROM pending_mirror_edits WHERE entity_type = ?)",
                      sweptRows_, *last, generation, format.kind);
    } else {
        ++sweptTables_;
    }
    // Null sets it back to 0, where the next table starts.
    sweptRows_ = last.value_or(0);
    return true;
}

void PageApply::finish(SyncPullStateRow state) {
    if (!page_.hasMore) {
        result_.swept = state.resyncing;
        if (state.resyncing) forgetStaleRows(database_, state.generation);
        state.resyncing = false;
        state.caughtUpAt = now();
        // All that has been answered is in these figures, whatever the clock said then.
        database_.run("UPDATE outbox_records SET resolved_at = ?1 WHERE resolved_at > ?1", *state.caughtUpAt);
        database_.run(
            "UPDATE outbox_records SET last_attempt_at = NULL WHERE registration = ? AND state = 'pending' "
            "AND reason_code = ? AND last_attempt_at IS NOT NULL",
            readRegistrationId(database_), awaitsPull);
        ToldEntries::forget(database_);
        // It counts pulls that have caught up: an awaited row is marked as missed at the first and
        // removed at the second, so this mustn't run for pages in between.
        removeForgottenRows(database_);
    }
    // The place moves on after pages in the middle too, so a resync that breaks off goes on from
    // there.
    state.cursor = page_.nextCursor;
    database_.put(state);
}

PageApplyResult applySyncPullPage(Database& database, SyncPullPage page) {
    PageApply apply(database, std::move(page));
    database.transaction([&] {
        while (apply.writeSome()) {
        }
    });
    return apply.result();
}

}  // namespace zeq
