/*
 * Ties each right to the code that travels and to the Mongolian text that people read. One table
 * holds both; the built-in list is made from it once, and a right read from JSON falls back on
 * that list when it brings no label. A right that the table doesn't know is still accepted, as
 * long as it has a code.
 */
#include "app/server/permissions.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<Permission>> namesOf<Permission>() {
    // Each row holds the value, its code and its label. The order of rows is the order of
    // builtInPermissions, so moving a row moves it in lists. The array is static because the
    // returned span only points into it. A value added to the enum needs a row here, or it is
    // missing from the built-in list.
    static constexpr Name<Permission> names[] = {
        {Permission::locationsRead, u"locations.read", u"Салбар, агуулах харах"},
        {Permission::locationsWrite, u"locations.write", u"Салбар, агуулах засах"},
        {Permission::catalogRead, u"catalog.read", u"Бараа харах"},
        {Permission::catalogWrite, u"catalog.write", u"Бараа засах"},
        {Permission::catalogImport, u"catalog.import", u"Бараа бөөнөөр оруулах"},
        {Permission::inventoryRead, u"inventory.read", u"Үлдэгдэл харах"},
        {Permission::inventoryAdjust, u"inventory.adjust", u"Үлдэгдэл засах"},
        {Permission::inventoryTransfer, u"inventory.transfer", u"Бараа шилжүүлэх"},
        {Permission::purchasingRead, u"purchasing.read", u"Нийлүүлэгч харах"},
        {Permission::purchasingWrite, u"purchasing.write", u"Бараа хүлээн авах"},
        {Permission::ordersCreate, u"orders.create", u"Борлуулалт хийх"},
        {Permission::ordersRead, u"orders.read", u"Борлуулалт харах"},
        {Permission::ordersReadAll, u"orders.read_all", u"Бүх кассын борлуулалт харах"},
        {Permission::ordersDiscount, u"orders.discount", u"Хөнгөлөлт өгөх"},
        {Permission::ordersVoid, u"orders.void", u"Захиалга цуцлах"},
        {Permission::returnsCreate, u"returns.create", u"Буцаалт хийх"},
        {Permission::kitchenVoid, u"kitchen.void", u"Илгээсэн хоол цуцлах"},
        {Permission::paymentsRefund, u"payments.refund", u"Төлбөр буцаах"},
        {Permission::fiscalRead, u"fiscal.read", u"И-баримт харах"},
        {Permission::fiscalRetry, u"fiscal.retry", u"И-баримт дахин илгээх"},
        {Permission::taxRead, u"tax.read", u"Татвар харах"},
        {Permission::taxWrite, u"tax.write", u"Татвар засах"},
        {Permission::customersRead, u"customers.read", u"Харилцагч харах"},
        {Permission::customersWrite, u"customers.write", u"Харилцагч засах"},
        {Permission::loyaltyRead, u"loyalty.read", u"Урамшуулал харах"},
        {Permission::loyaltyWrite, u"loyalty.write", u"Урамшуулал засах"},
        {Permission::staffRead, u"staff.read", u"Ажилтан харах"},
        {Permission::staffWrite, u"staff.write", u"Ажилтан засах"},
        {Permission::staffResetPin, u"staff.reset_pin", u"ПИН солих"},
        {Permission::shiftsRead, u"shifts.read", u"Ээлж харах"},
        {Permission::shiftsManage, u"shifts.manage", u"Өдөр нээх, хаах"},
        {Permission::rolesRead, u"roles.read", u"Эрх харах"},
        {Permission::rolesWrite, u"roles.write", u"Эрх олгох"},
        {Permission::reportsRead, u"reports.read", u"Тайлан харах"},
        {Permission::reportsExport, u"reports.export", u"Тайлан татах"},
        {Permission::settingsRead, u"settings.read", u"Тохиргоо харах"},
        {Permission::settingsWrite, u"settings.write", u"Тохиргоо засах"},
        {Permission::devicesRead, u"devices.read", u"Касс харах"},
        {Permission::auditRead, u"audit.read", u"Үйлдлийн түүх харах"},
    };
    return names;
}

const std::vector<PermissionInfo>& builtInPermissions() {
    // Filled at the first call and kept until the program ends, so the returned reference stays
    // valid. The language runs this once even when several threads come at the same time.
    static const auto all = [] {
        std::vector<PermissionInfo> all;
        for (const auto& name : namesOf<Permission>())
            all.push_back({wireText(name.value), labelOf(name.value)});
        return all;
    }();
    return all;
}

// Tries three labels in turn: the one that came along, then the till's own for the same code, then
// the code itself. So a bare "orders.void" gets the label of the table, and an unknown
// "stock.count" is shown as "stock.count".
std::optional<PermissionInfo> permissionInfoFromJson(const Json& object) {
    const Fields fields(object, {}, Fields::lenient);
    const QString code = fields.optionalText("code").value_or(QString());
    // A missing code and an empty one count as the same.
    if (code.isEmpty()) return {};
    const QString label = fields.optionalText("label_mn").value_or(QString());
    if (!label.isEmpty()) return PermissionInfo{code, label};
    for (const PermissionInfo& known : builtInPermissions()) {
        if (known.code == code) return known;
    }
    return PermissionInfo{code, code};
}

}  // namespace zeq
