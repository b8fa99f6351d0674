#include "app/core/text.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"
#include "tests/shop/stock.h"

namespace zeq::shop {

namespace {

Json startCount(Ask& ask, const char* kind) {
    needed(ask, "storage", ask.text("storage_id"));
    Json count = ask.body;
    count.update(
        {{"status", "open"}, {"mode", nullptr}, {"counters", Json::object()}, {"opening", Json::object()}});
    for (const auto& [id, level] : ask.book().rows(u"stock"_s))
        if (level["storage_id"] == count["storage_id"])
            count["opening"][level["product_id"].get<std::string>()] = level["quantity"];
    return keepRecord(ask, kind, ask.text("id"), count);
}

Json openCount(Ask& ask, const char* kind) {
    Json count = needed(ask, kind, ask.parts[0]);
    if (count["status"] != "open") throw Refused{409, u"counts.closed"_s};
    return count;
}

/// Each counter reports its whole quantity of a product; the newest report of each counts.
Json takeLines(Ask& ask, const char* kind) {
    Json count = openCount(ask, kind);
    Json& counter = count["counters"][ask.text("counter_id").toStdString()];
    if (counter.is_null()) counter = {{"kind", "till"}, {"lines", Json::object()}};
    counter["name"] = ask.text("counter_name");
    for (const Json& line : ask.body.value("lines", Json::array())) {
        QString key =
            textOf(line, "product_id").isEmpty() ? textOf(line, "code") : textOf(line, "product_id");
        Json& known = counter["lines"][key.toStdString()];
        if (known.is_null() || integerOf(known, "seq") < integerOf(line, "seq")) known = line;
    }
    return keepRecord(ask, kind, ask.parts[0], count);
}

std::optional<Millionths> countedBy(const Json& counter, const std::string& product) {
    auto line = counter["lines"].find(product);
    if (line == counter["lines"].end()) return {};
    Millionths quantity = quantityOf(*line, "quantity");
    if (quantity.isZero() && !line->value("zero", false)) return {};
    return quantity;
}

std::optional<Millionths> countedByAll(const Json& count, const std::string& product) {
    std::optional<Millionths> sum;
    for (const auto& [id, counter] : count["counters"].items())
        if (auto quantity = countedBy(counter, product)) sum = sum.value_or(Millionths()) + *quantity;
    return sum;
}

/// What should lie there: the level now, or as it was when the count ended.
Millionths expectedOf(const Ask& ask, const Json& count, const std::string& product) {
    if (count.contains("expected")) return quantityOf(count["expected"], product.c_str());
    QString id = derivedId(textOf(count, "storage_id") + QString::fromStdString(product));
    const Json* level = ask.book().find(u"stock"_s, id);
    return level ? quantityOf(*level, "quantity") : Millionths();
}

Json finishCount(Ask& ask, const char* kind) {
    Json count = openCount(ask, kind);
    bool full = ask.text("mode") == u"full"_s;
    Json expected = Json::object();
    for (const auto& [product, opening] : count["opening"].items()) {
        Millionths level = expectedOf(ask, count, product);
        expected[product] = formatMillionths(level);
        auto counted = countedByAll(count, product);
        if (!counted && !full) continue;
        Millionths difference = counted.value_or(Millionths()) - level;
        if (!difference.isZero())
            addStock(ask, QString::fromStdString(product), textOf(count, "storage_id"), difference,
                     u"recount"_s);
    }
    count.update({{"status", "finished"}, {"mode", ask.text("mode")}, {"expected", expected}});
    return keepRecord(ask, kind, ask.parts[0], count);
}

Json cancelCount(Ask& ask, const char* kind) {
    Json count = openCount(ask, kind);
    count["status"] = "cancelled";
    return keepRecord(ask, kind, ask.parts[0], count);
}

QString barcodeOf(const Ask& ask, const QString& product) {
    for (const auto& [id, barcode] : ask.book().rows(u"barcode"_s))
        if (textOf(barcode, "product_id") == product && barcode.value("is_primary", false))
            return textOf(barcode, "code");
    return {};
}

Json sheetRow(const Ask& ask, const Json& count, const std::string& product) {
    QString id = QString::fromStdString(product);
    const Json& item = *ask.book().find(u"product"_s, id);
    Millionths opening = quantityOf(count["opening"], product.c_str());
    Millionths expected = expectedOf(ask, count, product);
    Millionths change = expected - opening;
    Json row{{"product_id", product},
             {"name", item["name"]},
             {"sku", item["sku"]},
             {"barcode", barcodeOf(ask, id)},
             {"unit", item["unit"]},
             {"cost_amount", item.value("cost_amount", Json())},
             {"opening", formatMillionths(opening)},
             {"in", formatMillionths(std::max(change, Millionths()))},
             {"out", formatMillionths(std::max(-change, Millionths()))},
             {"closing", formatMillionths(expected)},
             {"expected", formatMillionths(expected)},
             {"moved", !change.isZero()}};
    auto counted = countedByAll(count, product);
    if (!counted) return row;
    row["counted"] = formatMillionths(*counted);
    row["difference"] = formatMillionths(*counted - expected);
    if (count["status"] == "finished" && *counted != expected)
        row["movement_id"] = derivedId(textOf(count, "id") + id);
    return row;
}

Json readSheet(Ask& ask, const char* kind) {
    const Json& count = needed(ask, kind, ask.parts[0]);
    std::string own = ask.query[u"counter_id"_s].toStdString();
    Json rows = Json::array();
    for (const auto& [product, opening] : count["opening"].items()) {
        if (!ask.book().find(u"product"_s, QString::fromStdString(product))) continue;
        Json row = sheetRow(ask, count, product);
        if (count["counters"].contains(own))
            if (auto mine = countedBy(count["counters"][own], product)) row["mine"] = formatMillionths(*mine);
        rows.push_back(row);
    }
    Json counters = Json::array();
    for (const auto& [id, counter] : count["counters"].items())
        counters.push_back({{"id", id},
                            {"name", counter["name"]},
                            {"kind", counter["kind"]},
                            {"lines", counter["lines"].size()},
                            {"last_seen_at", isoText(now())}});
    return {{"count", {{"status", count["status"]}, {"mode", count["mode"]}}},
            {"rows", rows},
            {"unknown", Json::array()},
            {"counters", counters}};
}

constexpr Endpoint endpoints[] = {
    {"POST", "/counts", "inventory.adjust", startCount, ".count"},
    {"PUT", "/counts/*/till-lines", "", takeLines, ".count"},
    {"POST", "/counts/*/finish", "inventory.adjust", finishCount, ".count"},
    {"POST", "/counts/*/cancel", "inventory.adjust", cancelCount, ".count"},
    {"GET", "/counts/terminal/*/sheet", "", readSheet, ".count"},
};

}  // namespace

std::span<const Endpoint> countEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
