/*
 * Lists the roles with the menus they see and the number of staff who have them, and opens the
 * role editor from a row or for a new role. The table's description is built once; refresh()
 * renews the rows, the error and the bar on new roles.
 */
#include "app/admin/ui/roles_page.h"

#include "app/admin/ui/role_editor.h"
#include "app/core/literals.h"
#include "app/server/staff_access.h"

namespace zeq {

RolesPage::RolesPage(StaffDesk desk, QWidget* parent)
    : QWidget(parent),
      desk_(std::move(desk)),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk_.roles.roles());
    // The staff are watched because the people column counts them; a changed assignment alters no
    // role but still has to redraw the table.
    refresh_.watch(desk_.staff.staff());
    refresh_.watch(desk_.host.answer(SignedInStaffQuery{}));
    refresh();
}

RecordList RolesPage::makeList() {
    RecordList list{.name = u"roles"_s,
                    .rowKey = [](const Role& role) { return role.id; },
                    .searchTexts = [](const Role& role) { return QStringList{role.name}; },
                    .newLabel = u"Шинэ үүрэг"_s,
                    .emptyText = u"Үүрэг алга."_s};
    list.columns = {
        {.key = u"name"_s,
         .label = u"Нэр"_s,
         .cell = [](const Role& role) { return TextCell{.text = role.name, .strong = true}; }},
        {.key = u"menus"_s,
         .label = u"Харах цэс"_s,
         .cell = [menus = desk_.menus](const Role& role) { return toneTextCell(menuSummary(role, menus)); },
         .giveWay = 1},
        {.key = u"people"_s,
         .label = u"Ажилтан"_s,
         .cell =
             [roles = &desk_.roles](const Role& role) {
                 // The count is looked up when the cell is made, not stored with the role.
                 return TextCell{.text = QString::number(roles->staffWith(role.id))};
             },
         .isNamed = true}};
    // Null means a new role. Otherwise the editor gets its own copies of role and desk, so a
    // refresh of the rows can't pull them away.
    list.open = [this](const Role* role) {
        return editRole(this, desk_, role ? std::optional(*role) : std::nullopt);
    };
    return list;
}

void RolesPage::refresh() {
    list_->setRows(RowList(*desk_.roles.roles()), desk_.roles.roles().error());
    // The desk's refusal is empty when the signed-in person may write roles, and then new roles
    // aren't blocked.
    list_->setNewBlocked(desk_.refusal(Permission::rolesWrite));
}

}  // namespace zeq
