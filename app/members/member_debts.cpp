#include "app/members/member_debts.h"

#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

namespace {

/// All that is known of one member's debt.
struct Account {
    std::optional<MirrorLoanBalanceRow> server;
    std::optional<LoanBalanceAnswerRow> answer;
    Tugriks pending;
    /// Some of it has been offered to the server: an answer is the newer figure then.
    bool wasOffered = false;

    Tugriks debt() const {
        const bool feedIsNewer =
            server && (!answer || (!wasOffered && answer->feedEntryCount < server->entryCount));
        Tugriks base;
        if (feedIsNewer) {
            base = Tugriks(server->balanceMinor);
        } else if (answer) {
            base = answer->balance;
        }
        return base + pending;
    }
};

}  // namespace

MemberDebts::MemberDebts(Database& database)
    : database_(database), journal_(database, "local_loan_entries", "id") {}

std::map<QString, Tugriks> MemberDebts::all() {
    const QString registration = readRegistrationId(database_);
    std::map<QString, Account> accounts;
    for (const auto& row : database_.all<MirrorLoanBalanceRow>())
        accounts[row.id].server = row;
    for (const auto& row : database_.all<LoanBalanceAnswerRow>("WHERE registration = ?", registration))
        accounts[row.customerId].answer = row;
    for (const PendingOperation& operation : journal_.pendingOperations()) {
        const auto entry = database_.find<LocalLoanEntryRow>(operation.operationId);
        if (!entry || entry->registration != registration) continue;
        Account& account = accounts[entry->customerId];
        account.pending += entry->amount;
        account.wasOffered |= operation.attempts > 0;
    }
    std::map<QString, Tugriks> debts;
    for (const auto& [id, account] : accounts) {
        if (const Tugriks debt = account.debt(); !debt.isZero()) debts[id] = debt;
    }
    return debts;
}

}  // namespace zeq
