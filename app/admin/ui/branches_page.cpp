/*
 * Shows the branches as a searchable table and opens the branch editor for a chosen row or for a
 * new branch. The constructor builds the table's description once and then watches two answers of
 * the host, the branch list and the signed-in staff member. refresh() hands over rows, error and
 * the right to add anew, so the table keeps no state that has to be patched. Nothing is stored
 * from here: writing is left to the editor, which gets the same office and host.
 */
#include "app/admin/ui/branches_page.h"

#include "app/admin/ui/branch_editor.h"
#include "app/core/literals.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

std::vector<ListColumn> columns() {
    using Cell = const Branch&;
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](Cell branch) { return TextCell{.text = branch.name, .strong = true}; }},
            {.key = u"code"_s,
             .label = u"Салбарын код"_s,
             .cell = [](Cell branch) { return toneTextCell(branch.code); },
             .giveWay = 2},
            {.key = u"address"_s,
             .label = u"Хаяг"_s,
             .cell = [](Cell branch) { return toneTextCell(branch.address); },
             .giveWay = 1},
            {.key = u"phone"_s,
             .label = u"Утас"_s,
             .cell = [](Cell branch) { return toneTextCell(branch.phone); }},
            {.key = u"timezone"_s,
             .label = u"Цагийн бүс"_s,
             .cell = [](Cell branch) { return toneTextCell(branch.timezone); },
             .filter = FilterKind::list,
             .giveWay = 3},
            ListColumn::active([](Cell branch) { return branch.active; })};
}

}  // namespace

BranchesPage::BranchesPage(BranchOffice& office, const Host& host, QWidget* parent)
    : QWidget(parent),
      office_(office),
      host_(host),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(host.answer(BranchListQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    // Fills the table from the answers as they stand now, without waiting for a watched one to
    // change.
    refresh();
}

RecordList BranchesPage::makeList() {
    RecordList list{.name = u"branches"_s,
                    .columns = columns(),
                    .rowKey = [](const Branch& branch) { return branch.id; },
                    .searchTexts =
                        [](const Branch& branch) {
                            // Only name and code are searched; typing a phone number or an address
                            // finds nothing.
                            return QStringList{branch.name, branch.code};
                        },
                    .newLabel = u"Шинэ салбар"_s,
                    .emptyText = u"Салбар бүртгэгдээгүй байна."_s};
    list.open = [this](const Branch* branch) {
        // A null pointer stands for a new branch. A known one is copied, so the open window
        // doesn't depend on a row that refresh() may replace meanwhile.
        return editBranch(this, office_, host_, branch ? std::optional(*branch) : std::nullopt);
    };
    return list;
}

void BranchesPage::refresh() {
    const auto& branches = host_.answer(BranchListQuery{});
    list_->setRows(RowList(*branches), branches.error());
    // Without a refusal the text is empty, which leaves the button for a new branch usable.
    const auto refusal = permissionRefusal(host_, Permission::locationsWrite);
    list_->setNewBlocked(refusal.value_or(QString()));
}

}  // namespace zeq
