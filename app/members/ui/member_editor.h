#pragma once

#include "app/members/ui/members_desk.h"

class QWidget;

namespace zeq {

/// Changes a member, or adds one that has no id yet.
Task<> editMember(const QWidget* from, MembersDesk desk, MemberProfile member);
/// The new member's id; none: given up.
Task<std::optional<QString>> registerMember(MembersDesk desk, RegisterMemberCommand command);

}  // namespace zeq
