#include "app/server/staff_access.h"

#include "app/core/literals.h"

namespace zeq {

std::optional<QString> permissionRefusal(const std::optional<StaffAccess>& access, const QString& permission,
                                         bool ownerOnly) {
    if (!access) return u"Өөрчлөхийн тулд нэрээрээ нэвтэрнэ үү."_s;
    if (!access->hasPermission(permission)) {
        return u"Таны эрхээр үүнийг өөрчлөх боломжгүй. Эзэмшигчээс эрх авна уу."_s;
    }
    if (ownerOnly && !access->isOwner()) return u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s;
    return {};
}

std::optional<QString> pinChangeRefusal(const std::optional<StaffAccess>& access, bool memberIsOwner) {
    return permissionRefusal(access, u"staff.reset_pin"_s, memberIsOwner);
}

}  // namespace zeq
