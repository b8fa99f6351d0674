/*
 * Decides whether the signed-in person may do something and words the refusal in Mongolian.
 * permissionRefusal gives the text, or none when it is allowed; requirePermission asks it and
 * throws, for code that must not go on.
 */
#include "app/server/staff_access.h"

#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/core/usual_texts.h"
#include "app/server/server_write.h"

namespace zeq {

QString missingRightText(Permission permission) {
    QString wayOn = u"Эзэмшигч олгоно."_s;
    // No role's form offers these two.
    if (permission == Permission::rolesWrite) wayOn = u"Эзэмшигч өөрөө хийнэ."_s;
    if (permission == Permission::kitchenVoid) wayOn = u"Менежер эсвэл эзэмшигч цуцална."_s;
    return u"Эрх дутуу: %1. %2"_s.arg(labelOf(permission), wayOn);
}

std::optional<QString> permissionRefusal(const std::optional<StaffAccess>& access, Permission permission,
                                         bool ownerOnly) {
    // The order picks the text: sign in first, then the missing right, and the owner's privilege
    // only for somebody who has the right.
    if (!access) return signInFirstText;
    if (!access->hasPermission(permission)) return missingRightText(permission);
    if (ownerOnly && !access->isOwner()) return u"Энэ тохиргоог зөвхөн эзэмшигч өөрчилнө."_s;
    return {};
}

std::optional<QString> permissionRefusal(const Host& host, Permission permission, bool ownerOnly) {
    return permissionRefusal(*host.answer(SignedInStaffQuery{}), permission, ownerOnly);
}

void requirePermission(const Host& host, Permission permission, bool ownerOnly) {
    // Asked separately, so that a missing person is thrown as PersonRequired and not as Barred.
    if (!*host.answer(SignedInStaffQuery{})) throw PersonRequired();
    const auto refusal = permissionRefusal(host, permission, ownerOnly);
    if (refusal) throw Barred(wireText(permission), *refusal);
}

bool isOwnerSignedIn(const Host& host) {
    const auto& person = *host.answer(SignedInStaffQuery{});
    return person && person->isOwner();
}

std::optional<QString> pinChangeRefusal(const std::optional<StaffAccess>& access, bool memberIsOwner) {
    // For an owner's PIN the right alone isn't enough: the person who changes it must be an owner
    // too.
    return permissionRefusal(access, Permission::staffResetPin, memberIsOwner);
}

}  // namespace zeq
