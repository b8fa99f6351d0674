#include "app/members/member_debts.h"

#include <algorithm>

#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

namespace {

/// All that is known of one member's debt.
struct Tally {
    std::optional<MirrorLoanBalanceRow> server;
    std::optional<LoanBalanceAnswerRow> answer;
    Tugriks written;
    /// The server may have counted one of the entries already. Its last answer certainly has none of them.
    bool mayHaveWritten = false;
    struct Taken {
        Tugriks amount;
        Instant at;
    };
    /// The server takes a write-off or a reversal without telling the new figure.
    std::vector<Taken> untold;

    /// In queue order: the answer to a charge or a payment has what the server took before it. Times alone
    /// don't tell, as all that is sent together shares one.
    void take(const Taken& entry, bool isUntold) {
        if (isUntold)
            untold.push_back(entry);
        else
            std::erase_if(untold, [&](const Taken& before) { return before.at <= entry.at; });
    }
    void settle() {
        for (const Taken& entry : untold) {
            if (!answer || answer->answeredAt <= entry.at) written += entry.amount;
        }
    }
    Tugriks debt() const {
        // The server sends no balance any more: the member is gone.
        if (!server && answer && answer->feedEntryCount >= 0) return std::max(written, Tugriks());
        const bool serverIsNewer =
            server && !mayHaveWritten && answer && answer->feedEntryCount < server->entryCount;
        const Tugriks base =
            answer && !serverIsNewer ? answer->balance : Tugriks(server ? server->balanceMinor : 0);
        // More may have been paid here than the server knows to be owed: it lies in the drawer until somebody
        // gives it back.
        return std::max(base + written, Tugriks());
    }
};

/// Of thousands who may buy on credit hardly anybody owes.
constexpr const char* someDebt =
    "WHERE balance_minor <> 0 OR id IN (SELECT customer_id FROM loan_balance_answers WHERE registration = ?)";

/// Goods that have gone on credit and money that lies in the drawer count, whatever the server says to them,
/// until somebody has decided.
constexpr const char* refusedFacts =
    "SELECT e.customer_id, e.amount, e.id FROM outbox_records o JOIN local_loan_entries e ON e.id = "
    "o.operation_id WHERE o.registration = ? AND o.state IN ('rejected', 'blocked') "
    "AND o.operation_type IN ('loan.charge', 'loan.repayment')";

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
        tally.mayHaveWritten |= ToldEntries::mayHave(database_, entry->id, entry->id);
    }
    Rows refused = database_.query(refusedFacts, registration);
    while (refused.next())
        tallies[refused.get<QString>(0)].written += refused.get<Tugriks>(1);
    Rows taken = journal_.takenRows("t.customer_id, t.amount, o.resolved_at, o.operation_type = 'api.call'");
    while (taken.next())
        tallies[taken.get<QString>(0)].take({taken.get<Tugriks>(1), taken.get<Instant>(2)},
                                            taken.get<bool>(3));
    std::map<QString, Tugriks> debts;
    for (auto& [id, tally] : tallies) {
        tally.settle();
        if (!tally.debt().isZero()) debts[id] = tally.debt();
    }
    return debts;
}

QSet<QString> MemberDebts::ownEntries() {
    QSet<QString> ids;
    for (const PendingOperation& operation : journal_.pendingOperations())
        ids.insert(operation.operationId);
    Rows refused = database_.query(refusedFacts, readRegistrationId(database_));
    while (refused.next())
        ids.insert(refused.get<QString>(2));
    return ids;
}

}  // namespace zeq
