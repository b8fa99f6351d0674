#include "app/catalog/ui/catalog_desk.h"

#include "app/core/text.h"
#include "app/server/staff_access.h"

namespace zeq {

QString CatalogDesk::refusal() const {
    return permissionRefusal(host, Permission::catalogWrite).value_or(QString());
}

const Watchable& CatalogDesk::whoIsSignedIn() const {
    return host.answer(SignedInStaffQuery{});
}

}  // namespace zeq
