#pragma once

#include "app/tables/floor_facts.h"

namespace zeq {

/// What a table is looked for.
enum class TableNeed {
    free,   // guests move there with their whole order
    inUse,  // its guests come to the current table
    either  // it gets some of the current table's dishes
};

/// A table as a choice.
struct TableOffer {
    DiningTable table;
    TableStatus status = TableStatus::free;
    /// "Сул", "Суусан · 0:45", "19:00 · Болд"
    QString state;
    /// Others show, muted, and say why not.
    bool canTake = true;
    /// What has to be known before it is taken; empty: nothing.
    QString caution = {};
    bool operator==(const TableOffer&) const = default;
};

/// Those that can be taken first, without the current table.
std::vector<TableOffer> tableOffers(const std::vector<DiningTable>& tables, const FloorFacts& facts,
                                    TableNeed need, const QString& currentId, Instant now);

}  // namespace zeq
