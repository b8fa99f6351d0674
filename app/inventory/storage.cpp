/*
 * Drops the storages of closed branches from a list, except the chosen one, keeping the order.
 */
#include "app/inventory/storage.h"

namespace zeq {

std::vector<Storage> storagesInUse(std::vector<Storage> storages, const QString& chosenId) {
    std::erase_if(storages, [&](const Storage& each) { return !each.isInOpenBranch && each.id != chosenId; });
    return storages;
}

}  // namespace zeq
