/*
 * Maps loan balances, loan entries, member tiers and awaited repayments to their tables, one
 * static Table per tableOf specialisation. The tables differ mainly in their keys: most use a
 * single id, one uses a pair of columns and one uses a reference. The key decides which existing
 * row a later write meets, so changing it changes what counts as the same record.
 */
#include "app/database/rows/credit.h"

#include "app/database/table.h"

namespace zeq {

// There is no customer_id column here, so a row can only be found by its id. The limit and the
// balance share the one currency column and cannot be in different currencies.
template <>
const Table& tableOf<MirrorLoanBalanceRow>() {
    using Row = MirrorLoanBalanceRow;
    static const Table table("mirror_loan_balances", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"loan_enabled", &Row::loanEnabled},
                                 {"credit_limit_minor", &Row::creditLimitMinor},
                                 {"balance_minor", &Row::balanceMinor},
                                 {"entry_count", &Row::entryCount},
                                 {"last_entry_at", &Row::lastEntryAt},
                                 {"currency", &Row::currency},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// The limit column is loan_limit_minor here but credit_limit_minor in mirror_loan_balances, and
// both tables have their own loan_enabled. These are separate stored values: writing one leaves
// the other as it was.
template <>
const Table& tableOf<MirrorMemberTierRow>() {
    using Row = MirrorMemberTierRow;
    static const Table table("mirror_member_tiers", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"name", &Row::name},
                                 {"points_enabled", &Row::pointsEnabled},
                                 {"loan_enabled", &Row::loanEnabled},
                                 {"loan_limit_minor", &Row::loanLimitMinor},
                                 {"currency", &Row::currency},
                                 {"active", &Row::active},
                                 {"version", &Row::version},
                                 {"server_updated_at", &Row::serverUpdatedAt},
                                 {"generation", &Row::generation},
                             });
    return table;
}

// reason, sale_number, method_name and registration have the SQL literal '' as their default,
// which is an empty string and not NULL. A search for rows that took the default must compare with
// '', since IS NULL would not find them. method_id and attempt_id have no such default.
template <>
const Table& tableOf<LocalLoanEntryRow>() {
    using Row = LocalLoanEntryRow;
    static const Table table("local_loan_entries", {"id"},
                             {
                                 {"id", &Row::id},
                                 {"customer_id", &Row::customerId},
                                 {"amount", &Row::amount},
                                 {"balance_after", &Row::balanceAfter},
                                 {"type", &Row::type},
                                 {"reason", &Row::reason, "''"},
                                 {"sale_number", &Row::saleNumber, "''"},
                                 {"method_name", &Row::methodName, "''"},
                                 {"method_id", &Row::methodId},
                                 {"attempt_id", &Row::attemptId},
                                 {"occurred_at", &Row::occurredAt},
                                 {"recorded_at", &Row::recordedAt},
                                 {"actor_label", &Row::actorLabel},
                                 {"registration", &Row::registration, "''"},
                             });
    return table;
}

// The key is the pair of registration and customer_id. Customer c1 under registrations r1 and r2
// has two rows, while a second answer for r1 and c1 meets the first. A lookup by customer_id alone
// can therefore return several rows.
template <>
const Table& tableOf<LoanBalanceAnswerRow>() {
    using Row = LoanBalanceAnswerRow;
    static const Table table("loan_balance_answers", {"registration", "customer_id"},
                             {
                                 {"registration", &Row::registration},
                                 {"customer_id", &Row::customerId},
                                 {"balance", &Row::balance},
                                 {"feed_entry_count", &Row::feedEntryCount},
                                 {"answered_at", &Row::answeredAt},
                             });
    return table;
}

// customer_id is outside the key, so one customer may have several awaited references, while a
// reference belongs to one customer at a time.
template <>
const Table& tableOf<AwaitedRepaymentRow>() {
    using Row = AwaitedRepaymentRow;
    static const Table table("awaited_repayments", {"reference"},
                             {{"reference", &Row::reference}, {"customer_id", &Row::customerId}});
    return table;
}

}  // namespace zeq
