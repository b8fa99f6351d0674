/*
 * Connects the kitchen to the rest of the till: module() answers other features' questions and
 * passes their commands on to dispatch_ or to the functions that void lines, which first need a
 * current table and, with one exception, the right to void. following() is set up by the first
 * question that needs it. From then on it watches the current table and its order, so that the log
 * and the cancel tickets keep up with what is taken out. Commands that print run in flows_.
 */
#include "app/kitchen/kitchen_module.h"

#include "app/admin/sale_modes.h"
#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/kitchen/kitchen_voids.h"
#include "app/sale/order_line.h"
#include "app/sale/sale.h"
#include "app/server/staff_access.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

std::optional<QString> voidRefusalOf(const std::optional<StaffAccess>& access) {
    // An empty answer means that voiding is allowed, otherwise it is the text to show. The sign-in
    // is tested first because access is dereferenced after it.
    if (!access) return u"Нэрээрээ нэвтэрнэ үү"_s;
    if (!access->hasPermission(Permission::kitchenVoid)) return missingRightText(Permission::kitchenVoid);
    return {};
}

}  // namespace

KitchenModule::KitchenModule(Database& database, Host& host, ModuleApiClient api)
    : database_(database),
      host_(host),
      api_(std::move(api)),
      routes_(
          database,
          [this](Database& from) { return readKitchenRoutes(from, host_.answer(CurrentBranchQuery{})->id); }),
      stations_(
          database,
          [this](Database&) { return kitchenStations(*routes_, *host_.answer(CatalogCategoriesQuery{})); }),
      soldOut_(
          database,
          [this](Database&) {
              // Pauses belong to a branch, so without one nothing is sold out and the question
              // isn't asked.
              const QString branchId = host_.answer(CurrentBranchQuery{})->id;
              return branchId.isEmpty() ? QSet<QString>() : *host_.answer(PausedItemsQuery{{}, branchId});
          }),
      dispatch_(database, host) {
    // The parameter api has been moved from by now, so api_ has to be passed.
    tellKitchenRoutes(database, api_);
}

TillModule KitchenModule::module() {
    // The written-out auto& hands out the object itself, where a plain auto would drop the
    // reference. Commands are taken by value, since their coroutines may go on after the caller's
    // object is gone.
    return {.id = u"kitchen"_s,
            .handlers = {
                answers<KitchenStationsQuery>([this](auto&) -> auto& { return stations_; }),
                answers<KitchenDispatchQuery>([this](auto&) -> auto& { return dispatch_.state(); }),
                answers<KitchenSendingQuery>([this](auto&) -> auto& { return following().sending; }),
                answers<KitchenVoidRefusalQuery>([this](auto&) -> auto& { return following().voidRefusal; }),
                answers<UnsentKitchenLinesQuery>([this](auto&) { return hasUnsentLines(); }),
                answers<SoldOutItemsQuery>([this](auto&) -> auto& { return soldOut_; }),
                writes<SetItemSoldOutChange>([this](auto& change) { setSoldOut(change); }),
                carriesOut<SendTableOrderToKitchenCommand>(
                    [this](auto) { return runFor(flows_, sendTableOrder()); }),
                carriesOut<SendCounterOrderToKitchenCommand>([this](auto order) {
                    return runFor(flows_, dispatch_.sendCounterOrder(std::move(order)));
                }),
                carriesOut<VoidSentLineCommand>(
                    [this](auto command) { return runFor(flows_, voidLine(std::move(command))); }),
                carriesOut<VoidTableLinesCommand>(
                    [this](auto command) { return runFor(flows_, voidLines(std::move(command))); }),
                carriesOut<RetryKitchenDispatchCommand>([this](auto command) {
                    return runFor(flows_, dispatch_.retry(std::move(command.numbers)));
                }),
                writes<DismissKitchenDispatchCommand>([this](auto& change) {
                    for (const int number : change.numbers)
                        dispatch_.dismiss(number);
                }),
            }};
}

void KitchenModule::saveRoutes(const std::vector<KitchenRoute>& routes) {
    // Checked before the write, so that a person without the right changes nothing, whichever
    // screen the call comes from.
    requirePermission(host_, Permission::locationsWrite);
    saveKitchenRoutes(database_, api_, host_.answer(CurrentBranchQuery{})->id, routes);
}

QString KitchenModule::currentTableId() const {
    const auto& table = *host_.answer(CurrentTableQuery{});
    // An empty string means that there is no table, and the callers test for it.
    return table ? table->id : QString();
}

KitchenModule::Following& KitchenModule::following() {
    if (following_) return *following_;
    const auto& modes = host_.answer(SaleModeSetupQuery{});
    const auto& staff = host_.answer(SignedInStaffQuery{});
    // Reads the table through currentTableId(), so table has to be named beside modes as a source
    // of sending below, although the lambda doesn't capture it.
    const auto sends = [this, &modes] { return modes->servesDishes() && !currentTableId().isEmpty(); };
    const auto refusal = [&staff] { return voidRefusalOf(*staff); };
    const auto& table = host_.answer(CurrentTableQuery{});
    const auto tableId = [this] { return currentTableId(); };
    following_.reset(new Following{.sending = Derived<bool>(sends, modes, table),
                                   .voidRefusal = Derived<std::optional<QString>>(refusal, staff),
                                   .tableId = Derived<QString>(tableId, table)});
    // The watches are added once the object is in following_, since tableId has to be at its final
    // place. A change of table clears the log of entries without a kept ticket.
    following_->table = following_->tableId.watch([this] { dispatch_.forgetTable(); });
    following_->order = host_.answer(CurrentOrderState{}).watch([this] { followOrder(); });
    return *following_;
}

// A table that is left or paid has another order for a moment.
void KitchenModule::followOrder() {
    const OrderSource& source = host_.answer(CurrentOrderState{})->source;
    // Say the till goes from table 5 to table 6 and the order isn't that of the current table yet.
    // Compared now, its lines could pass for removed ones, and cancel tickets could be printed for
    // dishes that are still wanted.
    if (source.mode != SaleMode::table || source.reference != currentTableId()) return;
    dispatch_.forgetRemoved(source.reference);
    cancelRemovedTickets(database_, host_, dispatch_, source.reference);
}

bool KitchenModule::hasUnsentLines() {
    if (!*following().sending) return false;
    const KitchenStations& stations = *stations_;
    // Worked out from the current order at each call, with the same stations that dispatch_ asks
    // for when it groups the lines.
    return std::ranges::any_of(host_.answer(CurrentOrderState{})->lines, [&](const OrderLine& line) {
        return lineNeedsKitchenSend(line, [&](const Product& product) { return stations.of(product); });
    });
}

Task<bool> KitchenModule::sendTableOrder() {
    // Without a table, or in a mode that serves no dishes, nothing is sent and the answer is
    // false. The table's id is handed over by value, so the send stays with this table if the
    // waiter moves on.
    if (!*following().sending) co_return false;
    co_return co_await dispatch_.sendTableOrder(currentTableId());
}

Task<> KitchenModule::voidLine(VoidSentLineCommand command) {
    const QString tableId = currentTableId();
    if (tableId.isEmpty()) co_return;
    // It may have been taken away while the reason was asked for.
    requirePermission(host_, Permission::kitchenVoid);
    voidSentLine(database_, host_, dispatch_, tableId, std::move(command));
}

Task<> KitchenModule::voidLines(VoidTableLinesCommand command) {
    const QString tableId = currentTableId();
    if (tableId.isEmpty()) co_return;
    const auto elsewhere = host_.answer(GuestsElsewhereQuery{{}, tableId});
    // No right is needed if the dishes were served and the guests elsewhere have paid. In other
    // cases, also when there are no such guests, kitchenVoid is required.
    const bool needsNobody = command.isServed && elsewhere && elsewhere->havePaid;
    if (!needsNobody) requirePermission(host_, Permission::kitchenVoid);
    if (command.isServed) {
        // A send for this table may still be printing. It marks its lines as sent if the tried
        // ticket is still there, so forgetting the ticket first keeps it from marking lines that
        // are voided here.
        for (const TriedTicket& tried : readTriedTickets(database_, tableId))
            forgetTriedTicket(database_, tableId, tried.station);
    }
    voidTableLines(database_, host_, dispatch_, tableId, std::move(command));
}

void KitchenModule::setSoldOut(const SetItemSoldOutChange& change) {
    const QString branchId = host_.answer(CurrentBranchQuery{})->id;
    // Without a branch there is nothing to attach the pause to, and the change is dropped without
    // an error.
    if (branchId.isEmpty()) return;
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    // The pause is passed on to the host and not put into soldOut_ directly, which reads it back
    // through PausedItemsQuery. With nobody signed in, the change names no staff member.
    host_.write(PauseItemChange{{},
                                branchId,
                                change.productId,
                                change.soldOut,
                                staff ? std::optional(staff->staffId) : std::nullopt});
}

}  // namespace zeq
