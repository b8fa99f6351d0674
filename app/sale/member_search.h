#pragma once

#include <vector>

#include "app/members/member.h"

namespace zeq {

/// Those whose name has the words or whose phone holds the figures; everybody for an empty text.
std::vector<const MemberProfile*> findMembers(const Members& members, const QString& text);

}  // namespace zeq
