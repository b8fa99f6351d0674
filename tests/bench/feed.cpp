#include "tests/bench/feed.h"

#include <QUrlQuery>

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/sample/sample_business.h"

namespace zeq::bench {

namespace {

Json change(int number, qint64 price) {
    const QString id = Feed::productId(number);
    return {{"seq", number},
            {"entity_type", "product"},
            {"entity_id", id},
            {"op", "insert"},
            {"entity",
             {{"id", id},
              {"kind", "good"},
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
              {"updated_at", "2026-05-01T08:00:00.250Z"}}}};
}

/// Each operation is taken; sales get their order, and goods their stock.
Json answerTo(const Json& operation) {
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

QByteArray answerToPush(const QByteArray& body) {
    Json results = Json::array();
    const Json asked = *parseJson(body);
    for (const Json& operation : asked.at("operations"))
        results.push_back(answerTo(operation));
    return jsonBytes({{"results", results}});
}

}  // namespace

QString Feed::productId(int number) {
    return u"018f0000-0000-7000-8000-%1"_s.arg(number, 12, 10, QChar(u'0'));
}

QByteArray Feed::page(int since) {
    ++price_;
    Json changes = Json::array();
    const int next = std::min(since + pageSize, products);
    for (int number = since; number < next; ++number)
        changes.push_back(change(number, price_));
    return jsonBytes(
        {{"changes", changes}, {"next_cursor", QString::number(next)}, {"has_more", next < products}});
}

Task<HttpAnswer> Feed::send(HttpCall call, HttpLimits limits) {
    const QString path = call.url.path();
    const bool isPull = path == u"/v1/sync/pull", isPush = path == u"/v1/sync/push";
    if (!isOpen || !(isPull || isPush)) co_return co_await HttpClient::send(std::move(call), limits);
    const auto work = [this, call = std::move(call), isPush] {
        if (isPush) return answerToPush(call.body);
        return page(QUrlQuery(call.url).queryItemValue(u"since"_s).toInt());
    };
    co_return HttpAnswer{200, {}, co_await onWorker(work)};
}

}  // namespace zeq::bench
