#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/sync/entity_formats.h"

namespace zeq {

/// One change of the feed, ready to be written.
struct SyncChange {
    /// Null: the till keeps no records of this kind.
    const EntityFormat* format = nullptr;
    QString entityId;
    bool isDelete = false;
    /// The record as its mirror table stores it. None: the server sent none.
    std::optional<Json> row;
    /// What can't be read, with the record's id: "product.name 0192…". The change is left out then.
    QString malformed;
};

struct SyncPullPage {
    std::vector<SyncChange> changes;
    QString nextCursor;
    bool hasMore = false;
    /// Trimmed; empty: not told.
    QString shopName;
};

/// Reads and checks the whole page, so that applying it can't meet a wrong record half way. Touches no
/// database: it may run on any thread. Throws `FeedFormatException` for a page whose own frame is wrong.
SyncPullPage parseSyncPullPage(const Json& answer);

}  // namespace zeq
