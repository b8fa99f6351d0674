#pragma once

#include <memory>

#include "app/counts/stock_count_sheet.h"
#include "app/database/database.h"
#include "app/server/module_api.h"

namespace zeq {

/// What the server didn't take of a count.
struct StockCountRefusal {
    /// Of the last write, for people; empty: it took one since.
    QString reason;
    /// It doesn't know the count at all.
    bool ofStart = false;
    /// What it lacks of this till's entries: the sequence number by key.
    QHash<QString, qint64> entries;
};

/// A count at the business's server. What this till writes waits in the queue, in its order; a refusal stops
/// what follows, so that no count is finished without its entries.
class StockCountService {
  public:
    StockCountService(Database& database, ModuleApiClient api) : database_(database), api_(std::move(api)) {}

    // They throw PersonRequired, and queue nothing then.
    void start(const StockCount& count) const;
    void sendTillLines(const StockCount& count, const QString& counterName,
                       const std::vector<StockCountEntry>& lines) const;
    void finish(const StockCount& count, StockCountMode mode) const;
    void cancel(const StockCount& count) const;

    /// Null: the server doesn't know the count yet.
    Task<std::shared_ptr<const StockCountSheet>> fetchSheet(std::shared_ptr<const StockCount> count) const;

    /// Whether the server still has to hear of something.
    bool isWaiting(const StockCount& count) const;
    /// How a finish that the server hasn't heard of ends it; none: there is none.
    std::optional<StockCountMode> queuedFinish(const StockCount& count) const;
    /// The highest number among the entries that were queued; 0: none was.
    qint64 lastSeq(const StockCount& count) const;
    StockCountRefusal refusalOf(const StockCount& count) const;

  private:
    void write(const StockCount& count, const QString& method, const QString& what, Json body,
               std::optional<Instant> occurredAt = {}) const;

    Database& database_;
    ModuleApiClient api_;
};

}  // namespace zeq
