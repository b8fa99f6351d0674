/*
 * Gathers the descriptions of the stored tables into one list and finds a table in it by name. The
 * list is more than an inventory: tableSet numbers its bits by the places here, and goes on from
 * there with the preview tables. A row type that has a tableOf but no entry here is unknown to
 * tableNamed, and its name gives an empty TableSet unless the preview tables have it.
 */
#include "app/database/table.h"

#include "app/database/rows/awaited_costs.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/credit.h"
#include "app/database/rows/dining_tables.h"
#include "app/database/rows/drawer.h"
#include "app/database/rows/fiscal.h"
#include "app/database/rows/join_code.h"
#include "app/database/rows/kitchen.h"
#include "app/database/rows/members.h"
#include "app/database/rows/reports.h"
#include "app/database/rows/sales.h"
#include "app/database/rows/staff.h"
#include "app/database/rows/stock.h"
#include "app/database/rows/sync.h"
#include "app/database/rows/taxes.h"

namespace zeq {

// Built at the first call from references to statics, so the pointers stay good afterwards. No
// tableOf named here may itself ask for allTables, since that would enter the unfinished static
// again. The place of an entry is its bit in a TableSet: DeviceRegistrationRow has bit 0,
// MirrorBranchRow bit 2 and SentCostRow bit 74. A new entry in the middle moves all later bits, so
// a bit number has no meaning apart from this list. The 75 entries leave 53 of the 128 bits for
// the preview tables.
const std::vector<const Table*>& allTables() {
    // The order in which a new file gets them.
    static const std::vector<const Table*> tables{
        &tableOf<DeviceRegistrationRow>(),
        &tableOf<DevicePolicyRow>(),
        &tableOf<MirrorBranchRow>(),
        &tableOf<MirrorTaxCategoryRow>(),
        &tableOf<MirrorTaxRuleRow>(),
        &tableOf<MirrorProductCategoryRow>(),
        &tableOf<MirrorProductRow>(),
        &tableOf<MirrorBarcodeRow>(),
        &tableOf<MirrorPaymentMethodRow>(),
        &tableOf<SyncPullStateRow>(),
        &tableOf<MirrorStorageRow>(),
        &tableOf<LocalSaleRow>(),
        &tableOf<LocalStockMovementRow>(),
        &tableOf<OutboxRecordRow>(),
        &tableOf<RefusalDecisionRow>(),
        &tableOf<SyncPushStateRow>(),
        &tableOf<MirrorStockLevelRow>(),
        &tableOf<MirrorOperationalPolicyRow>(),
        &tableOf<StockLevelAnswerRow>(),
        &tableOf<MirrorLoanBalanceRow>(),
        &tableOf<LocalLoanEntryRow>(),
        &tableOf<LoanBalanceAnswerRow>(),
        &tableOf<LocalGoodsReceiptRow>(),
        &tableOf<LocalTransferRow>(),
        &tableOf<LocalSaleReturnRow>(),
        &tableOf<MirrorDiningTableRow>(),
        &tableOf<MirrorTableStateRow>(),
        &tableOf<MirrorTableReservationRow>(),
        &tableOf<FiscalFilingRow>(),
        &tableOf<FiscalTerminalSettingsRow>(),
        &tableOf<FiscalBarcodeCodeRow>(),
        &tableOf<MirrorStaffRow>(),
        &tableOf<MirrorRoleRow>(),
        &tableOf<MirrorSupplierRow>(),
        &tableOf<PendingMirrorEditRow>(),
        &tableOf<LocalParkedOrderRow>(),
        &tableOf<MirrorTagRow>(),
        &tableOf<MirrorDiscountRuleRow>(),
        &tableOf<MirrorMemberTierRow>(),
        &tableOf<MirrorKitchenRouteRow>(),
        &tableOf<LocalKitchenTicketCounterRow>(),
        &tableOf<LocalTriedTicketRow>(),
        &tableOf<MirrorOpenTableOrderRow>(),
        &tableOf<LocalSequenceRow>(),
        &tableOf<MirrorBookingResourceRow>(),
        &tableOf<MirrorBranchHoursRow>(),
        &tableOf<MirrorAppointmentRow>(),
        &tableOf<MirrorAppointmentServiceRow>(),
        &tableOf<MirrorItemPauseRow>(),
        &tableOf<MirrorOrderNumberRow>(),
        &tableOf<LocalCounterNumberingRow>(),
        &tableOf<MirrorTableAssignmentRow>(),
        &tableOf<MirrorTransferRow>(),
        &tableOf<MirrorGoodsReceiptRow>(),
        &tableOf<LocalDrawerDayRow>(),
        &tableOf<LocalDrawerMoveRow>(),
        &tableOf<ProductLibraryRow>(),
        &tableOf<ProductLibraryStateRow>(),
        &tableOf<LocalPaymentRequestRow>(),
        &tableOf<LocalMemberRow>(),
        &tableOf<LocalVisitRow>(),
        &tableOf<LocalSumRow>(),
        &tableOf<LocalDeliveryRow>(),
        &tableOf<FiscalPaperRow>(),
        &tableOf<FiscalReceiptCodeRow>(),
        &tableOf<FiscalSoldCodeRow>(),
        &tableOf<FiscalIdentityRow>(),
        &tableOf<QueuedChangesRow>(),
        &tableOf<ToldEntryRow>(),
        &tableOf<DoubtedEntryRow>(),
        &tableOf<AwaitedRepaymentRow>(),
        &tableOf<LocalAuditEntryRow>(),
        &tableOf<DeviceJoinCodeRow>(),
        &tableOf<AwaitedCostRow>(),
        &tableOf<SentCostRow>(),
    };
    return tables;
}

// Goes through the list from the front and compares exact bytes, so "awaited_costs" is found and
// "Awaited_Costs" is not. Preview tables are not searched, although tableSet knows them. The
// caller must be ready for null.
const Table* tableNamed(const QByteArray& name) {
    for (const Table* table : allTables()) {
        if (table->name() == name) return table;
    }
    return nullptr;
}

}  // namespace zeq
