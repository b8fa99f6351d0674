#include "app/members/member.h"

#include <algorithm>

namespace zeq {

std::optional<MemberProfile> Members::find(const QString& id) const {
    const auto member = std::ranges::find(*all_, id, &MemberProfile::id);
    return member == end() ? std::nullopt : std::optional(*member);
}

QString phoneDigits(const QString& phone) {
    QString digits = phone;
    return digits.removeIf([](QChar character) { return !character.isDigit(); });
}

Tugriks creditOverLimit(const MemberProfile& member, Tugriks debt, Tugriks charge) {
    if (!member.loanEnabled || member.creditLimit <= Tugriks()) return {};
    return std::max(debt + charge - member.creditLimit, Tugriks());
}

}  // namespace zeq
