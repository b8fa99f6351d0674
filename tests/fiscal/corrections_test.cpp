/*
 * Checks when a filed receipt may still be corrected and when a missed sale may be filed late.
 * Both depend on the month in Ulaanbaatar time, on the seventh as the last day for the month
 * before, and on the filings the sale already has. Small builders make the sales and filings, and
 * each case compares the given reason with a piece of text, where an empty text means that nothing
 * stands in the way.
 */
#include "app/fiscal/corrections.h"

#include <gtest/gtest.h>

#include "app/core/literals.h"

namespace zeq {
namespace {

// The text must be a valid time, as the result is used without a check.
Instant at(const QString& time) {
    return *parseIso(time);
}

// The filing with the key "sale" is the first one and has no origin; filings with another key
// point back to it.
FiscalFiling filing(FilingState state, const QString& key, const QString& receiptId, const QString& filedAt) {
    return {.key = key,
            .originSaleId = key == u"sale" ? QString() : u"sale"_s,
            .state = state,
            .receiptId = receiptId,
            .filedAt = filedAt};
}

LocalReceipt sale(const QString& completedAt) {
    LocalReceipt receipt{.id = u"sale"_s, .completedAt = at(completedAt)};
    receipt.totals.lines.push_back(
        {.line = {.product = {.id = u"tea"_s, .taxCategoryIds = {u"vat"_s}}}, .payable = Tugriks(3500)});
    return receipt;
}

TEST(Corrections, LastMonthEndsOnTheSeventhInUlaanbaatar) {
    // 15:30 UTC is 23:30 on the seventh in Ulaanbaatar, still in time. An hour later it is the
    // eighth there and the month is closed.
    EXPECT_EQ(previousMonthCorrectionStart(at(u"2026-03-07T15:30:00Z"_s)), u"2026-02-01"_s);
    EXPECT_EQ(previousMonthCorrectionStart(at(u"2026-03-07T16:30:00Z"_s)), std::nullopt);
    EXPECT_EQ(previousMonthCorrectionStart(at(u"2026-01-07T00:00:00Z"_s)), u"2025-12-01"_s);
    // 17:00 UTC on 31 December is already January in Ulaanbaatar, so one month lies between and
    // not two.
    EXPECT_EQ(monthsBetween(at(u"2025-12-31T17:00:00Z"_s), at(u"2026-02-01T00:00:00Z"_s)), 1);
}

TEST(Corrections, AReceiptCanBeReplacedWhileTheAuthorityTakesIt) {
    using enum FilingState;
    const QString february = u"2026-02-28 12:00:00"_s;
    const std::vector<FiscalFiling> filed{filing(accepted, u"sale"_s, u"1"_s, february)};
    std::vector<FiscalFiling> hanging = filed;
    // An amendment without an answer blocks the next one, even though the first filing was
    // accepted.
    hanging.push_back(filing(unknown, u"sale~amend~1"_s, {}, {}));
    hanging.back().kind = FilingKind::amendment;
    // Filed in March for February, by a service that gave no date.
    const std::vector<FiscalFiling> late{filing(accepted, u"sale~backfill~1"_s, u"2"_s, {})};
    const LocalReceipt sold = sale(u"2026-02-28T04:00:00Z"_s);
    // The late filing has no date of its own, yet it is refused in April just like the other, so
    // the month must come from the sale.
    struct {
        const std::vector<FiscalFiling>& filings;
        QString now;
        bool tillFiles;
        QString says;
    } const cases[] = {
        {filed, u"2026-02-28T10:00:00Z"_s, true, {}},
        {filed, u"2026-03-07T10:00:00Z"_s, true, {}},
        {filed, u"2026-03-08T10:00:00Z"_s, true, u"сарын 1–7-нд"_s},
        {filed, u"2026-04-02T10:00:00Z"_s, true, u"Өмнөх сараас өмнөх"_s},
        {filed, u"2026-02-28T10:00:00Z"_s, false, u"гаргахгүй байгаа"_s},
        {late, u"2026-03-07T10:00:00Z"_s, true, {}},
        {late, u"2026-04-02T10:00:00Z"_s, true, u"Өмнөх сараас өмнөх"_s},
        {hanging, u"2026-02-28T10:00:00Z"_s, true, u"хариу ирээгүй"_s},
        {{}, u"2026-02-28T10:00:00Z"_s, true, u"засах зүйлгүй"_s},
    };
    for (const auto& [filings, now, tillFiles, says] : cases) {
        const auto reason = correctionBlockReason({tillFiles, filings, at(now)}, sold);
        // Checked apart from the wording, since an empty text is contained in any reason.
        EXPECT_EQ(reason.has_value(), !says.isEmpty()) << now.toStdString();
        EXPECT_TRUE(reason.value_or(QString()).contains(says)) << now.toStdString();
    }
}

TEST(Corrections, OnlyLastMonthsSalesAreFiledLate) {
    const std::vector<FiscalFiling> none;
    const std::vector<FiscalFiling> open{filing(FilingState::unknown, u"sale~backfill~1"_s, {}, {})};
    // This filing was looked up after it had hung, and no longer blocks a new one as the
    // unanswered one does.
    const std::vector<FiscalFiling> looked{filing(FilingState::checked, u"sale~backfill~1"_s, {}, {})};
    const auto reason = [](const LocalReceipt& sale, const std::vector<FiscalFiling>& filings,
                           const QString& now) {
        return lateFilingBlockReason({true, filings, at(now)}, sale).value_or(QString());
    };
    const LocalReceipt february = sale(u"2026-02-10T04:00:00Z"_s);
    EXPECT_EQ(reason(february, none, u"2026-03-05T04:00:00Z"_s), QString());
    EXPECT_TRUE(reason(february, none, u"2026-03-09T04:00:00Z"_s).contains(u"1–7-нд"));
    // A sale of the current month is not late yet, so this way is closed to it.
    EXPECT_TRUE(reason(february, none, u"2026-02-20T04:00:00Z"_s).contains(u"өнгөрсөн сарын"));
    EXPECT_TRUE(reason(february, open, u"2026-03-05T04:00:00Z"_s).contains(u"хариу ирээгүй"));
    EXPECT_EQ(reason(february, looked, u"2026-03-05T04:00:00Z"_s), QString()) << "annulled there";
    LocalReceipt lent = february;
    // The smallest credit is enough to rule out late filing, on a date when the same sale without
    // credit passes.
    lent.credit = Tugriks(1);
    EXPECT_TRUE(reason(lent, none, u"2026-03-05T04:00:00Z"_s).contains(u"Кредитээр"));
}

}  // namespace
}  // namespace zeq
