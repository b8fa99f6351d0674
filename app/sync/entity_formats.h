#pragma once

#include <QByteArrayList>
#include <vector>

#include "app/database/table.h"
#include "app/sync/pulled_record.h"

namespace zeq {

/// One member of a record in the feed.
struct PulledKey {
    const char* key;
    PulledReader read;
    const char* column = key;
};

/// Rows that go with the record that they belong to.
struct OwnedRows {
    const char* table;
    const char* column;
};

/// How the server writes one kind of record, and what else its table has to hold to.
struct EntityFormat {
    const char* kind;
    /// In the order of reading: the first wrong one is named. Those that are described come before the ones
    /// that follow from the table's columns.
    std::vector<PulledKey> keys = {};
    /// Only one row may bear these values together. Of several lists the first counts whose columns are all
    /// set.
    std::vector<QByteArrayList> naturalKeys = {};
    std::vector<OwnedRows> owned = {};
    const Table* table = nullptr;
};

/// Null: the till doesn't mirror this kind.
const EntityFormat* findEntityFormat(const QString& kind);
const std::vector<EntityFormat>& entityFormats();

/// The record as its mirror table stores it, still without a generation. Throws `FeedFormatException`.
Json readEntity(const EntityFormat& format, const Json& entity);

}  // namespace zeq
