/*
 * Lists the levels of members with a count of who is on each, and opens editTier for a chosen
 * level or a new one. The list's cells see only a TierRow, so whatever they show has to be put
 * there by refresh(). The watcher over the tiers, the members and the signed-in person calls
 * refresh(), which replaces all rows at once.
 */
#include "app/members/ui/tiers_page.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/layout/box.h"
#include "app/kit/tables/record_list_page.h"
#include "app/members/ui/tier_editor.h"

namespace zeq {

namespace {

struct TierRow {
    MemberTier tier;
    qint64 members = 0;
};

// The pointer to the flag is captured by value, so the cell can outlive this call and one function
// serves both flags.
ListColumn flagColumn(const QString& key, const QString& label, bool MemberTier::*flag) {
    return {.key = key,
            .label = label,
            .cell = [flag](const TierRow& row) { return TextCell{yesOrNo(row.tier.*flag)}; },
            .filter = FilterKind::list,
            .giveWay = 2,
            .isNamed = true};
}

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](const TierRow& row) { return TextCell{row.tier.name}; }},
            flagColumn(u"points"_s, u"Оноо"_s, &MemberTier::pointsEnabled),
            flagColumn(u"loan"_s, u"Кредит"_s, &MemberTier::loanEnabled),
            {.key = u"limit"_s,
             .label = u"Кредитийн хязгаар"_s,
             .cell =
                 [](const TierRow& row) {
                     return TextCell{creditLimitText(row.tier.loanEnabled, row.tier.loanLimit)};
                 }},
            {.key = u"members"_s,
             .label = u"Гишүүд"_s,
             .cell = [](const TierRow& row) { return TextCell{groupedDigits(row.members)}; },
             .number = [](const TierRow& row) { return std::optional<double>(row.members); }},
            ListColumn::active([](const TierRow& row) { return row.tier.active; }, 1)};
}

}  // namespace

// The order of the fields matters: list_ has to exist before refresh_, whose callback writes into
// it. The last call fills the list without waiting for a change.
TiersPage::TiersPage(const MembersDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk.members.tiers());
    refresh_.watch(desk.host.answer(MembersQuery{}));
    refresh_.watch(desk.signedIn());
    refresh();
}

RecordList TiersPage::makeList() {
    RecordList list{.name = u"tiers"_s, .columns = columns()};
    list.rowKey = [](const TierRow& row) { return row.tier.id; };
    list.searchTexts = [](const TierRow& row) { return QStringList{row.tier.name}; };
    // A null row means a new level: the empty MemberTier has no id, which makes editTier add it.
    list.open = [this](const TierRow* row) { return editTier(this, desk_, row ? row->tier : MemberTier()); };
    list.newLabel = u"Шинэ түвшин"_s;
    list.emptyText = u"Түвшин бүртгэгдээгүй байна."_s;
    return list;
}

void TiersPage::refresh() {
    const auto& members = *desk_.host.answer(MembersQuery{});
    std::vector<TierRow> rows;
    // Both sides are compared as optionals, so a member without a level counts for none: with the
    // levels a, a and none, level a shows 2.
    for (const MemberTier& tier : *desk_.members.tiers())
        rows.push_back({tier, std::ranges::count(members, std::optional(tier.id), &MemberProfile::tierId)});
    list_->setRows(std::move(rows), desk_.members.tiers().error());
    list_->setNewBlocked(tierRefusal(*desk_.signedIn()));
}

}  // namespace zeq
