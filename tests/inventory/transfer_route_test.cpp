/*
 * Checks which storages a transfer may start from and go to as a branch closes. The till belongs
 * to one branch; the other branch is first open, then closed, and the same list of storages is
 * sorted into sources, targets and those in use each time.
 */
#include "app/inventory/transfer_route.h"

#include <gmock/gmock.h>

#include "app/core/literals.h"
#include "app/database/rows/bookings.h"
#include "tests/inventory/stock_office.h"

namespace zeq {
namespace {

std::vector<QString> labelsOf(const std::vector<Storage>& storages) {
    std::vector<QString> labels;
    for (const Storage& storage : storages)
        labels.push_back(storage.label);
    return labels;
}

TEST(TransferRoute, WhatLiesInAClosedBranchCanOnlyBeSentAway) {
    using testing::ElementsAre;
    StockOffice office;
    office.fill();
    office.database.put(DevicePolicyRow{.deviceId = u"till"_s, .branchId = u"east"_s});
    office.database.put(MirrorBranchRow{.id = u"east"_s, .name = u"Зүүн"_s, .active = true});
    MirrorBranchRow west{.id = u"west"_s, .name = u"Баруун"_s, .active = true};
    office.database.put(west);
    // Asked for once and read again after the branch has closed, so it has to show the current
    // rows.
    const auto& storages = office.host.answer(StoragesQuery{});
    EXPECT_THAT(labelsOf(TransferRoute().sources(*storages, u"east"_s)), ElementsAre(u"Зүүн · Агуулах"_s));
    EXPECT_EQ(storagesInUse(*storages).size(), 2u);
    west.active = false;
    office.database.put(west);
    // Goods left in the closed branch need a way out, so its storage joins the sources but not the
    // targets.
    EXPECT_THAT(labelsOf(TransferRoute().sources(*storages, u"east"_s)),
                ElementsAre(u"Зүүн · Агуулах"_s, u"Баруун · Лангуу"_s));
    EXPECT_THAT(labelsOf(TransferRoute().targets(*storages)), ElementsAre(u"Зүүн · Агуулах"_s));
    EXPECT_THAT(labelsOf(storagesInUse(*storages)), ElementsAre(u"Зүүн · Агуулах"_s));
}

}  // namespace
}  // namespace zeq
