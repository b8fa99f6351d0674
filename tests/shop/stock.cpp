#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

namespace {

Millionths quantityOf(const Json& object, const char* key) {
    auto quantity = parseDecimalMillionths(textOf(object, key));
    if (!quantity) throw Refused{400, u"inventory.quantity"_s, textOf(object, key)};
    return *quantity;
}

Json addStock(Ask& ask, const QString& product, const QString& storage, Millionths change) {
    needed(ask, "product", product);
    needed(ask, "storage", storage);
    QString id = derivedId(storage + product);
    const Json* found = ask.book().find(u"stock"_s, id);
    Json level = found ? *found : Json{{"product_id", product}, {"storage_id", storage}, {"quantity", "0"}};
    level["quantity"] = formatMillionths(quantityOf(level, "quantity") + change);
    ask.book().put(u"stock"_s, id, level);
    return *ask.book().find(u"stock"_s, id);
}

Json move(Ask& ask) {
    const Json movements = ask.body.value("movements", Json::array());
    for (const Json& movement : movements) {
        needed(ask, "product", textOf(movement, "product_id"));
        needed(ask, "storage", textOf(movement, "storage_id"));
        quantityOf(movement, "delta");
        if (textOf(movement, "source_type") == u"order"_s)
            needed(ask, ".order", textOf(movement, "source_id"));
    }
    Json levels = Json::array();
    for (const Json& movement : movements)
        levels.push_back(addStock(ask, textOf(movement, "product_id"), textOf(movement, "storage_id"),
                                  quantityOf(movement, "delta")));
    return {{"levels", levels}};
}

// Transfers. What is sent leaves at once, what arrives comes in with each receipt.

Json createTransfer(Ask& ask, const char* kind) {
    needed(ask, "storage", ask.text("from_storage_id"));
    needed(ask, "storage", ask.text("to_storage_id"));
    Json lines = Json::array();
    for (const Json& line : ask.body.value("lines", Json::array()))
        lines.push_back({{"product_id", line.at("product_id")},
                         {"quantity_requested", line.at("quantity")},
                         {"quantity_dispatched", "0"},
                         {"quantity_received", "0"},
                         {"discrepancy_note", ""}});
    return keepRecord(ask, kind, ask.text("id"),
                      {{"reference", ask.text("reference")},
                       {"from_storage_id", ask.text("from_storage_id")},
                       {"to_storage_id", ask.text("to_storage_id")},
                       {"status", "draft"},
                       {"note", ask.text("note")},
                       {"lines", lines},
                       {"created_at", isoText(ask.occurredAt)}});
}

Json transferIn(Ask& ask, const char* kind, std::initializer_list<const char*> states) {
    Json transfer = needed(ask, kind, ask.parts[0]);
    if (std::ranges::find(states, transfer["status"]) == states.end())
        throw Refused{409, u"inventory.transfer_state"_s};
    return transfer;
}

Json dispatchTransfer(Ask& ask, const char* kind) {
    Json transfer = transferIn(ask, kind, {"draft"});
    for (Json& line : transfer["lines"]) {
        line["quantity_dispatched"] = line["quantity_requested"];
        addStock(ask, textOf(line, "product_id"), textOf(transfer, "from_storage_id"),
                 -quantityOf(line, "quantity_requested"));
    }
    transfer.update({{"status", "dispatched"}, {"dispatched_at", isoText(ask.occurredAt)}});
    return keepRecord(ask, kind, ask.parts[0], transfer);
}

Json receiveTransfer(Ask& ask, const char* kind) {
    Json transfer = transferIn(ask, kind, {"dispatched", "partially_received"});
    for (const Json& arrival : ask.body.value("lines", Json::array()))
        for (Json& line : transfer["lines"]) {
            if (line["product_id"] != arrival.at("product_id")) continue;
            Millionths quantity = quantityOf(arrival, "quantity");
            line["quantity_received"] = formatMillionths(quantityOf(line, "quantity_received") + quantity);
            line["discrepancy_note"] = textOf(arrival, "discrepancy_note");
            addStock(ask, textOf(line, "product_id"), textOf(transfer, "to_storage_id"), quantity);
        }
    bool whole = ask.body.value("complete", false);
    transfer["status"] = whole ? "received" : "partially_received";
    transfer["last_received_at"] = isoText(ask.occurredAt);
    if (whole) transfer["received_at"] = isoText(ask.occurredAt);
    return keepRecord(ask, kind, ask.parts[0], transfer);
}

/// What is still on its way goes back to where it came from.
Json cancelTransfer(Ask& ask, const char* kind) {
    Json transfer = transferIn(ask, kind, {"draft", "dispatched", "partially_received"});
    for (const Json& line : transfer["lines"]) {
        Millionths away = quantityOf(line, "quantity_dispatched") - quantityOf(line, "quantity_received");
        if (!away.isZero())
            addStock(ask, textOf(line, "product_id"), textOf(transfer, "from_storage_id"), away);
    }
    transfer.update({{"status", "cancelled"},
                     {"cancelled_at", isoText(ask.occurredAt)},
                     {"cancelled_reason", ask.text("reason")}});
    return keepRecord(ask, kind, ask.parts[0], transfer);
}

Json createReceipt(Ask& ask, const char* kind) {
    needed(ask, "storage", ask.text("destination_storage_id"));
    Json lines = Json::array();
    for (const Json& line : ask.body.value("lines", Json::array()))
        lines.push_back({{"product_id", line.at("product_id")},
                         {"quantity_received", line.at("quantity")},
                         {"unit_cost_amount", moneyOf(line, "unit_cost")}});
    Json receipt = ask.body;
    receipt.update({{"status", "draft"}, {"lines", lines}});
    return keepRecord(ask, kind, ask.text("id"), receipt);
}

Json finalizeReceipt(Ask& ask, const char* kind) {
    Json receipt = needed(ask, kind, ask.parts[0]);
    if (receipt["status"] != "draft") throw Refused{409, u"inventory.receipt_finalized"_s};
    receipt.update({{"status", "finalized"}, {"finalized_by", ask.actor()}});
    if (!ask.body.value("stock_moved_by_till", false))
        for (const Json& line : receipt["lines"])
            addStock(ask, textOf(line, "product_id"), textOf(receipt, "destination_storage_id"),
                     quantityOf(line, "quantity_received"));
    return keepRecord(ask, kind, ask.parts[0], receipt);
}

// Counts. Every counter reports its whole quantity of a product; the newest report of each counts.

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

Json finishCount(Ask& ask, const char* kind) {
    Json count = openCount(ask, kind);
    bool full = ask.text("mode") == u"full"_s;
    for (const auto& [product, opening] : count["opening"].items()) {
        auto counted = countedByAll(count, product);
        if (!counted && !full) continue;
        QString id = QString::fromStdString(product);
        const Json* level = ask.book().find(u"stock"_s, derivedId(textOf(count, "storage_id") + id));
        Millionths difference = counted.value_or(Millionths()) - quantityOf(*level, "quantity");
        if (!difference.isZero()) addStock(ask, id, textOf(count, "storage_id"), difference);
    }
    count.update({{"status", "finished"}, {"mode", ask.text("mode")}});
    return keepRecord(ask, kind, ask.parts[0], count);
}

Json cancelCount(Ask& ask, const char* kind) {
    Json count = openCount(ask, kind);
    count["status"] = "cancelled";
    return keepRecord(ask, kind, ask.parts[0], count);
}

Json readSheet(Ask& ask, const char* kind) {
    const Json& count = needed(ask, kind, ask.parts[0]);
    std::string own = ask.query[u"counter_id"_s].toStdString();
    Json rows = Json::array();
    for (const auto& [product, opening] : count["opening"].items()) {
        const Json* item = ask.book().find(u"product"_s, QString::fromStdString(product));
        auto counted = countedByAll(count, product);
        if (!item || (!counted && quantityOf(count["opening"], product.c_str()).isZero())) continue;
        Millionths expected = quantityOf(count["opening"], product.c_str());
        auto mine =
            count["counters"].contains(own) ? countedBy(count["counters"][own], product) : std::nullopt;
        Json row{{"product_id", product},
                 {"name", (*item)["name"]},
                 {"sku", (*item)["sku"]},
                 {"barcode", ""},
                 {"unit", (*item)["unit"]},
                 {"cost_amount", item->value("cost_amount", Json())},
                 {"opening", opening},
                 {"in", "0"},
                 {"out", "0"},
                 {"closing", opening},
                 {"expected", opening},
                 {"moved", false}};
        if (counted)
            row.update({{"counted", formatMillionths(*counted)},
                        {"difference", formatMillionths(*counted - expected)}});
        if (mine) row["mine"] = formatMillionths(*mine);
        if (count["status"] == "finished" && counted && *counted != expected)
            row["movement_id"] = derivedId(textOf(count, "id") + QString::fromStdString(product));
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
    {"POST", "/inventory/transfers", "inventory.transfer", createTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/dispatch", "inventory.transfer", dispatchTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/receive", "inventory.transfer", receiveTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/cancel", "inventory.transfer", cancelTransfer, "transfer"},
    {"POST", "/inventory/goods-receipts", "purchasing.write", createReceipt, "goods_receipt"},
    {"POST", "/inventory/goods-receipts/*/finalize", "purchasing.write", finalizeReceipt, "goods_receipt"},
    {"POST", "/counts", "inventory.adjust", startCount, ".count"},
    {"PUT", "/counts/*/till-lines", "", takeLines, ".count"},
    {"POST", "/counts/*/finish", "inventory.adjust", finishCount, ".count"},
    {"POST", "/counts/*/cancel", "inventory.adjust", cancelCount, ".count"},
    {"GET", "/counts/terminal/*/sheet", "", readSheet, ".count"},
};

constexpr Operation operations[] = {{"stock.movement", move}};

}  // namespace

std::span<const Endpoint> stockEndpoints() {
    return endpoints;
}
std::span<const Operation> stockOperations() {
    return operations;
}

}  // namespace zeq::shop
