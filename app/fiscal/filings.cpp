/*
 * Keeps the table of filings: a row is opened as "sending" before the service is asked, and
 * settled as accepted, refused, unknown or checked afterwards. The set of keys being sent lives in
 * memory only, so a stored "sending" that isn't in it comes from a run that was cut off and is
 * read as unknown. What a receipt shows also waits in memory, from `answered` until `accept`
 * writes it with the acceptance. The lists read back are limited to the present registration, and
 * saleReceiptOf works out from a sale's filings which receipt counts.
 */
#include "app/fiscal/filings.h"

#include <algorithm>
#include <ranges>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/fiscal/filed_receipt.h"

namespace zeq {

template <>
std::span<const Name<FilingState>> namesOf<FilingState>() {
    // These words are stored, and several queries below spell them out, so a changed name has to
    // be changed there and in the rows already written.
    static constexpr Name<FilingState> names[] = {{FilingState::sending, u"sending"},
                                                  {FilingState::accepted, u"accepted"},
                                                  {FilingState::refused, u"refused"},
                                                  {FilingState::unknown, u"unknown"},
                                                  {FilingState::checked, u"checked"}};
    return names;
}

template <>
std::span<const Name<FilingKind>> namesOf<FilingKind>() {
    static constexpr Name<FilingKind> names[] = {{FilingKind::sale, u"sale"},
                                                 {FilingKind::amendment, u"amendment"},
                                                 {FilingKind::deletion, u"deletion"}};
    return names;
}

namespace {

// Empty becomes NULL, not "": COALESCE(origin_sale_id, sale_id) below falls back to the sale's own
// id only on NULL.
std::optional<QString> given(const QString& text) {
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

// A product may have one code or both. The set takes each product once, and rows that wouldn't
// change aren't written again.
void keepCodes(Database& database, const CatalogFiscalCodes& codes) {
    const auto products = codes.classification.keys() + codes.taxProduct.keys();
    for (const QString& id : QSet<QString>(products.begin(), products.end())) {
        const FiscalSoldCodeRow row{id, given(codes.classification.value(id)),
                                    given(codes.taxProduct.value(id))};
        if (database.find<FiscalSoldCodeRow>(id) != row) database.put(row);
    }
}

}  // namespace

// leaveBehind makes such filings: unknown, yet with a receipt id. One that was merely lost from
// sight has no id and stays unanswered. An amendment whose key doesn't begin with its sale's id
// and "~" belongs to a return and is left out.
bool isLeftThere(const FiscalFiling& filing) {
    const bool isOfReturn = filing.kind != FilingKind::sale && !isCorrection(filing);
    return filing.state == FilingState::unknown && !filing.receiptId.isEmpty() && !isOfReturn &&
           filing.row.receiptType == u"B2B_RECEIPT";
}

// The suffix is read and used up in one transaction, so no two filings of a day get the same one.
// After "000041" comes "000042"; the first of a day finds nothing, counts from 0 and gets
// "000001".
QString Filings::open(FiscalFilingRow row, Instant now) {
    database_.transaction([&] {
        row.registration = readRegistrationId(database_);
        row.day = dayText(businessDay(now));
        // Older builds kept the time of day behind the day.
        const qint64 last = database_
                                .value<qint64>(
                                    "SELECT MAX(CAST(bill_id_suffix AS INTEGER)) FROM fiscal_filings "
                                    "WHERE registration = ? AND day >= ? AND day < ?",
                                    row.registration, row.day, dayText(businessDay(now).addDays(1)))
                                .value_or(0);
        row.billIdSuffix = QString::number(last + 1).rightJustified(6, u'0');
        row.state = wireText(FilingState::sending);
        row.createdAt = row.updatedAt = now;
        // A sale that was refused may be tried again under its key. One that may stand at the service may
        // not.
        const auto earlier = database_.find<FiscalFilingRow>(row.saleId);
        // This goes by the stored word, not by what filingsOf makes of it: a filing cut off in an
        // earlier run still says "sending" and is turned away too, until somebody has settled it.
        if (earlier && earlier->state != u"refused" && earlier->state != u"checked")
            throw Failure(FailureKind::state, u"file "_s + row.saleId, u"it was filed before"_s);
        database_.put(row);
    });
    // Comes after the check above, so a filing that was turned away isn't taken for one being
    // sent.
    sending_.insert(row.saleId);
    return row.billIdSuffix;
}

QString Filings::begin(const NewFiling& filing, Instant now) {
    FiscalFilingRow row;
    row.saleId = filing.key;
    row.receiptType = filing.receipt.type();
    row.totalAmount = filing.receipt.total();
    row.totalVat = filing.receipt.vat();
    row.totalCityTax = filing.receipt.cityTax();
    row.kind = wireText(filing.kind);
    row.originSaleId = given(filing.originSaleId);
    // The receipt that this one replaces, if any. settleWith finds the replaced filing by it
    // later.
    row.inactiveId = filing.receipt.inactiveId;
    if (filing.buyer) {
        row.buyerTin = given(filing.buyer->taxpayerNumber);
        row.buyerName = given(filing.buyer->name);
    }
    // One wait for the disk, however many goods are sold for the first time.
    return database_.transaction([&] {
        keepCodes(database_, filing.codes);
        return open(std::move(row), now);
    });
}

// The receipt to be deleted goes where an amendment names the one it replaces. The row takes a
// suffix of the day as well, though nobody is given it.
void Filings::beginDeletion(const NewDeletion& deletion, Instant now) {
    FiscalFilingRow row;
    row.saleId = deletion.key;
    row.totalAmount = deletion.amount;
    row.kind = wireText(FilingKind::deletion);
    row.originSaleId = deletion.originSaleId;
    row.inactiveId = deletion.receiptId;
    open(std::move(row), now);
}

void Filings::settle(const QString& key, FilingState state, const std::optional<QString>& error,
                     Instant now) {
    // Out of the set before the write: should the write fail, the row still says "sending" and is
    // read as unknown, which is what it then is. Passing no error clears an earlier one. Receipt
    // id and date aren't touched here.
    sending_.erase(key);
    database_.run("UPDATE fiscal_filings SET state = ?, error = ?, updated_at = ? WHERE sale_id = ?",
                  wireText(state), error, now, key);
}

// `accept` leaves its entry in the map, because the commit around it may still fail and be tried
// again. Entries are therefore cleared here, at the next answer, once the table shows them
// accepted or refused. Those still unknown stay.
void Filings::answered(FiledReceipt filed) {
    // Only now is it certain that their acceptance has been written down: each is part of a larger commit.
    std::erase_if(answered_, [this](const auto& earlier) {
        const auto filing = find(earlier.first);
        return !filing || filing->state == FilingState::accepted || filing->state == FilingState::refused;
    });
    answered_.insert_or_assign(filed.key, std::move(filed));
}

void Filings::accept(const QString& key, const QString& receiptId, const QString& date, Instant now) {
    database_.transaction([&] {
        // Without an entry the filing is accepted all the same, only with no paper kept for it.
        if (const auto filed = answered_.find(key); filed != answered_.end())
            keepFiledReceipt(database_, filed->second);
        settleWith(key, FilingState::accepted, receiptId, date, {}, now);
    });
}

// Unknown like after loseSight, but with id and date written down. The id is what lets isLeftThere
// recognise it and the next receipt name it.
void Filings::leaveBehind(const QString& key, const QString& receiptId, const QString& date,
                          const QString& reason, Instant now) {
    settleWith(key, FilingState::unknown, receiptId, date, reason, now);
}

void Filings::settleWith(const QString& key, FilingState state, const QString& receiptId, const QString& date,
                         const std::optional<QString>& error, Instant now) {
    database_.transaction([&] {
        settle(key, state, error, now);
        database_.run("UPDATE fiscal_filings SET ddtd = ?, filed_at = ? WHERE sale_id = ?", receiptId, date,
                      key);
        // What was left there has given way to it.
        database_.run(
            "UPDATE fiscal_filings SET state = 'checked', updated_at = ? WHERE registration = ? "
            "AND ddtd = (SELECT inactive_id FROM fiscal_filings WHERE sale_id = ?) AND state = 'unknown'",
            now, readRegistrationId(database_), key);
    });
}

void Filings::refuse(const QString& key, const QString& reason, Instant now) {
    settle(key, FilingState::refused, reason, now);
}

void Filings::loseSight(const QString& key, const QString& reason, Instant now) {
    settle(key, FilingState::unknown, reason, now);
}

// An annulled amendment becomes checked, which saleReceiptOf reads as annulled: the sale needs a
// new receipt, and the replaced one doesn't come back into force. Anything else becomes refused,
// as if it had never been registered, so the sale can be filed again under its own key.
void Filings::annul(const QString& key, const QString& reason, Instant now) {
    const auto filing = find(key);
    const bool hasReplaced = filing && filing->kind == FilingKind::amendment;
    // What it took the place of has gone with it.
    settle(key, hasReplaced ? FilingState::checked : FilingState::refused, reason, now);
}

// With the sale's id and "~" in front, isCorrection holds from now on, and isLeftThere no longer
// passes it over as a return's. For sale S and key K the new key is "S~late~K". The row keeps its
// place in the order of filings.
QString Filings::partFromReturn(const FiscalFiling& filing) {
    const QString key = filing.originSaleId + u"~late~"_s + filing.key;
    database_.run("UPDATE fiscal_filings SET sale_id = ? WHERE sale_id = ?", key, filing.key);
    return key;
}

void Filings::settleSeen(const QString& key, bool isRegistered, Instant now) {
    // The question may have stood open while another answer came.
    const std::vector<FiscalFiling> open = unanswered();
    // If the filing has been settled meanwhile, that answer stands and the person's is dropped.
    if (std::ranges::find(open, key, &FiscalFiling::key) == open.end()) return;
    if (isRegistered)
        settle(key, FilingState::checked, u"seen by a person"_s, now);
    else
        refuse(key, u"И-баримт програмд бүртгэгдээгүй байсан."_s, now);
}

std::optional<FiscalFiling> Filings::find(const QString& key) const {
    const auto found = filingsOf(database_.all<FiscalFilingRow>("WHERE sale_id = ? AND registration = ?", key,
                                                                readRegistrationId(database_)));
    return found.empty() ? std::nullopt : std::optional(found.front());
}

// By their order, not by their time: the clock may have been set back, and its seconds are whole.
std::vector<FiscalFiling> Filings::ofSale(const QString& saleId) const {
    // The plus sign keeps SQLite from using an index on the registration, which nearly all rows
    // may share, so that it goes by the sale's ids instead.
    return filingsOf(
        database_.all<FiscalFilingRow>("WHERE (sale_id = ?1 OR origin_sale_id = ?1) AND +registration = ?2 "
                                       "ORDER BY rowid DESC",
                                       saleId, readRegistrationId(database_)));
}

std::vector<FiscalFiling> Filings::unanswered() const {
    auto open = filingsOf(database_.all<FiscalFilingRow>(
        "WHERE registration = ? AND state IN ('sending', 'unknown') ORDER BY rowid DESC",
        readRegistrationId(database_)));
    // The query has to fetch "sending" as well, since a filing that was cut off is stored so.
    // filingsOf has turned those into unknown, and what still says "sending" is really under way
    // and goes.
    std::erase_if(open, [](const FiscalFiling& filing) { return filing.state == FilingState::sending; });
    return open;
}

// A text shorter than an id is looked for anywhere in the ids, one of exactly 33 characters must
// equal an id, and a longer one is taken for a scanned code.
std::optional<QStringList> Filings::salesWithReceipt(const QString& part) const {
    constexpr int most = 500, idLength = 33;
    // What a scanner reads from the paper is longer than the id.
    QByteArray found = "ddtd IS NOT NULL AND instr(ddtd, ?2)";
    if (part.size() == idLength) found = "ddtd = ?2";
    if (part.size() > idLength) found = "sale_id IN (" + filingsWithCode("?2") + ")";
    Rows rows = database_.query(
        "SELECT DISTINCT COALESCE(origin_sale_id, sale_id) FROM fiscal_filings WHERE registration = ?1 AND " +
            found + " LIMIT ?3",
        readRegistrationId(database_), part, most);
    QStringList sales;
    while (rows.next())
        sales += rows.get<QString>(0);
    // The query stops at 500, so 500 found may mean more: then none is returned. Up to 499 are
    // named, and an empty list means that nothing matched.
    return sales.size() < most ? std::optional(sales) : std::nullopt;
}

// "Sending" counts as trouble too, even while this run is still waiting for the answer. So does a
// deletion that was accepted.
QStringList Filings::salesWithTrouble() const {
    Rows rows = database_.query(
        "SELECT DISTINCT COALESCE(origin_sale_id, sale_id) FROM fiscal_filings "
        "WHERE registration = ? AND (state <> 'accepted' OR kind = 'deletion')",
        readRegistrationId(database_));
    QStringList sales;
    while (rows.next())
        sales += rows.get<QString>(0);
    return sales;
}

QStringList Filings::salesCorrectedSince(Instant since) const {
    // More than a till files within minutes, and no search through years.
    constexpr int last = 200;
    QStringList sales;
    // Walks back from the newest row and stops after 200 of this registration; the plus sign again
    // keeps an index on it out of the way. A correction further back isn't found, however late it
    // was updated.
    for (const FiscalFiling& filing : filingsOf(database_.all<FiscalFilingRow>(
             "WHERE +registration = ? ORDER BY rowid DESC LIMIT ?", readRegistrationId(database_), last))) {
        const bool isInForce = filing.state == FilingState::accepted && filing.kind != FilingKind::deletion;
        if (isCorrection(filing) && isInForce && filing.row.updatedAt >= since &&
            !sales.contains(filing.originSaleId))
            sales << filing.originSaleId;
    }
    return sales;
}

std::vector<FiscalFiling> Filings::filingsOf(std::vector<FiscalFilingRow> rows) const {
    std::vector<FiscalFiling> filings;
    for (FiscalFilingRow& row : rows) {
        const auto state = fromWire<FilingState>(row.state);
        // An unreadable state must not be guessed, as a wrong one could pass an open filing off as
        // settled. An unreadable kind, below, counts as a sale.
        if (!state) throw Failure(FailureKind::database, u"read a filing"_s, u"no state: "_s + row.state);
        // Only the answer says unknown: the table isn't changed, and the `row` handed out still
        // has "sending" in it.
        const bool wasCut = *state == FilingState::sending && !sending_.contains(row.saleId);
        filings.push_back({row.saleId, row.originSaleId.value_or(QString()),
                           fromWire<FilingKind>(row.kind).value_or(FilingKind::sale),
                           wasCut ? FilingState::unknown : *state, row.ddtd.value_or(QString()),
                           row.filedAt.value_or(QString()), row.createdAt, row});
    }
    return filings;
}

// With one sale lost from sight, one deletion without an answer and one receipt left there, this
// gives 1.
int unansweredSales(const std::vector<FiscalFiling>& unanswered) {
    return int(std::ranges::count_if(unanswered, [](const FiscalFiling& filing) {
        return filing.kind == FilingKind::sale && !isLeftThere(filing);
    }));
}

// Goes from the oldest filing to the newest, so that later ones override earlier ones. Take an
// accepted sale and then an amendment left at the service: the standing is replacedUnkept, with
// `left` on the amendment and `filing` on the sale. Once a further amendment is accepted, the one
// left behind is checked, the standing is inForce and `left` is empty.
SaleReceipt saleReceiptOf(const std::vector<FiscalFiling>& filings) {
    SaleReceipt receipt;
    for (const FiscalFiling& filing : std::views::reverse(filings)) {
        if (isLeftThere(filing)) {
            receipt.standing = SaleReceipt::replacedUnkept;
            receipt.left = &filing;
        } else if (filing.state == FilingState::sending || filing.state == FilingState::unknown) {
            // A later acceptance doesn't clear this: it holds the newest filing that is still
            // open, whatever followed it.
            receipt.unanswered = &filing;
        }
        const bool isSeen = filing.state == FilingState::checked;
        // A refused filing changes nothing, so the receipt before it goes on counting. Open ones
        // end here as well.
        if (filing.state != FilingState::accepted && !isSeen) continue;
        // Accepted or seen by a person, a deletion counts the same. `filing` stays on the receipt
        // that was deleted, so its id can still be named.
        if (filing.kind == FilingKind::deletion) {
            receipt.standing = SaleReceipt::deleted;
            receipt.left = nullptr;
        } else if (!isSeen) {
            receipt.standing = SaleReceipt::inForce;
            receipt.filing = &filing;
            receipt.left = nullptr;
        } else if (filing.kind == FilingKind::amendment) {
            // `filing` isn't moved to the annulled amendment: it stays on the last accepted
            // receipt.
            receipt.standing = SaleReceipt::annulled;
        }
    }
    return receipt;
}

Json reversalPayload(const QString& orderId, ReversalMethod method, const QString& receiptId,
                     const QString& replacementId, const QString& date, Tugriks amount,
                     const QString& reason) {
    Json payload;
    payload["order_id"] = orderId;
    payload["method"] = method == ReversalMethod::amended ? "amended" : "deleted";
    payload["target_ddtd"] = receiptId;
    // A deletion has no replacement, and the key is left out rather than sent empty.
    if (method == ReversalMethod::amended) payload["replacement_ddtd"] = replacementId;
    payload["date"] = isoText(parseUtc8DateTime(date).value_or(Instant()));
    // Exponent 0: the amount counts whole tugriks, with no decimals to shift.
    payload["amount"] = {{"amount", amount.value}, {"currency", "MNT"}, {"exponent", 0}};
    payload["reason"] = reason;
    return payload;
}

// Each payment first offers what earlier refunds left of it, then the sum is brought to `total`.
// Cash 3000 and card 7000, with 1000 of the cash refunded before, offer 2000 and 7000. For a total
// of 5000, 4000 too much is taken off the card: 2000 and 3000. For 9500, 500 is missing and goes
// on the cash: 2500 and 7000. A total above what was paid isn't reached.
std::vector<PaymentTender> splitRefundOverPayments(const std::vector<PaymentTender>& payments,
                                                   std::map<QString, Tugriks> refunded, Tugriks total) {
    std::vector<PaymentTender> shares;
    std::vector<Tugriks> most;
    Tugriks missing = total;
    for (const PaymentTender& payment : payments) {
        // A negative payment offers nothing. It also must not reach std::clamp below, whose upper
        // bound may not lie under its lower one.
        const Tugriks amount = std::max(payment.amount, Tugriks(0));
        Tugriks& earlier = refunded[payment.methodId];
        const Tugriks taken = std::clamp(earlier, Tugriks(0), amount);
        // What is used up here is gone for the next payment by the same method. Two cash payments
        // of 1000 with 1500 refunded before offer 0 and 500. The map is the function's own copy.
        earlier -= taken;
        most.push_back(amount);
        shares.push_back({payment.methodId, payment.methodName, false, payment.kind, amount - taken});
        missing -= shares.back().amount;
    }
    // More is asked for than the offers come to. The first payments are filled up again, each to
    // its full amount at most, whatever was refunded on it before.
    for (size_t i = 0; i < shares.size() && missing.value > 0; ++i) {
        const Tugriks more = std::min(most[i] - shares[i].amount, missing);
        shares[i].amount += more;
        missing -= more;
    }
    // The offers come to more than the total, so the last payments shrink first, none below 0. The
    // index is unsigned: it is tested before it is lowered, so the loop ends after the first
    // payment.
    for (size_t i = shares.size(); i-- > 0 && missing.value < 0;) {
        const Tugriks less = std::min(shares[i].amount, -missing);
        shares[i].amount -= less;
        missing += less;
    }
    return shares;
}

}  // namespace zeq
