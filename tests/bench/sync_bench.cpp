#include <sqlite3.h>

#include <QTemporaryDir>
#include <QUrlQuery>

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/kit/layout/box.h"
#include "app/kit/stage.h"
#include "app/sale/ui/item_browser.h"
#include "app/sale/ui/sell_search.h"
#include "app/sync/mirror_apply.h"
#include "app/sync/sync_pull.h"
#include "app/sync/sync_push.h"
#include "tests/bench/bench.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

constexpr int products = 50'000, pageSize = 1'000;

Json change(int number) {
    const auto id = [](int number) {
        return u"018f0000-0000-7000-8000-%1"_s.arg(number, 12, 10, QChar(u'0'));
    };
    const Json entity{{"id", id(number)},
                      {"kind", "good"},
                      {"sku", QString::number(number)},
                      {"name", u"Сүүтэй кофе, том аяга %1"_s.arg(number)},
                      {"description", "Шинэ сүү, хоёр шот эспрессо"},
                      {"category_id", id(number % 40)},
                      {"supplier_id", nullptr},
                      {"tax_category_id", id(1)},
                      {"unit", "pcs"},
                      {"price_amount", 12'500},
                      {"price_currency", "MNT"},
                      {"price_exponent", 0},
                      {"cost_amount", 8'000},
                      {"track_stock", true},
                      {"active", true},
                      {"classification_code", "2111200"},
                      {"tag_ids", Json::array({id(2)})},
                      {"version", 3},
                      {"updated_at", "2026-05-01T08:00:00.250Z"}};
    return {{"seq", number},
            {"entity_type", "product"},
            {"entity_id", id(number)},
            {"op", "insert"},
            {"entity", entity}};
}

/// A server that has its whole feed ready and takes every operation.
class Feed : public HttpClient {
  public:
    Feed() {
        for (int from = 0; from < products; from += pageSize) {
            Json changes = Json::array();
            for (int i = 0; i < pageSize; ++i)
                changes.push_back(change(from + i));
            const int next = from + pageSize;
            pages_.push_back(jsonBytes({{"changes", changes},
                                        {"next_cursor", QString::number(next)},
                                        {"has_more", next < products}}));
        }
    }

    Task<HttpAnswer> send(HttpCall call, HttpLimits) override {
        // Its own work mustn't count as the till's.
        co_await pause(0ms);
        if (call.method == "POST") {
            Json results = Json::array();
            const Json body = *parseJson(call.body);
            for (const Json& operation : body.at("operations"))
                results.push_back({{"operation_id", operation["operation_id"]}, {"status", "accepted"}});
            const QByteArray answer = jsonBytes({{"results", results}});
            co_await pause(0ms);
            co_return HttpAnswer{200, {}, answer};
        }
        const int since = QUrlQuery(call.url).queryItemValue(u"since"_s).toInt();
        co_return HttpAnswer{200, {}, pages_.at(size_t(since / pageSize))};
    }

    const std::vector<QByteArray>& pages() const { return pages_; }

  private:
    std::vector<QByteArray> pages_;
};

/// The products of one file put into another by a single prepared statement, with a commit for each page.
double putBare(const QString& from, const QString& to) {
    sqlite3 *source = nullptr, *target = nullptr;
    sqlite3_open(from.toUtf8().constData(), &source);
    sqlite3_open(to.toUtf8().constData(), &target);
    sqlite3_exec(target, "PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL", nullptr, nullptr, nullptr);
    const Table& table = tableOf<MirrorProductRow>();
    sqlite3_stmt *select = nullptr, *put = nullptr;
    sqlite3_prepare_v2(source, table.selectStatement().constData(), -1, &select, nullptr);
    std::vector<sqlite3_value*> values;
    const int columns = int(table.columns().size());
    while (sqlite3_step(select) == SQLITE_ROW) {
        for (int at = 0; at < columns; ++at)
            values.push_back(sqlite3_value_dup(sqlite3_column_value(select, at)));
    }
    sqlite3_finalize(select);

    sqlite3_prepare_v2(target, table.putStatement().constData(), -1, &put, nullptr);
    const double seconds = secondsOf([&] {
        for (size_t row = 0; row < values.size() / size_t(columns); ++row) {
            if (row % pageSize == 0) sqlite3_exec(target, "BEGIN IMMEDIATE", nullptr, nullptr, nullptr);
            for (int at = 0; at < columns; ++at)
                sqlite3_bind_value(put, at + 1, values[row * size_t(columns) + size_t(at)]);
            sqlite3_step(put);
            sqlite3_reset(put);
            if (row % pageSize == pageSize - 1) sqlite3_exec(target, "COMMIT", nullptr, nullptr, nullptr);
        }
    });
    sqlite3_finalize(put);
    for (sqlite3_value* value : values)
        sqlite3_value_free(value);
    sqlite3_close(source);
    sqlite3_close(target);
    return seconds;
}

constexpr int sales = 1'000;

/// What a week off line leaves behind.
void queueSales(Database& database) {
    Json lines = Json::array();
    for (int line = 0; line < 10; ++line)
        lines.push_back(
            {{"product_id", newUuidV7()}, {"name", "Сүүтэй кофе"}, {"quantity", "1"}, {"amount", 12'500}});
    database.transaction([&] {
        for (int sale = 0; sale < sales; ++sale) {
            const QString id = newUuidV7();
            enqueueOutboxOperation(database, {u"order.create"_s, now(), {{"lines", lines}}, id, id});
            for (const char* type :
                 {"stock.movement", "payment.capture", "order.complete", "fiscal.record_filing"})
                enqueueOutboxOperation(
                    database, {QString::fromUtf8(type), now(), {{"order_id", id}, {"lines", lines}}, id});
        }
    });
}

void reportHold(const QString& what, const QString& aim, const std::function<void()>& work) {
    const HoldMeter meter;
    work();
    report(what + u", longest hold of the window"_s, meter.longest(), u"ms"_s, aim);
}

/// The selling page of a large shop, while another till changes prices.
void changePrices() {
    QTemporaryDir folder;
    SellingTill till(folder.filePath(u"shop.sqlite"_s));
    till.fill();
    till.staff.set(StaffAccess{.staffId = u"saraa"_s, .roles = {u"owner"_s}});
    for (int from = 0; from < products; from += pageSize) {
        std::vector<Json> changes;
        for (int i = 0; i < pageSize; ++i)
            changes.push_back(change(from + i));
        applySyncPullPage(till.database, parseSyncPullPage({{"changes", changes},
                                                            {"next_cursor", QString::number(from)},
                                                            {"has_more", false}}));
    }
    Theme theme(ThemeModeChoice::light);
    Stage window(theme);
    auto* page = new QWidget;
    column(page)->add(new SellSearch(till.host, {})).add(new ItemBrowser(till.host, {}), 1);
    window.setContent(page);
    window.resize(1366, 768);
    window.show();
    settle();
    double longest = 0;
    for (int round = 0; round < 20; ++round) {
        Json changed = change(round * 2'311);
        changed["entity"]["price_amount"] = 9'000 + round;
        changed["entity"]["version"] = 4 + round;
        SyncPullPage news = parseSyncPullPage(
            {{"changes", Json::array({changed})}, {"next_cursor", "n"}, {"has_more", false}});
        const HoldMeter meter;
        applySyncPullPage(till.database, std::move(news));
        const Instant end = now() + 300ms;
        while (now() < end)
            QCoreApplication::processEvents();
        longest = std::max(longest, meter.longest());
        if (till.catalog.products->find(changed["entity_id"].get<QString>())->price != Tugriks(9'000 + round))
            report(u"a price that didn't arrive"_s, round, {});
    }
    report(u"another till's price on the selling page, longest hold of the window"_s, longest, u"ms"_s,
           u"under 16"_s);
}

void run() {
    changePrices();
    QTemporaryDir folder;
    const QString ours = folder.filePath(u"ours.sqlite"_s), bare = folder.filePath(u"bare.sqlite"_s);
    Database database(ours);
    database.open();
    Database(bare).open();
    DeviceSettings settings(folder.path());
    Feed feed;
    ApiClient server(
        u"https://server.test"_s, [] { return u"credential"_s; }, feed);
    Host host;
    Turns talks;
    SyncPull pull(database, server, settings, host, talks);

    for (const char* round : {"first pull", "full resync"}) {
        const QString name = QString::fromUtf8(round);
        double seconds = 0;
        for (const QByteArray& text : feed.pages()) {
            SyncPullPage page = parseSyncPullPage(*parseJson(text));
            seconds += secondsOf([&] { applySyncPullPage(database, std::move(page)); });
        }
        const double bareSeconds = putBare(ours, bare);
        report(name + u", written"_s, products / seconds, u"rows/s"_s);
        report(name + u", written by bare statements"_s, products / bareSeconds, u"rows/s"_s);
        report(name + u", times the bare time"_s, seconds / bareSeconds, {}, u"at most 2"_s);
        beginFullResync(database);
    }
    const double pullSeconds = secondsOf([&] { waitFor(pull.pullOnce()); });
    report(u"whole pull, with the JSON read on another thread"_s, products / pullSeconds, u"rows/s"_s);
    beginFullResync(database);

    // On runs of their own: the meter keeps the window's thread busy.
    reportHold(u"pull"_s, u"at most 50"_s, [&] { waitFor(pull.pullOnce()); });

    const SecretStore secretStore(folder.path(), {});
    const QueuedSecrets secrets(secretStore);
    SyncPush push(database, server, secrets, talks);
    queueSales(database);
    const double seconds = secondsOf([&] { waitFor(push.pushOnce()); });
    report(u"push"_s, sales * 5 / seconds, u"operations/s"_s);
    queueSales(database);
    reportHold(u"push"_s, {}, [&] { waitFor(push.pushOnce()); });
}

const Topic topic("sync", run);

}  // namespace
}  // namespace zeq::bench
