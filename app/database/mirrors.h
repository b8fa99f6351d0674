#pragma once

#include <QString>
#include <vector>

#include "app/database/table.h"

namespace zeq {

/// A kind of record that the server owns, and the table that holds the copies.
struct Mirror {
    QString entityType;
    const Table* table;
};

/// In the order in which a full resync sweeps them.
const std::vector<Mirror>& mirrors();
/// Null: nothing of this kind is mirrored.
const Table* findMirror(const QString& entityType);
/// Throws for a kind that isn't mirrored.
const Table& mirrorTableFor(const QString& entityType);

}  // namespace zeq
