/*
 * Runs stock counts, from the opening levels through the counters' reports to the correction of
 * the stock. A count is one record: "opening" holds the levels at its start, "moves" the stock
 * changes since, and "counters" what each till or phone reported. A product's difference is the
 * sum reported by all counters less the level by the books at the time of the last report, so
 * selling can go on during the count. noteForCounts must therefore hear of stock changes while a
 * count is open; finishCount writes the differences, and readSheet shows them on the way.
 */
#include "tests/shop/counts.h"

#include "app/core/search_text.h"
#include "app/core/text.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"
#include "tests/shop/stock.h"

namespace zeq::shop {

namespace {

constexpr const char* kind = ".count";

// Takes the snapshot that the later arithmetic starts from.
Json startCount(Ask& ask, const char*) {
    needed(ask, "storage", ask.text("storage_id"));
    Json count = ask.body;
    // Set after the body is copied, so the body cannot bring a status or lines of its own.
    count.update({{"status", "open"},
                  {"mode", nullptr},
                  {"counters", Json::object()},
                  {"moves", Json::object()},
                  {"opening", Json::object()}});
    // Tracked products start at "0", and the storage's stock rows then overwrite that. A product
    // without a row is thus still part of the count, with an opening of 0.
    for (const auto& [id, product] : ask.book().rows(u"product"_s))
        if (product.value("track_stock", false)) count["opening"][id.toStdString()] = "0";
    for (const auto& [id, level] : ask.book().rows(u"stock"_s))
        if (level["storage_id"] == count["storage_id"])
            count["opening"][level["product_id"].get<std::string>()] = level["quantity"];
    return keepRecord(ask, kind, ask.text("id"), count);
}

// Returns a copy of the record, so a caller has to store its changes with keepRecord. A finished
// or cancelled count is refused with 409.
Json openCount(Ask& ask) {
    Json count = needed(ask, kind, ask.parts[0]);
    if (count["status"] != "open") throw Refused{409, u"counts.closed"_s};
    return count;
}

/// Each counter reports its whole quantity of a product; the newest report of each counts.
void takeLine(Json& counter, Json line, Instant at) {
    const QString product = textOf(line, "product_id");
    // Lines are keyed by product id, or by the code itself when no product is known. A key seen
    // for the first time gives null here and takes the line whatever its seq.
    Json& known = counter["lines"][(product.isEmpty() ? textOf(line, "code") : product).toStdString()];
    // Reports that come late or twice are dropped: after seq 7, a 5 or another 7 changes nothing,
    // and 8 replaces the whole line.
    if (!known.is_null() && integerOf(known, "seq") >= integerOf(line, "seq")) return;
    line["at"] = isoText(at);
    known = std::move(line);
}

Json takeLines(Ask& ask, const char*) {
    Json count = openCount(ask);
    Json& counter = count["counters"][ask.text("counter_id").toStdString()];
    // A counter comes into being with its first report, while its name is refreshed by each one.
    if (counter.is_null()) counter = {{"kind", "till"}, {"lines", Json::object()}};
    counter["name"] = ask.text("counter_name");
    for (const Json& line : ask.body.value("lines", Json::array()))
        takeLine(counter, line, ask.occurredAt);
    return keepRecord(ask, kind, ask.parts[0], count);
}

// Empty means not counted, which is not the same as counted as zero: a quantity of 0 holds only if
// the line says "zero".
std::optional<Millionths> countedBy(const Json& counter, const std::string& key) {
    auto line = counter["lines"].find(key);
    if (line == counter["lines"].end()) return {};
    Millionths quantity = quantityOf(*line, "quantity");
    if (quantity.isZero() && !line->value("zero", false)) return {};
    return quantity;
}

struct Counted {
    std::optional<Millionths> quantity;
    /// Of the last report.
    QString at;
};

// Adds up the counters: 3 from a till at 10:00 and 2 from a phone at 10:05 give 5 as of 10:05.
// With no report, quantity and at both stay empty.
Counted countedByAll(const Json& count, const std::string& key) {
    Counted all;
    for (const auto& [id, counter] : count["counters"].items()) {
        const auto quantity = countedBy(counter, key);
        if (!quantity) continue;
        all.quantity = all.quantity.value_or(Millionths()) + *quantity;
        // countedBy has found the key already, which matters because reading a missing key of a
        // const Json is not allowed.
        all.at = std::max(all.at, textOf(counter["lines"][key], "at"));
    }
    return all;
}

/// What lay there at that time by the books; an empty one: now.
Millionths levelAt(const Json& count, const std::string& product, const QString& at) {
    // With an opening of 10, a sale of 2 at 10:00 and one of 1 at 10:10, the level at 10:05 is 8
    // and the level now is 7.
    Millionths level = quantityOf(count["opening"], product.c_str());
    const auto moves = count["moves"].find(product);
    if (moves == count["moves"].end()) return level;
    for (const Json& move : *moves)
        if (at.isEmpty() || textOf(move, "at") <= at) level += quantityOf(move, "change");
    return level;
}

// Opening 10, 2 sold before the report and 7 reported give 7 - 8 = -1, which is added to the
// stock. Sales after the report do not enter into the difference.
Json finishCount(Ask& ask, const char*) {
    Json count = openCount(ask);
    const bool full = ask.text("mode") == u"full"_s;
    count.update(
        {{"status", "finished"}, {"mode", ask.text("mode")}, {"finished_at", isoText(ask.occurredAt)}});
    // Stored as finished before any stock is corrected: noteForCounts adds to open counts only, so
    // the corrections cannot end up among this count's own moves.
    const Json result = keepRecord(ask, kind, ask.parts[0], count);
    for (const auto& [product, opening] : count["opening"].items()) {
        const Counted counted = countedByAll(count, product);
        const bool isThere = ask.book().find(u"product"_s, QString::fromStdString(product));
        // Products no longer in the book are passed over. One that nobody counted is left alone
        // too, unless the count is full, where it counts as 0 and its whole level is taken off.
        if (!isThere || (!counted.quantity && !full)) continue;
        const Millionths difference =
            counted.quantity.value_or(Millionths()) - levelAt(count, product, counted.at);
        if (!difference.isZero())
            addStock(ask, QString::fromStdString(product), textOf(count, "storage_id"), difference,
                     u"recount"_s);
    }
    return result;
}

// The reports stay in the record, but no stock is changed.
Json cancelCount(Ask& ask, const char*) {
    Json count = openCount(ask);
    count["status"] = "cancelled";
    return keepRecord(ask, kind, ask.parts[0], count);
}

// "closing" is the level with all moves noted, "expected" the one at the time of the last report;
// they differ when stock moved after that.
Json sheetRow(const Json& count, const std::string& product, const Json& item) {
    const Millionths opening = quantityOf(count["opening"], product.c_str());
    const Millionths closing = levelAt(count, product, {});
    // The net change, so "in" and "out" are never both above zero: 5 received and 2 sold show as 3
    // in and 0 out.
    const Millionths change = closing - opening;
    const Counted counted = countedByAll(count, product);
    const Millionths expected = levelAt(count, product, counted.at);
    Json row{{"product_id", product},
             {"name", item["name"]},
             {"sku", item["sku"]},
             {"unit", item["unit"]},
             {"cost_amount", item.value("cost_amount", Json())},
             {"opening", formatMillionths(opening)},
             {"in", formatMillionths(std::max(change, Millionths()))},
             {"out", formatMillionths(std::max(-change, Millionths()))},
             {"closing", formatMillionths(closing)},
             {"expected", formatMillionths(expected)},
             {"moved", !change.isZero()}};
    const bool isFinished = count["status"] == "finished", isFull = count["mode"] == "full";
    if (counted.quantity) row["counted"] = formatMillionths(*counted.quantity);
    // An uncounted product has a difference only once a full count is finished, as in finishCount;
    // before that it may still be counted.
    if (!counted.quantity && !(isFinished && isFull)) return row;
    const Millionths difference = counted.quantity.value_or(Millionths()) - expected;
    row["difference"] = formatMillionths(difference);
    if (isFinished && !difference.isZero())
        row["movement_id"] = derivedId(textOf(count, "id") + QString::fromStdString(product));
    return row;
}

/// Codes that belong to no product.
Json unknownCodes(const Json& count) {
    // The set merges a code reported by several counters into one entry, whose quantity
    // countedByAll then sums.
    std::set<std::string> keys;
    for (const auto& [id, counter] : count["counters"].items())
        for (const auto& [key, line] : counter["lines"].items())
            if (textOf(line, "product_id").isEmpty()) keys.insert(key);
    Json codes = Json::array();
    for (const std::string& key : keys)
        if (const auto quantity = countedByAll(count, key).quantity)
            codes.push_back({{"code", key}, {"quantity", formatMillionths(*quantity)}});
    return codes;
}

// Changes nothing in the book; the counter_id in the query picks whose own quantities appear as
// "mine".
Json readSheet(Ask& ask, const char*) {
    const Json& count = needed(ask, kind, ask.parts[0]);
    const std::string own = ask.query[u"counter_id"_s].toStdString();
    std::map<std::string, Json> barcodes;
    for (const auto& [id, barcode] : ask.book().rows(u"barcode"_s))
        if (barcode.value("is_primary", false))
            barcodes[textOf(barcode, "product_id").toStdString()] = barcode["code"];
    std::vector<Json> rows;
    for (const auto& [product, opening] : count["opening"].items()) {
        const Json* item = ask.book().find(u"product"_s, QString::fromStdString(product));
        if (!item) continue;
        Json row = sheetRow(count, product, *item);
        // A product without a primary barcode gets a null here, since the map creates the missing
        // entry.
        row["barcode"] = barcodes[product];
        if (count["counters"].contains(own))
            if (auto mine = countedBy(count["counters"][own], product)) row["mine"] = formatMillionths(*mine);
        rows.push_back(std::move(row));
    }
    std::ranges::sort(rows, nameIsBefore, [](const Json& row) { return textOf(row, "name"); });
    Json counters = Json::array();
    for (const auto& [id, counter] : count["counters"].items())
        counters.push_back({{"id", id},
                            {"name", counter["name"]},
                            {"kind", counter["kind"]},
                            {"lines", counter["lines"].size()},
                            {"last_seen_at", isoText(now())}});
    return {{"count", {{"status", count["status"]}, {"mode", count["mode"]}}},
            {"rows", rows},
            {"unknown", unknownCodes(count)},
            {"counters", counters}};
}

// Starting, finishing and cancelling need a right; reporting lines and reading the sheet ask for
// none.
constexpr Endpoint endpoints[] = {
    {"POST", "/counts", "inventory.adjust", startCount, kind},
    {"PUT", "/counts/*/till-lines", "", takeLines, kind},
    {"POST", "/counts/*/finish", "inventory.adjust", finishCount, kind},
    {"POST", "/counts/*/cancel", "inventory.adjust", cancelCount, kind},
    {"GET", "/counts/terminal/*/sheet", "", readSheet, kind},
};

/// Changes each open count.
bool changeOpenCounts(Business& business, const std::function<void(Json& count)>& change) {
    // Loops over a copy, as put changes the rows. The result says whether a count was open, even
    // if change left it as it was.
    bool any = false;
    for (const auto& [id, count] : Book::Rows(business.book.rows(QString::fromUtf8(kind)))) {
        if (count["status"] != "open") continue;
        Json changed = count;
        change(changed);
        business.book.put(QString::fromUtf8(kind), id, changed);
        any = true;
    }
    return any;
}

}  // namespace

void noteForCounts(Ask& ask, const QString& product, const QString& storage, Millionths change) {
    changeOpenCounts(ask.business, [&](Json& count) {
        // Moves in other storages do not concern the count. The time noted is when the change
        // occurred, not when it arrived, so a sale sent late still falls on the right side of a
        // report.
        if (textOf(count, "storage_id") == storage)
            count["moves"][product.toStdString()].push_back(
                {{"at", isoText(ask.occurredAt)}, {"change", formatMillionths(change)}});
    });
}

bool wasCountedSince(Ask& ask, const QString& product, const QString& storage) {
    const std::string key = product.toStdString();
    const auto isLater = [&](const auto& entry) {
        const Json& count = entry.second;
        if (count["status"] != "finished" || textOf(count, "storage_id") != storage) return false;
        const Counted counted = countedByAll(count, key);
        // A full count also settles products nobody reported, as of its end; any other count says
        // nothing about them.
        if (!counted.quantity && count["mode"] != "full") return false;
        // For a sale at 10:00 and a report at 10:05 this is true. Equal times count as later too,
        // which agrees with levelAt, where a move at the very moment of the report is already
        // included.
        return (counted.quantity ? counted.at : textOf(count, "finished_at")) >= isoText(ask.occurredAt);
    };
    return std::ranges::any_of(ask.book().rows(QString::fromUtf8(kind)), isLater);
}

bool countByPhone(Business& business, const QString& phone, const QString& code, Millionths quantity) {
    // Stays null if nothing matches, and the line is then kept under the code. Barcodes are
    // searched after the SKUs, so a barcode wins if both fit.
    Json product;
    for (const auto& [id, item] : business.book.rows(u"product"_s))
        if (textOf(item, "sku") == code) product = id;
    for (const auto& [id, barcode] : business.book.rows(u"barcode"_s))
        if (textOf(barcode, "code") == code) product = barcode["product_id"];
    return changeOpenCounts(business, [&](Json& count) {
        Json& counter = count["counters"][derivedId(phone).toStdString()];
        if (counter.is_null()) counter = {{"kind", "phone"}, {"name", phone}, {"lines", Json::object()}};
        // The clock serves as seq, so a later report replaces an earlier one, and "zero" makes a
        // reported 0 count as such. The line goes to every open count, whatever its storage.
        takeLine(counter,
                 {{"product_id", product},
                  {"code", code},
                  {"quantity", formatMillionths(quantity)},
                  {"seq", now().time_since_epoch().count()},
                  {"zero", true}},
                 now());
    });
}

// The table has static storage, so the span stays valid after the call.
std::span<const Endpoint> countEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
