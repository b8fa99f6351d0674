/*
 * Keeps the stock levels and the movements behind them, and handles transfers between storages and
 * goods receipts. Every change of a level made here goes through addStock, which writes a movement
 * and then the new level. Transfers and receipts are records with a status that decides which step
 * may follow; stock moves when a transfer is dispatched, received or cancelled and when a receipt
 * is finalized, not when either is created. Tills can also send movements of their own, as an
 * operation instead of a request.
 */
#include "tests/shop/stock.h"

#include "app/core/text.h"
#include "tests/shop/counts.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/records.h"

namespace zeq::shop {

// Refuses what it can't read instead of taking it for 0, and sends the offending text back with
// the refusal.
Millionths quantityOf(const Json& object, const char* key) {
    auto quantity = parseDecimalMillionths(textOf(object, key));
    if (!quantity) throw Refused{400, u"inventory.quantity"_s, textOf(object, key)};
    return *quantity;
}

// Books one change, below 0 for what leaves, and returns the new level. Product and storage must
// both exist. A level may fall below 0: nothing here prevents it.
Json addStock(Ask& ask, const QString& product, const QString& storage, Millionths change,
              const QString& source, const QString& reason) {
    needed(ask, "product", product);
    needed(ask, "storage", storage);
    const auto enter = [&](Millionths delta, const QString& type, const QString& why) {
        ask.book().put(u".movement"_s, newId(),
                       {{"product_id", product},
                        {"storage_id", storage},
                        {"delta", formatMillionths(delta)},
                        {"source_type", type},
                        {"reason", why},
                        {"staff_id", ask.actor()},
                        {"occurred_at", isoText(ask.occurredAt)}});
    };
    enter(change, source, reason);
    // A count made after this change has already seen its effect. Say 2 were sold, then 8 were
    // counted, and only now the sale arrives: -2 is entered, a recount of +2 cancels it, and the
    // level stays at 8. Both movements remain on record. A recount itself is exempt, else it would
    // cancel its own correction.
    if (source != u"recount"_s && wasCountedSince(ask, product, storage)) {
        enter(-change, u"recount"_s, reason);
        change = {};
    }
    // Derived from storage and product, so that the same pair leads to the same row each time and
    // never gets a second one.
    QString id = derivedId(storage + product);
    const Json* found = ask.book().find(u"stock"_s, id);
    Json level = found ? *found : Json{{"product_id", product}, {"storage_id", storage}, {"quantity", "0"}};
    // Levels are stored as decimal text, and a pair without a row starts from "0".
    level["quantity"] = formatMillionths(quantityOf(level, "quantity") + change);
    ask.book().put(u"stock"_s, id, level);
    // Gets the change that really reached the level, which is 0 if a recount cancelled it.
    noteForCounts(ask, product, storage, change);
    return *ask.book().find(u"stock"_s, id);
}

namespace {

Json move(Ask& ask) {
    const Json movements = ask.body.value("movements", Json::array());
    // The whole batch is checked before the first movement is booked, so that a bad one at the end
    // doesn't leave the ones before it applied.
    for (const Json& movement : movements) {
        needed(ask, "product", textOf(movement, "product_id"));
        needed(ask, "storage", textOf(movement, "storage_id"));
        // Called only for its refusal of an unreadable number; the value is read again when
        // booking.
        quantityOf(movement, "delta");
        if (textOf(movement, "source_type") == u"order"_s)
            needed(ask, ".order", textOf(movement, "source_id"));
        // Only adjustments need a right of their own. It is asked of the member whom the movement
        // names, if the book has them, and not of whoever sent the batch.
        if (textOf(movement, "source_type") != u"adjustment"_s) continue;
        if (const Json* staff = ask.book().find(u"staff"_s, textOf(movement, "staff_id"))) ask.staff = *staff;
        needPermission(ask, "inventory.adjust");
    }
    // One level for each movement, in their order: a product that moves twice appears twice, with
    // the level after each step.
    Json levels = Json::array();
    for (const Json& movement : movements)
        levels.push_back(addStock(ask, textOf(movement, "product_id"), textOf(movement, "storage_id"),
                                  quantityOf(movement, "delta"), textOf(movement, "source_type"),
                                  textOf(movement, "reason")));
    return {{"levels", levels}};
}

// Transfers. What is sent leaves at once, what arrives comes in with each receipt.

Json createTransfer(Ask& ask, const char* kind) {
    // The id comes from the sender, so one that is already taken is refused with 409 instead of
    // overwriting a transfer that may be under way.
    if (ask.book().find(QLatin1StringView(kind), ask.text("id"))) throw Refused{409, u"transfer.exists"_s};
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

// Gives a copy of the transfer if it is in one of these states, else refuses with 409. Changes to
// the copy count only once the caller keeps it.
Json transferIn(Ask& ask, const char* kind, std::initializer_list<const char*> states) {
    Json transfer = needed(ask, kind, ask.parts[0]);
    if (std::ranges::find(states, transfer["status"]) == states.end())
        throw Refused{409, u"inventory.transfer_state"_s};
    return transfer;
}

Json dispatchTransfer(Ask& ask, const char* kind) {
    // Only a draft can be sent, so a repeated dispatch is refused and can't take the goods out
    // twice.
    Json transfer = transferIn(ask, kind, {"draft"});
    for (Json& line : transfer["lines"]) {
        line["quantity_dispatched"] = line["quantity_requested"];
        addStock(ask, textOf(line, "product_id"), textOf(transfer, "from_storage_id"),
                 -quantityOf(line, "quantity_requested"), u"transfer"_s);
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
            // Receipts add up: 3 and then 4 of 10 sent make 7 received. The stock grows by each
            // arrival alone, not by the sum.
            line["quantity_received"] = formatMillionths(quantityOf(line, "quantity_received") + quantity);
            line["discrepancy_note"] = textOf(arrival, "discrepancy_note");
            addStock(ask, textOf(line, "product_id"), textOf(transfer, "to_storage_id"), quantity,
                     u"transfer"_s);
        }
    // The sender decides whether a transfer is complete; the quantities aren't compared. With 7 of
    // 10 received and "complete" set it ends as received, after which it can be neither received
    // again nor cancelled.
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
        // Of 10 sent and 7 received, 3 go back, and the 7 stay where they arrived. A draft has "0"
        // for both, so cancelling it moves no stock.
        Millionths away = quantityOf(line, "quantity_dispatched") - quantityOf(line, "quantity_received");
        if (!away.isZero())
            addStock(ask, textOf(line, "product_id"), textOf(transfer, "from_storage_id"), away,
                     u"transfer"_s);
    }
    transfer.update({{"status", "cancelled"},
                     {"cancelled_at", isoText(ask.occurredAt)},
                     {"cancelled_reason", ask.text("reason")}});
    return keepRecord(ask, kind, ask.parts[0], transfer);
}

// Stores the receipt as a draft under the sender's id. The lines are rebuilt under the names that
// finalizeReceipt reads, and the rest of the body is kept as sent, except that the status is
// always "draft".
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
    // A receipt is finalized once; a second time would add its goods again.
    if (receipt["status"] != "draft") throw Refused{409, u"inventory.receipt_finalized"_s};
    receipt.update({{"status", "finalized"}, {"finalized_by", ask.actor()}});
    // If the till says that it has moved the stock itself, adding the lines here would count them
    // twice. Only the status changes then.
    if (!ask.body.value("stock_moved_by_till", false))
        for (const Json& line : receipt["lines"])
            addStock(ask, textOf(line, "product_id"), textOf(receipt, "destination_storage_id"),
                     quantityOf(line, "quantity_received"), u"receipt"_s);
    return keepRecord(ask, kind, ask.parts[0], receipt);
}

constexpr Endpoint endpoints[] = {
    {"POST", "/inventory/transfers", "inventory.transfer", createTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/dispatch", "inventory.transfer", dispatchTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/receive", "inventory.transfer", receiveTransfer, "transfer"},
    {"POST", "/inventory/transfers/*/cancel", "inventory.transfer", cancelTransfer, "transfer"},
    {"POST", "/inventory/goods-receipts", "purchasing.write", createReceipt, "goods_receipt"},
    {"POST", "/inventory/goods-receipts/*/finalize", "purchasing.write", finalizeReceipt, "goods_receipt"},
};

// Unlike the endpoints, an operation has no permission in its table, so move checks the right
// itself.
constexpr Operation operations[] = {{"stock.movement", move}};

}  // namespace

std::span<const Endpoint> stockEndpoints() {
    return endpoints;
}
std::span<const Operation> stockOperations() {
    return operations;
}

}  // namespace zeq::shop
