#pragma once

#include "app/admin/ui/staff_desk.h"

class QWidget;

namespace zeq {

/// Opens the window in which a member of staff is changed or, without one, taken on.
Task<> editStaff(const QWidget* from, StaffDesk desk, std::optional<StaffMember> member);

}  // namespace zeq
