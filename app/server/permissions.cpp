#include "app/server/permissions.h"

#include "app/core/literals.h"

namespace zeq {

const std::vector<PermissionInfo>& builtInPermissions() {
    static const std::vector<PermissionInfo> all{
        {u"locations.read"_s, u"Салбар, агуулах харах"_s},
        {u"locations.write"_s, u"Салбар, агуулах засах"_s},
        {u"catalog.read"_s, u"Бараа харах"_s},
        {u"catalog.write"_s, u"Бараа засах"_s},
        {u"catalog.import"_s, u"Бараа бөөнөөр оруулах"_s},
        {u"inventory.read"_s, u"Үлдэгдэл харах"_s},
        {u"inventory.adjust"_s, u"Үлдэгдэл засах"_s},
        {u"inventory.transfer"_s, u"Бараа шилжүүлэх"_s},
        {u"purchasing.read"_s, u"Нийлүүлэгч харах"_s},
        {u"purchasing.write"_s, u"Бараа хүлээн авах"_s},
        {u"orders.create"_s, u"Борлуулалт хийх"_s},
        {u"orders.read"_s, u"Борлуулалт харах"_s},
        {u"orders.read_all"_s, u"Бүх кассын борлуулалт харах"_s},
        {u"orders.discount"_s, u"Хөнгөлөлт өгөх"_s},
        {u"orders.void"_s, u"Захиалга цуцлах"_s},
        {u"returns.create"_s, u"Буцаалт хийх"_s},
        {u"kitchen.void"_s, u"Илгээсэн хоол цуцлах"_s},
        {u"payments.refund"_s, u"Төлбөр буцаах"_s},
        {u"fiscal.read"_s, u"И-баримт харах"_s},
        {u"fiscal.retry"_s, u"И-баримт дахин илгээх"_s},
        {u"tax.read"_s, u"Татвар харах"_s},
        {u"tax.write"_s, u"Татвар засах"_s},
        {u"customers.read"_s, u"Харилцагч харах"_s},
        {u"customers.write"_s, u"Харилцагч засах"_s},
        {u"loyalty.read"_s, u"Урамшуулал харах"_s},
        {u"loyalty.write"_s, u"Урамшуулал засах"_s},
        {u"staff.read"_s, u"Ажилтан харах"_s},
        {u"staff.write"_s, u"Ажилтан засах"_s},
        {u"staff.reset_pin"_s, u"ПИН солих"_s},
        {u"shifts.read"_s, u"Ээлж харах"_s},
        {u"shifts.manage"_s, u"Өдөр хаах"_s},
        {u"roles.read"_s, u"Эрх харах"_s},
        {u"roles.write"_s, u"Эрх олгох"_s},
        {u"reports.read"_s, u"Тайлан харах"_s},
        {u"reports.export"_s, u"Тайлан татах"_s},
        {u"settings.read"_s, u"Тохиргоо харах"_s},
        {u"settings.write"_s, u"Тохиргоо засах"_s},
        {u"devices.read"_s, u"Касс харах"_s},
        {u"audit.read"_s, u"Үйлдлийн түүх харах"_s},
    };
    return all;
}

std::optional<PermissionInfo> permissionInfoFromJson(const Json& object) {
    const Fields fields(object, {}, Fields::lenient);
    const QString code = fields.optionalText("code").value_or(QString());
    if (code.isEmpty()) return {};
    const QString label = fields.optionalText("label_mn").value_or(QString());
    if (!label.isEmpty()) return PermissionInfo{code, label};
    for (const PermissionInfo& known : builtInPermissions()) {
        if (known.code == code) return known;
    }
    return PermissionInfo{code, code};
}

}  // namespace zeq
