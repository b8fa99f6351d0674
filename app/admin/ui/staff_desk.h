#pragma once

#include "app/admin/role_office.h"
#include "app/admin/staff_office.h"

namespace zeq {

/// What the screens for staff and roles work with.
struct StaffDesk {
    StaffOffice& staff;
    RoleOffice& roles;
    const Host& host;
    /// The main menu, as roles open it.
    std::vector<RoleMenu> menus;

    /// Why the signed-in person may not do it; empty: they may.
    QString refusal(Permission permission) const;
};

}  // namespace zeq
