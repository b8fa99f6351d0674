#pragma once

#include "app/admin/ui/staff_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a role is changed, deleted or, without one, made.
Task<> editRole(const QWidget* from, StaffDesk desk, std::optional<Role> role);

}  // namespace zeq
