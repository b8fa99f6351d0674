#pragma once

#include <QString>

#include "app/core/workers.h"
#include "app/database/journal.h"
#include "app/database/rows/sync.h"
#include "app/sync/mirror_edits.h"
#include "app/sync/sync_page.h"

namespace zeq {

struct PageApplyResult {
    EntityKinds kinds;
    /// The last page of a full resync: what the server no longer has is gone.
    bool swept = false;
    /// What was left out, as `SyncChange::malformed` tells it.
    QStringList malformed;
};

/// As it stands before the first pull when there is none.
SyncPullStateRow readSyncPullState(Database& database);
/// The next pull reads the feed from its start, and its last page removes what it didn't bring.
void beginFullResync(Database& database);

/// Writes a page of the feed portion by portion. How far the till has come stands with the last one: until
/// then the next pull brings the whole page once more.
class PageApply {
  public:
    PageApply(Database& database, SyncPullPage page) : database_(database), page_(std::move(page)) {}
    ~PageApply() { freeOnWorker(std::move(page_)); }
    PageApply(const PageApply&) = delete;

    /// In a transaction. False: the whole page stands.
    bool writeSome();
    const PageApplyResult& result() const { return result_; }

  private:
    void writeChanges(qint64 generation);
    void noteFigure(const SyncChange& change);
    /// Removes what a full resync didn't bring. False: nothing is left to look at.
    bool sweepSome(qint64 generation);
    void finish(SyncPullStateRow state);

    Database& database_;
    ToldEntries told_{database_};
    SyncPullPage page_;
    PageApplyResult result_;
    size_t next_ = 0;
    size_t sweptTables_ = 0;
    /// Of the table after those.
    qint64 sweptRows_ = 0;
};

/// The whole page, all or nothing.
PageApplyResult applySyncPullPage(Database& database, SyncPullPage page);

}  // namespace zeq
