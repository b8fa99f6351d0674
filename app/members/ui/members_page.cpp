#include "app/members/ui/members_page.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/side_list.h"
#include "app/kit/tables/record_list_page.h"
#include "app/members/ui/member_editor.h"

namespace zeq {

namespace {

struct MemberRow {
    MemberProfile member;
    QString tier;
    qint64 points = 0;
};

std::vector<ListColumn> columns() {
    return {
        {.key = u"name"_s,
         .label = u"Нэр"_s,
         .cell = [](const MemberRow& row) { return TextCell{row.member.name}; }},
        {.key = u"phone"_s,
         .label = u"Утас"_s,
         .cell = [](const MemberRow& row) { return toneTextCell(row.member.phone); }},
        {.key = u"email"_s,
         .label = u"Имэйл"_s,
         .cell = [](const MemberRow& row) { return toneTextCell(row.member.email); },
         .giveWay = 2},
        {.key = u"tier"_s,
         .label = u"Түвшин"_s,
         .cell = [](const MemberRow& row) { return toneTextCell(row.tier); },
         .filter = FilterKind::list,
         .values =
             [](const MemberRow& row) { return QStringList{row.tier.isEmpty() ? u"Түвшингүй"_s : row.tier}; },
         .giveWay = 1},
        {.key = u"points"_s,
         .label = u"Оноо"_s,
         .cell = [](const MemberRow& row) { return TextCell{groupedDigits(row.points)}; },
         .number = [](const MemberRow& row) { return std::optional<double>(row.points); },
         .giveWay = 3}};
}

/// Who was looked for in vain, by name or telephone.
MemberProfile newMember(const QString& sought) {
    static const QRegularExpression phoneForm(u"[+0-9 -]*"_s);
    return matchesWhole(phoneForm, sought) ? MemberProfile{.phone = sought} : MemberProfile{.name = sought};
}

}  // namespace

MembersPage::MembersPage(const MembersDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      problem_(new KitMessageBanner(u"customers-read-problem"_s)),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->gap(12).add(problem_).add(list_, 1);
    refresh_.watch(desk.host.answer(MembersQuery{}));
    refresh_.watch(desk.members.members().problem());
    refresh_.watch(desk.members.tiers());
    refresh_.watch(desk.members.credit().debts());
    refresh_.watch(desk.members.points().balances());
    refresh_.watch(desk.signedIn());
    refresh();
}

// Others may have changed members since the list was read.
void MembersPage::showEvent(QShowEvent* event) {
    desk_.members.members().startReading();
    QWidget::showEvent(event);
}

RecordList MembersPage::makeList() {
    RecordList list{.name = u"customers"_s, .columns = columns()};
    list.rowKey = [](const MemberRow& row) { return row.member.id; };
    list.searchTexts = [](const MemberRow& row) {
        return QStringList{row.member.name, row.member.phone, row.member.email, row.tier};
    };
    list.ownTexts = [](const MemberRow& row) {
        return QStringList{row.member.name, row.member.phone, row.member.email};
    };
    list.open = [this](const MemberRow* row) {
        return editMember(this, desk_, row ? row->member : newMember(list_->soughtInVain()));
    };
    list.newLabel = u"Шинэ гишүүн"_s;
    list.emptyText = u"Гишүүн бүртгэгдээгүй байна."_s;
    list.searchHint = u"Нэр, утсаар хайх"_s;
    list.details = [this](const MemberRow& row) { return details(row.member); };
    list.showsEdit = true;
    list.summary = [this](KitListHero& hero, const RowList& shown, int selected) {
        const bool hasPoints = selected >= 0 && desk_.members.points().isKept();
        const auto* row = hasPoints ? &shown.at<MemberRow>(selected) : nullptr;
        hero.setTitle(row ? u"Оноо"_s : u"Гишүүд"_s);
        hero.setFigure({.value = groupedDigits(row ? row->points : shown.size())});
    };
    return list;
}

std::vector<QWidget*> MembersPage::details(const MemberProfile& member) const {
    const QString tier = desk_.tierName(member.tierId);
    auto* head = new RowTile(u"customers-side-head"_s, rowStyles::list,
                             {.title = member.name, .mark = {.name = member.name}, .value = tier});
    if (!tier.isEmpty()) {
        RowContent content = head->content();
        content.tone = Tone::plain;
        head->setContent(content);
    }
    std::vector<FactRow> facts{{u"Утас"_s, orDash(member.phone), KitIconName::phone},
                               {u"Имэйл"_s, orDash(member.email), KitIconName::note}};
    if (member.loanEnabled) {
        const Tugriks debt = desk_.members.credit().debtOf(member.id);
        facts.push_back({u"Кредит"_s, formatMoney(debt), KitIconName::wallet});
    }
    auto* list = new FactList(u"customers"_s);
    list->setFacts(facts);
    auto* points = new KitSideList(u"customers-side-points"_s, u"Онооны түүх"_s, u"Оноо алга"_s);
    std::vector<SideListItem> items;
    for (const PointsEntry& entry : desk_.members.points().entriesOf(member.id))
        items.push_back({.id = QString::number(entry.number),
                         .name = labelOf(entry.kind),
                         .subtitle = formatSlashDateTime(entry.createdAt),
                         .value = signedPoints(entry.points)});
    points->setItems(items, items.empty()
                                ? QString()
                                : groupedDigits(desk_.members.points().balanceOf(member.id)) + u" оноо"_s);
    return {head, list, points};
}

void MembersPage::refresh() {
    const auto points = desk_.host.answer(PointsBalancesQuery{});
    std::vector<MemberRow> rows;
    for (const MemberProfile& member : *desk_.host.answer(MembersQuery{})) {
        const auto balance = points.find(member.id);
        rows.push_back(
            {member, desk_.tierName(member.tierId), balance == points.end() ? 0 : balance->second});
    }
    list_->setRows(std::move(rows), desk_.members.members().profiles().error());
    list_->setNewBlocked(desk_.refusal());
    list_->refreshDetails();
    // A preview has no server whose list could be newer.
    const MemberReadProblem problem =
        desk_.members.isPreview() ? MemberReadProblem::none : *desk_.members.members().problem();
    const bool isSignIn =
        problem == MemberReadProblem::signInNeeded || problem == MemberReadProblem::signInEnded;
    problem_->setText(memberReadNotice(problem), isSignIn ? Tone::plain : Tone::care);
}

}  // namespace zeq
