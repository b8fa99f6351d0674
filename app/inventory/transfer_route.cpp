/*
 * Works out between which two storages goods move: it fills gaps in the choice and lists what may
 * be chosen on either side. fillIn settles the target's branch, then the source, then the target,
 * because targets() depends on the first two. An optional without a value may still be filled in;
 * one that holds an empty string counts as chosen and stays.
 */
#include "app/inventory/transfer_route.h"

#include <algorithm>

namespace zeq {

namespace {

std::vector<Storage> ofBranch(const std::vector<Storage>& storages, const QString& branchId) {
    std::vector<Storage> found;
    std::ranges::copy_if(storages, std::back_inserter(found), [&](const Storage& storage) {
        return branchId.isEmpty() || storage.branchId == branchId;
    });
    return found;
}

}  // namespace

void TransferRoute::fillIn(const std::vector<Storage>& storages, const QString& ownBranchId) {
    if (!toBranchId) {
        const auto target = std::ranges::find(storages, toId.value_or(QString()), &Storage::id);
        toBranchId = target == storages.end() ? ownBranchId : target->branchId;
    }
    if (!fromId) {
        // fromId has no value yet, so sources() can't let a storage in on its account.
        const auto choices = sources(storages, ownBranchId);
        const auto first = std::ranges::find(choices, true, &Storage::isDefault);
        if (first != choices.end()) {
            fromId = first->id;
        } else if (!choices.empty()) {
            fromId = choices.front().id;
        }
    }
    // Goods can't go where they are.
    if (toId == fromId) toId.reset();
    // Must follow the source and the reset above, since targets() leaves the source out: of two
    // storages in the branch, one of them the source, a single target remains and is taken.
    const auto others = targets(storages);
    if (!toId && others.size() == 1) toId = others.front().id;
}

void TransferRoute::chooseBranch(const std::vector<Storage>& storages, const QString& branchId) {
    if (toBranchId == branchId) return;
    toBranchId = branchId;
    const auto choices = targets(storages);
    const auto first = std::ranges::find(choices, true, &Storage::isDefault);
    const bool isOnly = choices.size() == 1;
    // Several choices without a default give an empty id, not a missing one, so a later fillIn
    // doesn't fill it.
    toId = first != choices.end() ? first->id : isOnly ? choices.front().id : QString();
}

std::vector<Storage> TransferRoute::sources(const std::vector<Storage>& storages,
                                            const QString& ownBranchId) const {
    std::vector<Storage> found;
    std::ranges::copy_if(storages, std::back_inserter(found), [&](const Storage& storage) {
        // Nobody stands in a closed branch any more to send away what lies there.
        return ownBranchId.isEmpty() || storage.branchId == ownBranchId || !storage.isInOpenBranch ||
               storage.id == fromId;
    });
    return found;
}

std::vector<Storage> TransferRoute::targets(const std::vector<Storage>& storages) const {
    auto found = ofBranch(storagesInUse(storages, toId.value_or(QString())), toBranchId.value_or(QString()));
    std::erase_if(found, [this](const Storage& storage) { return storage.id == fromId; });
    return found;
}

}  // namespace zeq
