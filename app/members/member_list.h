#pragma once

#include "app/core/shared_run.h"
#include "app/database/live.h"
#include "app/database/rows/members.h"
#include "app/members/member.h"
#include "app/members/server_member.h"
#include "app/server/module_api.h"

namespace zeq {

/// Why the server's list couldn't be read. The last one stands then, with what this till has changed.
enum class MemberReadProblem { none, signInNeeded, signInEnded, offline, failed };
/// Reports what nobody could expect.
MemberReadProblem memberReadProblemOf(std::exception_ptr error);
/// Empty: there is none.
QString memberReadNotice(MemberReadProblem problem);

/// The business's members: the server's list, which stays on this PC until it is read again, with this till's
/// own changes in it.
class MemberList {
  public:
    MemberList(Database& database, const ModuleApiClient& api);

    const Live<std::vector<MemberProfile>>& profiles() const { return profiles_; }
    const Observable<MemberReadProblem>& problem() const { return problem_; }
    /// Reads the list again. A reading that is under way is joined.
    Task<Done> read() { return reading_.run(); }
    void startReading() { reading_.start(); }

    /// With this till's changes. None: the till doesn't know such a member.
    std::optional<ServerMember> member(const QString& id);

  private:
    std::vector<ServerMember> members(Database& database);
    std::vector<MemberProfile> readProfiles(Database& database);
    Task<Done> readNow();
    Task<std::vector<LocalMemberRow>> readPages(Instant start);

    Database& database_;
    ModuleApiClient api_;
    const Instant startedAt_ = now();
    Observable<MemberReadProblem> problem_;
    Live<std::vector<MemberProfile>> profiles_;
    SharedRun<Done> reading_;
};

}  // namespace zeq
