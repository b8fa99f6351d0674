#pragma once

#include "app/members/ui/members_desk.h"

class QWidget;

namespace zeq {

/// Takes money for a member's debt. True: it is booked.
Task<bool> takeRepayment(const QWidget* from, MembersDesk desk, MemberProfile member);

}  // namespace zeq
