/*
 * Reads the roles, arranges their rights under the till's menus, and checks and saves what people
 * change. A role holds one set of texts for two things: keys beginning with "menu." say which
 * menus are switched on, the others are rights. RoleMenu sets the keys, and permissionsOfMenu()
 * shares out the catalogue of rights among the menus. RoleOffice's save() and remove() refuse
 * first, then write through `records_` and publish an audit event last.
 */
#include "app/admin/role_office.h"

#include <algorithm>
#include <map>

#include "app/admin/audit_event.h"
#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/usual_texts.h"
#include "app/server/staff_records.h"

namespace zeq {

namespace {

const QString menuKey = u"menu."_s;
/// Earlier sales had a section of their own once; now they are part of the reports.
const QString formerOrders = u"menu.orders"_s;
struct MenuRights {
    const char16_t* menu;
    std::vector<Permission> rights;
};
// The order here is the order in which permissionsOfMenu() gives a menu's rights. A right that no
// menu lists turns up under "settings", so moving one means taking it out of its old list too.
const std::vector<MenuRights>& menuRights() {
    using enum Permission;
    static const std::vector<MenuRights> all{
        {u"drawer", {shiftsRead, shiftsManage}},
        {u"sell", {ordersCreate, ordersDiscount, ordersVoid, kitchenVoid}},
        {u"catalog", {catalogRead, catalogWrite, catalogImport, taxRead, taxWrite}},
        {u"stock", {inventoryRead, inventoryAdjust, inventoryTransfer, purchasingRead, purchasingWrite}},
        {u"customers",
         {customersRead, customersWrite, loyaltyRead, loyaltyWrite, staffRead, staffWrite, staffResetPin,
          rolesRead, rolesWrite}},
        {u"reports",
         {ordersRead, ordersReadAll, returnsCreate, paymentsRefund, fiscalRead, fiscalRetry, reportsRead,
          reportsExport, auditRead}},
        {u"settings", {settingsRead, settingsWrite, locationsRead, locationsWrite, devicesRead}},
    };
    return all;
}

bool isMenuKey(const QString& permission) {
    return permission.startsWith(menuKey);
}

/// Whether people can grant the right in a role's form.
bool isOffered(const QString& permission) {
    // "kitchen.void" still has its place in menuRights(), but a form doesn't show it.
    return !isMenuKey(permission) && permission != u"kitchen.void";
}

/// Servers name the roles that they bring in English.
QString nameOf(const MirrorRoleRow& role) {
    static const std::map<QString, QString> names{{u"Owner"_s, u"Эзэмшигч"_s},
                                                  {u"Manager"_s, u"Менежер"_s},
                                                  {u"Storekeeper"_s, u"Нярав"_s},
                                                  {u"Cashier"_s, u"Кассчин"_s}};
    const auto known = names.find(role.displayName);
    // Only system roles are translated: one that the business itself has called "Manager" keeps
    // that name.
    return role.isSystem && known != names.end() ? known->second : role.displayName;
}

std::vector<Role> readRoles(Database& database) {
    std::vector<Role> roles;
    // Roles whose code begins with "person:" stay out of the list, and so out of the check for
    // names already taken.
    for (const MirrorRoleRow& row : database.all<MirrorRoleRow>("WHERE code NOT LIKE 'person:%'")) {
        const QStringList permissions = permissionsOf(row);
        roles.push_back(
            {row.id, row.code, nameOf(row), {permissions.begin(), permissions.end()}, row.isSystem});
    }
    // Those that every business has come first.
    std::ranges::sort(roles, [](const Role& a, const Role& b) {
        return a.isSystem == b.isSystem ? nameIsBefore(a.name, b.name) : a.isSystem;
    });
    return roles;
}

std::vector<PermissionInfo> permissionsFromJson(const Json& answer) {
    std::vector<PermissionInfo> permissions;
    // The first of these keys that is there and not null decides. With "permissions" null and
    // "items" a list, the items are read; if the deciding value is no list, the result is empty.
    // Entries that can't be read are left out.
    for (const char* key : {"permissions", "items", "data"}) {
        const auto list = answer.find(key);
        if (list == answer.end() || list->is_null()) continue;
        if (!list->is_array()) break;
        for (const Json& entry : *list) {
            if (auto info = permissionInfoFromJson(entry)) permissions.push_back(std::move(*info));
        }
        break;
    }
    return permissions;
}

Json bodyOf(const MirrorRoleRow& row) {
    return {{"display_name", row.displayName},
            {"description", row.description.value_or(QString())},
            {"permissions", decodeIdList(row.permissions)}};
}

}  // namespace

// An owner has each menu on without any key. The former key for orders counts as the one for
// reports.
bool RoleMenu::isSwitchedOn(const Role& role) const {
    return role.isOwner() || role.permissions.contains(menuKey + id) ||
           (id == u"reports" && role.permissions.contains(formerOrders));
}

void RoleMenu::switchIn(Role& role, bool on) const {
    if (on) {
        role.permissions.insert(menuKey + id);
        // The key goes in first, so isOpenTo() judges the role as it now stands. Only if the menu
        // is still shut does the role get the least right for it.
        if (least && !isOpenTo(role)) role.permissions.insert(wireText(*least));
        return;
    }
    // The rights themselves stay in the role, so switching the menu on again finds them as they
    // were. For reports both keys have to go, or isSwitchedOn() would still say yes.
    role.permissions.erase(menuKey + id);
    if (id == u"reports") role.permissions.erase(formerOrders);
}

QString menuSummary(const Role& role, const std::vector<RoleMenu>& menus) {
    QStringList open;
    for (const RoleMenu& menu : menus) {
        if (menu.isOpenTo(role)) open << menu.label;
    }
    return open.size() == qsizetype(menus.size()) ? u"Бүх цэс"_s : open.join(u", "_s);
}

std::vector<PermissionInfo> permissionsOfMenu(const QString& menuId,
                                              const std::vector<PermissionInfo>& catalogue) {
    std::vector<PermissionInfo> permissions;
    QStringList placed;
    for (const MenuRights& menu : menuRights()) {
        for (const Permission permission : menu.rights) {
            const QString right = wireText(permission);
            // Noted before the menu is compared, because "settings" needs to know what all the
            // menus have placed, not only its own.
            placed << right;
            if (menuId != QStringView(menu.menu)) continue;
            const auto info = std::ranges::find(catalogue, right, &PermissionInfo::code);
            if (info != catalogue.end() && isOffered(right)) permissions.push_back(*info);
        }
    }
    if (menuId != u"settings") return permissions;
    // Rights that the server's catalogue has and menuRights() doesn't can still be granted this
    // way.
    for (const PermissionInfo& info : catalogue) {
        if (!placed.contains(info.code) && isOffered(info.code)) permissions.push_back(info);
    }
    return permissions;
}

std::optional<Permission> missingBeside(const Role& role, const QString& permission) {
    using enum Permission;
    // Goods come back for their money, never for nothing.
    static constexpr std::pair<Permission, Permission> pairs[] = {{returnsCreate, paymentsRefund},
                                                                  {paymentsRefund, returnsCreate}};
    // Asks only about a right that the role holds: with returnsCreate alone, asking for it gives
    // paymentsRefund, while asking for paymentsRefund gives nothing.
    if (role.isOwner() || !role.permissions.contains(permission)) return {};
    for (const auto& [right, other] : pairs)
        if (permission == wireText(right) && !role.permissions.contains(wireText(other))) return other;
    return {};
}

// `api_` takes a copy and `records_` the original. Members are initialised in the order of their
// declaration, so `api_` has to be declared before `records_`. The built-in permissions serve
// until the server's catalogue has come.
RoleOffice::RoleOffice(Database& database, Host& host, ModuleApiClient api)
    : database_(database),
      host_(host),
      api_(api),
      records_(database, std::move(api), u"roles"_s, u"/staff/roles"_s, bodyOf),
      roles_(database, readRoles),
      permissions_(builtInPermissions()) {}

// Roles are stored as a list within one column, so each row is decoded here. Somebody with several
// roles counts for each of them, and those who have left don't count.
int RoleOffice::staffWith(const QString& roleId) const {
    int count = 0;
    Rows rows = database_.query("SELECT role_ids FROM mirror_staff WHERE status <> 'terminated'");
    while (rows.next())
        count += decodeIdList(rows.get<QString>(0)).contains(roleId);
    return count;
}

void RoleOffice::refreshPermissions() {
    // A call while a fetch is still running does nothing.
    if (!flows_.anyRunning()) flows_.start(fetchPermissions());
}

Task<> RoleOffice::fetchPermissions() {
    try {
        const Json answer = co_await api_.get(u"/v1/staff/permission-catalogue"_s);
        auto permissions = permissionsFromJson(answer);
        // An answer without a readable permission leaves the present list in place, so the form
        // never goes empty through it.
        if (!permissions.empty()) permissions_.set(std::move(permissions));
    } catch (const Failure&) {
        // Off line the list that is here is good enough.
    }
}

bool RoleOffice::isNameTaken(const Role& role) const {
    // Compares names as people see them, translated ones included, and without regard to case. The
    // role's own id is passed over, so it can be saved under the name it has.
    return std::ranges::any_of(*roles_, [&](const Role& other) {
        return other.id != role.id && other.name.toLower() == role.name.toLower();
    });
}

std::optional<Refusal> RoleOffice::save(Role role) {
    if (const auto refusal = permissionRefusal(host_, Permission::rolesWrite)) return Refusal{*refusal, {}};
    role.name = role.name.trimmed();
    if (role.name.isEmpty()) return Refusal{fillInText, u"role-name"_s};
    if (role.isOwner()) return Refusal{u"Эзэмшигч — бүх эрхтэй. Өөрчлөхгүй."_s, {}};
    if (isNameTaken(role)) return Refusal{u"Ийм нэртэй үүрэг байна."_s, u"role-name"_s};
    // Granted by owners alone, in a way of their own.
    role.permissions.erase(wireText(Permission::rolesWrite));
    // Rights alone aren't enough: at least one key for a menu has to be in the set.
    if (std::ranges::none_of(role.permissions, isMenuKey))
        return Refusal{u"Дор хаяж нэг цэс асаана уу."_s, u"role-no-menu"_s};

    auto edit = records_.edit(role.id);
    MirrorRoleRow& row = edit.row;
    row.displayName = role.name;
    row.permissions = jsonText(Json(role.permissions));
    Json body = Json::object();
    // The code is made once, from the id without its hyphens: an id that starts "0190-ab" gives
    // "role_0190ab". Renaming the role later doesn't touch it. bodyOf() has no code, so the update
    // below leaves this one standing.
    if (edit.isNew()) body["code"] = row.code = u"role_"_s + QString(row.id).remove(u'-');
    body.update(bodyOf(row));
    records_.save(edit, body);
    host_.publish(AuditEvent{{}, edit.isNew() ? u"role.created"_s : u"role.updated"_s, role.name, {}});
    return {};
}

// Tells why a role can't be deleted without looking at the rights of whoever asks; remove() checks
// those itself.
std::optional<Refusal> RoleOffice::deletionRefusal(const Role& role) const {
    if (role.isOwner()) return Refusal{u"Эзэмшигч — бүх эрхтэй. Өөрчлөхгүй."_s, {}};
    if (role.isSystem) return Refusal{u"Бэлэн үүрэг. Устгахгүй."_s, {}};
    // Counted from the mirror at the time of the call, so remove() goes by who has the role at
    // that moment.
    const int staff = staffWith(role.id);
    if (staff == 0) return {};
    return Refusal{QString::number(staff) + u" ажилтантай. Эхлээд үүргийг нь солино."_s, {}};
}

std::optional<Refusal> RoleOffice::remove(const Role& role) {
    if (const auto refusal = permissionRefusal(host_, Permission::rolesWrite)) return Refusal{*refusal, {}};
    if (auto refusal = deletionRefusal(role)) return refusal;
    records_.remove(records_.edit(role.id));
    host_.publish(AuditEvent{{}, u"role.deleted"_s, role.name, {}});
    return {};
}

}  // namespace zeq
