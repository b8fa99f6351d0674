/*
 * Turns the chosen tab into content and publishes it through one observable. show() notes the
 * choice and asks for a refresh. refresh() collects the server's readings and leaves while one is
 * still awaited; a change in what it watches brings it back. Once the readings suffice or the
 * patience has run out, workOut() chooses between the server's answers and this till's sums, then
 * publishes the result.
 */
#include "app/reports/report_board.h"

#include "app/catalog/catalog.h"
#include "app/core/date_range.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/core/workers.h"
#include "app/drawer/drawer.h"
#include "app/sync/sync_messages.h"

namespace zeq {

ReportBoard::ReportBoard(ReportsModule& reports, QObject* screen)
    : reports_(reports), refresh_(screen, [this] { refresh(); }) {
    refresh_.watch(reports.answers().changes());
    refresh_.watch(reports.sums().changes());
    refresh_.watch(reports.host().answer(CatalogProductsQuery{}));
    refresh_.watch(reports.host().answer(ClosedDayChangesQuery{}));
    // How much waits here.
    refresh_.watch(reports.host().answer(SyncSummaryQuery{}));
}

void ReportBoard::show(const ReportTabDefinition& tab, ReportTab choice) {
    // Whoever only asks again needn't wait again.
    if (tab_ == &tab && choice_ == choice) return refresh_.ask();
    tab_ = &tab;
    choice_ = std::move(choice);
    isLate_ = false;
    // Work begun for the former choice would otherwise publish its content over the new one's.
    flows_.endAll();
    // Most answers are there before anybody sees that they are awaited.
    patience_.set(300ms, [this] { showWaiting(); });
    refresh_.ask();
}

void ReportBoard::showWaiting() {
    // The same alarm's second stage: after the first 300 ms it now runs for as long as patience()
    // allows. Then refresh() goes on even with readings that are still asking, and workOut() does
    // without the server.
    patience_.set(reports_.answers().patience(), [this] {
        isLate_ = true;
        refresh_.ask();
    });
    ReportResult waiting{{.source = u"Уншиж байна…"_s}, tab_, choice_};
    if (const auto& last = last_[tab_]) {
        waiting = *last;
        const bool isOfOtherDays = last->choice.days != choice_.days;
        const QString days = isOfOtherDays ? formatDateRange(last->choice.days) : QString();
        waiting.source = withDots({last->source, days, u"Уншиж байна…"_s});
    }
    waiting.isWaiting = true;
    content_.set(std::make_shared<const ReportResult>(std::move(waiting)));
}

/// What was asked for, and not what was there before.
bool ReportBoard::isShown() const {
    const auto& content = *content_;
    return content && !content->isWaiting && content->tab == tab_ && content->choice == choice_;
}

void ReportBoard::refresh() {
    if (!tab_ || !tab_->content) return;
    ReportInputs inputs{.host = reports_.host(), .tab = choice_};
    bool isAsking = false;
    if (tab_->requests) inputs.requests = tab_->requests(choice_);
    // The right may go while the page stands open.
    const bool mayChoose = seesEveryBranch(reports_.host());
    const QString branch = mayChoose ? choice_.choices.value(u"branch"_s) : QString();
    for (ReportRequest& request : inputs.requests) {
        if (branch == everyBranch)
            request.allBranches = true;
        else if (!request.allBranches && !branch.isEmpty())
            request.query[u"branch_id"_s] = branch;
        // Readings stand in the order of their requests; front() of both is taken as a pair later.
        inputs.readings.push_back(reports_.answers().answer(request));
        isAsking |= inputs.readings.back().state == ReportReading::State::asking;
    }
    if (isAsking && !isLate_) return;
    // They would fall, and rise again with each portion of sales that is sent.
    if (std::ranges::any_of(inputs.readings, &ReportReading::isBehind) && !tab_->topics.empty() &&
        !isOfOtherBranch(inputs.host, inputs.requests.front())) {
        // Figures that are behind are held back until the patience has run out, and even then they
        // leave finished content for this choice alone. Only a waiting page goes on, with readings
        // emptied so that workOut() turns to this till's sums.
        if (!isLate_ || isShown()) return;
        std::ranges::fill(inputs.readings, ReportReading{ReportReading::State::sending, {}});
    }
    // With nothing left to await, a later alarm would put the waiting text over finished content.
    if (!isAsking) patience_.cancel();
    flows_.endAll();
    flows_.start(workOut(*tab_, std::move(inputs)), u"work out a report"_s);
}

Task<ReportContent> contentOf(const ReportTabDefinition& tab, ReportInputs& inputs) {
    if (!tab.lists) co_return tab.content(inputs);
    // The content function gets this empty host on the worker, so what it needs of the real one
    // has to be fetched beforehand by tab.lists.
    static const Host nobody;
    ReportInputs known{nobody,
                       inputs.tab,
                       inputs.requests,
                       inputs.readings,
                       std::move(inputs.sums),
                       std::move(inputs.stock),
                       tab.lists(inputs.host)};
    auto work = [content = tab.content, known = std::move(known)] { return content(known); };
    co_return co_await onWorker(std::move(work));
}

Task<> ReportBoard::workOut(const ReportTabDefinition& tab, ReportInputs inputs) {
    const auto isMissing = [](const ReportReading& reading) { return !reading.answer; };
    const auto missing = std::ranges::find_if(inputs.readings, isMissing);
    // With readings {answer, none} the first missing one is the second, so a tab that needs only
    // the first keeps the server's figures.
    const bool isEnough = tab.needsOnlyFirst && missing != inputs.readings.begin();
    if (missing != inputs.readings.end() && !isEnough) {
        // All figures of a page come from one place: together, the server's and this till's would differ.
        const ReportReading unread = *missing;
        // The first gap stands for all: {answered, failed} becomes {failed, failed}, and its state
        // reaches sourceOf() below.
        std::ranges::fill(inputs.readings, unread);
    }
    // This till knows nothing of another branch's sales.
    const bool isUnknown =
        missing != inputs.readings.end() && isOfOtherBranch(inputs.host, inputs.requests.front());
    // After the fill above the first reading speaks for all. Sums have to be read before
    // contentOf(), which moves them away.
    if (!isUnknown && (inputs.readings.empty() || isMissing(inputs.readings.front()))) {
        for (const SumTopic topic : tab.topics)
            inputs.sums[topic] = co_await reports_.sums().read(topic, inputs.tab.days);
        if (tab.showsStock) inputs.stock = co_await inputs.host.carryOut(ReadStockLevelsCommand{});
    }
    ReportResult content{{}, &tab, inputs.tab};
    if (isUnknown)
        content.sections = {ReportNote{u"Энэ салбарын тоог сервер л мэднэ."_s}};
    else
        static_cast<ReportContent&>(content) = co_await contentOf(tab, inputs);
    if (inputs.readings.empty()) {
        content.source = u"Энэ касс"_s;
    } else {
        const auto isOld = [](const ReportReading& reading) {
            return reading.state == ReportReading::State::failed;
        };
        // A failed reading may still carry its earlier answer. It is told before the fresh ones,
        // so that old figures among them don't go unmentioned.
        auto telling = std::ranges::find_if(inputs.readings, isOld);
        if (telling == inputs.readings.end()) telling = inputs.readings.begin();
        content.source = sourceOf(inputs.host, inputs.requests.front(), *telling);
        content.notice = signInNotice(*telling);
    }
    // Kept by tab as well, for showWaiting() to show when somebody comes back to it.
    content_.set(last_[&tab] = std::make_shared<const ReportResult>(std::move(content)));
}

}  // namespace zeq
