#include "app/members/loan_entry.h"

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/credit.h"

namespace zeq {

template <>
std::span<const Name<LoanEntryType>> namesOf<LoanEntryType>() {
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
    for (const auto& name : namesOf<LoanEntryType>()) {
        if (QString::fromUtf16(name.wire).remove(u'_').compare(text, Qt::CaseInsensitive) == 0)
            return name.value;
    }
    return {};
}

}  // namespace

std::vector<LoanEntry> readLoanEntries(Database& database) {
    std::vector<LoanEntry> entries;
    for (const auto& row : database.all<LocalLoanEntryRow>("WHERE registration = ? ORDER BY occurred_at DESC",
                                                           readRegistrationId(database))) {
        LoanEntry entry{row.id,     row.customerId, row.amount,     row.balanceAfter, storedType(row.type),
                        row.reason, row.saleNumber, row.methodName, row.methodId,     row.attemptId,
                        {},         row.occurredAt, row.recordedAt, row.actorLabel};
        // A reversal has no method: that column names the entry that it takes back.
        if (entry.type == LoanEntryType::reversal) entry.reversedEntryId = std::exchange(entry.methodId, {});
        entries.push_back(std::move(entry));
    }
    return entries;
}

}  // namespace zeq
