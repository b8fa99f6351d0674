#include "app/reports/report_answers.h"

#include "app/admin/branch.h"
#include "app/core/elapsed.h"
#include "app/core/literals.h"
#include "app/database/preview_tables.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

constexpr auto freshFor = 30s;
/// Who comes back to a report that couldn't be read asks again; who stays doesn't ask with each sale.
constexpr auto failedFor = 5s;
constexpr auto keptFor = 10min;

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
    if (questions_.empty()) followPushes();
    std::erase_if(questions_, [](const auto& entry) { return hasPassed(keptFor, entry.second->usedAt); });
    auto& question = questions_[request.text()];
    if (!question) {
        question = std::make_unique<Question>();
        question->request = request;
    }
    question->usedAt = now();
    const milliseconds fresh = question->reading.answer ? freshFor : failedFor;
    const bool isOld = !question->answeredAt || hasPassed(fresh, *question->answeredAt);
    if (isOld && !question->flows.anyRunning()) question->flows.start(ask(question.get()));
    return question->reading;
}

void ReportAnswers::followPushes() {
    const auto& sync = host_.answer(SyncSummaryQuery{});
    sentAt_ = sync->lastSuccessAt;
    pushes_ = sync.watch([this, &sync] {
        if (sentAt_ == sync->lastSuccessAt) return;
        sentAt_ = sync->lastSuccessAt;
        for (const auto& [text, question] : questions_) {
            question->answeredAt.reset();
            // What is on its way may not know yet what was sent.
            question->flows.endAll();
        }
        changes_.set(*changes_ + 1);
    });
}

Task<> ReportAnswers::ask(Question* question) {
    question->reading = co_await read(question->request);
    question->answeredAt = now();
    changes_.set(*changes_ + 1);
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
        co_return ReportReading{answered, std::make_shared<const ReportAnswer>(parseReportAnswer(json))};
    } catch (const StaffSignInExpired&) {
        co_return ReportReading{signInEnded, {}};
    } catch (const OwnerAuthorityRequired&) {
        co_return ReportReading{signInNeeded, {}};
    } catch (const Failure&) {
        // The report says that it shows this till's own figures.
        co_return ReportReading{failed, {}};
    }
}

}  // namespace zeq
