#pragma once

#include "app/core/task.h"
#include "app/members/member.h"

class QWidget;

namespace zeq {

/// Finds a member by phone number or name. Its id; none: nobody was chosen.
Task<std::optional<QString>> findMember(const QWidget* from, Host& host);

/// What a cashier should know of a member beside his name: his debt, else that he may have one, else his
/// phone number.
QString memberTag(const MemberProfile& member, Tugriks debt);

}  // namespace zeq
