#include "app/members/member_debts.h"

#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

namespace {

/// All that is known of one member's debt.
struct Tally {
    std::optional<MirrorLoanBalanceRow> server;
    std::optional<LoanBalanceAnswerRow> answer;
    Tugriks written;
    /// One of the entries has been offered to the server: an answer is the newer figure then.
    bool attempted = false;

    Tugriks debt() const {
        const bool serverIsNewer =
            server && !attempted && answer && answer->feedEntryCount < server->entryCount;
        const Tugriks base =
            answer && !serverIsNewer ? answer->balance : Tugriks(server ? server->balanceMinor : 0);
        return base + written;
    }
};

}  // namespace

MemberDebts::MemberDebts(Database& database)
    : database_(database), journal_(database, "local_loan_entries", "id") {}

std::map<QString, Tugriks> MemberDebts::all() {
    const QString registration = readRegistrationId(database_);
    std::map<QString, Tally> tallies;
    for (const auto& row : database_.all<MirrorLoanBalanceRow>())
        tallies[row.id].server = row;
    for (const auto& row : database_.all<LoanBalanceAnswerRow>("WHERE registration = ?", registration))
        tallies[row.customerId].answer = row;
    for (const PendingOperation& operation : journal_.pendingOperations()) {
        const auto entry = database_.find<LocalLoanEntryRow>(operation.operationId);
        if (!entry || entry->registration != registration) continue;
        Tally& tally = tallies[entry->customerId];
        tally.written += entry->amount;
        tally.attempted |= operation.attempts > 0;
    }
    std::map<QString, Tugriks> debts;
    for (const auto& [id, tally] : tallies) {
        if (!tally.debt().isZero()) debts[id] = tally.debt();
    }
    return debts;
}

}  // namespace zeq
