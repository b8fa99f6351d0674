/*
 * Turns loan entries from two sources into one LoanEntry: rows of the till's own table and JSON
 * from the server's statement. The table of names serves both, directly for messages and, through
 * storedType, for the somewhat different spelling in the rows. The two readers at the end limit
 * rows to the current registration, so entries written under another one don't show. In either
 * form operationId is filled, which lets the ledger match an own entry with the server's copy.
 */
#include "app/members/loan_entry.h"

#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

template <>
std::span<const Name<LoanEntryType>> namesOf<LoanEntryType>() {
    // Each line has the value, its name in messages and the label for people. The array is static
    // because the returned span points into it.
    static constexpr Name<LoanEntryType> names[] = {
        {LoanEntryType::sale, u"sale", u"Кредит"},
        {LoanEntryType::repayment, u"repayment", u"Төлбөр"},
        {LoanEntryType::openingBalance, u"opening_balance", u"Эхлэл"},
        {LoanEntryType::writeOff, u"write_off", u"Тэглэлт"},
        {LoanEntryType::correction, u"correction", u"Залруулга"},
        {LoanEntryType::reversal, u"reversal", u"Буцаалт"},
    };
    return names;
}

namespace {

/// The till's own table writes "writeOff" where messages have "write_off".
std::optional<LoanEntryType> storedType(const QString& text) {
    // Underscores are removed from the message name and case is ignored: "write_off" becomes
    // "writeoff", which equals the stored "writeOff". A type that is new here thus needs no second
    // list, as long as the two spellings differ in nothing else.
    for (const auto& name : namesOf<LoanEntryType>()) {
        if (QString::fromUtf16(name.wire).remove(u'_').compare(text, Qt::CaseInsensitive) == 0)
            return name.value;
    }
    return {};
}

std::vector<LoanEntry> entriesOf(const std::vector<LocalLoanEntryRow>& rows) {
    std::vector<LoanEntry> entries;
    for (const LocalLoanEntryRow& row : rows) {
        // Filled by position, so this order must follow the fields of LoanEntry. The row's id is
        // given twice, first as id and last as operationId, since for an own entry they are the
        // same.
        LoanEntry entry{row.id,     row.customerId, row.amount,     row.balanceAfter, storedType(row.type),
                        row.reason, row.saleNumber, row.methodName, row.methodId,     row.attemptId,
                        {},         row.occurredAt, row.recordedAt, row.actorLabel,   row.id};
        // A reversal has no method: that column names the entry that it takes back.
        if (entry.type == LoanEntryType::reversal) entry.reversedEntryId = std::exchange(entry.methodId, {});
        entries.push_back(std::move(entry));
    }
    return entries;
}

}  // namespace

std::optional<LoanEntry> loanEntryFromJson(const Json& json) {
    const Fields fields(json, u"entry"_s, Fields::lenient);
    const auto textOf = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };
    // Money comes as an object with an integer "amount"; a missing object and a missing number
    // both give none.
    const auto moneyOf = [&](const char* key) {
        const auto money = fields.optionalObject(key);
        return money ? money->optionalInteger("amount") : std::nullopt;
    };
    const auto amount = moneyOf("amount");
    const auto occurredAt = fields.optionalTime("occurred_at");
    const auto recordedAt = fields.optionalTime("recorded_at");
    const auto type = fromWire<LoanEntryType>(textOf("entry_type"));
    // Without these an entry can't be placed or counted, so the whole entry is given up. Other
    // fields may lack: texts become empty, and a missing balance becomes 0.
    if (!fields.optionalText("id") || !fields.optionalText("customer_id") || !amount || !occurredAt ||
        !recordedAt || !type)
        return {};
    return LoanEntry{.id = textOf("id"),
                     .customerId = textOf("customer_id"),
                     .amount = Tugriks(*amount),
                     .balanceAfter = Tugriks(moneyOf("balance_after").value_or(0)),
                     .type = type,
                     .reason = textOf("reason"),
                     .saleNumber = textOf("order_reference"),
                     .methodId = fields.optionalText("payment_method_id"),
                     .attemptId = fields.optionalText("payment_attempt_id"),
                     .reversedEntryId = fields.optionalText("reverses_entry_id"),
                     .occurredAt = *occurredAt,
                     .recordedAt = *recordedAt,
                     .actorLabel = textOf("actor_label"),
                     .operationId = fields.optionalText("operation_id").value_or(textOf("id"))};
}

// Newest first by rowid, thus in the order of writing and not of occurrence. For an id that isn't
// in the table COALESCE gives 0, and all entries of this registration come back. The unary plus
// keeps SQLite from using an index on registration.
std::vector<LoanEntry> readLoanEntriesBehind(Database& database, const QString& id) {
    return entriesOf(
        database.all<LocalLoanEntryRow>("WHERE +registration = ? AND rowid > COALESCE((SELECT rowid FROM "
                                        "local_loan_entries WHERE id = ?), 0) "
                                        "ORDER BY rowid DESC",
                                        readRegistrationId(database), id));
}

// Sorted by when things happened, unlike the reader above. The plus again leaves the choice of
// index to customer_id.
std::vector<LoanEntry> readLoanEntriesOf(Database& database, const QString& memberId) {
    return entriesOf(database.all<LocalLoanEntryRow>(
        "WHERE customer_id = ? AND +registration = ? ORDER BY occurred_at DESC", memberId,
        readRegistrationId(database)));
}

}  // namespace zeq
