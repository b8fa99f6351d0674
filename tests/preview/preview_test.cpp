#include "app/core/device_settings.h"
#include "app/database/database.h"
#include "app/fiscal/fiscal_module.h"
#include "app/reports/audit_log.h"
#include "app/reports/report_content.h"
#include "app/reports/reports_module.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/preview/preview_till.h"

namespace zeq {
namespace {

TEST_F(PreviewTill, SellsWithAReceiptAndReachesNothing) {
    const QDir here;
    const QStringList before = here.entryList(QDir::AllEntries | QDir::Hidden);
    add(u"Латте", 1000);
    add(u"Круассан", 2000);
    EXPECT_EQ(sell(inCash()), QString());
    const auto& filed = *till->host().answer(LastFiledSaleQuery{});
    ASSERT_TRUE(filed);
    EXPECT_FALSE(filed->lottery.isEmpty());

    waitFor(till->sync().push().pushOnce());
    waitFor(till->sync().pull().pullOnce());
    till->settings().setIdleLockMinutes(7);
    EXPECT_GT(till->sync().summary()->pending, 0) << "what waits for a server waits";
    EXPECT_TRUE(server.http().requests().empty());
    EXPECT_TRUE(taxService.http().requests().empty());
    EXPECT_EQ(here.entryList(QDir::AllEntries | QDir::Hidden), before);
}

TEST_F(PreviewTill, BeginsAnew) {
    add(u"Латте", 1000);
    ASSERT_EQ(sell(inCash()), QString());
    till->settings().setIdleLockMinutes(7);
    open();
    EXPECT_EQ(SaleHistory(till->database()).count(), 0);
    EXPECT_NE(*till->settings().idleLockMinutes(), 7);
}

TEST_F(PreviewTill, MissesNoServerInItsReportsAndItsLog) {
    const ReportRequest request{.path = u"sales"_s, .days = {today(), today()}};
    const ReportReading reading = waitFor(till->reports().answers().read(request));
    EXPECT_EQ(sourceOf(till->host(), request, reading), u"Энэ касс"_s);
    till->host().publish(AuditEvent{{}, u"branch.updated"_s, u"Төв"_s, {}});
    waitFor(till->audit().read());
    EXPECT_EQ(till->audit().list()->problem, AuditProblem::none);
    EXPECT_EQ(till->audit().list()->entries.size(), 1u);
}

TEST_F(PreviewTill, KnowsWhatTheShopSells) {
    EXPECT_GT(till->host().answer(CatalogProductsQuery{})->size(), 50u);
    EXPECT_EQ(till->host().answer(MembersQuery{})->size(), 15u);
    EXPECT_GT(till->tables().branchTables().size(), 5u);
}

}  // namespace
}  // namespace zeq
