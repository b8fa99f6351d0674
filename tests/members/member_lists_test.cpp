/*
 * Fills an in-memory database by hand and checks what two readers make of its rows: one turns
 * member tiers into levels, the other loan entries into a statement.
 */
#include <gtest/gtest.h>

#include "app/core/literals.h"
#include "app/database/rows/credit.h"
#include "app/members/loan_entry.h"
#include "app/members/member_tier.h"

namespace zeq {
namespace {

TEST(MemberTiers, HaveNoLimitWithoutCredit) {
    Database database(u":memory:"_s);
    database.put(MirrorMemberTierRow{.id = u"1"_s, .name = u"Энгийн"_s, .loanLimitMinor = 500'000});
    // This row is stored second but read first, so index 0 below is the level with credit. The
    // other keeps 500'000 in its row, yet reads as 0.
    database.put(MirrorMemberTierRow{
        .id = u"2"_s, .name = u"Алтан"_s, .loanEnabled = true, .loanLimitMinor = 500'000});
    const auto tiers = readMemberTiers(database);
    ASSERT_EQ(tiers.size(), 2u);
    EXPECT_EQ(tiers[0].loanLimit, Tugriks(500'000));
    EXPECT_EQ(tiers[1].loanLimit, Tugriks(0));
}

TEST(LoanEntries, AReversalNamesTheEntryThatItTakesBack) {
    Database database(u":memory:"_s);
    LocalLoanEntryRow row{.id = u"1"_s, .type = u"writeOff"_s, .methodId = u"m"_s, .occurredAt = Instant(1s)};
    database.insert(row);
    // For a reversal methodId holds the entry it takes back, so "1" has to come out as
    // reversedEntryId and not as a way to pay.
    row = {.id = u"2"_s, .type = u"reversal"_s, .methodId = u"1"_s, .occurredAt = Instant(2s)};
    database.insert(row);
    database.insert(LocalLoanEntryRow{.id = u"3"_s, .registration = u"other"_s});
    const auto entries = readLoanEntriesBehind(database, {});
    ASSERT_EQ(entries.size(), 2u);
    EXPECT_EQ(entries[0].reversedEntryId, u"1"_s);
    EXPECT_EQ(entries[0].methodId, std::nullopt);
    EXPECT_EQ(entries[1].type, LoanEntryType::writeOff);
    EXPECT_EQ(entries[1].methodId, u"m"_s);
}

}  // namespace
}  // namespace zeq
