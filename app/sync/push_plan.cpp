#include "app/sync/push_plan.h"

#include <algorithm>

#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/server/server_write.h"

namespace zeq {

const QString serverFailsAt = u"terminal.server_fails"_s;
const QString awaitsRecord = u"terminal.awaits_record"_s;

namespace {

/// Of each kind at which the server fails one is tried so often: it tells whether the server is well again.
constexpr auto probeInterval = 1min;
constexpr auto retryInterval = 10min;

/// What an operation that waits for an answer keeps from passing it.
enum class Keeps { itsGroup, changes, everything };

struct OperationKind {
    /// One that ends in a point stands for all types that begin with it.
    const char16_t* type;
    Keeps keeps;
    /// The server looks up the records that it names.
    bool namesRecords;
};

constexpr OperationKind saleParts[]{
    {u"order.create", Keeps::changes, true},
    {u"stock.movement", Keeps::changes, true},
    {u"loan.charge", Keeps::changes, true},
    {u"payment.capture", Keeps::changes, true},
    {u"order.complete", Keeps::changes, true},
    {u"fiscal.record_filing", Keeps::changes, true},
    {u"fiscal.record_reversal", Keeps::changes, true},
};

constexpr OperationKind otherKinds[]{
    {u"api.call", Keeps::everything, true},
    {u"stock.count", Keeps::everything, true},
    {u"loan.repayment", Keeps::everything, true},
    {u"appointment.", Keeps::everything, true},
    {u"item.", Keeps::itsGroup, true},
    {u"order_number.", Keeps::itsGroup, false},
    {u"kitchen.ticket", Keeps::itsGroup, false},
    {u"drawer.close", Keeps::itsGroup, false},
    {u"app_error", Keeps::itsGroup, false},
};

/// Tables and their guests.
constexpr OperationKind anyOther{u"", Keeps::everything, false};

const OperationKind* findKind(std::span<const OperationKind> kinds, const QString& type) {
    const auto found = std::ranges::find_if(kinds, [&](const OperationKind& kind) {
        const QStringView known(kind.type);
        return known.endsWith(u'.') ? type.startsWith(known) : type == known;
    });
    return found == kinds.end() ? nullptr : &*found;
}

const OperationKind& kindOf(const QString& type) {
    if (const OperationKind* part = findKind(saleParts, type)) return *part;
    const OperationKind* kind = findKind(otherKinds, type);
    return kind ? *kind : anyOther;
}

/// Hands on each text in the value, and each part of a path: a record's id stands by itself or within one.
void forEachName(const Json& value, const std::function<void(const QString& name)>& take) {
    if (value.is_string()) {
        for (const QString& part : value.get<QString>().split(u'/'))
            take(part);
    }
    if (!value.is_structured()) return;
    for (const Json& member : value)
        forEachName(member, take);
}

/// The record that the operation takes away or gives up; empty: none.
QString endedRecord(const QString& operationType, const Json& payload) {
    if (operationType == u"appointment.state") return textAt(payload, "id");
    if (operationType != u"api.call" || textAt(payload, "method") != u"DELETE") return {};
    return textAt(payload, "path").section(u'/', -1);
}

}  // namespace

struct PushPlan::Operation {
    qint64 seq;
    QString type;
    std::optional<QString> group;
    /// Why the server put it off, if it did.
    std::optional<QString> reasonCode;
    std::optional<Instant> lastAttemptAt;
    std::function<Json()> payload;
    /// The server fails at others of its kind.
    bool isUntried = false;
};

bool isPartOfSale(const QString& operationType) {
    return findKind(saleParts, operationType) != nullptr;
}

std::optional<QString> createdRecord(const Json& payload) {
    const Fields call(payload, {}, Fields::lenient);
    const Json& body = call.member("body");
    if (call.optionalText("method") != u"POST"_s || !body.is_object()) return {};
    // "/orders/<id>/returns" changes something that is there already.
    const QStringList parts = call.optionalText("path").value_or(QString()).split(u'/');
    if (std::ranges::any_of(parts, isUuid)) return {};
    return Fields(body, {}, Fields::lenient).optionalText("id");
}

QString kindOfOperation(const QString& operationType, const Json& payload) {
    if (operationType != u"api.call" || !payload.is_object()) return operationType;
    const Fields call(payload, {}, Fields::lenient);
    QStringList parts = call.optionalText("path").value_or(QString()).split(u'/');
    for (QString& part : parts)
        if (isUuid(part)) part = u"*"_s;
    return call.optionalText("method").value_or(QString()) + u' ' + parts.join(u'/');
}

bool isChangeByItself(const QString& operationType, const Json& payload) {
    // Each step of a document builds on the one before.
    constexpr const char16_t* documents[]{u"/inventory/", u"/counts/", u"/orders/", u"/payments/refunds"};
    if (operationType != u"api.call" || !payload.is_object() || createdRecord(payload)) return false;
    const QString path = textAt(payload, "path");
    return std::ranges::none_of(
        documents, [&](const char16_t* document) { return path.startsWith(QStringView(document)); });
}

PushPlan::PushPlan(Database& database, QString registration, size_t limit, LoneOperations lone)
    : database_(database), registration_(std::move(registration)), limit_(limit), lone_(std::move(lone)) {
    // What was sold of a refused product waits until somebody has had the product taken after all.
    Rows refused = database.query(
        "SELECT payload FROM outbox_records WHERE registration = ? AND state IN ('rejected', 'blocked') "
        "AND operation_type = 'api.call'",
        registration_);
    while (refused.next()) {
        if (const auto id = createdRecord(storedJson(refused.get<QString>(0))))
            newRecords_.insert(*id, Wait::forDecision);
    }
}

bool PushPlan::placeSome() {
    constexpr int portion = 50;
    Rows rows = database_.query(
        "SELECT seq, operation_type, group_id, reason_code, last_attempt_at, payload FROM outbox_records "
        "WHERE registration = ? AND state = 'pending' AND seq > ? ORDER BY seq LIMIT ?",
        registration_, placed_, portion);
    int placed = 0;
    bool mayGoOn = true;
    for (; mayGoOn && chosen_.size() < limit_ && rows.next(); ++placed) {
        placed_ = rows.get<qint64>(0);
        Operation operation{placed_,
                            rows.get<QString>(1),
                            rows.get<std::optional<QString>>(2),
                            rows.get<std::optional<QString>>(3),
                            rows.get<std::optional<Instant>>(4),
                            [&rows] { return storedJson(rows.get<QString>(5)); }};
        if (!operation.reasonCode && !lone_.kinds.isEmpty() &&
            lone_.kinds.contains(kindOfOperation(operation.type, operation.payload()))) {
            operation.isUntried = true;
            operation.reasonCode = serverFailsAt;
        }
        mayGoOn = place(operation);
    }
    if (mayGoOn && placed == portion) return true;
    const auto retry = chosen_.empty() ? nextRetry() : std::nullopt;
    if (retry) {
        chosen_.push_back(*retry);
        isRetry_ = true;
    } else {
        const size_t room = std::min(limit_ - chosen_.size(), putOff_.size());
        chosen_.insert(chosen_.end(), putOff_.begin(), putOff_.begin() + qsizetype(room));
        std::ranges::sort(chosen_);
    }
    return false;
}

bool PushPlan::place(const Operation& operation) {
    const OperationKind& kind = kindOf(operation.type);
    const bool isCall = operation.type == u"api.call";
    Wait wait = operation.group ? groups_.value(*operation.group) : Wait::none;
    std::optional<QString> created;
    bool onlyAdds = false, isByItself = false, isMember = false;
    const bool givesUp = operation.type == u"appointment.state";
    if (isCall || givesUp || (kind.namesRecords && !newRecords_.isEmpty())) {
        const Json payload = operation.payload();
        const Wait named = waitForRecords(payload);
        // An hour that the server doesn't know is given to somebody else while a person decides.
        const bool isPromise = operation.type.startsWith(u"appointment.");
        if (!isPromise || named != Wait::forDecision) wait = std::max(wait, named);
        const QString ended = endedRecord(operation.type, payload);
        // Of an hour only its booking counts: what was paid for it may take long.
        wait = std::max(wait, waitForMentions(ended, givesUp ? u"appointment.book"_s : u"*"_s));
        if (isCall) created = createdRecord(payload);
        isMember = created && payload.value("path", Json()) == "/customers";
        onlyAdds = created || (isCall && addsToNewRecord(payload));
        isByItself = isChangeByItself(operation.type, payload);
        // It is laid over what the deletion has left: the product may have borne the tag.
        if (isByItself && ended.isEmpty() && deletes_) wait = std::max(wait, Wait::forAnswer);
        deletes_ |= isCall && !ended.isEmpty() && wait == Wait::none && !operation.reasonCode;
    }
    wait = std::max(wait, waitForBooks(operation));
    // What is new changes nothing that another operation names.
    const Keeps keeps = onlyAdds ? Keeps::changes : kind.keeps;
    const bool changesRecords = kind.namesRecords && keeps == Keeps::everything;
    if (wait == Wait::none && changesRecords && recordsAreNamed_) return false;

    const Wait behind = wait != Wait::none ? wait : operation.reasonCode ? Wait::putOff : Wait::forAnswer;
    // A tag that was refused keeps nobody from changing the price.
    if (operation.group && !(isByItself && wait == Wait::forDecision))
        groups_.insert(*operation.group, behind);
    // Guests have their hours without being members, too.
    const bool isDoubtful = isMember && operation.reasonCode == serverFailsAt && !operation.isUntried;
    if (created) newRecords_.insert(*created, isDoubtful ? Wait::forDecision : behind);
    if (behind != Wait::forAnswer) holdBooks(operation, behind);
    if (behind == Wait::putOff) heldUp_.insert(operation.seq);
    if (wait == Wait::none) choose(operation);
    if (wait != Wait::forAnswer) return true;
    recordsAreNamed_ |= keeps == Keeps::changes;
    return keeps != Keeps::everything;
}

/// Whose debt the operation changes; empty: nobody's.
QString PushPlan::debtorOf(const Operation& operation) {
    const bool isCall = operation.type == u"api.call";
    if (!isCall && operation.type != u"loan.charge" && operation.type != u"loan.repayment") return {};
    const Json payload = operation.payload();
    const Fields fields(payload, {}, Fields::lenient);
    if (!isCall) return fields.optionalText("customer_id").value_or(QString());
    const QStringList path = fields.optionalText("path").value_or(QString()).split(u'/');
    // A reversal names the entry alone; its group is that of the member.
    if (path.last() == u"reverse") return operation.group.value_or(QString()).section(u':', 1);
    return path.last() == u"write-off" ? path.value(path.size() - 3) : QString();
}

/// The end of a count replaces what the books say: what was sold before has to be in them.
bool PushPlan::endsCount(const Operation& operation) {
    if (operation.type == u"stock.count") return true;
    if (operation.type != u"api.call") return false;
    const QString path = textAt(operation.payload(), "path");
    return path.contains(u"/counts/") && path.endsWith(u"/finish");
}

void PushPlan::holdBooks(const Operation& operation, Wait behind) {
    // Goods that wait for a person's decision may wait for ever: a count goes past them.
    soldGoodsWait_ |= operation.type == u"stock.movement" && behind == Wait::putOff;
    if (const QString member = debtorOf(operation); !member.isEmpty()) debts_.insert(member, behind);
}

PushPlan::Wait PushPlan::waitForBooks(const Operation& operation) const {
    if (soldGoodsWait_ && endsCount(operation)) return Wait::putOff;
    // A sale on credit builds on no other one.
    return debts_.isEmpty() || operation.type == u"loan.charge" ? Wait::none
                                                                : debts_.value(debtorOf(operation));
}

void PushPlan::chooseAlone(const Operation& operation) {
    if (lone_.allowed == LoneOperations::none) return;
    if (lone_.allowed == LoneOperations::newest) {
        if (operation.isUntried) retries_ = {{operation.seq, Instant(), {}}};
        return;
    }
    if (lone_.allowed == LoneOperations::sales && !(operation.isUntried && isPartOfSale(operation.type)))
        return;
    Instant triedAt = operation.isUntried ? Instant() : operation.lastAttemptAt.value_or(Instant());
    // The PC's clock was set back.
    if (triedAt > now()) triedAt = {};
    const QString kind = kindOfOperation(operation.type, operation.payload());
    retries_.push_back({operation.seq, triedAt, kind});
    Instant& latest = latestTries_[kind];
    latest = std::max(latest, triedAt);
}

std::optional<qint64> PushPlan::nextRetry() const {
    const Retry* next = nullptr;
    for (const Retry& retry : retries_) {
        const bool isDue =
            hasPassed(retryInterval, retry.triedAt) || hasPassed(probeInterval, latestTries_[retry.kind]);
        if (isDue && (!next || retry.triedAt < next->triedAt)) next = &retry;
    }
    return next ? std::optional(next->seq) : std::nullopt;
}

void PushPlan::choose(const Operation& operation) {
    if (operation.reasonCode == serverFailsAt) {
        chooseAlone(operation);
    } else if (operation.reasonCode != awaitsRecord &&
               // A pull that has caught up takes the time away.
               (operation.reasonCode != awaitsPull || !operation.lastAttemptAt)) {
        (operation.reasonCode ? putOff_ : chosen_).push_back(operation.seq);
    }
}

/// A barcode of a new product.
bool PushPlan::addsToNewRecord(const Json& call) const {
    const Json path = call.is_object() ? call.value("path", Json()) : Json();
    return path.is_string() && path.get<QString>().endsWith(u"/barcodes") &&
           call.value("method", Json()) == "POST" && waitForRecords(path) != Wait::none;
}

PushPlan::Wait PushPlan::waitForRecords(const Json& value) const {
    Wait wait = Wait::none;
    if (newRecords_.isEmpty()) return wait;
    forEachName(value, [&](const QString& name) { wait = std::max(wait, newRecords_.value(name)); });
    return wait;
}

/// What still names a record has to arrive before the record goes.
PushPlan::Wait PushPlan::waitForMentions(const QString& record, const QString& operationTypes) const {
    if (record.isEmpty() || heldUp_.isEmpty()) return Wait::none;
    Rows mentions = database_.query(
        "SELECT seq, payload FROM outbox_records WHERE registration = ? AND state = 'pending' AND seq <= ? "
        "AND operation_type GLOB ? AND instr(payload, ?) > 0",
        registration_, placed_, operationTypes, record);
    bool isNamed = false;
    while (!isNamed && mentions.next()) {
        if (!heldUp_.contains(mentions.get<qint64>(0))) continue;
        forEachName(storedJson(mentions.get<QString>(1)),
                    [&](const QString& name) { isNamed |= name == record; });
    }
    return isNamed ? Wait::putOff : Wait::none;
}

}  // namespace zeq
