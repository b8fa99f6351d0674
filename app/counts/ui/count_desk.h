#pragma once

#include "app/counts/counts_module.h"
#include "app/server/staff_access.h"

class QWidget;

namespace zeq {

/// What the screens of stock counts work with.
struct CountDesk {
    CountsModule& counts;
    const Host& host;

    const StockCountScreenState& state() const { return *counts.state(); }
    /// Why the signed-in person may not count; empty: they may.
    QString refusal() const {
        return permissionRefusal(host, Permission::inventoryAdjust).value_or(QString());
    }
    /// Starts, finishes or cancels, or says that this takes a person. False: nothing has changed.
    bool change(const QWidget* from, const std::function<void()>& work) const;
};

/// The lines that show; they live as long as a list of them does.
using CountLines = std::shared_ptr<const std::vector<StockCountLine>>;
CountLines countLinesOf(const StockCountScreenState& state);

}  // namespace zeq
