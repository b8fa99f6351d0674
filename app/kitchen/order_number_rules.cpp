/*
 * Settles which number a counter order is called with, and merges the mirror rows and this till's
 * queued operations into one list of a day's numbers. openOrderNumber and moveOrderNumber queue
 * operations; readOrderNumbers plays them over the rows, so a change shows before the server
 * confirms it. nextCounterNumber proposes a number from the till's saved numbering and the highest
 * known one. Where tills can't hear of each other, numberShareOf deals out parts of the range and
 * freeNumberIn picks from one. Numbers are compared within one prefix.
 */
#include "app/kitchen/order_number_rules.h"

#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <set>

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/overlay.h"

namespace zeq {

template <>
std::span<const Name<OrderNumberState>> namesOf<OrderNumberState>() {
    static constexpr Name<OrderNumberState> names[] = {{OrderNumberState::preparing, u"preparing"},
                                                       {OrderNumberState::ready, u"ready"},
                                                       {OrderNumberState::handed, u"handed"},
                                                       {OrderNumberState::cancelled, u"cancelled"}};
    return names;
}

namespace {

const QString openType = u"order_number.open"_s;
const QString stateType = u"order_number.state"_s;

// A state that this till doesn't know is none that anybody waits for.
OrderNumberState stateNamed(const QString& text) {
    // Handed has no way on in canMoveOrderNumber, so an unknown state can't be moved, and it stays
    // off the list of active numbers.
    return fromWire<OrderNumberState>(text).value_or(OrderNumberState::handed);
}

OrderNumber numberFromRow(const MirrorOrderNumberRow& row) {
    return {.id = row.id,
            .branchId = row.branchId,
            .prefix = row.prefix,
            .number = row.number,
            .businessDate = row.businessDate,
            .summary = row.summary,
            .takeAway = row.dine == u"away",
            .state = stateNamed(row.state),
            .createdAt = row.createdAt,
            .readyAt = row.readyAt,
            .handedAt = row.handedAt,
            .orderId = row.orderId};
}

std::optional<OrderNumber> numberFromOperation(const Fields& payload, Instant at) {
    const auto id = payload.optionalText("id");
    const auto branchId = payload.optionalText("branch_id");
    const auto number = payload.optionalInteger("number");
    const auto businessDate = payload.optionalText("business_date");
    // These four place a number on a branch's day. The state isn't in the payload: an opened
    // number is preparing until a later operation moves it.
    if (!id || !branchId || !number || !businessDate) return {};
    return OrderNumber{.id = *id,
                       .branchId = *branchId,
                       .prefix = payload.optionalText("prefix").value_or(QString()),
                       .number = *number,
                       .businessDate = *businessDate,
                       .summary = payload.optionalText("summary").value_or(QString()),
                       .takeAway = payload.optionalText("dine") == u"away",
                       .createdAt = at,
                       .orderId = payload.optionalText("order_id")};
}

/// Only their names, else their ids, tell new tills apart. `isFirst`: no other one has given numbers.
qint64 numbersBelow(const TerminalDevice& till, bool isFirst) {
    // Whole blocks: 9999 / 500 gives 19 places, so the highest start is 18 × 500 = 9000 and leaves
    // 999 numbers above it.
    constexpr qint64 ofEach = 500, places = highestOrderNumber / ofEach;
    static const QRegularExpression number(u"([0-9]{1,4})\\s*\\z"_s);
    const auto named = number.match(till.displayName);
    // Without digits at the end of the name, the last four characters of the id are read as
    // hexadecimal; toLongLong gives 0 if they aren't.
    const qint64 place =
        named.hasMatch() ? named.captured(1).toLongLong() : till.deviceId.right(4).toLongLong(nullptr, 16);
    // The first till to give numbers moves down by one place, so that till 1 begins at the bottom:
    // place 3 gives 2 × 500 = 1000 when first and 1500 otherwise.
    return std::max<qint64>(isFirst ? place - 1 : place, 0) % places * ofEach;
}

}  // namespace

// Handed and cancelled are ends, ready can't be skipped on the way to handed, and a move to the
// state it already has is refused. So an operation replayed onto a row that holds it already
// leaves the times alone.
bool canMoveOrderNumber(OrderNumberState from, OrderNumberState to) {
    using enum OrderNumberState;
    if (to == cancelled) return from == preparing || from == ready;
    return (from == preparing && to == ready) || (from == ready && to == handed);
}

// Doesn't ask whether the move is allowed: callers check canMoveOrderNumber first. Cancelling
// keeps readyAt, which still tells that the order had been made.
OrderNumber OrderNumber::in(OrderNumberState state, Instant at) const {
    OrderNumber moved = *this;
    moved.state = state;
    if (state == OrderNumberState::ready) moved.readyAt = at;
    if (state == OrderNumberState::handed) moved.handedAt = at;
    return moved;
}

QString orderLinesSummary(const std::vector<OrderLine>& lines) {
    QStringList parts;
    for (const OrderLine& line : lines) {
        const bool isOne = line.quantity == Thousandths(1000);
        parts << line.product.name + (isOne ? QString() : u" ×"_s + formatThousandths(line.quantity));
    }
    return firstCharacters(parts.join(u", "_s), 200);
}

qint64 highestNumberOf(const std::vector<OrderNumber>& numbers, const QString& prefix) {
    qint64 highest = 0;
    for (const OrderNumber& number : numbers) {
        if (number.prefix == prefix) highest = std::max(highest, number.number);
    }
    return highest;
}

qint64 freeOrderNumber(qint64 start, const std::vector<OrderNumber>& numbers, const QString& prefix) {
    QSet<qint64> taken;
    for (const OrderNumber& number : numbers) {
        if (number.prefix == prefix) taken.insert(number.number);
    }
    for (qint64 step = 0; step < highestOrderNumber; ++step) {
        // Goes round from 1 to 9999 without giving 0: from 9998 the steps are 9998, 9999, 1, 2.
        const qint64 number = (start - 1 + step) % highestOrderNumber + 1;
        if (!taken.contains(number)) return number;
    }
    // All are taken: the start comes back, though another order has it too.
    return start;
}

qint64 nextCounterNumber(const LocalCounterNumberingRow& numbering, const QString& today, qint64 highest,
                         const std::vector<OrderNumber>& numbers) {
    const qint64 start = std::clamp(numbering.startNumber, qint64(1), highestOrderNumber);
    // A start raised above the last number counts at once: with 46 given today and the start set
    // to 100, the next is 100.
    const bool goesOn = numbering.businessDate == today && numbering.lastNumber >= start;
    // Known numbers of other tills count as well: last 46 and highest 52 make 53, while a new day
    // without numbers begins at the start.
    const qint64 next = std::max(goesOn ? numbering.lastNumber + 1 : start, highest + 1);
    return next > highestOrderNumber ? freeOrderNumber(start, numbers, numbering.prefix) : next;
}

NumberShare numberShareOf(Database& database, const QString& branchId, const QString& prefix,
                          const TerminalDevice& till) {
    // Whoever comes back from a long holiday still knows which tills there are.
    constexpr int days = 60;
    // Sorted by id, so that tills which hold the same rows count their places alike.
    std::set<QString> tills;
    Rows rows = database.query(
        "SELECT DISTINCT device_id FROM mirror_order_numbers WHERE branch_id = ? AND business_date >= ? "
        "AND prefix = ? AND device_id IS NOT NULL",
        branchId, dayText(today().addDays(-days)), prefix);
    while (rows.next())
        tills.insert(rows.get<QString>(0));
    // Those who have given some may not know of this one: they go on one by one.
    if (!tills.contains(till.deviceId)) return {.above = numbersBelow(till, tills.empty())};
    // The second of three gets place 1 and with it 1, 4, 7 and so on; tills that see the same set
    // get shares that don't overlap.
    return {std::distance(tills.begin(), tills.find(till.deviceId)), qint64(tills.size())};
}

qint64 freeNumberIn(const NumberShare& share, qint64 start, const std::vector<OrderNumber>& numbers,
                    const QString& prefix) {
    qint64 number = std::max(start, share.above + 1);
    for (qint64 step = 0; step < highestOrderNumber; ++step) {
        // Being free and being in the share are tested in turn until one number passes both. With
        // place 1 of 3, start 5 and 7 taken, it tries 5, 6, 8 and 9 and gives 10.
        number = freeOrderNumber(number, numbers, prefix);
        if (share.has(number)) return number;
        number = number % highestOrderNumber + 1;
    }
    return start;
}

// numberFromOperation reads these keys back from the queue, so a renamed key must change in both.
Json orderNumberToJson(const OrderNumberRequest& request) {
    const OrderNumber& number = request.number;
    Json json{{"id", number.id},
              {"branch_id", number.branchId},
              {"number", number.number},
              {"prefix", number.prefix},
              {"business_date", number.businessDate},
              {"dine", number.takeAway ? "away" : "here"},
              {"summary", number.summary}};
    // The sale's id here isn't the server's: it goes without "order_id".
    if (request.staffId && isUuid(*request.staffId)) json["staff_id"] = *request.staffId;
    return json;
}

std::vector<OrderNumber> readOrderNumbers(Database& database, const QString& branchId,
                                          const QString& businessDate) {
    std::vector<OrderNumber> numbers;
    for (const auto& row :
         database.all<MirrorOrderNumberRow>("WHERE branch_id = ? AND business_date = ? AND prefix <> ?",
                                            branchId, businessDate, tableNumberLetter))
        numbers.push_back(numberFromRow(row));
    std::vector<ReplayedOperation> operations = operationsToReplay(database, {openType, stateType});
    // Another till's customer had got the number first, and nobody could know: this one holds a paper with it
    // all the same, and is called by this till's board.
    const Instant since = startOfDay(parseDay(businessDate).value_or(today()));
    for (ReplayedOperation& refused : refusedOperations(database, {openType, stateType}, since))
        operations.push_back(std::move(refused));
    for (const ReplayedOperation& operation : operations) {
        const Fields payload(operation.payload, {}, Fields::lenient);
        const QString id = payload.optionalText("id").value_or(QString());
        // Looked up anew for each operation, since push_back can move the numbers and leave an
        // older iterator dangling.
        const auto known = std::ranges::find(numbers, id, &OrderNumber::id);
        if (operation.type == openType) {
            // A number whose row has come already is known by its id and isn't added twice. The
            // operations aren't fetched by branch or day, so both are checked here.
            const auto opened = numberFromOperation(payload, operation.occurredAt);
            if (opened && known == numbers.end() && opened->branchId == branchId &&
                opened->businessDate == businessDate && opened->prefix != tableNumberLetter)
                numbers.push_back(*opened);
        } else if (const auto name = payload.optionalText("state"); name && known != numbers.end()) {
            const OrderNumberState state = stateNamed(*name);
            // A move that no longer fits, such as to ready when the row is handed already, is
            // passed over.
            if (canMoveOrderNumber(known->state, state)) *known = known->in(state, operation.occurredAt);
        }
    }
    std::ranges::stable_sort(numbers, {}, &OrderNumber::createdAt);
    return numbers;
}

QString openOrderNumber(Database& database, const OrderNumberRequest& request) {
    // createdAt travels as the operation's time, from which numberFromOperation takes it back.
    return enqueueOutboxOperation(
        database, {openType, request.number.createdAt, orderNumberToJson(request), request.number.id});
}

// Queues the move unchecked; readOrderNumbers applies it where canMoveOrderNumber allows it.
void moveOrderNumber(Database& database, const QString& id, OrderNumberState state, Instant at) {
    enqueueOutboxOperation(database, {stateType, at, {{"id", id}, {"state", wireText(state)}}, id});
}

LocalCounterNumberingRow readCounterNumbering(Database& database) {
    return database.find<LocalCounterNumberingRow>(1).value_or(LocalCounterNumberingRow());
}

}  // namespace zeq
