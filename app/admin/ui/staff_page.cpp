/*
 * Lists the staff in a table that can be searched and filtered, and opens the editor for a row or
 * for somebody new; StaffDesk::refusal(), which the editor uses too, is also defined here. The
 * columns are set up once, when the page is built, while refresh() hands over the rows anew. Role
 * and branch names are looked up from the answers that the cell functions hold, which is why those
 * answers are watched although refresh() doesn't pass them on.
 */
#include "app/admin/ui/staff_page.h"

#include "app/admin/branch.h"
#include "app/admin/ui/staff_editor.h"
#include "app/core/literals.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

TextCell badge(const QString& text, bool isGood) {
    return badgeCell(text, isGood ? Tone::good : Tone::plain);
}

}  // namespace

QString StaffDesk::refusal(Permission permission) const {
    return permissionRefusal(host, permission).value_or(QString());
}

StaffPage::StaffPage(StaffDesk desk, QWidget* parent)
    : QWidget(parent),
      desk_(std::move(desk)),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk_.staff.staff());
    refresh_.watch(desk_.roles.roles());
    refresh_.watch(desk_.host.answer(BranchListQuery{}));
    refresh_.watch(desk_.host.answer(SignedInStaffQuery{}));
    refresh();
}

std::vector<ListColumn> StaffPage::columns() const {
    // Holds the answer by reference, not a copy of the roles, so a renamed role shows under its
    // new name. Of several roles held, the one that comes first in the list of roles is shown.
    const auto roleName = [&roles = desk_.roles.roles()](const StaffMember& member) {
        for (const Role& role : *roles) {
            if (member.roleIds.contains(role.id)) return toneTextCell(role.name);
        }
        return toneTextCell({});
    };
    const auto branchName = [&branches = desk_.host.answer(BranchListQuery{})](const StaffMember& member) {
        // No branch means all of them, which is worth saying only where there are several. With a
        // single branch the search below runs on an empty id, finds nothing and leaves the cell
        // blank.
        if (!member.branchId && branches->size() > 1) return toneTextCell(u"Бүх салбар"_s);
        const auto branch = std::ranges::find(*branches, member.branchId.value_or(QString()), &Branch::id);
        return toneTextCell(branch == branches->end() ? std::nullopt : std::optional(branch->name));
    };
    return {
        {.key = u"name"_s,
         .label = u"Нэр"_s,
         .cell =
             [](const StaffMember& member) { return TextCell{.text = member.displayName, .strong = true}; }},
        {.key = u"role"_s, .label = u"Үүрэг"_s, .cell = roleName, .filter = FilterKind::list},
        {.key = u"branch"_s,
         .label = u"Салбар"_s,
         .cell = branchName,
         .filter = FilterKind::list,
         .giveWay = 2},
        {.key = u"state"_s,
         .label = u"Төлөв"_s,
         .cell =
             [](const StaffMember& member) {
                 return badge(labelOf(member.status), member.status == StaffStatus::active);
             },
         .filter = FilterKind::list},
        {.key = u"signIn"_s,
         .label = u"Нэвтрэх"_s,
         .cell =
             [](const StaffMember& member) {
                 return badge(member.canSignIn ? u"Нэвтэрдэг"_s : u"Нэвтэрдэггүй"_s, member.canSignIn);
             },
         .filter = FilterKind::list,
         .giveWay = 1}};
}

RecordList StaffPage::makeList() {
    RecordList list{.name = u"staff"_s,
                    .columns = columns(),
                    .rowKey = [](const StaffMember& member) { return member.id; },
                    .searchTexts =
                        [](const StaffMember& member) {
                            return QStringList{member.displayName, member.jobTitle, member.employeeCode};
                        },
                    .newLabel = u"Шинэ ажилтан"_s,
                    .emptyText = u"Ажилтан бүртгэгдээгүй байна."_s};
    list.open = [this](const StaffMember* member) {
        // Null asks for somebody new. A row is copied, because the editor stays open long after
        // this call and the rows may be replaced meanwhile.
        return editStaff(this, desk_, member ? std::optional(*member) : std::nullopt);
    };
    return list;
}

void StaffPage::refresh() {
    list_->setRows(RowList(*desk_.staff.staff()), desk_.staff.staff().error());
    // Blocks only taking on somebody new. Rows still open without the right, and the editor then
    // disables what may not be changed.
    list_->setNewBlocked(desk_.refusal(Permission::staffWrite));
}

}  // namespace zeq
