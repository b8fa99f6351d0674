#pragma once

#include "app/core/names.h"

namespace zeq {

/// Why something can't be done with a table. Nothing has changed then.
enum class TableError {
    dayClosed,
    registerBusy,
    unknownTable,
    tableTaken,
    noOpenTable,
    tableFree,
    heldElsewhere,
    noLine,
};
/// The labels are what the waiter reads.
template <>
std::span<const Name<TableError>> namesOf<TableError>();

}  // namespace zeq
