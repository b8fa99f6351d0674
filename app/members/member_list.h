#pragma once

#include <memory>

#include "app/core/shared_run.h"
#include "app/database/live.h"
#include "app/database/rows/members.h"
#include "app/members/member.h"
#include "app/members/member_tier.h"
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

    const Live<Members>& profiles() const { return profiles_; }
    const Observable<MemberReadProblem>& problem() const { return problem_; }
    /// The list that is on this PC, without the window, for whoever will ask soon.
    Task<> readAhead();
    /// Reads the list again. A reading that is under way is joined.
    Task<Done> read();
    bool isReading() const { return reading_.isRunning(); }
    /// Whether a balance belongs to somebody who is in no list, and wasn't known to be.
    bool hasNewStranger();
    void startReading();

    /// With this till's changes. None: the till doesn't know such a member.
    std::optional<ServerMember> member(const QString& id);
    /// As the server's list had the member when it was last read.
    std::optional<ServerMember> atServer(const QString& id);

  private:
    /// The server's list as it was last read.
    struct Kept {
        QString registration;
        std::vector<ServerMember> members;
        Instant readAt;
    };
    struct Credit {
        QString memberId;
        bool isEnabled = false;
        Tugriks limit;
        bool operator==(const Credit&) const = default;
    };
    /// Who has none isn't among them. A list: each slice of a pull compares it with the last one.
    using Credits = std::vector<Credit>;
    /// What the profiles are made of, apart from credit.
    struct Sources {
        std::shared_ptr<const Kept> kept;
        std::vector<MemberTier> tiers;
        std::vector<MemberWrite> writes;
        bool operator==(const Sources&) const = default;
    };

    const std::shared_ptr<const Kept>& kept(Database& database);
    static Kept readKept(Database& database, Instant startedAt);
    static Credits readCredits(Database& database);
    static Sources sourcesOf(Database& database, std::shared_ptr<const Kept> kept);
    /// By name, without their credit.
    static std::vector<MemberProfile> profilesOf(const Sources& sources);
    Members readProfiles(Database& database);
    void keep(Sources sources, std::vector<MemberProfile> profiles);
    Task<Done> readNow();
    Task<> take(Kept list);
    /// The server's list, and its rows for the next start.
    Task<std::pair<Kept, std::vector<LocalMemberRow>>> readPages() const;
    Task<> write(std::vector<LocalMemberRow> rows);

    Database& database_;
    ModuleApiClient api_;
    const Instant startedAt_ = now();
    Observable<MemberReadProblem> problem_;
    /// Thousands are read from the disk only once.
    std::shared_ptr<const Kept> kept_;
    Live<Credits> credits_;
    /// The last profiles, and what they were made of.
    Members made_;
    Sources madeOf_;
    Credits madeWith_;
    QSet<QString> strangers_;
    Live<Members> profiles_;
    SharedRun<Done> reading_;
};

}  // namespace zeq
