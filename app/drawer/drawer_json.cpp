/*
 * Turns a day's close into the JSON text that is stored, reads it back, and builds the flatter
 * payload with the sums already worked out. Writer and reader share the same key tables, so a
 * figure added to a table goes both ways. Reading is lenient: figures that aren't there become 0,
 * texts become empty, and a note or move without its essential parts is dropped while the rest of
 * the day stays readable. The stored text doesn't hold the day's id, dates or opening cash; the
 * caller hands these in as a DrawerDay.
 */
#include "app/drawer/drawer_json.h"

#include "app/core/text.h"

namespace zeq {

namespace {

// Ties a stored key to its figure through a member pointer, so that one table serves both writing
// and reading.
struct MoneyKey {
    const char* key;
    Tugriks DrawerDayTotals::*figure;
};
// The sales aren't here, as their keys come from salesParts(). Changing a key makes days stored
// under the old one read as 0.
constexpr MoneyKey moneyKeys[] = {
    {"cash_refunds", &DrawerDayTotals::cashRefunds}, {"cash_repaid", &DrawerDayTotals::cashRepaid},
    {"cash_in", &DrawerDayTotals::cashIn},           {"cash_out", &DrawerDayTotals::cashOut},
    {"card_repaid", &DrawerDayTotals::cardRepaid},   {"card_deposits", &DrawerDayTotals::cardDeposits},
    {"card_unsold", &DrawerDayTotals::cardUnsold},   {"card_refunds", &DrawerDayTotals::cardRefunds},
    {"refunds", &DrawerDayTotals::refunds},
};
// Counts need a type of their own, since their member pointers lead to a plain number and not to
// Tugriks.
struct CountKey {
    const char* key;
    qint64 DrawerDayTotals::*figure;
};
constexpr CountKey countKeys[] = {
    {"refund_count", &DrawerDayTotals::refundCount},
    {"sale_count", &DrawerDayTotals::saleCount},
};

// The key "cash" becomes "cash_sales". The keys in salesParts() are thus part of the stored form.
std::string keyOf(const SalesPart& part) {
    return QString::fromUtf16(part.key).toStdString() + "_sales";
}

Json totalsToJson(const DrawerDayTotals& totals) {
    Json json = Json::object();
    for (const SalesPart& part : salesParts())
        json[keyOf(part)] = (totals.*part.sum).value;
    for (const auto& [key, figure] : moneyKeys)
        json[key] = (totals.*figure).value;
    for (const auto& [key, figure] : countKeys)
        json[key] = totals.*figure;
    // The first push_back turns the null member into an array, so without unread entries the key
    // isn't written at all.
    for (const auto& [number, amount] : totals.unread)
        json["unread"].push_back({{"number", number}, {"amount", amount.value}});
    return json;
}

DrawerDayTotals totalsFromJson(const Fields& fields) {
    DrawerDayTotals totals;
    // Starts from the table and not from the stored keys: a way to pay that was added after the
    // day was closed simply reads as 0.
    for (const SalesPart& part : salesParts())
        totals.*part.sum = Tugriks(fields.optionalInteger(keyOf(part).c_str()).value_or(0));
    for (const auto& [key, figure] : moneyKeys)
        totals.*figure = Tugriks(fields.optionalInteger(key).value_or(0));
    for (const auto& [key, figure] : countKeys)
        totals.*figure = fields.optionalInteger(key).value_or(0);
    for (const Fields& each : fields.optionalObjects("unread")) {
        totals.unread.push_back({each.optionalText("number").value_or(QString()),
                                 Tugriks(each.optionalInteger("amount").value_or(0))});
    }
    return totals;
}

Json notesToJson(const std::vector<CashNoteCount>& notes) {
    // Starts as an array, so that no notes are written as [] and not as null.
    Json json = Json::array();
    for (const CashNoteCount& each : notes)
        json.push_back({{"note", each.note}, {"count", each.count}});
    return json;
}

Json movesToJson(const std::vector<DrawerCashMove>& moves) {
    Json json = Json::array();
    for (const DrawerCashMove& move : moves) {
        // The reason carries the note with it. Neither the id of the move nor that of its day is
        // stored.
        json.push_back({{"at", isoText(move.at)},
                        {"amount", move.amount.value},
                        {"reason", moveReasonText(move)},
                        {"by", move.by}});
    }
    return json;
}

std::optional<DrawerCashMove> moveFromJson(const Fields& fields, const QString& dayId) {
    const auto at = fields.optionalTime("at");
    const auto amount = fields.optionalInteger("amount");
    // A move without a time or an amount says nothing about the drawer, so it is left out instead
    // of being given a made-up 0.
    if (!at || !amount) return {};
    DrawerCashMove move{.dayId = dayId,
                        .by = fields.optionalText("by").value_or(QString()),
                        .at = *at,
                        .amount = Tugriks(*amount)};
    readMoveReason(move, fields.optionalText("reason").value_or(QString()));
    return move;
}

Json markToJson(const DrawerMark& mark) {
    return {{"sale", mark.saleId},
            {"return", mark.returnId},
            {"credit", mark.creditEntryId},
            {"open_returns", mark.openReturns}};
}

DrawerMark markFromJson(const Fields& fields) {
    DrawerMark mark{.saleId = fields.optionalText("sale").value_or(QString()),
                    .returnId = fields.optionalText("return").value_or(QString()),
                    .creditEntryId = fields.optionalText("credit").value_or(QString())};
    const Json& open = fields.member("open_returns");
    // Anything but an array counts as no open returns, and entries that aren't text are passed
    // over.
    for (const Json& id : open.is_array() ? open : Json::array()) {
        if (id.is_string()) mark.openReturns << id.get<QString>();
    }
    return mark;
}

}  // namespace

QString moveReasonText(const DrawerCashMove& move) {
    const QString reason = wireText(move.reason);
    // A bank move with the note "Хаан" becomes "bank:Хаан"; without a note no colon is written.
    return move.note.isEmpty() ? reason : reason + u':' + move.note;
}

void readMoveReason(DrawerCashMove& move, const QString& text) {
    // Only the first colon divides, so a note may hold colons itself: "other:a:b" gives the note
    // "a:b". Without a colon, end is -1, and left() then returns the whole text as the reason.
    const qsizetype end = text.indexOf(u':');
    // An unknown reason becomes `other`, and its note is kept.
    move.reason = fromWire<DrawerMoveReason>(text.left(end)).value_or(DrawerMoveReason::other);
    move.note = end < 0 ? QString() : text.mid(end + 1);
}

QString drawerCloseJson(const DrawerDayClose& close) {
    Json json;
    json["figures"] = totalsToJson(close.totals);
    json["notes"] = notesToJson(close.notes);
    // The reason as it was given, not explanation(): the unread entries are stored among the
    // figures, and the explanation can be put together again from both.
    json["reason"] = close.reason;
    json["staff_id"] = close.staffId;
    json["closed_by"] = close.closedBy;
    json["till_name"] = close.tillName;
    json["keep"] = close.keep.value;
    json["opened_by"] = close.day.openedBy;
    json["moves"] = movesToJson(close.moves);
    // A close without a mark gets no key, so it also reads back as none and not as a mark with
    // empty ids.
    if (close.mark) json["mark"] = markToJson(*close.mark);
    return jsonText(json);
}

std::optional<DrawerDayClose> drawerCloseFromJson(const DrawerDay& day, const QString& text) {
    const auto json = parseJson(text.toUtf8());
    // Text that isn't a JSON object gives no close at all; this is the only case in which reading
    // fails as a whole.
    if (!json || !json->is_object()) return {};
    const Fields fields(*json, u"drawer_close"_s, Fields::lenient);
    const auto textOf = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };

    DrawerDayClose close{.day = day,
                         .staffId = fields.optionalText("staff_id"),
                         .closedBy = textOf("closed_by"),
                         .tillName = textOf("till_name"),
                         .reason = textOf("reason")};
    // Replaces whatever name the given day had, even with an empty one when none is stored.
    close.day.openedBy = textOf("opened_by");
    if (const auto figures = fields.optionalObject("figures")) close.totals = totalsFromJson(*figures);
    // The notes must be read before `keep`, whose fallback is the counted cash. With three notes
    // of 10 000 and no stored `keep`, it becomes 30 000.
    for (const Fields& each : fields.optionalObjects("notes")) {
        const auto note = each.optionalInteger("note");
        const auto count = each.optionalInteger("count");
        if (note && count) close.notes.push_back({*note, *count});
    }
    // Days that were closed before this was stored kept everything.
    close.keep = Tugriks(fields.optionalInteger("keep").value_or(close.counted().value));
    for (const Fields& each : fields.optionalObjects("moves")) {
        // Moves get the id of the given day, as their own text doesn't name it.
        if (auto move = moveFromJson(each, day.id)) close.moves.push_back(std::move(*move));
    }
    if (const auto mark = fields.optionalObject("mark")) close.mark = markFromJson(*mark);
    return close;
}

// Unlike the stored text, it holds the expected and counted cash as finished sums, so its reader
// needn't know how they are worked out. The moves, the mark and the kept cash aren't in it.
Json drawerClosePayload(const DrawerDayClose& close) {
    const DrawerDayTotals& totals = close.totals;
    Json json;
    json["id"] = close.day.id;
    // An empty branch or staff id is left out, while a missing opening time is sent as null.
    if (!close.day.branchId.isEmpty()) json["branch_id"] = close.day.branchId;
    json["business_date"] = dayText(close.day.businessDate);
    json["opened_at"] = close.day.openedAt ? Json(isoText(*close.day.openedAt)) : Json();
    if (close.staffId && !close.staffId->isEmpty()) json["staff_id"] = *close.staffId;
    json["currency"] = "MNT";
    json["exponent"] = 0;
    json["opening_cash"] = close.day.openingCash.value;
    json["cash_sales"] = totals.cashSales.value;
    json["cash_refunds"] = totals.cashRefunds.value;
    json["cash_repaid"] = totals.cashRepaid.value;
    json["cash_in"] = totals.cashIn.value;
    json["cash_out"] = totals.cashOut.value;
    json["expected_cash"] = close.expected().value;
    json["counted_cash"] = close.counted().value;
    // Here the explanation goes out: a reason is dropped when the cash is right, and unread
    // entries are named in words, as they have no field of their own.
    json["reason"] = close.explanation();
    json["card_sales"] = totals.cardSales.value;
    json["transfer_sales"] = totals.transferSales.value;
    json["refunds"] = totals.refunds.value;
    json["refund_count"] = totals.refundCount;
    json["notes"] = notesToJson(close.notes);
    return json;
}

}  // namespace zeq
