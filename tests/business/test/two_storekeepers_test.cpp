/*
 * Plays two tills of one business that receive the same transfer of ten pieces. The fixture
 * dispatches it from till 1 and synchronises, so both tills know it before a test starts. Tests
 * then cut lines, receive at either till and let the records meet, either through synchronise() or
 * through single push and pull commands when the order matters. What counts afterwards is the
 * stock at the receiving storage, the quantity still in transit and the refusals stored at a till.
 */
#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/sync/refusals.h"
#include "app/sync/sync.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Two people take in the same transfer, each at a till of their own.
class TwoStorekeepers : public testing::Test {
  protected:
    TwoStorekeepers() {
        for (const auto& till : business_.tills()) {
            till->signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        business_.synchronise();
        // Read at the receiving storage before anything is received, so tests can state levels as
        // before_ plus pieces.
        before_ = level(1);
        const TransferDraft draft{
            .fromStorageId = there_, .toStorageId = here_, .lines = {{cola_, pieces(10)}}};
        EXPECT_EQ(transfers(1).dispatch(draft), std::nullopt);
        // dispatch() returns only a refusal or nothing, so the id is found by status and product.
        for (const Transfer& transfer : transfers(1).page(nullptr, 40))
            if (transfer.status == TransferStatus::dispatched && transfer.lines.at(0).productId == cola_)
                id_ = transfer.id;
        business_.synchronise();
    }
    // Quantities are counted in thousandths: pieces(10) is 10000.
    static Thousandths pieces(qint64 count) { return Thousandths(1000 * count); }
    PlayedTill& till(int number) { return *business_.tills()[size_t(number - 1)]; }
    Transfers& transfers(int number) { return till(number)->inventory().transfers(); }
    Thousandths level(int number) {
        return till(number)->host().answer(StockOfItemsQuery{{}, here_, {cola_}}).value(cola_);
    }
    // The last argument is false for a plain receipt; WhatWasTakenInTwiceCanBeClosed passes true
    // to end the transfer.
    std::optional<Refusal> receive(int number, qint64 count) {
        return transfers(number).receive(id_, {{cola_, pieces(count), {}}}, false);
    }

    PlayedBusiness business_{*parseIso(u"2026-05-03T02:00:00Z"_s), 2, 7};
    const QString here_ = shop::sampleId(u"storage-peace"_s), there_ = shop::sampleId(u"storage-zaisan"_s),
                  cola_ = shop::sampleId(u"product-Кола 0.5 л"_s);
    Thousandths before_;
    QString id_;
};

// Each till receives against its own copy of ten pieces, so neither knows of the other's share.
// Once both receipts meet, 6 + 4 leaves nothing in transit, and both tills must show the full ten
// without a refusal.
TEST_F(TwoStorekeepers, PartsThatCameWithoutALineMakeItWhole) {
    for (const int number : {1, 2})
        till(number).line().state = PlayedLine::down;
    EXPECT_EQ(receive(1, 6), std::nullopt);
    EXPECT_EQ(receive(2, 4), std::nullopt);
    // No test step raises the lines again; the checks below rely on synchronise() getting through
    // all the same.
    business_.synchronise();
    for (const int number : {1, 2}) {
        EXPECT_EQ(level(number), before_ + pieces(10)) << number;
        EXPECT_EQ(transfers(number).find(id_)->lines.at(0).inTransit(), Thousandths()) << number;
        EXPECT_TRUE(readRefusals(till(number).database()).empty()) << number;
    }
    // Nothing is left to come: one press ends it.
    if (transfers(1).find(id_)->isOnItsWay()) EXPECT_EQ(receive(1, 0), std::nullopt);
    business_.synchronise();
    for (const int number : {1, 2})
        EXPECT_EQ(transfers(number).find(id_)->status, TransferStatus::received) << number;
}

TEST_F(TwoStorekeepers, WhatTheServerTookWithoutAnAnswerCountsOnce) {
    till(1).line().breaks = 100;
    EXPECT_EQ(receive(1, 6), std::nullopt);
    // Asks the server's book, not the till, which can't tell yet. The book keeps quantities as
    // decimal text, hence "6" and not 6000.
    const auto isTaken = [&] {
        const Json& transfer = *business_.book().find(u"transfer"_s, id_);
        return transfer.at("lines").at(0).at("quantity_received") == "6";
    };
    // At most 40 passes of 30 seconds, so a receipt that never arrives fails the assertion below
    // instead of looping forever.
    for (int tries = 0; tries < 40 && !isTaken(); ++tries)
        business_.pass(30s);
    ASSERT_TRUE(isTaken());
    till(1).line().breaks = 0;
    // The pull brings the server's 6 to a till that also made that receipt itself. Counting both
    // would take 12 from 10; the right rest is 4, before and after synchronising.
    business_.finish(till(1)->host().carryOut(SyncPullCommand()));
    EXPECT_EQ(transfers(1).find(id_)->lines.at(0).inTransit(), pieces(4));
    business_.synchronise();
    EXPECT_EQ(transfers(1).find(id_)->lines.at(0).inTransit(), pieces(4));
}

// Till 1 holds an unsent receipt of 6 while the server learns of 1 from till 2. The pulled record
// must not wipe out the waiting one: 10 - 1 - 6 leaves 3 in transit, and the shelf gains 7.
TEST_F(TwoStorekeepers, WhatWaitsToBeSentIsNotAskedForAgain) {
    till(1).line().state = PlayedLine::down;
    EXPECT_EQ(receive(1, 6), std::nullopt);
    EXPECT_EQ(receive(2, 1), std::nullopt);
    business_.finish(till(2)->host().carryOut(PushNowCommand()));
    business_.finish(till(2)->host().carryOut(PushNowCommand()));
    // The line is back, and news comes before this till's own has gone.
    till(1).line().state = PlayedLine::up;
    // A pull alone, because synchronise() would also send till 1's receipt and hide the case.
    business_.finish(till(1)->host().carryOut(SyncPullCommand()));
    EXPECT_EQ(transfers(1).find(id_)->lines.at(0).inTransit(), pieces(3));
    EXPECT_EQ(level(1), before_ + pieces(7));
    business_.synchronise();
    EXPECT_EQ(transfers(1).find(id_)->lines.at(0).inTransit(), pieces(3));
    EXPECT_EQ(level(1), before_ + pieces(7));
}

// Both unpacked the same boxes.
TEST_F(TwoStorekeepers, WhatWasTakenInTwiceCanBeClosed) {
    for (const int number : {1, 2}) {
        till(number).line().state = PlayedLine::down;
        EXPECT_EQ(receive(number, 6), std::nullopt);
    }
    business_.synchronise();
    // 6 + 6 is already more than the ten sent, so even one more piece is refused on its quantity.
    EXPECT_EQ(receive(1, 1)->field, u"qty"_s);
    // Closing takes no quantity, only a reason on the line.
    EXPECT_EQ(transfers(1).receive(id_, {{cola_, {}, u"Давхар бүртгэсэн"_s}}, true), std::nullopt);
    business_.synchronise();
    for (const int number : {1, 2})
        EXPECT_EQ(transfers(number).find(id_)->status, TransferStatus::received) << number;
}

// The goods lie on the shelf here, and the books say that they went back.
TEST_F(TwoStorekeepers, WhoeverTookInWhatWasCancelledIsToldWhich) {
    till(2).line().state = PlayedLine::down;
    EXPECT_EQ(receive(2, 6), std::nullopt);
    EXPECT_EQ(transfers(1).cancel(id_, u"Буруу салбар"_s), std::nullopt);
    business_.synchronise();
    // The 6 pieces booked without a line are taken off again, and the refusal checked below names
    // product and count.
    EXPECT_EQ(level(2), before_);
    const auto refusals = readRefusals(till(2).database());
    ASSERT_EQ(refusals.size(), 1u);
    EXPECT_TRUE(refusals[0].subject.endsWith(u" · Кола 0.5 л 6"_s)) << refusals[0].subject.toStdString();
}

// The server had taken the transfer, but let the goods not go: both tills see its draft.
TEST_F(TwoStorekeepers, WhatBothPutRightLeavesOnce) {
    const auto left = [&](int number) {
        return till(number)->host().answer(StockOfItemsQuery{{}, there_, {cola_}}).value(cola_);
    };
    // Works on a copy of the server's record and puts it back as an undispatched draft, which the
    // next synchronise() carries to both tills.
    Json kept = *business_.book().find(u"transfer"_s, id_);
    kept["status"] = "draft";
    kept["lines"][0]["quantity_dispatched"] = "0";
    business_.book().amend(u"transfer"_s, id_, kept);
    business_.synchronise();
    // Read after the draft has come back, so only the new dispatch is measured: 4 pieces less, not
    // 8.
    const Thousandths before = left(1);
    for (const int number : {1, 2}) {
        ASSERT_EQ(transfers(number).find(id_)->status, TransferStatus::draft) << number;
        till(number).line().state = PlayedLine::down;
        // With an id the dispatch concerns the existing draft; the fixture's own draft has none.
        const TransferDraft right{
            .id = id_, .fromStorageId = there_, .toStorageId = here_, .lines = {{cola_, pieces(4)}}};
        EXPECT_EQ(transfers(number).dispatch(right), std::nullopt);
    }
    business_.synchronise();
    for (const int number : {1, 2})
        EXPECT_EQ(left(number), before - pieces(4)) << number;
    EXPECT_FALSE(readRefusals(till(2).database()).empty()) << "whoever was slower hears of it";
}

}  // namespace
}  // namespace zeq
