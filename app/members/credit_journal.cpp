/*
 * Writes changes of a member's debt into the till's own table along with the message for the
 * server. Charges and repayments go into the outbox in the same database transaction as their row,
 * while write-offs and reversals are handed to the server API with a callback that inserts the
 * row. The id made here serves as row id and operation id alike, and serverIdOfEntry later follows
 * it from the till's entry to the server's. Rules about who may do what are not checked here;
 * callers do that first.
 */
#include "app/members/credit_journal.h"

#include "app/core/json.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/sync.h"

namespace zeq {

namespace {

// Optional facts are left out when empty instead of being sent as empty text; the order id is sent
// as an explicit null. The sale number travels as the note.
Json loanChargePayload(const ChargeMemberCreditChange& charge) {
    Json json;
    json["customer_id"] = charge.memberId;
    json["order_id"] = nullptr;
    if (!charge.branchId.isEmpty()) json["branch_id"] = charge.branchId;
    json["amount"] = moneyJson(charge.amount);
    if (!charge.approvalReason.isEmpty()) {
        json["approval"] = {{"reason", charge.approvalReason}, {"actor_label", charge.actorLabel}};
    }
    json["actor_label"] = charge.actorLabel;
    if (!charge.saleNumber.isEmpty()) json["note"] = charge.saleNumber;
    return json;
}

// A repayment lowers the debt and so is negative in the entry, while the message has it positive:
// an entry of -5000 is sent as 5000.
Json repaymentPayload(const LoanEntry& entry, const QString& branchId) {
    Json json;
    json["customer_id"] = entry.customerId;
    if (!branchId.isEmpty()) json["branch_id"] = branchId;
    json["amount"] = moneyJson(-entry.amount);
    if (entry.methodId) json["payment_method_id"] = *entry.methodId;
    if (entry.attemptId) json["payment_attempt_id"] = *entry.attemptId;
    json["actor_label"] = entry.actorLabel;
    return json;
}

// `type` is the table's own spelling, such as "writeOff", and is passed apart because the entry's
// own type isn't read here. The registration is stored too, as the reading side filters by it.
void insertEntry(Database& database, const LoanEntry& entry, const char16_t* type) {
    database.insert(
        LocalLoanEntryRow{.id = entry.id,
                          .customerId = entry.customerId,
                          .amount = entry.amount,
                          .balanceAfter = entry.balanceAfter,
                          .type = QString::fromUtf16(type),
                          .reason = entry.reason,
                          .saleNumber = entry.saleNumber,
                          .methodName = entry.methodName,
                          // A reversal has no method: the column names the entry that it takes back.
                          .methodId = entry.reversedEntryId ? entry.reversedEntryId : entry.methodId,
                          .attemptId = entry.attemptId,
                          .occurredAt = entry.occurredAt,
                          .recordedAt = entry.recordedAt,
                          .actorLabel = entry.actorLabel,
                          .registration = readRegistrationId(database)});
}

// Shared by write-offs and reversals, which differ in type and path. The id has to be set before
// the write is built, since the operation and the row inserted by the callback both take it from
// the entry. The body bears only the reason: the server gets no amount from here.
void sendAdjustment(Database& database, const ModuleApiClient& api, LoanEntry entry, const char16_t* type,
                    const QString& path) {
    entry.id = newUuidV7(entry.occurredAt);
    const ServerWrite write{.method = u"POST"_s,
                            .path = path,
                            .body = Json{{"reason", entry.reason}},
                            .group = u"customer:"_s + entry.customerId,
                            .operationId = entry.id};
    api.write(write, [&] { insertEntry(database, entry, type); });
}

}  // namespace

void repayMemberCredit(Database& database, LoanEntry entry, const QString& branchId) {
    entry.id = newUuidV7(entry.occurredAt);
    // Both or neither: a row without its operation would never reach the server, and an operation
    // without its row would leave the till's debt too high.
    database.transaction([&] {
        insertEntry(database, entry, u"repayment");
        enqueueOutboxOperation(
            database,
            {u"loan.repayment"_s, entry.occurredAt, repaymentPayload(entry, branchId), {}, entry.id});
    });
}

void writeOffMemberCredit(Database& database, const ModuleApiClient& api, LoanEntry entry) {
    const QString path = u"/customers/%1/loan/write-off"_s.arg(pathSegment(entry.customerId));
    sendAdjustment(database, api, std::move(entry), u"writeOff", path);
}

void reverseMemberCredit(Database& database, const ModuleApiClient& api, LoanEntry entry,
                         const QString& serverId) {
    const QString path = u"/customers/loan/entries/%1/reverse"_s.arg(pathSegment(serverId));
    sendAdjustment(database, api, std::move(entry), u"reversal", path);
}

// An id with no outbox record is taken to be the server's own already, as with entries read from
// its statement, and is returned unchanged.
std::optional<QString> serverIdOfEntry(Database& database, const QString& id) {
    const auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", id);
    // A preview has no server that would give one.
    if (!record || hasPreviewTables(database)) return id;
    // Only these two states bring an answer that names the entry. In any other state the result is
    // none, and CreditLedger::reverse then refuses with notSentYet.
    if (record->state != u"accepted" && record->state != u"duplicate") return {};
    const Json answer = storedJson(record->response);
    const auto entryId = Fields(answer, u"answer"_s, Fields::lenient).optionalText("entry_id");
    // An empty id in the answer counts as none, so that no path is built with it.
    return entryId && !entryId->isEmpty() ? entryId : std::nullopt;
}

void chargeMemberCredit(Database& database, const ChargeMemberCreditChange& charge) {
    // The entry and its operation share one id.
    const QString id = newUuidV7(charge.completedAt);
    // Row and operation are stored together, and the operation also names the sale. The reason of
    // the row falls back to the plain word for a sale when no approval was needed.
    database.transaction([&] {
        database.insert(LocalLoanEntryRow{
            .id = id,
            .customerId = charge.memberId,
            .amount = charge.amount,
            .balanceAfter = charge.balanceAfter,
            .type = u"sale"_s,
            .reason = charge.approvalReason.isEmpty() ? u"Борлуулалт"_s : charge.approvalReason,
            .saleNumber = charge.saleNumber,
            .occurredAt = charge.completedAt,
            .recordedAt = charge.completedAt,
            .actorLabel = charge.actorLabel,
            .registration = readRegistrationId(database)});
        enqueueOutboxOperation(
            database, {u"loan.charge"_s, charge.completedAt, loanChargePayload(charge), charge.saleId, id});
    });
}

}  // namespace zeq
