#pragma once

#include "app/database/database.h"
#include "app/members/member.h"

namespace zeq {

/// Writes the till's own entry of the member's debt and the operation that tells the server of it, together.
void chargeMemberCredit(Database& database, const ChargeMemberCreditChange& charge);

}  // namespace zeq
