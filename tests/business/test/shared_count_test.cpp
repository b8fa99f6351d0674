/*
 * Stock is counted at several tills while goods are being sold, and in the end the books of all
 * four tills must agree with the shelves. The fixture signs in at the tills, opens the day, picks
 * up to forty goods and keeps in shelf_ what truly lies there. Sales lower shelf_; count types an
 * amount in at one till and remembers it in typed_. After a count is finished and the business
 * synchronised, the level at a till is compared with shelf_, whatever the books said at the start.
 */
#include <gtest/gtest.h>

#include "app/catalog/catalog.h"
#include "app/counts/counts_module.h"
#include "app/database/rows/sync.h"
#include "app/drawer/drawer_module.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/sale/order_edits.h"
#include "tests/business/played_business.h"

namespace zeq {
namespace {

/// Four people count the shop's goods at four tills, while it goes on selling. What they find on the shelves
/// is what the books must say in the end.
class SharedCount : public testing::Test {
  protected:
    using Amounts = QHash<QString, Thousandths>;

    SharedCount() {
        for (const auto& till : tills()) {
            signIn(*till);
            till->till().drawer().openDay(Tugriks(50'000));
        }
        room_ = tills()[0]->till().host().answer(StoragesQuery{})->front();
        for (const Product& product : *tills()[0]->till().host().answer(CatalogProductsQuery{})) {
            if (product.trackStock && product.unit == ItemUnit::piece && goods_.size() < 40)
                goods_ << product.id;
        }
        // The books are wrong by up to three.
        for (const QString& id : goods_)
            shelf_[id] = level(*tills()[0], id) + pieces(random_.bounded(7) - 3);
    }

    const std::vector<std::unique_ptr<PlayedTill>>& tills() { return business_.tills(); }
    static Thousandths pieces(qint64 count) { return Thousandths(1000 * count); }
    Thousandths level(PlayedTill& till, const QString& product) {
        return till->host().answer(StockOfItemsQuery{{}, room_.id, {product}}).value(product);
    }
    static void signIn(PlayedTill& till) { till.signIn(shop::sampleId(u"staff-owner"_s), u"1111"_s); }

    // The shelf falls after the receipt is made; a failed ASSERT leaves this helper before that,
    // though the test itself runs on.
    void sell(const QString& product) {
        PlayedTill& till = *tills()[random_.bounded(4u)];
        ASSERT_FALSE(editOrder(till.order(), addProductsToOrder, till.product(product), 1));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(till.sell()));
        shelf_[product] -= pieces(1);
    }
    // typed_ keeps one amount for a product at each till: typing it again replaces it, while
    // amounts from two tills stand side by side and are added up later.
    void count(PlayedTill& till, const QString& product, Thousandths found) {
        till->counts().recordEntry({.productId = product}, found);
        typed_[till.number()][product] = found;
        business_.pass(2s);
    }
    /// What the screen doesn't show after a power cut is typed again.
    void losePower(PlayedTill& till) {
        // The repeated entries must not add to those that survived:
        // FourTillsFindTheTruthWhileTheShopSells compares the count with the plain sum of typed_.
        till.restart();
        signIn(till);
        for (const auto& [product, found] : typed_[till.number()].asKeyValueRange())
            till->counts().recordEntry({.productId = product}, found);
    }

    QRandomGenerator random_{20260501};
    PlayedBusiness business_{*parseIso(u"2026-05-03T02:00:00Z"_s), 4, 7};
    Storage room_;
    QStringList goods_;
    Amounts shelf_;
    std::map<int, Amounts> typed_;
};

// What it sold before somebody counted is missing on the shelf already.
TEST_F(SharedCount, MayEndWhileATillThatSellsHasNoLine) {
    PlayedTill &first = *tills()[0], &away = *tills()[2];
    const auto sellAway = [&](const QString& product, int pieces) {
        ASSERT_FALSE(editOrder(away.order(), addProductsToOrder, away.product(product), pieces));
        ASSERT_TRUE(std::holds_alternative<LocalReceipt>(away.sell()));
        shelf_[product] -= this->pieces(pieces);
    };
    first->counts().start(u"Даваа гараг"_s, today(), room_);
    // Somebody looks at it.
    const auto watch = first->counts().state().watch([] {});
    business_.pass(10s);
    away.line().state = PlayedLine::down;
    const QString &before = goods_[0], &behind = goods_[1], &uncounted = goods_[2];
    // Nobody will count it, so no count can correct its books; the shelf has to begin equal to
    // them.
    shelf_[uncounted] = level(first, uncounted);
    for (const QString& product : {before, uncounted})
        sellAway(product, 3);
    for (const QString& product : {before, behind})
        count(first, product, shelf_[product]);
    sellAway(behind, 2);
    business_.pass(1min);
    first->counts().finish(StockCountMode::partial);
    business_.pass(10s);
    EXPECT_EQ(first->counts().state()->count->status, StockCountStatus::finished);
    // This sale and the ones before it leave the till after the count is finished. For a shelf of
    // 10, the 3 sold first leave 7, which is what was counted; the books must come out at 6 after
    // this last one, and not take the 3 off again.
    sellAway(before, 1);
    away.line().state = PlayedLine::up;
    business_.pass(2min);
    business_.synchronise();
    for (const auto& till : tills()) {
        for (const QString& product : {before, behind, uncounted})
            EXPECT_EQ(level(*till, product), shelf_[product]) << till->product(product).name.toStdString();
    }
}

// Each has begun a count of its own for the same storage.
TEST_F(SharedCount, WhoEndsSecondIsToldThatTheDifferencesAreInTheBooks) {
    PlayedTill &first = *tills()[0], &second = *tills()[1];
    const auto told = [](PlayedTill& till) {
        const StockCountScreenState& state = *till->counts().state();
        return countedTwiceText(summarizeCountLines(stockCountDisplayLines(*state.count, *state.sheet)));
    };
    std::vector<Watch> watches;
    for (PlayedTill* till : {&first, &second}) {
        (*till)->counts().start(u"Мягмар гараг"_s, today(), room_);
        watches.push_back((*till)->counts().state().watch([] {}));
        business_.pass(10s);
    }
    // Neither count is finished, so both people find two fewer than the books say and would book
    // the same difference twice if nobody told the second one.
    for (const QString& product : {goods_[0], goods_[1]}) {
        for (PlayedTill* till : {&first, &second})
            count(*till, product, level(*till, product) - pieces(2));
    }
    business_.pass(10s);
    EXPECT_EQ(told(first), QString());
    first->counts().finish(StockCountMode::partial);
    business_.pass(10s);
    EXPECT_EQ(first->counts().state()->count->status, StockCountStatus::finished);
    EXPECT_TRUE(told(second).startsWith(u"2 барааны"_s)) << told(second).toStdString();
}

TEST_F(SharedCount, FourTillsFindTheTruthWhileTheShopSells) {
    PlayedTill& first = *tills()[0];
    first->counts().start(u"Ням гараг"_s, today(), room_);
    business_.pass(2s);
    // The others join the first till's count instead of beginning their own.
    for (size_t i = 1; i < tills().size(); ++i)
        tills()[i]->helpCounting(*first->counts().state()->count);

    for (int place = 0; place < goods_.size(); ++place) {
        PlayedTill& till = *tills()[size_t(place % 4)];
        // The third has no line for half of the time, the fourth loses its power twice.
        if (place == 4 || place == 24)
            tills()[2]->line().state = place == 4 ? PlayedLine::down : PlayedLine::up;
        // Any of the goods may be sold before the count; the sale at the end of the loop draws
        // from places 0 to place, that is from goods already counted.
        sell(goods_[random_.bounded(int(goods_.size()))]);
        const QString& product = goods_[place];
        if (place % 10 == 9) {
            // It lies in two places, and two people count it.
            count(*tills()[size_t((place + 1) % 4)], product, pieces(4));
            // With 10 on the shelf the neighbour types 4 and this till 6.
            count(till, product, shelf_[product] - pieces(4));
        } else {
            count(till, product, shelf_[product]);
        }
        if (place == 7 || place == 31) losePower(till);
        sell(goods_[random_.bounded(place + 1)]);
    }
    business_.pass(1min);
    business_.synchronise();

    const auto watch = first->counts().state().watch([] {});
    business_.pass(5s);
    const StockCountScreenState state = *first->counts().state();
    Amounts counted;
    for (const StockCountLine& line : stockCountDisplayLines(*state.count, *state.sheet))
        if (line.counted) counted[line.productId] = *line.counted;
    Amounts found;
    // Summed over the tills, since a product from two places has an entry at two of them.
    for (const auto& [till, entries] : typed_)
        for (const auto& [product, quantity] : entries.asKeyValueRange())
            found[product] += quantity;
    EXPECT_EQ(counted, found);

    first->counts().finish(StockCountMode::partial);
    business_.pass(10s);
    EXPECT_EQ(first->counts().state()->count->status, StockCountStatus::finished);
    business_.synchronise();
    for (const auto& till : tills()) {
        for (const QString& product : goods_)
            EXPECT_EQ(level(*till, product), shelf_[product]) << till->product(product).name.toStdString();
        // Lost lines and power cuts may make a till send again; no operation may be applied twice
        // or remain without an answer.
        for (const auto& row : till->till().database().all<OutboxRecordRow>()) {
            EXPECT_EQ(row.state, u"accepted"_s) << row.payload.toStdString();
            EXPECT_EQ(business_.server().timesApplied(row.operationId), 1);
        }
    }
}

}  // namespace
}  // namespace zeq
