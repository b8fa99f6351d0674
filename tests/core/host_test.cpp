/*
 * Tests Host with small made-up modules: how queries, commands and events find their handlers,
 * which sets of modules it refuses or leaves out, and which module owns a server path. A test
 * hands modules to start(), sends a message or asks for an owner, and compares the answer or the
 * text of the Failure that refusalOf() catches. Only the listener test moves time by hand and
 * keeps its counts in globals.
 */
#include "app/core/host.h"

#include <gtest/gtest.h>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "tests/support/flow.h"

namespace zeq {
namespace {

struct PriceQuery : HostQuery<int> {
    int pieces = 1;
};
struct SellCommand : HostCommand<QString> {
    int pieces = 1;
};
struct SoldEvent : HostEvent {
    int pieces = 1;
};

TillModule shop(const QString& id = u"shop"_s) {
    return {id, {}, {}, {answers<PriceQuery>([](const PriceQuery& query) { return query.pieces * 5; })}};
}

// "nothing" stands for work that threw nothing; an exception other than Failure passes through.
QString refusalOf(const std::function<void()>& work) {
    try {
        work();
    } catch (const Failure& failure) {
        return failure.text();
    }
    return u"nothing"_s;
}

// Takes its command by value: the coroutine's own copy outlives the pause, where a reference could
// dangle.
Task<QString> sell(SellCommand command) {
    co_await pause(1ms);
    co_return u"%1 sold"_s.arg(command.pieces);
}

TEST(Host, MessagesReachTheOneThatHandlesThem) {
    Host host;
    TillModule module = shop();
    module.handlers.push_back(carriesOut<SellCommand>(sell));
    host.start({module});
    EXPECT_EQ(host.answer(PriceQuery{{}, 3}), 15);
    EXPECT_EQ(waitFor(host.carryOut(SellCommand{{}, 2})), u"2 sold");
    // A new start replaces the former modules, so their handlers are gone.
    host.start({});
    EXPECT_EQ(refusalOf([&] { host.answer(PriceQuery{}); }), u"no started module answers PriceQuery");
    EXPECT_EQ(refusalOf([&] { waitFor(host.carryOut(SellCommand{})); }),
              u"no started module carries out SellCommand");
}

TEST(Host, WrongSetsOfModulesAreRefused) {
    const auto refusal = [](std::vector<TillModule> modules) {
        return refusalOf([&] { Host().start(modules); });
    };
    EXPECT_EQ(refusal({{u"Two Words"_s}}), u"name: one lowercase word: Two Words");
    EXPECT_EQ(refusal({shop(u"a"_s), shop(u"b"_s)}), u"PriceQuery is answered by both a and b");
    // A slash at the end doesn't make another root.
    EXPECT_EQ(refusal({{u"a"_s, {}, {{u"/v1/x"_s}}}, {u"b"_s, {}, {{u"/v1/x/"_s}}}}),
              u"/v1/x is claimed by both a and b");
    EXPECT_EQ(refusal({{u"a"_s, {}, {{u"/v2/x"_s}}}}), u"roots: a path under /v1/: /v2/x");
}

TEST(Host, AModuleWhoseNeedIsAbsentDoesNotStart) {
    // Nothing offers "missing", so c stays out, then b, which needs c, then a, which needs b. Only
    // d is left, with one page and the price 5.
    TillModule c = shop(u"c"_s);
    c.needs = {u"missing"_s};
    Host host;
    // The clash with "d" doesn't count: "c" doesn't start.
    const auto make = [](QWidget*) -> QWidget* { return nullptr; };
    // A part of "a" that needs nothing doesn't start either.
    host.start({{u"a"_s, {u"b"_s}},
                {u"b"_s, {u"c"_s}},
                c,
                shop(u"d"_s),
                {.id = u"a"_s, .pages = {{u"sell.table"_s, make}}},
                {.id = u"d"_s, .pages = {{u"stock.count"_s, make}}}});
    EXPECT_EQ(host.pages().size(), 1u);
    EXPECT_TRUE(host.page(u"stock.count"_s));
    EXPECT_EQ(host.answer(PriceQuery{}), 5);
}

TEST(Host, PathsBelongToTheLongestRoot) {
    Host host;
    host.start({{u"catalog"_s, {}, {{u"/v1/catalog"_s, u"/v1/product-library"_s}}},
                {u"stock"_s, {}, {{u"/v1/catalog/suppliers"_s}}},
                {u"stock"_s, {}, {{u"/v1/locations/storages/"_s}}},
                {u"stock"_s},
                {u"branches"_s, {}, {{u"/v1/locations"_s}}},
                {u"orders"_s}});
    const ModuleRoutes& routes = host.routes();
    // A root covers itself and what follows a slash, so /v1/catalogue isn't the catalog's. A path
    // with a query or ".." has no owner. Entries of the same name add up, as for stock, and
    // orders, which names no root, owns the path of its own id.
    const std::pair<const char*, const char*> cases[] = {
        {"/v1/catalog", "catalog"},
        {"/v1/catalog/items/7", "catalog"},
        {"/v1/catalog/suppliers", "stock"},
        {"/v1/catalog/suppliers/7", "stock"},
        {"/v1/catalogue", ""},
        {"/v1/locations/storages", "stock"},
        {"/v1/locations/9", "branches"},
        {"/v1/catalog?x=1", ""},
        {"/v1/catalog/../payments", ""},
        {"/v1/orders", "orders"},
    };
    for (const auto& [path, owner] : cases) {
        EXPECT_EQ(routes.ownerOf(QString::fromUtf8(path)), QString::fromUtf8(owner)) << path;
    }
    EXPECT_EQ(refusalOf([&] { routes.ensureMayCall(u"catalog"_s, u"/v1/catalog/suppliers"_s); }),
              u"catalog may not call /v1/catalog/suppliers (its paths: [/v1/catalog, /v1/product-library]; "
              u"owner: stock)");
    EXPECT_EQ(pathSegment(u"a/../b c"_s), u"a%2F..%2Fb%20c");
}

int heard = 0;

// The co_return is never reached but makes this a coroutine: the failure ends up in the Task, not
// at the caller of the function.
Task<> failingListener(SoldEvent event) {
    heard += event.pieces;
    throw Failure(FailureKind::state, {}, u"no"_s);
    co_return;
}

QStringList reported;

TEST(Host, AListenerThatFailsThreeTimesIsReportedOnce) {
    ManualClock clock(Instant(0ms));
    Host host;
    host.start({{u"audit"_s, {}, {}, {hears<SoldEvent>(failingListener)}}});
    setFailureReporter([](std::exception_ptr, const QString& attempt) { reported << attempt; });
    host.publish(SoldEvent{});
    EXPECT_EQ(heard, 1);
    clock.advance(200ms);
    EXPECT_EQ(heard, 2);
    // 200 + 799 is 999 ms: the third try is not yet due.
    clock.advance(799ms);
    EXPECT_EQ(heard, 2);
    clock.advance(10s);
    settle();
    EXPECT_EQ(heard, 3);
    EXPECT_EQ(reported, QStringList(u"audit after SoldEvent"_s));
    // Later tests must not write into this list.
    setFailureReporter(nullptr);
}

}  // namespace
}  // namespace zeq
