#pragma once

#include <vector>

#include "app/members/member.h"

namespace zeq {

/// Those whose name or phone holds the text; everybody for an empty one. Blanks and letter case don't count.
std::vector<const MemberProfile*> findMembers(const Members& members, const QString& text);

}  // namespace zeq
