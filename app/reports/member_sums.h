#pragma once

#include "app/members/member.h"
#include "app/reports/report_content.h"

namespace zeq {

/// As tables name a member.
struct MemberName {
    QString name, phone, tier;
};

ReportLists memberLists(const Host& host);
/// The members that the tab asks for, by id, with their tiers' names.
std::map<QString, std::pair<MemberProfile, MemberName>> wantedMembers(const ReportInputs& inputs);

/// What members bought at this till in the period; who bought most comes first.
std::vector<TillSum> buyers(const ReportInputs& inputs);
/// When they came here first and last, by their ids.
std::map<QString, TillSum> visitsOf(const ReportInputs& inputs);
/// What changed in members' debts, by their ids: by sales, and by repayments.
std::map<QString, std::pair<Tugriks, Tugriks>> debtChanges(const ReportInputs& inputs);

std::vector<ReportRequest> membersOverviewRequests(const ReportTab& tab);
ReportContent membersOverview(const ReportInputs& inputs);

}  // namespace zeq
