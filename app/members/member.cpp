/*
 * Holds the shared list of members and small rules about them: finding one, comparing phones and
 * measuring credit. The list is never changed once built, so copies can share it.
 */
#include "app/members/member.h"

#include <algorithm>

namespace zeq {

Members::Members() : Members(std::vector<MemberProfile>()) {}

Members::Members(std::vector<MemberProfile> all)
    : all_(std::make_shared<const std::vector<MemberProfile>>(std::move(all))) {}

Members::Members(std::initializer_list<MemberProfile> all) : Members(std::vector<MemberProfile>(all)) {}

bool Members::operator==(const Members& other) const {
    // Copies that share one list are equal without comparing thousands of profiles.
    return all_ == other.all_ || *all_ == *other.all_;
}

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
    // Limit 100, debt 80: a charge of 50 is 30 over, one of 10 gives 0.
    return std::max(debt + charge - member.creditLimit, Tugriks());
}

}  // namespace zeq
