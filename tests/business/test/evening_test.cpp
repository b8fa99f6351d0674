#include <gtest/gtest.h>

#include "app/catalog/catalog_module.h"
#include "app/core/literals.h"
#include "app/core/wrong_clock.h"
#include "app/kitchen/kitchen.h"
#include "app/members/member.h"
#include "app/members/members_module.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/business/evening.h"

namespace zeq {
namespace {

/// An evening on which the manager also works on what is sold, and to whom.
class ChangingEvening : public Evening {
  public:
    explicit ChangingEvening(quint32 seed) : Evening(seed) {
        addDuty(3, &ChangingEvening::changePrice);
        addDuty(2, &ChangingEvening::addGood);
        addDuty(2, &ChangingEvening::addMember);
        addDuty(2, &ChangingEvening::sellOut);
        addDuty(2, &ChangingEvening::runOutOfPaper);
        addDuty(4, &ChangingEvening::printAgain);
    }
    /// The server fails at one kind of what the tills tell, and is well again.
    void failAt(const QByteArray& kind, int status, std::chrono::minutes time) {
        for (const auto& till : business_.tills())
            till->line().firewall = [=](const HttpCall& call) -> std::optional<HttpAnswer> {
                const bool isMeant = call.url.path() == u"/v1/sync/push" && call.body.contains(kind);
                return isMeant ? std::optional(HttpAnswer{status, {}, {}}) : std::nullopt;
            };
        pass(time);
        mendLines();
    }
    void mendLines() {
        for (const auto& till : business_.tills()) {
            till->line().firewall = {};
            till->line().state = PlayedLine::up;
            till->line().breaks = till->line().serverFails = 0;
        }
    }
    /// Windows sets the time of all tills.
    void setClocks(milliseconds ahead) {
        // A ticket that found no paper is forgotten after an hour, and that is what the clock says now.
        hasMuchPaper_ = true;
        for (const auto& till : business_.tills())
            printAgain(*till);
        const milliseconds change = ahead - PlayedLine::clocksAhead;
        turnClock(change);
        PlayedLine::clocksAhead = ahead;
        serverIsIllUntil_ = {};
    }
    /// The third till has no line, is switched off so, and is found again after so long.
    void forgetTill(milliseconds time) {
        PlayedTill& till = *business_.tills()[2];
        till.line().firewall = [](const HttpCall& call) -> std::optional<HttpAnswer> {
            const bool isOwn = call.url.port() == QUrl(PlayedLine::taxServiceUrl()).port();
            return isOwn ? std::nullopt : std::optional(HttpAnswer{503, {}, {}});
        };
        pass(20min);
        till.switchOff();
        pass(10min);
        business_.closeUntil(now() + time);
        till.line().firewall = {};
        for (const auto& each : business_.tills())
            signIn(*each);
    }
    /// Until nothing waits any more.
    milliseconds timeToSend() {
        const Instant start = now();
        const auto hasSent = [](const auto& till) { return till->till().sync().summary()->pending == 0; };
        while (!std::ranges::all_of(business_.tills(), hasSent) && now() - start < 1h)
            business_.pass(10s);
        return now() - start;
    }
    void check() {
        Evening::check();
        for (const auto& till : business_.tills()) {
            checkCatalogue(*till);
            checkMembers(*till);
        }
    }

  private:
    void changePrice(PlayedTill& till) {
        if (till.number() != 1) return;
        Product product = till.product(anyOf(dishes_ + goods_));
        product.price = Tugriks(500 * (4 + upTo(40)));
        note(till, u"changes a price"_s, product.name);
        till->catalog().products().save(product);
    }

    // Sold before the server has heard of it.
    void addGood(PlayedTill& till) {
        if (till.number() != 1) return;
        Product product = till.product(goods_.front());
        product.id.clear();
        product.name = u"Шинэ бараа %1"_s.arg(++added_);
        product.sku = u"NEW-%1"_s.arg(added_);
        product.barcodes.clear();
        goods_ << till->catalog().products().save(product).id;
        note(till, u"adds a product"_s, product.name);
        till->tables().open().leave();
        order(till, {goods_.back()});
        pay(till);
    }

    void addMember(PlayedTill& till) {
        if (till.number() != 1) return;
        const QString name = u"Шинэ гишүүн %1"_s.arg(++added_);
        EXPECT_FALSE(till->members().editing().save({.name = name,
                                                     .phone = QString::number(95'000'000 + added_),
                                                     .tierId = sampleId(u"tier-guest"_s)}));
        note(till, u"adds a member"_s, name);
    }

    void sellOut(PlayedTill& till) {
        const QString dish = anyOf(dishes_);
        const bool isSoldOut = till->host().answer(SoldOutItemsQuery{})->contains(dish);
        till->host().write(SetItemSoldOutChange{{}, dish, !isSoldOut});
    }

    void checkCatalogue(PlayedTill& till) {
        for (const auto& [id, row] : business_.book().rows(u"product"_s))
            EXPECT_EQ(till.product(id).price, Tugriks(row["price_amount"].get<qint64>()))
                << till.product(id).name.toStdString();
        EXPECT_EQ(*till->host().answer(SoldOutItemsQuery{}),
                  *business_.tills()[0]->till().host().answer(SoldOutItemsQuery{}));
    }

    void checkMembers(PlayedTill& till) {
        // A till that hasn't asked for them yet reads them now.
        till->host().answer(MembersQuery{});
        business_.pass(1s);
        std::set<QString> known, there;
        for (const MemberProfile& member : *till->host().answer(MembersQuery{}))
            known.insert(member.name);
        for (const auto& [id, row] : business_.book().rows(u".customer"_s))
            there.insert(row["name"].get<QString>());
        EXPECT_EQ(known, there);
    }

    void runOutOfPaper(PlayedTill& till) {
        if (hasMuchPaper_) return;
        note(till, u"is out of paper"_s);
        till.setPaper(false);
    }

    int added_ = 0;
    bool hasMuchPaper_ = false;
};

/// ZEQ_EVENINGS: so many whole evenings, from seeds of their own.
TEST(Evening, ThreeTillsTakeNothingFromEachOther) {
    const int wanted = qEnvironmentVariableIntValue("ZEQ_EVENINGS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        ChangingEvening evening(first + quint32(round));
        evening.open();
        evening.pass(wanted > 0 ? 5h : 40min);
        evening.end();
        evening.check();
        if (testing::Test::HasFailure()) break;
    }
}

/// ZEQ_ILL_SERVERS: so many of them, each for an hour.
TEST(Evening, WhatAServerFailedAtGoesSoonAfterItIsWell) {
    constexpr const char* kinds[]{
        "order.create",         "payment.capture",    "order.complete", "stock.movement",
        "fiscal.record_filing", "table.claim",        "order_number.",  "kitchen.ticket",
        "loan.charge",          "table.update",       "loan.repayment", "table.release",
        "reservation.book",     "table.order_put",    "reservation.",   "item.",
        "\"method\":\"PUT\"",   "\"method\":\"POST\""};
    constexpr int statuses[]{400, 403, 404, 500, 502, 503, 0};
    const int wanted = qEnvironmentVariableIntValue("ZEQ_ILL_SERVERS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        const quint32 seed = first + quint32(round);
        QRandomGenerator random(seed);
        const char* kind = kinds[random.bounded(int(std::size(kinds)))];
        const int status = statuses[random.bounded(int(std::size(statuses)))];
        SCOPED_TRACE("seed " + std::to_string(seed) + ": " + kind + ' ' + std::to_string(status));
        ChangingEvening evening(seed);
        evening.open();
        evening.pass(10min);
        evening.failAt(kind, status, wanted > 0 ? 1h : 15min);
        EXPECT_LE(evening.timeToSend() / 1s, 200);
        evening.end();
        evening.check();
        if (testing::Test::HasFailure()) break;
    }
}

TEST(Evening, ATillThatWasOffForAMonthLosesNothing) {
    const quint32 seed = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    ChangingEvening evening(seed);
    evening.open();
    evening.pass(10min);
    evening.forgetTill(31 * 24h);
    evening.pass(5min);
    evening.end();
    evening.check();
}

/// ZEQ_CLOCKS: so many evenings.
TEST(Evening, ClocksThatAreSetLoseNothing) {
    constexpr milliseconds wrong[]{0h, 24h, -24h, 1h, -1h, 0h, 7min, -7min, 24h * 31, -24h * 400};
    const int wanted = qEnvironmentVariableIntValue("ZEQ_CLOCKS");
    const quint32 first = qEnvironmentVariableIntValue("ZEQ_EVENING_SEED");
    for (int round = 0; round < std::max(wanted, 1); ++round) {
        SCOPED_TRACE("seed " + std::to_string(first + quint32(round)));
        QRandomGenerator random(first + quint32(round));
        ChangingEvening evening(first + quint32(round));
        evening.open();
        std::string story;
        for (int turn = 0; turn < (wanted > 0 ? 12 : 3); ++turn) {
            evening.pass(1min * random.bounded(wanted > 0 ? 20 : 6));
            const milliseconds ahead = wrong[random.bounded(int(std::size(wrong)))];
            story += std::to_string(ahead / 1min) + ' ';
            evening.setClocks(ahead);
        }
        SCOPED_TRACE(story);
        evening.pass(10min);
        evening.setClocks(0h);
        evening.mendLines();
        EXPECT_LE(evening.timeToSend() / 1s, 200);
        evening.end();
        evening.check();
        if (testing::Test::HasFailure()) break;
    }
}

}  // namespace
}  // namespace zeq
