#include "app/reports/report_content.h"

#include "app/admin/branch.h"
#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/text.h"

namespace zeq {

bool ReportTab::finds(const QStringList& texts) const {
    if (search.isEmpty()) return true;
    return std::ranges::any_of(texts,
                               [this](const QString& text) { return text.toLower().contains(search); });
}

const ReportAnswer* ReportInputs::answer(size_t request) const {
    return request < readings.size() ? readings[request].answer.get() : nullptr;
}

const std::vector<TillSum>& ReportInputs::of(SumTopic topic) const {
    static const std::vector<TillSum> none;
    const auto found = sums.find(topic);
    return found == sums.end() ? none : found->second;
}

QString sourceOf(const Host& host, const ReportRequest& request, const ReportReading& reading) {
    using enum ReportReading::State;
    if (!reading.answer) {
        switch (reading.state) {
            case signInEnded:
                return u"Энэ касс · дахин нэвтэрнэ үү"_s;
            case signInNeeded:
                return u"Энэ касс · эзэмшигч нэвтэрнэ үү"_s;
            case failed:
                return u"Энэ касс · сервер уншигдсангүй"_s;
            case asking:
                return u"Энэ касс · сервер хариу өгөхгүй байна"_s;
            default:
                return u"Энэ касс"_s;
        }
    }
    const auto& branch = host.answer(CurrentBranchQuery{});
    QStringList parts{u"Бүх салбар"_s};
    if (!request.allBranches) {
        const QString chosen = request.query.value(u"branch_id"_s, branch->id);
        for (const Branch& each : *host.answer(BranchListQuery{})) {
            if (each.id == chosen) parts.front() = each.name;
        }
        if (!branch->assigned && chosen == branch->id) parts += u"эхний салбар"_s;
    }
    const ReportCoverage& coverage = reading.answer->coverage;
    parts.insert(1, missingTillsNotice(coverage));
    parts += coverage.reason;
    if (reading.state == failed)
        parts += u"%1 цагийн тоо, сервер уншигдсангүй"_s.arg(clockText(reading.answeredAt));
    return withDots(parts);
}

QString signInNotice(const ReportReading& reading) {
    switch (reading.state) {
        case ReportReading::State::signInEnded:
            return u"Серверийн нэвтрэлт дууссан. Имэйлээр дахин нэвтэрнэ үү."_s;
        case ReportReading::State::signInNeeded:
            return u"Энэ кассын тоо харагдаж байна. Бүх салбарыг харахад эзэмшигч нэвтэрнэ."_s;
        default:
            return {};
    }
}

}  // namespace zeq
