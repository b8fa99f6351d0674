/*
 * Runs a stock count on the till, from its start through the typed quantities to its end, and
 * keeps its state for the screen, a local file and the server in step. A change replaces the whole
 * count in the shared state and starts a save; entries and orders go through the count service,
 * and a push then sends them on. A polling timer starts refreshes that fetch the server's sheet
 * and take over its status. When the server can't be reached, or in a preview, the sheet is built
 * from the till's own data.
 */
#include "app/counts/counts_module.h"

#include "app/core/data_folder.h"
#include "app/core/literals.h"
#include "app/counts/local_count_sheet.h"
#include "app/database/outbox.h"
#include "app/inventory/stock_journal.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr auto pollInterval = 3s;
/// What is typed in quick succession goes together.
constexpr auto entryInterval = 800ms;

/// Every so many ticks the server is asked.
int pollPeriod(int failures) {
    // A tick is 3 seconds: without failures the server is asked each tick, after 4 failures each
    // 16th (48 s), and from 5 on each 20th (one minute).
    return failures < 5 ? 1 << failures : 20;
}

}  // namespace

CountsModule::CountsModule(Database& database, const Host& host, const ModuleApiClient& api,
                           const QString& folder)
    : database_(database),
      host_(host),
      isPreview_(isInMemory(folder)),
      store_(folder),
      service_(database, api),
      saving_([this] { return save(); }),
      refreshing_([this] { return refresh(); }) {
    // A refresh stops when nobody watches the state, so this starts one again. The timer of 0 ms
    // keeps it from running inside the callback.
    state_.looked = [this] { pollNow_.set(0ms, [this] { refreshing_.start(); }); };
}

void CountsModule::resume() {
    kept_ = store_.load();
    if (!kept_) return;
    // The file may be older than what was sent of it, after a disk that was full.
    StockCount loaded = *kept_;
    // If the file says 5 as the next number but 7 was already sent, counting goes on at 8. A
    // number used twice would make two different entries look like the same one.
    loaded.nextSeq = std::max(loaded.nextSeq, service_.lastSeq(loaded) + 1);
    set(&StockCountScreenState::count, std::make_shared<const StockCount>(std::move(loaded)));
    // It ended between the order to finish and its note.
    if (const auto mode = service_.queuedFinish(*kept_)) {
        // The order is queued already, so only the status and mode are made up for, and the order
        // isn't given again.
        StockCount count = *state_->count;
        count.status = StockCountStatus::finishing;
        count.mode = mode;
        setCount(std::move(count));
    }
    restartPolling();
}

void CountsModule::start(const QString& name, QDate periodFrom, const Storage& storage) {
    requirePermission(host_, Permission::inventoryAdjust);
    const Instant moment = now();
    StockCount count{.id = newUuidV7(moment),
                     .tenantId = readRegistrationId(database_),
                     .counterId = newUuidV7(moment),
                     .storageId = storage.id,
                     .storageName = storage.label,
                     .name = name,
                     .periodFrom = startOfDay(periodFrom),
                     .joinKey = newJoinKey(),
                     .startedAt = moment};
    // Comes before the state is touched: if it throws, the screen still shows what it did. The
    // empty state then drops the sheet and refusal of an earlier count.
    service_.start(count);
    state_.set({});
    setCount(std::move(count));
    flows_.start(sendNow(), u"send a new count"_s);
    restartPolling();
}

// Takes a typed quantity for a line; none withdraws it. Does nothing unless the count is open.
void CountsModule::recordEntry(const StockCountLine& line, std::optional<Thousandths> quantity) {
    requirePermission(host_, Permission::inventoryAdjust);
    if (!state_->count || state_->count->status != StockCountStatus::open) return;
    const StockCountEntry* known = state_->count->lines.find(line.productId);
    const Thousandths counted = std::max(quantity.value_or(Thousandths()), Thousandths());
    // Tells a counted 0 from a withdrawn quantity, as both are kept as 0. A negative quantity is
    // raised to 0 and so counts as a counted 0.
    const bool zero = quantity && counted.isZero();
    // Skips what changes nothing: the same quantity and zero mark again, or no quantity for a line
    // that has no entry. Otherwise each retyping would use up a number and be sent.
    if (known ? known->quantity == counted && known->zero == zero : !quantity) return;
    StockCount count = *state_->count;
    count.lines.put({.key = line.productId,
                     .productId = line.productId,
                     .code = line.code(),
                     .name = line.name,
                     .sku = line.sku,
                     .quantity = counted,
                     .seq = count.nextSeq++,
                     .zero = zero,
                     .countedAt = now()});
    setCount(std::move(count));
    entryTimer_.set(entryInterval, [this] { flows_.start(pushLater(), u"send what was counted"_s); });
}

void CountsModule::finish(StockCountMode mode) {
    requirePermission(host_, Permission::inventoryAdjust);
    if (!state_->count || state_->count->status != StockCountStatus::open) return;
    // Must come before the finish: the last entries have to be handed over ahead of the order, and
    // this call does nothing once the status is no longer open.
    pushTillLines();
    service_.finish(*state_->count, mode);
    StockCount count = *state_->count;
    count.status = StockCountStatus::finishing;
    count.mode = mode;
    setCount(std::move(count));
    flows_.start(sendNow(), u"finish a count"_s);
    restartPolling();
}

void CountsModule::cancel() {
    requirePermission(host_, Permission::inventoryAdjust);
    const auto count = state_->count;
    // A count whose start was refused, or that is no longer open, gets no cancel order; it is only
    // cleared from the till.
    if (count && count->status == StockCountStatus::open && !service_.refusalOf(*count).ofStart)
        service_.cancel(*count);
    clear();
}

void CountsModule::clear() {
    pollTimer_.cancel();
    entryTimer_.cancel();
    state_.set({});
    // Saves the empty state too, or `resume` would bring the count back at the next start.
    saving_.start();
}

// Each change makes a new object, and by that `save` sees that there is something to write.
// Callers change a copy and never the shared count.
void CountsModule::setCount(StockCount count) {
    set(&StockCountScreenState::count, std::make_shared<const StockCount>(std::move(count)));
    saving_.start();
}

// Changes one member of a copy and sets the whole state. The type comes from the member alone, so
// a plain `false` or a pointer that converts can be passed.
template <class Value>
void CountsModule::set(Value StockCountScreenState::*member, std::type_identity_t<Value> value) {
    StockCountScreenState state = *state_;
    state.*member = std::move(value);
    state_.set(std::move(state));
}

Task<Done> CountsModule::save() {
    try {
        // The count may change while the file is written. What was written is noted and not what
        // is current, so the loop goes round again until both are the same.
        while (kept_ != state_->count) {
            const auto count = state_->count;
            co_await store_.save(count);
            kept_ = count;
        }
    } catch (...) {
        set(&StockCountScreenState::isKept, false);
        throw;
    }
    set(&StockCountScreenState::isKept, true);
    co_return Done{};
}

void CountsModule::pushTillLines() {
    entryTimer_.cancel();
    if (!state_->count || state_->count->status != StockCountStatus::open) return;
    const auto lines = state_->count->unsent();
    if (lines.empty()) return;
    service_.sendTillLines(*state_->count,
                           host_.answer(SignedInStaffQuery{})->value_or(StaffAccess()).displayName, lines);
    // Marked as sent only after the hand-over, so entries stay unsent if that throws. Nothing is
    // awaited in between, so no new entry can be marked by mistake.
    StockCount count = *state_->count;
    count.lines.setSent([](const StockCountEntry&) { return true; });
    setCount(std::move(count));
}

// Somebody may have locked the till since they typed: then it goes with the next person.
Task<> CountsModule::pushLater() {
    // The entries stay unsent then; `followWrites` finds them in a later refresh and starts this
    // flow again.
    if (!*host_.answer(SignedInStaffQuery{})) co_return;
    pushTillLines();
    if (state_->isOwnSheet) makeOwnSheet();
    co_await sendNow();
}

// Without a line the queue waits for its own time.
Task<> CountsModule::sendNow() {
    if (state_->serverUnreachable) co_return;
    co_await host_.carryOut(PushNowCommand());
    // Who waits for the server's word gets it at once. An answer that is on its way may be older.
    if (refreshing_.isRunning()) co_await refreshing_.run();
    failures_ = 0;
    refreshing_.start();
}

void CountsModule::restartPolling() {
    ticks_ = failures_ = 0;
    poll();
    refreshing_.start();
}

void CountsModule::poll() {
    pollTimer_.set(pollInterval, [this] {
        // Sets the next tick first, so polling goes on until `pollTimer_` is cancelled.
        poll();
        if (++ticks_ % pollPeriod(failures_) == 0) refreshing_.start();
    });
}

// Asks for the sheet until an answer belongs to the count that is on the screen, then takes it.
// Ends early if there is no count or nobody watches.
Task<Done> CountsModule::refresh() {
    bool isOver = false;
    while (!isOver && state_->count) {
        followWrites();
        // Checked again because `followWrites` may have cleared the count.
        if (!state_->count || !state_.isWatched()) break;
        if (isPreview_) {
            if (state_->count->status == StockCountStatus::open) makeOwnSheet();
            if (state_->count->status == StockCountStatus::finishing) bookOwnCount();
            break;
        }
        // Holds the count as it was when asked: during the await it can be changed, cleared or
        // replaced by another, and the answer is compared with this one.
        const auto asked = state_->count;
        const bool isWaiting = service_.isWaiting(*asked);
        const auto answer = co_await askForSheet();
        // One for an earlier count says nothing.
        isOver = state_->count && state_->count->id == asked->id;
        if (!isOver) continue;
        // An answer without a sheet counts as a failure too and slows the polling, though the
        // server was reached.
        failures_ = answer && *answer ? 0 : failures_ + 1;
        // Read before the flag is overwritten on the next line. `sendNow` gives up while that flag
        // is set, so it can only be started after it.
        const bool isBack = answer && state_->serverUnreachable;
        set(&StockCountScreenState::serverUnreachable, !answer);
        // The books hold the result of a closed count already, and would show no differences.
        const bool isOwn = !state_->sheet || state_->isOwnSheet;
        if (!answer && isOwn && !state_->count->isClosed()) makeOwnSheet();
        if (isBack && isWaiting) flows_.start(sendNow(), u"send what was counted off line"_s);
        // An "open" from the server may undo the till's status only if no write was waiting when
        // it was asked and the status hasn't changed since; otherwise the answer may simply be
        // older than the order to finish.
        if (answer && *answer) takeSheet(*answer, !isWaiting && state_->count->status == asked->status);
    }
    co_return Done{};
}

/// None: the server can't be reached, or answers nonsense.
Task<std::optional<std::shared_ptr<const StockCountSheet>>> CountsModule::askForSheet() const {
    try {
        co_return co_await service_.fetchSheet(state_->count);
    } catch (const Failure&) {
        co_return std::nullopt;
    }
}

void CountsModule::followWrites() {
    const auto counted = state_->count;
    const QString business = readRegistrationId(database_);
    // The till now belongs to another business, so the count is dropped. An empty id is no proof
    // of that and leaves it alone.
    if (!business.isEmpty() && counted->tenantId != business) return clear();
    const StockCountRefusal refusal = service_.refusalOf(*counted);
    set(&StockCountScreenState::refusal, refusal.reason);
    if (!refusal.entries.isEmpty()) {
        StockCount count = *counted;
        // Makes a refused entry unsent, but only in the version that was refused: if number 4 was
        // refused and the line was counted again as number 6, that one keeps its mark.
        count.lines.setSent([&](const StockCountEntry& entry) {
            return entry.sent && refusal.entries.value(entry.key) != entry.seq;
        });
        // Without a real change nothing is set, so a refusal that stays doesn't cause a new save
        // at each refresh.
        if (count != *counted) setCount(std::move(count));
        return;
    }
    // Typed before the till was locked, or ended.
    const bool isLate = !entryTimer_.isSet() && !std::ranges::all_of(counted->lines, &StockCountEntry::sent);
    if (isLate) flows_.start(pushLater(), u"send what was counted"_s);
}

// Who has no line can count all the same.
void CountsModule::makeOwnSheet() {
    const StockCount& count = *state_->count;
    StockCountScreenState state = *state_;
    StockCountSheet sheet = buildCountSheet(countScope(database_, host_, count), count);
    // An equal sheet keeps its old object, so whoever compares pointers sees no change.
    if (!state.sheet || *state.sheet != sheet)
        state.sheet = std::make_shared<const StockCountSheet>(std::move(sheet));
    state.isOwnSheet = !isPreview_;
    state_.set(std::move(state));
}

// Finishes a count in the preview, where no server does it: the differences are written as stock
// movements, and the finished sheet is taken as if it had come from the server. A count without a
// mode is treated as partial.
void CountsModule::bookOwnCount() {
    const StockCount& count = *state_->count;
    const auto sheet = std::make_shared<const StockCountSheet>(
        finishedCountSheet(buildCountSheet(countScope(database_, host_, count), count),
                           count.mode.value_or(StockCountMode::partial)));
    std::vector<StockMovement> movements;
    for (const StockCountLine& line : sheet->lines) {
        if (line.hasMovement)
            movements.push_back({.itemId = line.productId,
                                 .storageId = count.storageId,
                                 .delta = *line.difference,
                                 .reason = labelOf(MovementSource::recount),
                                 .source = MovementSource::recount,
                                 .occurredAt = now(),
                                 .recordedAt = now()});
    }
    const auto staff = host_.answer(SignedInStaffQuery{})->value_or(StaffAccess());
    if (!movements.empty()) writeStockMovements(database_, movements, {.staffId = staff.staffId});
    takeSheet(sheet, false);
}

// Takes a sheet over along with the status and mode it tells, and sets the state once, so no
// half-changed state is seen.
void CountsModule::takeSheet(std::shared_ptr<const StockCountSheet> sheet, bool mayReopen) {
    StockCountScreenState state = *state_;
    // Before the server has heard of the end, it still says "open".
    if (sheet->status != state.count->status && (sheet->status != StockCountStatus::open || mayReopen)) {
        StockCount count = *state.count;
        count.status = sheet->status;
        count.mode = sheet->mode;
        if (count.status == StockCountStatus::finished)
            flows_.start(host_.carryOut(SyncPullCommand()), u"see the counted stock"_s);
        state.count = std::make_shared<const StockCount>(std::move(count));
    }
    // A closed count needs no more asking, so the ticks end here.
    if (state.count->isClosed()) pollTimer_.cancel();
    if (!state.sheet || *state.sheet != *sheet) state.sheet = std::move(sheet);
    state.isOwnSheet = false;
    state_.set(std::move(state));
    saving_.start();
}

}  // namespace zeq
