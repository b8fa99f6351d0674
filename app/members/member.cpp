#include "app/members/member.h"

#include <algorithm>

namespace zeq {

Tugriks creditOverLimit(const MemberProfile& member, Tugriks debt, Tugriks charge) {
    if (!member.loanEnabled || member.creditLimit <= Tugriks()) return {};
    return std::max(debt + charge - member.creditLimit, Tugriks());
}

}  // namespace zeq
