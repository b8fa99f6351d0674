/*
 * Rates each listed table for one need and puts the best choices first. Each table passes once
 * through `offerOf`, which settles whether it can be taken, what it says and what to warn of.
 * `rankOf` then sorts by those answers alone. The facts are only read, and nothing is claimed
 * here.
 */
#include "app/tables/table_offers.h"

#include <algorithm>

#include "app/core/dots.h"
#include "app/core/text.h"

namespace zeq {

namespace {

TableOffer offerOf(const DiningTable& table, const FloorFacts& facts, TableNeed need, Instant now) {
    const TablesState& state = facts.state();
    TableOffer offer{.table = table, .status = facts.statusOf(table), .state = facts.statusLabel(table)};
    const bool isInUse = state.isInUse(table.id), isElsewhere = state.isHeldElsewhere(table.id);
    // With `free` the table must not be in use, with `inUse` it must be: an occupied table gives
    // true == false for `free`, so it can't be taken.
    offer.canTake =
        table.active && !isElsewhere && (need == TableNeed::either || isInUse == (need == TableNeed::inUse));
    const Reservation* next = facts.upcoming(table.id);
    if (isElsewhere) {
        offer.state = state.heldByText(table.id);
    } else if (isInUse) {
        const auto opened = state.openedAt(table.id);
        offer.state = withDots({offer.state, opened ? openDurationText(*opened, now) : QString()});
    } else if (offer.status == TableStatus::reserved && next) {
        offer.state = withDots({clockText(next->startsAt), next->guestName});
        offer.caution = u"%1 цагт %2 захиалсан."_s.arg(clockText(next->startsAt), next->guestName);
    } else if (offer.status == TableStatus::cleaning) {
        offer.caution = u"Ширээг цэвэрлээгүй байна."_s;
    }
    return offer;
}

// 0 can be taken as it is, 1 with a caution, 2 not at all, whatever its caution says.
int rankOf(const TableOffer& offer) {
    if (!offer.canTake) return 2;
    return offer.caution.isEmpty() ? 0 : 1;
}

}  // namespace

std::vector<TableOffer> tableOffers(const std::vector<DiningTable>& tables, const FloorFacts& facts,
                                    TableNeed need, const QString& currentId, Instant now) {
    std::vector<TableOffer> offers;
    for (const Hall& hall : tablesByZone(tables)) {
        for (const DiningTable& table : hall.tables) {
            // An inactive table is listed for `free` only, and then as one that can't be taken.
            const bool isListed = table.active || need == TableNeed::free;
            if (isListed && table.id != currentId) offers.push_back(offerOf(table, facts, need, now));
        }
    }
    // Stable, so that tables of one rank keep the order of their halls.
    std::ranges::stable_sort(offers, {}, rankOf);
    return offers;
}

}  // namespace zeq
