/*
 * Keeps returns in the local database, each as a JSON snapshot with columns for searching and the
 * stage its posting has reached. A return is saved with its stage and shows up in unfinished until
 * that is done; lists, search and count take finished ones only. Readers go through returnsOf,
 * which reports a snapshot that fails and leaves it out. Where the caller has to know of such a
 * gap, finishedBehind names it.
 */
#include "app/checkout/sale_returns.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

template <>
std::span<const Name<ReturnPostingStage>> namesOf<ReturnPostingStage>() {
    // The queries below spell out 'done', so that text has to stay the same here and there.
    static constexpr Name<ReturnPostingStage> names[] = {
        {ReturnPostingStage::credit, u"credit"},     {ReturnPostingStage::refunds, u"refunds"},
        {ReturnPostingStage::complete, u"complete"}, {ReturnPostingStage::books, u"books"},
        {ReturnPostingStage::done, u"done"},
    };
    return names;
}

namespace {

const QByteArray newestFirst = " ORDER BY completed_at DESC, number DESC";

std::vector<UnfinishedReturn> returnsOf(const std::vector<LocalSaleReturnRow>& rows) {
    std::vector<UnfinishedReturn> returns;
    for (const LocalSaleReturnRow& row : rows) {
        try {
            const Json json = storedJson(row.snapshot);
            // A stage that can't be recognised counts as books, the last one before done. Such a
            // return is still unfinished for the queries, which compare the stored text.
            returns.push_back({saleReturnFromJson(Fields(json, row.id)),
                               fromWire<ReturnPostingStage>(row.stage).value_or(ReturnPostingStage::books)});
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"read a return"_s);
        }
    }
    return returns;
}

std::vector<SaleReturnRecord> recordsOf(const std::vector<LocalSaleReturnRow>& rows) {
    std::vector<SaleReturnRecord> records;
    // The loop keeps the temporary list alive to its end, so the records can be moved out of it
    // instead of copied.
    for (UnfinishedReturn& each : returnsOf(rows))
        records.push_back(std::move(each.record));
    return records;
}

}  // namespace

void SaleReturns::save(const SaleReturnRecord& record, ReturnPostingStage stage) {
    // The columns repeat what the snapshot says, so that queries needn't parse it. All are taken
    // from the same record here, which keeps them in step.
    LocalSaleReturnRow row{.id = record.id,
                           .number = record.number,
                           .saleId = record.saleId,
                           .completedAt = record.completedAt,
                           .amount = record.amount(),
                           .snapshot = jsonText(saleReturnToJson(record)),
                           .stage = wireText(stage),
                           .registration = readRegistrationId(database_)};
    // Without an order at the server the column stays unset and doesn't hold an empty text.
    if (!record.creditOrderId.isEmpty()) row.serverOrderId = record.creditOrderId;
    database_.put(row);
}

void SaleReturns::forget(const QString& id) {
    database_.remove<LocalSaleReturnRow>(id);
}

std::vector<SaleReturnRecord> SaleReturns::finished(Instant from, Instant to, const QString& part) const {
    // The start belongs to the period and the end doesn't, so a return at midnight counts in one
    // of two adjoining days and not in both.
    const QByteArray all =
        "WHERE registration = ?1 AND completed_at >= ?2 AND completed_at < ?3 AND stage = 'done'";
    if (part.isEmpty())
        return recordsOf(
            database_.all<LocalSaleReturnRow>(all + newestFirst, readRegistrationId(database_), from, to));
    // The part has to come in lower case, since only the stored side is lowered: "rt-00" finds
    // RT-0007, "RT-00" doesn't. The second way finds a return by the reference of a refund
    // request, whose detail is the return's number.
    return recordsOf(database_.all<LocalSaleReturnRow>(
        all +
            " AND (instr(lower(number), ?4) OR number IN (SELECT detail FROM local_payment_requests WHERE "
            "registration = ?1 AND purpose = 'refund' AND instr(lower(reference), ?4)))" +
            newestFirst,
        readRegistrationId(database_), from, to, part));
}

BooksRead<SaleReturnRecord> SaleReturns::finishedBehind(const QString& returnId,
                                                        const QStringList& earlier) const {
    BooksRead<SaleReturnRecord> records;
    // A return can be done later than one that was saved after it. Its rowid would then be passed
    // over, so such returns are asked for by their ids in earlier. An unknown returnId gives 0 and
    // thereby all finished returns.
    for (const auto& row : database_.all<LocalSaleReturnRow>(
             "WHERE +registration = ?1 AND stage = 'done' AND (id IN (SELECT value FROM json_each(?3)) OR "
             "rowid > COALESCE((SELECT rowid FROM local_sale_returns WHERE id = ?2), 0))",
             readRegistrationId(database_), returnId, jsonText(Json(earlier)))) {
        // Read one row at a time, so an empty result can only mean this row. Its columns still
        // give the number and the amount.
        auto record = returnsOf({row});
        if (record.empty())
            records.unread.push_back({row.number, row.amount});
        else
            records.entries.push_back(std::move(record.front().record));
    }
    return records;
}

std::vector<SaleReturnRecord> SaleReturns::page(const ReturnsWanted& wanted) const {
    const auto [from, end] = momentsOf(wanted.days);
    // Without a position the page starts at the end of the days. The time is bound twice, as the
    // upper limit and in the pair, where the number tells returns of the same moment apart.
    const auto [time, number] = wanted.behind.value_or(std::pair(end, QString()));
    return recordsOf(database_.all<LocalSaleReturnRow>(
        "WHERE registration = ? AND stage = 'done' AND completed_at >= ? AND completed_at <= ? AND "
        "(completed_at, number) < (?, ?)" +
            newestFirst + " LIMIT ?",
        readRegistrationId(database_), from, time, time, number, wanted.length));
}

int SaleReturns::finishedCount() const {
    // Counts rows without reading snapshots, so it can be more than page gives when one of them
    // can't be read.
    return int(*database_.value<qint64>(
        "SELECT COUNT(*) FROM local_sale_returns WHERE registration = ? AND stage = 'done'",
        readRegistrationId(database_)));
}

std::vector<SaleReturnRecord> SaleReturns::ofSale(const QString& saleId) const {
    // A return of this sale that is still being posted isn't among them; unfinished has it.
    return recordsOf(database_.all<LocalSaleReturnRow>(
        "WHERE +registration = ? AND sale_id = ? AND stage = 'done'" + newestFirst,
        readRegistrationId(database_), saleId));
}

std::vector<UnfinishedReturn> SaleReturns::unfinished() const {
    return returnsOf(database_.all<LocalSaleReturnRow>(
        "WHERE +registration = ? AND stage <> 'done'" + newestFirst, readRegistrationId(database_)));
}

QString SaleReturns::nextNumber() const {
    // The digits begin at the fourth character, after "RT-", and are compared as numbers: as text,
    // RT-9999 would stand above RT-10000. Unfinished returns count too, as their numbers are
    // taken. Counting rows wouldn't do, because forget leaves gaps: with RT-0001 and RT-0003 left,
    // it would give RT-0003 again.
    const qint64 last = database_
                            .value<qint64>(
                                "SELECT MAX(CAST(substr(number, 4) AS INTEGER)) FROM local_sale_returns "
                                "WHERE registration = ?",
                                readRegistrationId(database_))
                            .value_or(0);
    return u"RT-"_s + QString::number(last + 1).rightJustified(4, u'0');
}

}  // namespace zeq
