#pragma once

#include <optional>
#include <vector>

#include "app/inventory/storage.h"

namespace zeq {

/// Between which storages a transfer goes, as a person chooses it. None: not chosen yet; empty: "Сонгоогүй".
struct TransferRoute {
    std::optional<QString> fromId = {};
    std::optional<QString> toBranchId = {};
    std::optional<QString> toId = {};

    /// Fills in what hasn't been chosen: from this till's default storage, to this till's branch, where there
    /// is one other storage, to that.
    void fillIn(const std::vector<Storage>& storages, const QString& ownBranchId);
    /// The branch's default storage becomes the target, or its only one.
    void chooseBranch(const std::vector<Storage>& storages, const QString& branchId);

    /// This till's and those of closed branches, and the chosen one wherever it is.
    std::vector<Storage> sources(const std::vector<Storage>& storages, const QString& ownBranchId) const;
    /// Those of the chosen branch, all without one, except where the goods come from.
    std::vector<Storage> targets(const std::vector<Storage>& storages) const;
};

}  // namespace zeq
