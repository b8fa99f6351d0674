#include "app/reports/report_answers.h"

#include "app/admin/branch.h"
#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/core/stopwatch.h"
#include "app/database/preview_tables.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr auto freshFor = 30s;
/// Who comes back to a report that couldn't be read asks again; who stays doesn't ask with each sale.
constexpr auto failedFor = 5s;
constexpr auto keptFor = 10min;
/// The till asks the server for changes every two minutes.
constexpr auto reachableFor = 3min;
/// A day's sales on a slow line. One sale that is stuck holds nothing up for long.
constexpr milliseconds sendingTakes = 2min, sendingRests = 15s;

}  // namespace

QString ReportRequest::text() const {
    QStringList parts{path, formatDateRange(days), allBranches ? u"all"_s : QString()};
    for (auto entry = query.begin(); entry != query.end(); ++entry)
        parts += entry.key() + u'=' + entry.value();
    return parts.join(u'\n');
}

ReportAnswers::ReportAnswers(Database& database, const Host& host, ModuleApiClient api)
    : database_(database), host_(host), api_(std::move(api)) {}

ReportReading ReportAnswers::answer(const ReportRequest& request) {
    if (questions_.empty()) follow();
    std::erase_if(questions_, [](const auto& entry) { return hasPassed(keptFor, entry.second->usedAt); });
    auto& question = questions_[request.text()];
    if (!question) {
        question = std::make_unique<Question>();
        question->request = request;
    }
    question->usedAt = now();
    // What takes long to read isn't read all the time.
    const milliseconds fresh = question->reading.answer
                                   ? std::max<milliseconds>(freshFor, 10 * question->took)
                                   : milliseconds(failedFor);
    const bool isOld = !question->answeredAt || hasPassed(fresh, *question->answeredAt);
    if (isOld && !question->flows.anyRunning()) question->flows.start(ask(question.get()));
    ReportReading reading = question->reading;
    reading.isBehind = reading.isBehind && (isSendingSales() || question->flows.anyRunning());
    return reading;
}

void ReportAnswers::follow() {
    const auto& sync = host_.answer(SyncSummaryQuery{});
    pending_ = sync->pending;
    sendingSince_ = sentAt_ = now();
    pushes_ = sync.watch([this, &sync] {
        if (sync->pending != pending_) sentAt_ = now();
        if (sync->uncountedSales == 0) sendingSince_ = now();
        // By the clock several pushes are one: the file keeps whole seconds.
        if (std::exchange(pending_, sync->pending) <= sync->pending) return;
        for (const auto& [text, question] : questions_) {
            question->answeredAt.reset();
            // What is on its way may not know yet what was sent.
            question->flows.endAll();
        }
        changes_.set(*changes_ + 1);
    });
    const auto& person = host_.answer(SignedInStaffQuery{});
    const auto idOf = [&person] { return *person ? person.value()->staffId : QString(); };
    asker_ = idOf();
    // The server tells each person what they may know.
    people_ = person.watch([this, idOf] {
        const QString id = idOf();
        if (id.isEmpty() || std::exchange(asker_, id) == id) return;
        questions_.clear();
        failedAt_.reset();
        changes_.set(*changes_ + 1);
    });
}

Task<> ReportAnswers::ask(Question* question) {
    const Stopwatch watch;
    ReportReading reading = co_await readWhole(question->request);
    reading.isBehind = reading.state != ReportReading::State::hasNoServer && isSendingSales();
    question->took = watch.time();
    const bool hasFailed = reading.state == ReportReading::State::failed;
    // Not at a lost portion that came when it was asked for once more.
    if (hasFailed) failedAt_ = now();
    const ReportReading& last = question->reading;
    // One lost question needn't turn the whole shop's figures into this till's and back, unless they are
    // behind those.
    if (hasFailed && last.answer && !last.isBehind && !hasPassed(keptFor, last.answeredAt)) {
        reading.answer = last.answer;
        reading.answeredAt = last.answeredAt;
    }
    question->reading = std::move(reading);
    question->answeredAt = now();
    changes_.set(*changes_ + 1);
}

bool ReportAnswers::isAsking() const {
    return std::ranges::any_of(questions_,
                               [](const auto& entry) { return entry.second->flows.anyRunning(); });
}

Task<ReportReading> ReportAnswers::readWhole(ReportRequest request) {
    bool hasMoved = false;
    const ReportReading reading = co_await readPortions(request, &hasMoved);
    if (hasMoved) co_return co_await readPortions(std::move(request), &hasMoved);
    co_return reading;
}

Task<ReportReading> ReportAnswers::readPortions(ReportRequest request, bool* hasMoved) {
    ReportReading reading = co_await read(request);
    if (!reading.answer || reading.answer->nextCursor.isEmpty()) co_return reading;
    ReportAnswer whole = *reading.answer;
    QSet<QString> known;
    for (const ReportRow& row : whole.rows)
        known.insert(row.key);
    while (!whole.nextCursor.isEmpty()) {
        request.query[u"cursor"_s] = whole.nextCursor;
        ReportReading more = co_await read(request);
        // One lost portion needn't cost all the others.
        if (more.state == ReportReading::State::failed) more = co_await read(request);
        // A part would pass for all of it, and so would one that never ends.
        if (!more.answer) co_return more;
        if (more.answer->nextCursor == whole.nextCursor)
            co_return ReportReading{ReportReading::State::failed};
        whole.nextCursor = more.answer->nextCursor;
        for (const ReportRow& row : more.answer->rows) {
            // What sells meanwhile moves up: it is missing, and what it passed comes twice.
            if (!row.key.isEmpty() && known.contains(row.key)) {
                *hasMoved = true;
                continue;
            }
            known.insert(row.key);
            whole.rows.push_back(row);
        }
    }
    reading.answer = std::make_shared<const ReportAnswer>(std::move(whole));
    co_return reading;
}

bool ReportAnswers::isSendingSales() const {
    return host_.answer(SyncSummaryQuery{})->uncountedSales > 0 && !hasPassed(sendingTakes, sendingSince_) &&
           !hasPassed(sendingRests, sentAt_);
}

milliseconds ReportAnswers::patience() const {
    const auto heard = host_.answer(SyncSummaryQuery{})->caughtUpAt;
    const bool isThere = heard && !hasPassed(reachableFor, *heard) && (!failedAt_ || *failedAt_ < *heard);
    if (!isThere) return 700ms;
    return isSendingSales() ? milliseconds(3s) : 1min;
}

Task<ReportReading> ReportAnswers::read(ReportRequest request) {
    using enum ReportReading::State;
    if (hasPreviewTables(database_)) co_return ReportReading{hasNoServer, {}};
    ApiQuery query{{u"from"_s, isoText(startOfDay(request.days.start))},
                   {u"to"_s, isoText(startOfDay(request.days.end.addDays(1)))}};
    const QString branch = host_.answer(CurrentBranchQuery{})->id;
    if (!request.allBranches && !branch.isEmpty() && !request.query.contains(u"branch_id"_s))
        query.emplace_back(u"branch_id"_s, branch);
    for (auto entry = request.query.begin(); entry != request.query.end(); ++entry) {
        if (!entry.value().isEmpty()) query.emplace_back(entry.key(), entry.value());
    }
    try {
        const Json json = co_await api_.get(u"/v1/reports/"_s + request.path, ApiActor::owner, query);
        // The line is back, and with it goes what waited.
        if (std::exchange(failedAt_, std::nullopt)) sendingSince_ = sentAt_ = now();
        co_return ReportReading{answered, std::make_shared<const ReportAnswer>(parseReportAnswer(json)),
                                now()};
    } catch (const StaffSignInExpired&) {
        co_return ReportReading{signInEnded, {}};
    } catch (const OwnerAuthorityRequired&) {
        co_return ReportReading{signInNeeded, {}};
    } catch (const ApiFailure& failure) {
        co_return ReportReading{failure.kind == ApiFailureKind::forbidden ? forbidden : failed, {}};
    } catch (const Failure&) {
        // The report says that it shows this till's own figures.
        co_return ReportReading{failed, {}};
    }
}

}  // namespace zeq
