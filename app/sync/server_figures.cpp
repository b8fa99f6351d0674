/*
 * Takes the figures out of the server's answer to a queued operation and stores them under the
 * operation's registration. The operation type decides where they are looked for: a movement lists
 * several levels, a count has one, and a loan charge or repayment has a balance. Where a needed
 * part is absent, nothing is stored and an earlier row stays.
 */
#include "app/sync/server_figures.h"

#include "app/core/literals.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/stock.h"

namespace zeq {

namespace {

void storeStockLevelAnswer(Database& database, const QString& registration, const Fields& level) {
    StockLevelAnswerRow row{registration, level.optionalText("product_id").value_or(QString()),
                            level.optionalText("storage_id").value_or(QString())};
    const auto quantity = level.optionalQuantity("quantity");
    const auto version = level.optionalInteger("version");
    // A quantity of zero passes, since only its absence is tested.
    if (row.productId.isEmpty() || row.storageId.isEmpty() || !quantity || !version) return;
    const auto known = database.find<StockLevelAnswerRow>(registration, row.productId, row.storageId);
    // Only a higher version replaces what is stored: after 7, another 7 or a late 6 changes
    // nothing, and 8 goes in.
    if (known && known->version >= *version) return;
    row.quantityMicro = *quantity;
    row.version = *version;
    row.answeredAt = now();
    database.put(row);
}

void storeLoanBalanceAnswer(Database& database, const QString& registration, const QString& customerId,
                            const Fields& answer) {
    const auto balance = answer.optionalObject("balance");
    const auto amount = balance ? balance->optionalInteger("amount") : std::nullopt;
    if (customerId.isEmpty() || !amount) return;
    const auto copy = database.find<MirrorLoanBalanceRow>(customerId);
    // The entry count of the till's copy at this moment is kept beside the balance; -1 says that
    // there was no copy, which 0 could not. No version is compared here, unlike with stock levels.
    database.put(LoanBalanceAnswerRow{registration, customerId, Tugriks(*amount),
                                      copy ? copy->entryCount : -1, now()});
}

}  // namespace

void keepServerFigures(Database& database, const OutboxRecordRow& record, const Json& response) {
    const Fields answer(response, {}, Fields::lenient);
    const QString& registration = record.registration;
    if (record.operationType == u"stock.movement") {
        for (const Fields& level : answer.optionalObjects("levels"))
            storeStockLevelAnswer(database, registration, level);
    } else if (record.operationType == u"stock.count") {
        if (const auto level = answer.optionalObject("level"))
            storeStockLevelAnswer(database, registration, *level);
    } else if (record.operationType == u"loan.charge" || record.operationType == u"loan.repayment") {
        const Json payload = storedJson(record.payload);
        // The customer comes from what was sent; the answer is read only for the balance.
        if (const auto customer = Fields(payload, {}, Fields::lenient).optionalText("customer_id"))
            storeLoanBalanceAnswer(database, registration, *customer, answer);
    }
}

}  // namespace zeq
