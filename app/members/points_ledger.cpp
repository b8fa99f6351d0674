/*
 * Keeps members' points as signed entries and decides which changes may join them; a balance is
 * the sum of a member's entries. Adjusting, reversing, earning, redeeming and taking back each
 * make their own checks and then go through write(), where the entry is inserted. Changes by hand
 * also pass mayChange(), which asks for the owner above a threshold, and they are published as
 * audit events. The checks read program_ and balances_, which the two readers named in the
 * constructor fill; without preview tables these give a default programme and no balances.
 */
#include "app/members/points_ledger.h"

#include <algorithm>

#include "app/core/json.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/database/preview_tables.h"
#include "app/database/rows/preview.h"
#include "app/server/staff_access.h"

namespace zeq {

// The extern declaration in the header gives this constant external linkage; a const at namespace
// scope would otherwise be visible in this source file alone.
const QString staleProgram = u"stale"_s;

template <>
std::span<const Name<PointsEntryKind>> namesOf<PointsEntryKind>() {
    using Kind = PointsEntryKind;
    // Static, because the returned span only points at the array and must not outlive it.
    static constexpr Name<Kind> names[] = {
        {Kind::earn, u"earn", u"Хуримтлал"},
        {Kind::redeem, u"redeem", u"Ашигласан"},
        {Kind::adjustment, u"adjustment", u"Гар залруулга"},
        {Kind::reversal, u"reversal", u"Буцаалт"},
    };
    return names;
}

template <>
std::span<const Name<PointsSource>> namesOf<PointsSource>() {
    static constexpr Name<PointsSource> names[] = {{PointsSource::manual, u"manual"},
                                                   {PointsSource::order, u"order"},
                                                   {PointsSource::refund, u"refund"}};
    return names;
}

// Only a gain needs its sign added, since a loss brings its own minus; 0 stays without a sign.
QString signedPoints(qint64 points) {
    return (points > 0 ? u"+"_s : QString()) + groupedDigits(points);
}

namespace {

// The terms that hold until somebody saves others: 1 point for each 100₮, worth 1₮ each, and
// spendable from 100 points on.
LoyaltyProgram firstProgram() {
    return {.id = u"loyalty-1"_s,
            .name = u"Урамшууллын хөтөлбөр"_s,
            .active = true,
            .unitAmount = Tugriks(100),
            .pointsPerUnit = 1,
            .minRedeemPoints = 100,
            .pointValue = Tugriks(1),
            .adjustmentReasons = {u"Бичилтийн алдаа"_s, u"Гомдлын шийдвэр"_s, u"Бусад"_s},
            .ownerThreshold = 500};
}

// Starts from the first programme and lays the saved row over it, so a till where nothing was
// saved yet still has usable terms. The version comes along because saveProgram() compares it.
LoyaltyProgram readProgram(Database& database) {
    if (!hasPreviewTables(database)) return {};
    LoyaltyProgram program = firstProgram();
    const auto row = database.find<LoyaltyProgramRow>(1);
    if (!row) return program;
    program.active = row->active;
    program.unitAmount = row->unitAmount;
    program.pointsPerUnit = row->pointsPerUnit;
    program.minRedeemPoints = row->minRedeemPoints;
    program.pointValue = row->pointValue;
    // Reasons are stored one to a line. Skipping empty parts makes an empty column an empty list,
    // not a list with one blank reason.
    program.adjustmentReasons = row->adjustmentReasons.split(u'\n', Qt::SkipEmptyParts);
    program.ownerThreshold = row->ownerThreshold;
    program.version = row->version;
    return program;
}

// Adds up signed entries: +500 earned, -200 redeemed and -50 taken back leave 250. A member
// without entries is missing from the map, which balanceOf() reads as 0.
std::map<QString, qint64> readBalances(Database& database) {
    std::map<QString, qint64> balances;
    if (!hasPreviewTables(database)) return balances;
    Rows rows =
        database.query("SELECT member_id, SUM(points) FROM preview_points_entries GROUP BY member_id");
    while (rows.next())
        balances[rows.get<QString>(0)] = rows.get<qint64>(1);
    return balances;
}

// A kind or source that this program doesn't know is read as an adjustment by hand, so the entry
// still shows in the member's history.
PointsEntry entryFrom(const PointsEntryRow& row) {
    return {.number = row.number,
            .memberId = row.memberId,
            .points = row.points,
            .kind = fromWire<PointsEntryKind>(row.kind).value_or(PointsEntryKind::adjustment),
            .reason = row.reason,
            .source = fromWire<PointsSource>(row.source).value_or(PointsSource::manual),
            .reference = row.reference,
            .reversedNumber = row.reversedNumber,
            .note = row.note,
            .createdAt = row.createdAt,
            .actorLabel = row.actorLabel};
}

/// Each once, as it was typed first.
QStringList cleaned(const QStringList& reasons) {
    // Simplifying also turns line breaks within a reason into spaces, which keeps the
    // line-separated column readable: one reason can't come back as two. Of "Бусад" and " бусад "
    // the first stays, as case doesn't count.
    QStringList clean;
    for (const QString& reason : reasons) {
        const QString text = reason.simplified();
        if (!text.isEmpty() && !clean.contains(text, Qt::CaseInsensitive)) clean << text;
    }
    return clean;
}

}  // namespace

PointsLedger::PointsLedger(Database& database, Host& host, const MemberList& members)
    : database_(database),
      host_(host),
      members_(members),
      program_(database, readProgram),
      balances_(database, readBalances) {}

QString PointsLedger::keepingRefusal() const {
    return previewOnlyRefusal(database_);
}

qint64 PointsLedger::balanceOf(const QString& memberId) const {
    const auto found = balances_->find(memberId);
    return found == balances_->end() ? 0 : found->second;
}

// The number settles the order of entries written at the same instant.
std::vector<PointsEntry> PointsLedger::entriesOf(const QString& memberId) const {
    std::vector<PointsEntry> entries;
    if (!isKept()) return entries;
    for (const auto& row :
         database_.all<PointsEntryRow>("WHERE member_id = ? ORDER BY created_at DESC, number DESC", memberId))
        entries.push_back(entryFrom(row));
    return entries;
}

// The time and the actor are set here, whatever the entry carries, and its number is not passed
// on. Callers give the points with their final sign, because the balance simply adds them.
void PointsLedger::write(PointsEntry entry) {
    database_.insert(PointsEntryRow{.memberId = entry.memberId,
                                    .points = entry.points,
                                    .kind = wireText(entry.kind),
                                    .reason = entry.reason,
                                    .source = wireText(entry.source),
                                    .reference = entry.reference,
                                    .reversedNumber = entry.reversedNumber,
                                    .createdAt = now(),
                                    .actorLabel = host_.answer(CurrentActorQuery{}).name,
                                    .note = entry.note});
}

// A member who isn't in the list counts as one without points.
bool PointsLedger::hasPoints(const QString& memberId) const {
    const auto member = members_.profiles()->find(memberId);
    return member && member->pointsEnabled;
}

// Callers may add details before they publish it. A member who isn't in the list is named by id,
// so the event still says whom it concerns.
AuditEvent PointsLedger::eventOf(const QString& action, const QString& memberId, qint64 points) const {
    const auto member = members_.profiles()->find(memberId);
    return {{}, action, member ? member->name : memberId, {{u"Оноо"_s, signedPoints(points)}}};
}

// Goes by size, not direction: with a threshold of 500, both 500 and -500 pass for anybody, while
// 501 and -501 need the owner. A refusal is published here from a copy of the event, so the caller
// only has to return; a permitted change is left for the caller to publish once it is written.
bool PointsLedger::mayChange(qint64 points, const AuditEvent& event) {
    if (std::abs(points) <= program_->ownerThreshold || isOwnerSignedIn(host_)) return true;
    AuditEvent denied = event;
    denied.outcome = AuditOutcome::denied;
    host_.publish(denied);
    return false;
}

// Checks go from the right to save, through the values, to the version; nothing is written until
// all have passed. Only the first check publishes a denied event: wrong values and a stale version
// are returned without one.
std::optional<Refusal> PointsLedger::saveProgram(LoyaltyProgram program) {
    AuditEvent event{{}, u"loyalty_program.updated"_s, program.name, {}};
    // The missing permission is named first; the reason why this till keeps no points is given
    // only when the permission isn't what stands in the way.
    if (!isKept() || !isOwnerSignedIn(host_)) {
        event.outcome = AuditOutcome::denied;
        host_.publish(event);
        return Refusal{permissionRefusal(host_, Permission::loyaltyWrite, true).value_or(keepingRefusal()),
                       {}};
    }
    // The smallest of the five speaks for all: one negative value refuses the whole programme,
    // while zeros pass.
    if (std::min({program.unitAmount.value, program.pointsPerUnit, program.minRedeemPoints,
                  program.pointValue.value, program.ownerThreshold}) < 0)
        return Refusal{wholeAmountText, {}};
    // Amount and points make sense only as a pair. 100₮ with 0 points is refused at the points
    // field, 0₮ with 1 point at the amount field; both zero is allowed, and earn() then treats the
    // programme as off.
    if (program.unitAmount.isZero() != (program.pointsPerUnit == 0))
        return Refusal{u"Дүн ба оноог хоёуланг нь бөглөнө."_s,
                       program.unitAmount.isZero() ? u"loyalty-unit-amount"_s : u"loyalty-points-per-unit"_s};
    // Each save raises the version by one. If two people open version 3 and one saves it as 4, the
    // other still brings 3 and is refused, so the first change isn't overwritten unseen.
    if (program.version != program_->version)
        return Refusal{u"Өөр газраас өөрчилсөн; шинэ утгыг ачааллаа."_s, staleProgram};
    // Before both the row and the event, so that the audit shows the reasons as they are stored.
    program.adjustmentReasons = cleaned(program.adjustmentReasons);
    database_.put(LoyaltyProgramRow{.name = program.name,
                                    .active = program.active,
                                    .unitAmount = program.unitAmount,
                                    .pointsPerUnit = program.pointsPerUnit,
                                    .minRedeemPoints = program.minRedeemPoints,
                                    .pointValue = program.pointValue,
                                    .adjustmentReasons = program.adjustmentReasons.join(u'\n'),
                                    .ownerThreshold = program.ownerThreshold,
                                    .version = program.version + 1});
    event.details = {{u"Хөтөлбөр идэвхтэй"_s, yesOrNo(program.active)},
                     {u"Худалдан авалтын дүн"_s, formatMoney(program.unitAmount)},
                     {u"Олгох оноо"_s, groupedDigits(program.pointsPerUnit)},
                     {u"Нэг онооны үнэ"_s, formatMoney(program.pointValue)},
                     {u"Ашиглах доод оноо"_s, groupedDigits(program.minRedeemPoints)},
                     {u"Залруулгын шалтгаан"_s,
                      program.adjustmentReasons.isEmpty() ? u"—"_s : program.adjustmentReasons.join(u", "_s)},
                     {u"Эзэмшигч батлах босго"_s, groupedDigits(program.ownerThreshold)}};
    // Published after the row is put, so the event tells of terms that are already stored.
    host_.publish(event);
    return {};
}

// The balance counts before the owner: nobody approves what can't be.
std::optional<LoyaltyFailure> PointsLedger::adjust(const QString& memberId, qint64 points,
                                                   const QString& note, const QString& reason) {
    // A change of nothing would leave an entry that says nothing.
    if (points == 0) return LoyaltyFailure::invalidPoints;
    if (!program_->adjustmentReasons.contains(reason)) return LoyaltyFailure::unknownReason;
    // A correction may empty a balance but not overdraw it: with 200 points, -200 passes and -201
    // doesn't. A gain needs no such check.
    if (points < 0 && balanceOf(memberId) < -points) return LoyaltyFailure::insufficientPoints;
    // Reason and note are added before mayChange(), so a denied attempt is recorded with them too.
    AuditEvent event = eventOf(u"loyalty.adjusted"_s, memberId, points);
    event.details.emplace_back(u"Залруулгын шалтгаан"_s, reason);
    if (!note.trimmed().isEmpty()) event.details.emplace_back(u"Тэмдэглэл"_s, note.trimmed());
    if (!mayChange(points, event)) return LoyaltyFailure::ownerRequired;
    write({.memberId = memberId,
           .points = points,
           .kind = PointsEntryKind::adjustment,
           .reason = reason,
           .note = note.trimmed()});
    host_.publish(event);
    return {};
}

// Leaves the entry in place and adds its opposite, which points back by number: entry 7 with +300
// gets a new one with -300 and reversedNumber 7. The sum of both is 0, and the history stays
// whole.
std::optional<LoyaltyFailure> PointsLedger::reverse(qint64 number) {
    const auto row = isKept() ? database_.find<PointsEntryRow>(number) : std::nullopt;
    if (!row) return LoyaltyFailure::unknownEntry;
    const PointsEntry entry = entryFrom(*row);
    // This also covers what takeBack() wrote for a return, since that has the same kind.
    if (entry.kind == PointsEntryKind::reversal) return LoyaltyFailure::reversalOfReversal;
    // The link in the opposite entry is what marks an entry as reversed; no flag on the entry
    // itself would tell.
    if (database_.first<PointsEntryRow>("WHERE reversed_number = ?", number))
        return LoyaltyFailure::alreadyReversed;
    const AuditEvent event = eventOf(u"loyalty.reversed"_s, entry.memberId, -entry.points);
    // The sign of the points doesn't matter to the threshold, but the event already carries the
    // opposite amount, which is what the member's balance would change by.
    if (!mayChange(entry.points, event)) return LoyaltyFailure::ownerRequired;
    write({.memberId = entry.memberId,
           .points = -entry.points,
           .kind = PointsEntryKind::reversal,
           .reason = entry.reason,
           .reference = entry.reference,
           .reversedNumber = number});
    host_.publish(event);
    return {};
}

// The points arrive already counted; here it is only decided whether they may be given. The sale's
// number is kept as the reference.
std::optional<LoyaltyFailure> PointsLedger::earn(const AwardPointsChange& earned) {
    const LoyaltyProgram& program = *program_;
    if (earned.points < 1) return LoyaltyFailure::invalidPoints;
    // The value of a point isn't asked for: points worth 0₮ can still be collected, though
    // redeem() won't take them.
    if (!program.active || program.unitAmount < Tugriks(1) || program.pointsPerUnit < 1)
        return LoyaltyFailure::programOff;
    if (!hasPoints(earned.memberId)) return LoyaltyFailure::pointsOff;
    write({.memberId = earned.memberId,
           .points = earned.points,
           .kind = PointsEntryKind::earn,
           .reason = u"Борлуулалт"_s,
           .source = PointsSource::order,
           .reference = earned.saleNumber});
    return {};
}

// Takes a positive number and stores it negative. The order of the checks decides which failure
// the caller hears: with a minimum of 100 and a balance of 80, asking for 90 is below the minimum,
// asking for 100 is more than the member has.
std::optional<LoyaltyFailure> PointsLedger::redeem(const RedeemPointsChange& spent) {
    const LoyaltyProgram& program = *program_;
    if (spent.points < 1) return LoyaltyFailure::invalidPoints;
    if (!program.active || program.pointValue < Tugriks(1)) return LoyaltyFailure::programOff;
    if (!hasPoints(spent.memberId)) return LoyaltyFailure::pointsOff;
    if (spent.points < program.minRedeemPoints) return LoyaltyFailure::belowMinimum;
    if (balanceOf(spent.memberId) < spent.points) return LoyaltyFailure::insufficientPoints;
    write({.memberId = spent.memberId,
           .points = -spent.points,
           .kind = PointsEntryKind::redeem,
           .reason = u"Оноогоор төлсөн"_s,
           .source = PointsSource::order,
           .reference = spent.saleNumber});
    return {};
}

// Has no failure to report: with no points to take, or on a till that keeps none, it does nothing.
// The entry refers to the return and not to the earning entry, because a return may cover only
// part of a sale.
void PointsLedger::takeBack(const TakePointsBackChange& returned) {
    if (returned.points < 1 || !isKept()) return;
    write({.memberId = returned.memberId,
           .points = -returned.points,
           .kind = PointsEntryKind::reversal,
           .reason = u"Буцаалт"_s,
           .source = PointsSource::refund,
           .reference = returned.returnNumber});
}

}  // namespace zeq
