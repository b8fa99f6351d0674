#pragma once

#include "app/members/loan_entry.h"
#include "app/members/member.h"
#include "app/server/module_api.h"

namespace zeq {

// Each writes the till's own entry of the member's debt and the operation that tells the server of it,
// together. Both bear one id.

void chargeMemberCredit(Database& database, const ChargeMemberCreditChange& charge);
/// `branchId` empty: none.
void repayMemberCredit(Database& database, LoanEntry entry, const QString& branchId);
/// Takes back the whole debt.
void writeOffMemberCredit(Database& database, const ModuleApiClient& api, LoanEntry entry);
/// `serverId`: of the entry that this one takes back.
void reverseMemberCredit(Database& database, const ModuleApiClient& api, LoanEntry entry,
                         const QString& serverId);

/// How the server calls an entry of this till, or of its own statement. None: it hasn't taken it yet.
std::optional<QString> serverIdOfEntry(Database& database, const QString& id);

}  // namespace zeq
