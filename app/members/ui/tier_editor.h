#pragma once

#include "app/members/ui/members_desk.h"

class QWidget;

namespace zeq {

/// Changes a level of members, or adds one that has no id yet.
Task<> editTier(const QWidget* from, MembersDesk desk, MemberTier tier);

}  // namespace zeq
