#include "app/members/credit_journal.h"

#include "app/core/json.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

namespace {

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

}  // namespace

void chargeMemberCredit(Database& database, const ChargeMemberCreditChange& charge) {
    // The entry and its operation share one id.
    const QString id = newUuidV7(charge.completedAt);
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
