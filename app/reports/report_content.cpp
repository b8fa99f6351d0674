/*
 * Gives the content functions access to their inputs and words the line that tells where a page's
 * figures come from. sourceOf() names the branch first and then adds what limits the figures: why
 * there is no answer, or what an existing one lacks. The branch test here also tells the board
 * when this till's own sums can't stand in for the server's.
 */
#include "app/reports/report_content.h"

#include "app/admin/branch.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/core/search_words.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/sync/sync_messages.h"

namespace zeq {

bool ReportTab::finds(const QStringList& texts) const {
    return SearchWords(search).fitAny(texts);
}

// Null both for an index without a reading and for a reading without an answer. The pointer holds
// only as long as something keeps that shared answer.
const ReportAnswer* ReportInputs::answer(size_t request) const {
    return request < readings.size() ? readings[request].answer.get() : nullptr;
}

const std::vector<TillSum>& ReportInputs::of(SumTopic topic) const {
    // Lets a topic that wasn't read come back as an empty list by reference.
    static const std::vector<TillSum> none;
    const auto found = sums.find(topic);
    return found == sums.end() ? none : found->second;
}

bool isOfOtherBranch(const Host& host, const ReportRequest& request) {
    const QString own = host.answer(CurrentBranchQuery{})->id;
    // A request that names no branch falls back to the own id and so counts as this till's. With
    // own "a", a query for "b" is another branch's, unless it asks for all.
    return !request.allBranches && request.query.value(u"branch_id"_s, own) != own;
}

QString sourceOf(const Host& host, const ReportRequest& request, const ReportReading& reading) {
    using enum ReportReading::State;
    const auto& branch = host.answer(CurrentBranchQuery{});
    const QString chosen = request.query.value(u"branch_id"_s, branch->id);
    const auto& branches = *host.answer(BranchListQuery{});
    const auto named = std::ranges::find(branches, chosen, &Branch::id);
    if (!reading.answer) {
        // A foreign branch that isn't in the list has no name to show, so the text falls back to
        // this till.
        const bool isElsewhere = isOfOtherBranch(host, request) && named != branches.end();
        QStringList parts{isElsewhere ? named->name : u"Энэ касс"_s};
        if (reading.state == signInEnded) parts += u"дахин нэвтэрнэ үү"_s;
        if (reading.state == signInNeeded) parts += u"эзэмшигч нэвтэрнэ үү"_s;
        if (reading.state == forbidden) parts += u"эрх дутуу"_s;
        if (reading.state == failed) parts += u"сервер уншигдсангүй"_s;
        if (reading.state == sending) parts += u"борлуулалт илгээж байна"_s;
        if (reading.state == asking) parts += u"сервер хариу өгөхгүй байна"_s;
        return withDots(parts);
    }
    QStringList parts{u"Бүх салбар"_s};
    if (!request.allBranches) {
        if (named != branches.end()) parts.front() = named->name;
        if (!branch->assigned && chosen == branch->id) parts += u"эхний салбар"_s;
    }
    const ReportCoverage& coverage = reading.answer->coverage;
    // Place 1 is right behind the branch name, ahead of a remark added above.
    parts.insert(1, missingTillsNotice(coverage));
    parts += coverage.reason;
    const qint64 unsent = host.answer(SyncSummaryQuery{})->uncountedSales;
    // Unsent sales are this till's, so they are lacking only in figures that include its branch.
    if (unsent > 0 && !isOfOtherBranch(host, request)) parts += u"илгээгээгүй борлуулалт: %1"_s.arg(unsent);
    // Failed, yet with an answer: the figures are from an earlier reading, and answeredAt is the
    // time of that one.
    if (reading.state == failed)
        parts += u"%1 цагийн тоо, сервер уншигдсангүй"_s.arg(clockText(reading.answeredAt));
    return withDots(parts);
}

QString signInNotice(const ReportReading& reading) {
    switch (reading.state) {
        case ReportReading::State::signInEnded:
            return signInEndedText;
        case ReportReading::State::signInNeeded:
            return u"Энэ кассын тоо харагдаж байна. Бүх салбарыг харахад эзэмшигч нэвтэрнэ."_s;
        default:
            return {};
    }
}

}  // namespace zeq
