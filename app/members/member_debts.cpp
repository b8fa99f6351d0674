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

/// What the server's figures don't tell, though its word on them is known. A debt that it refused: the goods
/// are gone, and it stands until somebody has given it up. A write-off or reversal that it took: its figure
/// comes with the next pull.
constexpr const char* settledEntries = R"(
    SELECT e.customer_id, e.amount FROM outbox_records o JOIN local_loan_entries e ON e.id = o.operation_id
    WHERE o.registration = ?1 AND o.state IN ('rejected', 'blocked') AND o.operation_type = 'loan.charge'
    UNION ALL
    SELECT e.customer_id, e.amount FROM outbox_records o JOIN local_loan_entries e ON e.id = o.operation_id
    WHERE o.resolved_at > COALESCE((SELECT caught_up_at FROM sync_pull_states WHERE id = 1), 0)
        AND +o.registration = ?1 AND +o.state IN ('accepted', 'duplicate') AND o.operation_type = 'api.call'
        AND NOT EXISTS (SELECT 1 FROM loan_balance_answers a WHERE a.registration = ?1
            AND a.customer_id = e.customer_id AND a.answered_at > o.resolved_at))";

/// Of thousands who may buy on credit hardly anybody owes.
constexpr const char* someDebt =
    "WHERE balance_minor <> 0 OR id IN (SELECT customer_id FROM loan_balance_answers WHERE registration = ?)";

}  // namespace

MemberDebts::MemberDebts(Database& database)
    : database_(database), journal_(database, "local_loan_entries", "id") {}

std::map<QString, Tugriks> MemberDebts::all() {
    const QString registration = readRegistrationId(database_);
    std::map<QString, Tally> tallies;
    for (const auto& row : database_.all<MirrorLoanBalanceRow>(someDebt, registration))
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
    Rows settled = database_.query(settledEntries, registration);
    while (settled.next())
        tallies[settled.get<QString>(0)].written += settled.get<Tugriks>(1);
    std::map<QString, Tugriks> debts;
    for (const auto& [id, tally] : tallies) {
        if (!tally.debt().isZero()) debts[id] = tally.debt();
    }
    return debts;
}

}  // namespace zeq
