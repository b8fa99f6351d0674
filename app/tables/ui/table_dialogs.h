#pragma once

#include "app/core/task.h"
#include "app/tables/tables_module.h"

class QWidget;

namespace zeq {

/// How many sit down; none: nobody counted.
struct GuestCount {
    std::optional<int> guests;
};
/// None: the table stays as it is. `canSkip` offers to go on without counting.
Task<std::optional<GuestCount>> askGuestCount(const QWidget* from, DiningTable table,
                                              std::optional<int> current = {}, bool canSkip = true);

enum class CleaningChoice { open, cleaned };
Task<std::optional<CleaningChoice>> askCleaning(const QWidget* from, QString tableName);

/// Whom the table gets; none: nobody.
struct WaiterChoice {
    std::optional<QString> staffId;
};
Task<std::optional<WaiterChoice>> askTableStaff(const QWidget* from, QString tableName,
                                                std::optional<QString> current, std::vector<Waiter> waiters);

/// What a waiter does with a table besides its order: its waiter, its guests, its bill. What belongs to the
/// till that holds the table isn't offered elsewhere.
Task<> openTableMenu(const QWidget* from, TablesModule& tables, QString tableId);

}  // namespace zeq
