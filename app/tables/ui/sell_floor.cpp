/*
 * Shows the tables to sell at as a plan, a list or the reservations, and leads a pressed table to
 * its order, its reservation or the counting of guests. refresh() is the centre: it runs when
 * watched data change, when a choice in the head is made and every 30 seconds, and derives what is
 * visible from mode_, filter_, hall_ and heldTableId_. Handlers set one of these and ask for a
 * refresh instead of changing widgets. Pressing a table goes through openTable(), and opening ends
 * in openOnThisTill(), which tells of a refusal.
 */
#include "app/tables/ui/sell_floor.h"

#include "app/admin/sale_modes.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/drawer/drawer.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kit/tables/list_page.h"
#include "app/kitchen/kitchen.h"
#include "app/kitchen/order_numbers.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/sale/business_day.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"
#include "app/tables/send_rounds.h"
#include "app/tables/ui/floor_table_list.h"
#include "app/tables/ui/held_table.h"
#include "app/tables/ui/reservation_card.h"
#include "app/tables/ui/reservation_editor.h"
#include "app/tables/ui/reservations_list.h"
#include "app/tables/ui/sell_floor_plan.h"
#include "app/tables/ui/sell_floor_rail.h"
#include "app/tables/ui/table_dialogs.h"

namespace zeq {

namespace {

constexpr double railWidth = 300;
// One key for the refusals and for the empty notice after a success, so that the latter takes the
// place of the former.
const QString refusalKey = u"table-refused"_s;
/// The floor hears of other tills every few seconds.
constexpr auto longestSilence = 2min;

}  // namespace

SellFloor::SellFloor(TablesModule& tables, const Host& host, QWidget* parent)
    : QWidget(parent), tables_(tables), host_(host), action_(this), refresh_(this, [this] { refresh(); }) {
    setObjectName(u"sell-tables"_s);
    auto* all = column();
    noDay_ = new KitMessageBanner(u"sell-floor-no-day"_s,
                                  u"Өдөр нээгээгүй: ширээ захиална, зочин суулгахгүй."_s, Tone::news);
    all->gap(12).add(makeHead()).add(noDay_).add(new KitchenProblems(host, u"tables"_s)).add(makeBody(), 1);
    floor_ = holder(all);
    // Called when the held table is left: without an id the next refresh shows the floor again.
    held_ = new HeldTable(tables, host, [this] {
        heldTableId_.clear();
        refresh_.ask();
    });
    held_->whenRefused([this](TableError error) { tell(error); });
    column(this)->add(floor_, 1).add(held_, 1);
    // The tables stand behind everything that filters them: by Tab they are ten presses away.
    bindKey(this, Qt::Key_Down, [this] {
        // In the other modes the plan is hidden and the key does nothing here.
        if (plan_->isVisible()) plan_->setFocus(Qt::TabFocusReason);
    });
    watchAll();
    refresh();
}

SellFloor::~SellFloor() = default;

QWidget* SellFloor::makeHead() {
    // Stores a choice and asks for a refresh. The callbacks below copy this lambda, as they live
    // on after makeHead() has returned.
    const auto refresh = [this](auto& value, auto wish) {
        value = wish;
        refresh_.ask();
    };
    head_ = new FloorHead({.mode = [=, this](FloorMode mode) { refresh(mode_, mode); },
                           .filter = [=, this](FloorFilter filter) { refresh(filter_, filter); },
                           .hall = [=, this](int place) { refresh(hall_, hallNames_[place]); },
                           .reserve = [this] { return openReservationEditor(this, tables_); },
                           .takeAway = [this] { takeAway(); },
                           .newTable = [this] { return seatAnywhere(); }});
    return head_;
}

// Builds the empty state, the plan, the list and the reservations into one column. They exist side
// by side from the start, and refresh() decides which of them is shown.
QWidget* SellFloor::makeBody() {
    plan_ = new SellFloorPlan;
    plan_->whenOpened(
        [this](const QString& id) { action_.run([this, id] { return openTable(id); }, u"open a table"_s); });
    plan_->whenAsked([this](const QString& id) {
        action_.run([this, id] { return openTableMenu(this, tables_, id); }, u"table menu"_s);
    });
    nothing_ =
        new Label(nothingFoundText, {.colour = &SurfaceTheme::inkMuted}, {.alignment = Qt::AlignCenter});
    nothing_->setObjectName(u"sell-tables-mine-empty"_s);
    nothing_->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    auto* frame = new Surface(&SurfaceTheme::panel, 22, &SurfaceTheme::shadowRaised, u"sell-floor"_s);
    column(frame)->insets(10).gap(8).add(plan_, 1).add(nothing_, 1).add(sellFloorLegend());
    rail_ = new SellFloorRail;
    planRow_ = row();
    planRow_->gap(16).add(frame, 1).add(rail_);
    frame_ = frame;
    planPart_ = new ScrollBox(holder(planRow_));
    list_ = new FloorTableList(
        [this](const QString& id) { action_.run([this, id] { return openTable(id); }, u"open a table"_s); });
    listPanel_ = new KitPaddedPanel(list_);
    reservations_ = new ReservationsList(tables_);
    addTables_ = new KitButton(u"sell-tables-add"_s, u"Ширээ нэмэх"_s);
    addTables_->whenPressed([this] { host_.write(OpenMenuChange{{}, u"settings.floorPlan"_s}); });
    empty_ = new KitEmptyState(u"sell-tables-empty"_s,
                               {.title = u"Ширээ алга."_s,
                                .message = u"Тохиргоо → Танхим ба ширээ хэсэгт ширээ нэмнэ үү."_s,
                                .icon = KitIconName::floorPlan},
                               addTables_);
    auto* all = column();
    all->add(empty_, 1).add(planPart_, 1).add(listPanel_, 1).add(reservations_, 1);
    return holder(all);
}

// What is watched here redraws the floor at once. Whatever else refresh() comes to read is noticed
// only when it next runs, so a new source usually needs its line here.
void SellFloor::watchAll() {
    refresh_.watch(tables_.open().state());
    refresh_.watch(tables_.open().tables());
    refresh_.watch(tables_.reservations().list());
    refresh_.watch(tables_.staffNames());
    refresh_.watch(host_.answer(KitchenStationsQuery{}));
    refresh_.watch(host_.answer(SignedInStaffQuery{}));
    watchPriceRules(refresh_, host_);
    refresh_.watch(host_.answer(SaleModeSetupQuery{}));
    refresh_.watch(host_.answer(DayOpenQuery{}));
}

// The counter has a number for the guests, and its kitchen hears of what was paid.
void SellFloor::takeAway() {
    const bool hasCounter = host_.answer(SaleModeSetupQuery{})->sells(SaleMode::counter);
    // The counter is told of the take-away before the mode changes, so it is known by the time
    // that screen comes up. Without a counter the sale goes to the register.
    if (hasCounter) host_.answer(CounterScreenState{}).set({.takeAway = true});
    host_.answer(ChosenSaleModeState{}).set(hasCounter ? SaleMode::counter : SaleMode::registerSale);
}

std::optional<QString> SellFloor::ownStaffId() const {
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    return staff ? std::optional(staff->staffId) : std::nullopt;
}

// Whether a table is shown under the chosen filter. Under "mine" the staff id of the table must
// equal that of the person signed in; what is neither "mine" nor "all" keeps the tables that have
// asked for their bill.
bool SellFloor::passes(const TablesState& state, const DiningTable& table) const {
    if (filter_ == FloorFilter::mine) return state.staffIdOf(table.id) == ownStaffId();
    const TableOccupancy* occupancy = state.occupancyOf(table.id);
    return filter_ == FloorFilter::all || (occupancy && occupancy->billRequestedAt);
}

// None means that nothing is left to show as a sum: the table was settled elsewhere, and its
// guests have left or nothing is owed. If they still sit there and 5,000 is owed, the 5,000 is
// shown.
std::optional<Tugriks> SellFloor::totalOf(const TablesState& state, const QString& tableId) const {
    const auto owed = tables_.open().owed(tableId);
    const auto taken = takenFrom(state, tableId);
    const bool isOver = taken && taken->isSettled() && (taken->haveLeft || owed == Tugriks());
    return isOver ? std::nullopt : owed;
}

// Counts the unsent lines whose product has a kitchen station. A product without one has nowhere
// to be sent, so it can't be forgotten. Without an order on this till the count is 0.
int SellFloor::forgottenLines(const TablesState& state, const QString& tableId) const {
    const TableOrderEntry* entry = state.orderOf(tableId);
    if (!entry) return 0;
    const KitchenStations& stations = *host_.answer(KitchenStationsQuery{});
    return int(std::ranges::count_if(unsentLines(entry->order.lines), [&](const UnsentLine& line) {
        return !stations.of(line.line.product).isEmpty();
    }));
}

// The hall is remembered by name, so it stays chosen when others are added before it. An unknown
// name, as after renaming, leads to the first hall. With no halls the result is 0 too, so check
// for that before using it as an index.
int SellFloor::hallPlace(const std::vector<Hall>& halls) const {
    const auto hall = std::ranges::find(halls, hall_, &Hall::name);
    return hall == halls.end() ? 0 : int(hall - halls.begin());
}

void SellFloor::refresh() {
    const TablesState& state = *tables_.open().state();
    // The held table covers the floor only as long as another till holds it. Once that ends, the
    // floor comes back by itself.
    const bool showsHeld = !heldTableId_.isEmpty() && state.isHeldElsewhere(heldTableId_);
    setShown(floor_, !showsHeld);
    setShown(held_, showsHeld);
    // Open times and waits go on by themselves.
    tick_.set(30s, [this] { refresh_.ask(); });
    // Returns before the floor is worked out, since it is hidden. The alarm is already set above,
    // so the held table is renewed as well.
    if (showsHeld) return held_->setTable(heldTableId_, heardUntil());
    // Whoever takes the table next is no reason to go back there.
    heldTableId_.clear();

    // With nobody signed in there is no one to whom "mine" could refer, so the filter falls back
    // to all tables.
    if (filter_ == FloorFilter::mine && !ownStaffId()) filter_ = FloorFilter::all;
    const FloorFacts facts(state, *tables_.reservations().list(), now());
    const std::vector<DiningTable> tables = tables_.floorTables();
    const std::vector<Hall> halls = tablesByZone(tables);
    const bool hasTables = !halls.empty();
    setShown(empty_, !hasTables);
    const QString closedPlan = host_.answer(OpenMenuRefusalQuery{{}, u"settings.floorPlan"_s});
    // The refusal to open the menu goes first, then a missing permission. An empty text leaves the
    // button free.
    addTables_->setBlocked(closedPlan.isEmpty()
                               ? permissionRefusal(host_, Permission::locationsWrite).value_or(QString())
                               : closedPlan);
    setShown(planPart_, hasTables && mode_ == FloorMode::plan);
    setShown(listPanel_, hasTables && mode_ == FloorMode::list);
    setShown(reservations_, hasTables && mode_ == FloorMode::reservations);
    showHead(facts, tables, halls);
    setShown(noDay_, hasTables && !*host_.answer(DayOpenQuery{}));
    const auto& person = *host_.answer(SignedInStaffQuery{});
    const bool mayOpenDay = person && mayCloseDrawerDay(*person);
    // Whoever may not open the day gets an empty label for the action, while the banner itself
    // stays.
    noDay_->setAction(u"sell-floor-open-day"_s, mayOpenDay ? u"Өдөр нээх"_s : QString(), [this] {
        host_.write(OpenMenuChange{{}, u"drawer"_s});
    });
    if (hasTables && mode_ == FloorMode::plan) {
        // hasTables guarantees at least one hall, so place 0 is valid here.
        const Hall& hall = halls[size_t(hallPlace(halls))];
        showPlan(facts, hall);
        showRail(facts, tables, hall);
    }
    if (hasTables && mode_ == FloorMode::list) showList(facts, halls);
}

// Gives the time of the last news only when it is older than longestSilence: after three minutes
// that time, after one minute none. None also if nothing was ever heard.
std::optional<Instant> SellFloor::heardUntil() const {
    const auto heard = host_.answer(SyncSummaryQuery{})->caughtUpAt;
    return heard && now() - *heard > longestSilence ? heard : std::nullopt;
}

void SellFloor::showHead(const FloorFacts& facts, const std::vector<DiningTable>& tables,
                         const std::vector<Hall>& halls) {
    // Filled in the same order as head.halls, because the head reports a chosen hall by its place
    // and makeHead() looks the name up here.
    hallNames_.clear();
    const SaleModeSetup& modes = *host_.answer(SaleModeSetupQuery{});
    FloorHeadFacts head{.mode = mode_,
                        .filter = filter_,
                        .hall = hallPlace(halls),
                        .isBranchAssigned = host_.answer(CurrentBranchQuery{})->assigned,
                        .canReserve = std::ranges::any_of(tables, &DiningTable::active),
                        .isSignedIn = ownStaffId().has_value(),
                        .hasTakeAway = modes.sells(SaleMode::counter) || modes.has(SaleMode::registerSale)};
    for (const Hall& hall : halls) {
        hallNames_ << hall.name;
        head.halls << u"%1 · %2"_s.arg(hall.name).arg(hall.tables.size());
    }
    firstFree_.clear();
    // The bills and the first free table are those of the chosen hall, not of the whole floor.
    // firstFree_ is kept for seatAnywhere(), and an empty one tells the head that no table is
    // free.
    const std::vector<DiningTable> own = halls.empty() ? tables : halls[size_t(head.hall)].tables;
    for (const DiningTable& table : own) {
        const TableStatus status = facts.statusOf(table);
        head.wantBill += status == TableStatus::bill;
        if (firstFree_.isEmpty() && table.active && status == TableStatus::free) firstFree_ = table.id;
    }
    head.hasFreeTable = !firstFree_.isEmpty();
    head_->show(head);
}

// Tells what another till did with the table. If this till has an order for it, the question is
// whether that was ended elsewhere; if not, a takeover counts only while the table is held
// elsewhere.
std::optional<Takeover> SellFloor::takenFrom(const TablesState& state, const QString& tableId) const {
    if (state.orderOf(tableId)) return tables_.open().endedElsewhere(tableId);
    const Takeover* known = state.isHeldElsewhere(tableId) ? state.takeoverOf(tableId) : nullptr;
    return known ? std::optional(*known) : std::nullopt;
}

SellTile SellFloor::tileOf(const FloorFacts& facts, const DiningTable& table) const {
    const TablesState& state = facts.state();
    const auto total = state.isInUse(table.id) ? totalOf(state, table.id) : std::nullopt;
    const auto taken = takenFrom(state, table.id);
    // Whoever sent here what is told as forgotten would have it cooked twice.
    const bool mayBeSent = taken && tables_.open().mayBeSentElsewhere(table.id);
    const int forgotten = mayBeSent ? 0 : forgottenLines(state, table.id);
    SellTile tile{.table = table,
                  .status = facts.statusOf(table),
                  .face = {.name = table.name,
                           .isRound = table.shape == TableShape::round,
                           .lines = facts.linesOf(table),
                           .total = total ? formatMoney(*total) : QString(),
                           .waiter = tables_.waiterOf(table.id)},
                  .flag = facts.flagOf(table, forgotten)};
    if (!taken) return tile;
    // What happened elsewhere replaces the usual lines. If there is no order here, who holds the
    // table is put before it.
    tile.face.lines = {taken->text(state.deviceId)};
    if (!state.orderOf(table.id)) tile.face.lines.prepend(state.heldByText(table.id));
    // Only a settled table without a sum goes on from here. Its guests still sitting, with 0 owed,
    // it reads "Төлсөн"; once they have left, the place of the sum stays empty. Either way the
    // flag goes, as nothing is left to be done.
    if (!taken->isSettled() || total) return tile;
    // A small tile has room for the sum alone.
    tile.face.total = taken->haveLeft ? QString() : u"Төлсөн"_s;
    tile.flag = {};
    return tile;
}

void SellFloor::showPlan(const FloorFacts& facts, const Hall& hall) {
    const TablesState& state = facts.state();
    // Laid out from all tables of the hall, before any is filtered out, so that a table keeps its
    // place whatever the filter.
    const auto places = layoutFloorTables(hall.tables);
    std::vector<SellTile> tiles;
    for (const DiningTable& table : hall.tables) {
        if (!passes(state, table)) continue;
        tiles.push_back(tileOf(facts, table));
        tiles.back().place = places.at(table.id);
    }
    setShown(plan_, !tiles.empty());
    setShown(nothing_, tiles.empty());
    plan_->setTiles(std::move(tiles));
    const QString key = u"sell:"_s + hall.name;
    // The view is set only when the hall changes. Refreshes come at least every 30 seconds, and
    // setting it each time would undo the zoom of whoever is looking.
    if (plan_->property("hall").toString() == key) return;
    plan_->setProperty("hall", key);
    // The views are kept in the module under the hall's key, so they outlast this widget. A hall
    // without a saved view gets none.
    auto& views = tables_.planViews();
    const auto saved = views.find(key);
    plan_->setView(saved == views.end() ? std::nullopt : std::optional(saved->second));
    plan_->whenViewChanged([this, key](const PlanView& view) { tables_.planViews()[key] = view; });
}

// The counts are for the chosen hall alone, whereas waits and arrivals come from the whole floor.
// So the names are looked up among all tables.
void SellFloor::showRail(const FloorFacts& facts, const std::vector<DiningTable>& tables, const Hall& hall) {
    FloorCounts counts;
    for (const DiningTable& table : hall.tables) {
        if (!table.active) continue;
        const TableStatus status = facts.statusOf(table);
        ++counts.active;
        counts.bill += status == TableStatus::bill;
        // A table that waits for its dishes is seated as well. With two seated and one waiting
        // this gives 3.
        counts.seated += status == TableStatus::seated || status == TableStatus::waiting;
        // As above the plan, where new guests are offered a table.
        counts.free += status == TableStatus::free;
    }
    rail_->setCounts(counts);
    const auto nameOf = [&](const QString& id) {
        const DiningTable* table = tableWithId(tables, id);
        return table ? table->name : QString();
    };
    std::vector<RailRow> waits, arrivals;
    for (const KitchenWait& wait : facts.waits()) {
        waits.push_back({wait.station, u"%1 · %2 мөр"_s.arg(nameOf(wait.tableId)).arg(wait.lines),
                         u"%1 мин"_s.arg(wait.minutes), wait.isLong()});
    }
    for (const Reservation& guest : facts.arrivals()) {
        if (tables_.isOfAnotherBranch(guest.tableId)) continue;
        const DiningTable* table = tableWithId(tables, guest.tableId);
        // Guests whose table is gone or inactive are listed as without one and marked, so that
        // somebody finds them another.
        const bool hasTable = table && table->active;
        arrivals.push_back({clockText(guest.startsAt) + u' ' + guest.guestName, guestsLabel(guest.partySize),
                            hasTable ? table->name : u"Ширээгүй"_s, !hasTable});
    }
    rail_->setWaits(waits);
    rail_->setArrivals(arrivals);
}

void SellFloor::showList(const FloorFacts& facts, const std::vector<Hall>& halls) {
    const TablesState& state = facts.state();
    std::vector<FloorTableRow> rows;
    // The list goes through all halls; the chosen one matters only to the plan.
    for (const Hall& hall : halls) {
        for (const DiningTable& table : hall.tables) {
            if (!passes(state, table)) continue;
            const TableOrderEntry* entry = state.orderOf(table.id);
            const RemoteTableOrder* other = state.orderElsewhere(table.id);
            // The order on this till goes first, then the one known from another till. Without
            // either there is no number, which differs from an order with 0 lines.
            std::optional<qint64> lines;
            if (entry) lines = entry->order.lines.size();
            if (!entry && other) lines = other->lines().size();
            const auto taken = takenFrom(state, table.id);
            const QString status = taken ? taken->text(state.deviceId) : facts.statusLabel(table);
            rows.push_back({table, status, tables_.waiterOf(table.id), state.openedAt(table.id), lines,
                            totalOf(state, table.id)});
        }
    }
    list_->setRows(std::move(rows));
}

void SellFloor::openOnThisTill(const QString& tableId, std::optional<int> guests) {
    const auto error = tables_.open().open(tableId, guests);
    // Success sends an empty notice under the same key, so that an earlier refusal doesn't stay on
    // the screen.
    error ? tell(*error) : showNotice(this, {}, {.key = refusalKey});
}

void SellFloor::tell(TableError error) {
    NoticeKind kind{.isError = true, .key = refusalKey};
    const SaleModeSetup& modes = *host_.answer(SaleModeSetupQuery{});
    // There its customer is served.
    const SaleMode own = host_.answer(CurrentOrderState{})->source.mode;
    // If the register is busy with an order of a mode that is set up here, the notice stays and
    // offers to go there. Other refusals are shown without an offer.
    if (error == TableError::registerBusy && modes.has(own)) {
        kind.persistent = true;
        kind.offer = std::make_shared<NoticeOffer>(
            labelOf(own), [this, own] { host_.answer(ChosenSaleModeState{}).set(own); });
    }
    showNotice(this, labelOf(error), kind);
}

Task<> SellFloor::openTable(QString tableId) {
    OpenTables& open = tables_.open();
    // The order of the checks matters. An order on this till is opened before its table is even
    // looked up, so it can be reached though the table is gone. Tables held elsewhere come next,
    // and only then must the table be known and active.
    if (open.state()->orderOf(tableId)) co_return openOnThisTill(tableId, {});
    const DiningTable* found = tableWithId(*open.tables(), tableId);
    // Guests sit there whatever the office did to their table meanwhile.
    if (found && open.state()->isHeldElsewhere(tableId)) {
        heldTableId_ = tableId;
        refresh_.ask();
        co_return;
    }
    if (!found || !found->active) {
        showNotice(this, labelOf(TableError::unknownTable), {.isError = true});
        co_return;
    }
    // Copied before the first wait, since the list that found points into may be replaced
    // meanwhile.
    const DiningTable table = *found;
    if (open.state()->isInUse(tableId)) co_return openOnThisTill(tableId, {});
    const FloorFacts facts(*open.state(), *tables_.reservations().list(), now());
    if (facts.statusOf(table) == TableStatus::cleaning) {
        const auto choice = co_await askCleaning(this, table.name);
        // Marking the table as cleaned ends here and seats nobody. Only the choice to open goes on
        // to the guests; leaving the question does nothing.
        if (choice == CleaningChoice::cleaned) open.markCleaned(tableId);
        if (choice != CleaningChoice::open) co_return;
    } else if (const Reservation* next = facts.upcoming(tableId)) {
        // The table is promised to someone, so its card decides: there the guests are seated, or
        // the table is opened for others.
        const QString id = next->id;
        co_await openReservationCard(this, tables_, id);
        co_return;
    }
    co_await seatGuests(table);
}

Task<> SellFloor::seatAnywhere() {
    // firstFree_ dates from the last refresh. If it is empty or its table is gone, nothing
    // happens; if the table was taken since, opening it is refused like any other.
    const DiningTable* table = tableWithId(*tables_.open().tables(), firstFree_);
    if (table) co_await seatGuests(*table);
}

Task<> SellFloor::seatGuests(DiningTable table) {
    // Nobody counts guests for a refusal.
    if (tables_.open().refusal()) co_return openOnThisTill(table.id, {});
    const auto count = co_await askGuestCount(this, table);
    // Leaving the count unanswered opens nothing.
    if (count) openOnThisTill(table.id, count->guests);
}

void SellFloor::arrange() {
    const Look& look = lookOf(this);
    // Measured in the look's units rather than pixels, so the limit of 760 moves with the scale.
    // Below it the rail goes under the plan.
    const double width = look.units(double(this->width()));
    const bool isNarrow = width < 760;
    head_->setNarrow(isNarrow);
    planRow_->setDirection(isNarrow ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    // QWIDGETSIZE_MAX is how Qt lifts a fixed width: under the plan the rail may take the full
    // width again.
    rail_->setFixedWidth(isNarrow ? QWIDGETSIZE_MAX : look.px(railWidth));
    // Beside the plan it scrolls by itself, however many dishes are waited for.
    rail_->setSizePolicy(QSizePolicy::Preferred, isNarrow ? QSizePolicy::Preferred : QSizePolicy::Ignored);
    // Too little of a plan is no help: it scrolls with what stands below it.
    frame_->setMinimumHeight(look.px(isNarrow ? 460 : 380));
}

void SellFloor::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

void SellFloor::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Brings the floor up to date as soon as it is seen again, without waiting for the alarm.
    refresh_.ask();
}

}  // namespace zeq
