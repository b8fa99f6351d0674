/*
 * Turns one snapshot of facts into the texts and tones that the header and the sync details show.
 * `describeSync` is the way in: it picks the status pill, at most one warning, a line and a
 * failure text for each direction, and then sorts the refusals into two lists. The functions read
 * nothing but their arguments, so the same facts give the same view, apart from how the clock
 * texts are formed. An empty text means that there is nothing to show. Where several things are
 * true at once, the order of the checks decides which one is told.
 */
#include "app/sync/sync_view.h"

#include <QSet>
#include <QStringList>

#include "app/core/dots.h"
#include "app/core/json.h"
#include "app/core/text.h"
#include "app/server/sign_in_problem.h"
#include "app/sync/operation_texts.h"

namespace zeq {

// Both titles are visible to other files only because the header declares them `extern`: a plain
// `const` at namespace scope would stay local to this file.
const QString refusedHeading = u"Сервер доорх бичлэгийг хүлээж аваагүй. Бичлэг энэ кассанд хадгалагдсан."_s;
const QString undoneHeading = u"Сервер доорх өөрчлөлтийг хүлээж аваагүй тул энэ кассанд хуучнаараа боллоо."_s;

namespace {

const QString noConnection = u"Холболт алга"_s;
const QString barredText =
    u"Сервер энэ кассыг хүлээн авсангүй. Төхөөрөмжийн эрхийг эзэмшигчээс шалгуулна уу."_s;

// An unknown skew is not large. The limit counts both ways and is itself still allowed: 300 s
// passes, 301 s ahead or behind doesn't.
bool isLarge(std::optional<milliseconds> skew) {
    return skew && std::chrono::abs(*skew) > 300s;
}

bool hasOutcome(const SyncPullStatus& pull, SyncPullOutcome outcome) {
    return pull.last && pull.last->outcome == outcome;
}

bool isOffline(const SyncPushStatus& push) {
    return push.last && push.last->outcome == SyncPushOutcome::offline;
}

// The first match wins, from what needs a person down to "all saved". With 2 unfinished returns, 3
// refusals and 4 pending sales the pill says 5 and doesn't mention the sales.
SyncPill statusPill(const SyncFacts& facts) {
    const SyncStatusSummary& summary = facts.summary;
    const size_t problems = size_t(facts.unfinishedReturns + summary.refused);
    if (problems > 0) return {u"Буцаагдсан %1"_s.arg(problems), Tone::problem};
    // A lost connection is no problem of this pill: the till goes on to tell what is still unsent,
    // and `describeSync` has its own text for being offline.
    if (facts.pull.last && !hasOutcome(facts.pull, SyncPullOutcome::caughtUp) &&
        !hasOutcome(facts.pull, SyncPullOutcome::offline))
        return {u"Татаж чадсангүй"_s, Tone::problem};
    // Sales are a part of `pending`, so they have to be asked about first. Of 5 pending operations
    // with 2 sales, the pill names the 2.
    if (summary.pendingOrders > 0)
        return {u"Илгээгээгүй %1 баримт"_s.arg(summary.pendingOrders), Tone::plain};
    if (summary.pending > 0) return {u"Илгээгээгүй %1"_s.arg(summary.pending), Tone::plain};
    const QString saved = u"Хадгалагдсан"_s;
    return {summary.lastSuccessAt ? saved + u" · "_s + clockText(*summary.lastSuccessAt) : saved, Tone::good};
}

// Cuts to whole minutes and drops the sign: 330 s gives 5 minutes, 3900 s gives 1 hour 5 minutes,
// and 7200 s gives 2 hours without a minutes part.
QString spanText(milliseconds span) {
    const auto minutes = std::chrono::abs(std::chrono::duration_cast<std::chrono::minutes>(span)).count();
    const QString hours = u"%1 цаг"_s.arg(minutes / 60), rest = u"%1 мин"_s.arg(minutes % 60);
    if (minutes < 60) return rest;
    return minutes % 60 == 0 ? hours : hours + u' ' + rest;
}

// The direction is told in words, since `spanText` has no sign: a negative skew means that this
// computer is behind the server, a positive one that it is ahead.
QString clockSkewText(milliseconds skew) {
    return u"Энэ компьютерийн цаг серверийн цагаас %1 %2 байна. Борлуулалт буруу өдөр бүртгэгдэж болзошгүй "
           u"тул "
           "Windows-ийн цагийг тохируулна уу. Борлуулалт үргэлжилнэ."_s.arg(
               spanText(skew), skew < 0ms ? u"хоцорсон"_s : u"түрүүлсэн"_s);
}

QString pushLine(const SyncFacts& facts) {
    const SyncStatusSummary& summary = facts.summary;
    QStringList parts;
    if (isOffline(facts.push)) parts << noConnection;
    parts << (summary.pending > 0 ? u"Илгээгээгүй: %1"_s.arg(summary.pending) : u"Бүгд илгээгдсэн"_s);
    // With nothing pending and no success so far, neither text is added: a new till has had
    // nothing to send.
    if (summary.lastSuccessAt)
        parts << u"Сүүлд илгээсэн "_s + clockText(*summary.lastSuccessAt);
    else if (summary.pending > 0)
        parts << u"Хараахан илгээгээгүй"_s;
    return parts.join(u" · "_s);
}

/// There is a line, and yet what waits doesn't go.
QString pushFailureText(const SyncFacts& facts) {
    // An old failure is of no interest once the queue is empty, even if the last run ended with
    // it.
    if (!facts.push.last || facts.summary.pending == 0) return {};
    switch (facts.push.last->outcome) {
        case SyncPushOutcome::refused:
            // Said once, it is enough.
            return hasOutcome(facts.pull, SyncPullOutcome::refused) ? QString() : barredText;
        case SyncPushOutcome::failed:
            return u"Сервер рүү илгээж чадсангүй. Дахин оролдоно; «Одоо илгээх»-ээр шууд оролдож болно."_s;
        case SyncPushOutcome::deferred:
            return u"Сервер эдгээрийг түр хойшлуулсан. Касс дахин илгээнэ."_s;
        // Being offline lands here as well, because `pushLine` already says it.
        default:
            return {};
    }
}

QString pullLineText(const SyncFacts& facts) {
    if (facts.pull.isRunning) return u"Татаж байна…"_s;
    // A running pull hides both this and the time of the last one. `caughtUpAt` comes from the
    // stored state, so it can be there before `pull.last` is.
    if (!facts.summary.caughtUpAt) return u"Серверээс хараахан татаагүй"_s;
    return u"Сүүлд татсан "_s + clockText(*facts.summary.caughtUpAt);
}

QString pullFailureText(const SyncPullStatus& pull) {
    if (!pull.last) return {};
    // Unreadable records come before the outcome, so they are told whatever the outcome was. Only
    // the first is named, which also keeps the text short.
    if (!pull.last->malformed.isEmpty())
        return u"Серверээс ирсэн бичлэг уншигдахгүй байна: %1. ZEQ-ийн тусламжид хандана уу."_s.arg(
            pull.last->malformed[0]);
    switch (pull.last->outcome) {
        case SyncPullOutcome::refused:
            return barredText;
        case SyncPullOutcome::resyncBlocked:
            return u"Серверийн өгөгдлийг дахин эхнээс нь татах шаардлагатай. Тусламж авна уу."_s;
        case SyncPullOutcome::failed:
            return u"Серверээс татаж чадсангүй. Дахин оролдоно; «Одоо татах»-аар шууд оролдож болно."_s;
        default:
            return {};
    }
}

/// A refused change is taken back here, and so is a correction of stock. Goods that came, or that a buyer
/// brought back, lie on the shelf all the same.
bool isTakenBack(const OutboxRecordRow& record) {
    // The server's answer is still open, so nothing has been undone.
    if (record.state == u"pending") return false;
    const Json payload = storedJson(record.payload);
    if (record.operationType == u"stock.movement") {
        // The first movement decides for the whole payload. Without movements, or with another
        // source, the goods count as really moved and the record stays among the refused ones.
        const auto moved = Fields(payload, {}, Fields::lenient).optionalObjects("movements");
        return !moved.empty() && moved[0].optionalText("source_type") == u"adjustment";
    }
    // Other types, such as a sale, are never taken back: they happened at the till whatever the
    // server says.
    return record.operationType == u"api.call" && !staysDone(record);
}

/// Nobody at the shop can do anything about it, or know what it means: the other reasons say what to do.
bool needsSupport(const OutboxRecordRow& record, const QString& reason) {
    static const QSet<QString> codes{u"orders.not_paid"_s, u"orders.not_open"_s, u"terminal.no_order_id"_s,
                                     u"terminal.unreadable_payload"_s};
    // A reason equal to the raw code or message means that `outboxReasonText` had no words of its
    // own for it. A missing code or message equals no text, so an absent one doesn't call for
    // support by itself.
    return !isTakenBack(record) && (codes.contains(record.reasonCode.value_or(QString())) ||
                                    reason == record.reasonCode || reason == record.reasonMessage);
}

// Makes the line, and the question asked before it is put aside. The question repeats the label
// and the subject, so that it can be understood on its own, and adds what would be lost.
RefusedLine refusedLine(const RefusedOperation& refusal) {
    const OutboxRecordRow& record = refusal.record;
    const QString reason = outboxReasonText(record);
    const QString support = needsSupport(record, reason) ? u"ZEQ-ийн тусламжид хандана уу"_s : QString();
    const QString text = withDots(
        {operationLabel(record), refusal.subject, reason, record.rejectId.value_or(QString()), support});
    const QString lost =
        refusal.waitingSales > 0
            ? u"Үүнийг хүлээж байгаа %1 борлуулалт серверт бүртгэгдэхгүй үлдэнэ."_s.arg(refusal.waitingSales)
            : u"Серверт бүртгэгдэхгүй үлдэнэ."_s;
    const QString question = withDots({operationLabel(record), refusal.subject}) + u'\n' + lost;
    // The record's own id leads the list and those of `alike` follow, so one line stands for the
    // whole group. Whether it can be sent again is judged by this record alone, and the key is
    // built from its id.
    return {{u"sync-attention-"_s + record.operationId, text},
            QStringList(record.operationId) + refusal.alike,
            canSendAgain(record),
            question,
            record.operationType == u"appointment.book"};
}

}  // namespace

SyncView describeSync(const SyncFacts& facts) {
    SyncView view;
    view.status = statusPill(facts);
    // Only one warning is shown, and the order is that of urgency: having to join anew outranks
    // the clock, and the clock outranks a lost connection. The long clock text is set only in the
    // two clock branches.
    if (facts.needsJoining) {
        view.care = u"Дахин холбоно уу"_s;
    } else if (facts.isDistrusted) {
        // The certificate's failure is enough here: a measured skew isn't needed, and isn't quoted
        // even if there is one.
        view.care = u"Цагаа шалгана уу"_s;
        view.clockSkew = labelOf(DeviceAccessErrorReason::distrusted);
    } else if (isLarge(facts.clockSkew)) {
        view.care = u"Цаг зөрүүтэй"_s;
        view.clockSkew = clockSkewText(*facts.clockSkew);
    } else if (isOffline(facts.push) || hasOutcome(facts.pull, SyncPullOutcome::offline)) {
        view.care = noConnection;
    }
    view.pushLine = pushLine(facts);
    view.pushFailure = pushFailureText(facts);
    view.pullLine = pullLineText(facts);
    view.pullFailure = pullFailureText(facts.pull);
    // The lists may be empty while the pill counts refusals: the pill takes its number from the
    // summary, and `refusals` is filled for the details alone.
    for (const RefusedOperation& refusal : facts.refusals) {
        (isTakenBack(refusal.record) ? view.undone : view.refused).push_back(refusedLine(refusal));
    }
    // Both texts are set together, so the question about deleting exists only when there is
    // something to delete.
    if (const qint64 count = facts.summary.stranded; count > 0) {
        view.stranded = u"Кассыг дахин бүртгэхээс өмнөх %1 бичлэг серверт бүртгэгдээгүй"_s.arg(count);
        view.strandedQuestion =
            u"Серверт бүртгэгдээгүй %1 бичлэг устна. Дунд нь борлуулалт байж болзошгүй: тайланд хэзээ ч орохгүй. Буцаах боломжгүй."_s
                .arg(count);
    }
    return view;
}

}  // namespace zeq
