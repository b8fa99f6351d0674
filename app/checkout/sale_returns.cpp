#include "app/checkout/sale_returns.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/sales.h"

namespace zeq {

template <>
std::span<const Name<ReturnPostingStage>> namesOf<ReturnPostingStage>() {
    static constexpr Name<ReturnPostingStage> names[] = {
        {ReturnPostingStage::credit, u"credit"},     {ReturnPostingStage::refunds, u"refunds"},
        {ReturnPostingStage::complete, u"complete"}, {ReturnPostingStage::books, u"books"},
        {ReturnPostingStage::done, u"done"},
    };
    return names;
}

namespace {

std::vector<UnfinishedReturn> readReturns(Database& database, const QByteArray& stages, Instant since = {}) {
    std::vector<UnfinishedReturn> returns;
    for (const auto& row :
         database.all<LocalSaleReturnRow>("WHERE registration = ? AND completed_at >= ? AND " + stages +
                                              " ORDER BY completed_at DESC, number DESC",
                                          readRegistrationId(database), since)) {
        try {
            const Json json = parseJson(row.snapshot.toUtf8()).value_or(Json());
            returns.push_back({saleReturnFromJson(Fields(json, row.id)),
                               fromWire<ReturnPostingStage>(row.stage).value_or(ReturnPostingStage::books)});
        } catch (const Failure&) {
            reportFailure(std::current_exception(), u"read a return"_s);
        }
    }
    return returns;
}

}  // namespace

void SaleReturns::save(const SaleReturnRecord& record, ReturnPostingStage stage) {
    LocalSaleReturnRow row{.id = record.id,
                           .number = record.number,
                           .saleId = record.saleId,
                           .completedAt = record.completedAt,
                           .amount = record.amount(),
                           .snapshot = jsonText(saleReturnToJson(record)),
                           .stage = wireText(stage),
                           .registration = readRegistrationId(database_)};
    if (!record.creditOrderId.isEmpty()) row.serverOrderId = record.creditOrderId;
    database_.put(row);
}

std::vector<SaleReturnRecord> SaleReturns::finished(Instant since) const {
    std::vector<SaleReturnRecord> records;
    for (auto& done : readReturns(database_, "stage = 'done'", since))
        records.push_back(std::move(done.record));
    return records;
}

std::vector<UnfinishedReturn> SaleReturns::unfinished() const {
    return readReturns(database_, "stage <> 'done'");
}

int SaleReturns::count() const {
    return int(*database_.value<qint64>("SELECT COUNT(*) FROM local_sale_returns WHERE registration = ?",
                                        readRegistrationId(database_)));
}

}  // namespace zeq
