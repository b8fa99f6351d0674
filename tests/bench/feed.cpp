/*
 * Plays the sync server from memory, so that a till can pull, push and list customers without a
 * network call. While the feed is open, send() keeps three paths for itself and answers them on a
 * worker; every other call goes on to HttpClient. A pull numbers its records from 0, and change()
 * turns each number into an entity of one of four kinds. A cursor is simply the number of the next
 * record.
 */
#include "tests/bench/feed.h"

#include <QUrlQuery>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/sample/sample_business.h"

namespace zeq::bench {

namespace {

// The price doubles as the version, so a product sent again at a later price also has a higher
// version.
Json product(int number, qint64 price) {
    return {{"kind", "good"},
            {"sku", QString::number(number)},
            {"name", u"Сүүтэй кофе, том аяга %1"_s.arg(number)},
            {"description", "Шинэ сүү, хоёр шот эспрессо"},
            {"category_id", Feed::productId(number % 40)},
            {"supplier_id", nullptr},
            {"tax_category_id", sample::sampleId(u"tax-vat"_s)},
            {"unit", "pcs"},
            {"price_amount", price},
            {"price_currency", "MNT"},
            {"price_exponent", 0},
            {"cost_amount", 8'000},
            {"track_stock", true},
            {"active", true},
            {"classification_code", "2111200"},
            {"tag_ids", Json::array({Feed::productId(2)})},
            {"version", price},
            {"updated_at", "2026-05-01T08:00:00.250Z"}};
}

Json barcode(int number) {
    // Eleven padded digits behind 29 make a code of 13: number 42 gives 2900000000042.
    return {{"code", u"29%1"_s.arg(number, 11, 10, QChar(u'0'))},
            {"product_id", Feed::productId(number)},
            {"is_primary", true},
            {"created_at", "2026-05-01T08:00:00Z"}};
}

Json stock(int number, qint64 version) {
    return {{"product_id", Feed::productId(number)},
            {"storage_id", Feed::productId(1)},
            {"quantity", QString::number(version % 100)},
            {"version", version},
            {"updated_at", "2026-05-01T08:00:00Z"}};
}

Json credit(qint64 balance) {
    return {{"loan_enabled", true},
            {"credit_limit_minor", 500'000},
            {"balance_minor", balance},
            {"entry_count", 3},
            {"currency", "MNT"}};
}

Json change(int place, qint64 price) {
    constexpr int products = Feed::products;
    // Kinds come in blocks of 50 000: place 120 007 is kind 2 and number 20 007, so the stock of
    // that product. Places from 150 000 on are members' credit.
    const int number = place % products, kind = place / products;
    constexpr const char* kinds[] = {"product", "barcode", "stock", "customer_loan_balance"};
    // One member in 200 has a balance; for the others number % 200 isn't zero, and they owe 0.
    Json entity = kind == 0   ? product(number, price)
                  : kind == 1 ? barcode(number)
                  : kind == 2 ? stock(number, price)
                              : credit(number % 200 ? 0 : price);
    const QString id = Feed::productId(number);
    // A barcode, a stock level or a credit gets the same id as its product or member, so only the
    // entity type tells them apart.
    entity["id"] = id;
    return {{"seq", place},
            {"entity_type", kinds[kind]},
            {"entity_id", id},
            {"op", "insert"},
            {"entity", std::move(entity)}};
}

/// Two hundred of them.
QByteArray membersPage(int from) {
    Json members = Json::array();
    // The page from 19 800 ends at 20 000, where next_cursor becomes null and the list is over.
    const int next = std::min(from + 200, Feed::members);
    for (int number = from; number < next; ++number)
        members.push_back(Feed::member(number));
    return jsonBytes({{"customers", members},
                      {"next_cursor", next < Feed::members ? Json(QString::number(next)) : Json()}});
}

/// Each operation is taken; sales get their order, and goods their stock.
Json answerTo(const Json& operation) {
    // An operation without movements gets an empty list of levels.
    Json levels = Json::array();
    for (const Json& movement : operation.at("payload").value("movements", Json::array())) {
        levels.push_back({{"product_id", movement.at("product_id")},
                          {"storage_id", movement.at("storage_id")},
                          {"quantity", "7"},
                          {"version", 2}});
    }
    return {{"operation_id", operation.at("operation_id")},
            {"status", "accepted"},
            {"response", {{"order_id", operation.at("operation_id")}, {"levels", levels}}}};
}

}  // namespace

QString Feed::productId(int number) {
    // Twelve padded digits keep the shape of a UUID, and the fixed beginning lets a query pick out
    // this feed's rows by prefix.
    return u"018f0000-0000-7000-8000-%1"_s.arg(number, 12, 10, QChar(u'0'));
}

Json Feed::member(int number) {
    return {{"id", productId(number)},
            {"name", u"Гишүүн %1"_s.arg(number * 7919 % members)},
            {"phone", QString::number(99'000'000 + number)},
            {"email", nullptr},
            {"kind", "person"},
            {"active", true},
            {"version", 1}};
}

QByteArray Feed::page(int since) {
    // Raised once for each page, so a record pulled again differs from the one the till has.
    ++price_;
    Json changes = Json::array();
    const int next = std::min(since + pageSize, end);
    for (int number = since; number < next; ++number)
        changes.push_back(change(number, price_));
    return jsonBytes(
        {{"changes", changes}, {"next_cursor", QString::number(next)}, {"has_more", next < end}});
}

QByteArray Feed::answerToPush(const QByteArray& body) const {
    Json results = Json::array();
    const Json asked = *parseJson(body);
    for (const Json& operation : asked.at("operations")) {
        // Counts the results so far in this push: with 50, operations 0, 50, 100 and so on are
        // refused, and so the first of each push. The test for 0 comes first, as it would be the
        // divisor.
        if (refusedOf > 0 && results.size() % size_t(refusedOf) == 0) {
            results.push_back({{"operation_id", operation.at("operation_id")},
                               {"status", "rejected"},
                               {"reason_code", "product.not_found"},
                               {"reason_message", "The product isn't there."}});
        } else {
            results.push_back(answerTo(operation));
        }
    }
    return jsonBytes({{"results", results}});
}

HttpAnswer Feed::answer(const HttpCall& call) {
    const QUrlQuery query(call.url);
    if (call.url.path() == u"/v1/sync/push") return {200, {}, answerToPush(call.body)};
    if (call.url.path() == u"/v1/customers")
        return {200, {}, membersPage(query.queryItemValue(u"cursor"_s).toInt())};
    // Without a since the text is empty and toInt() gives 0, so the pull begins at the first
    // record.
    return {200, {}, page(query.queryItemValue(u"since"_s).toInt())};
}

Task<HttpAnswer> Feed::send(HttpCall call, HttpLimits limits) {
    static const QStringList own{u"/v1/sync/pull"_s, u"/v1/sync/push"_s, u"/v1/customers"_s};
    if (!isOpen || !own.contains(call.url.path()))
        co_return co_await HttpClient::send(std::move(call), limits);
    // The call moves into the lambda, but the feed is only pointed at and must outlive the wait.
    // The worker is where page() raises price_.
    const auto work = [this, call = std::move(call)] { return answer(call); };
    co_return co_await onWorker(work);
}

}  // namespace zeq::bench
