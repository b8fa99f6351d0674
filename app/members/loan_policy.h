#pragma once

#include "app/core/observable.h"
#include "app/core/shared_run.h"
#include "app/core/values.h"
#include "app/members/member_list.h"

namespace zeq {

/// The business's rules for buying on credit.
struct LoanPolicy {
    /// Of new levels; 0: no limit.
    Tugriks defaultLimit;
    /// The cashier is told when a member reaches the limit. The sale goes on.
    bool warnsAtLimit = false;
    bool operator==(const LoanPolicy&) const = default;
};

/// Reads the rules from the server, which keeps them, and queues their changes.
class LoanPolicyDesk {
  public:
    LoanPolicyDesk(Database& database, Host& host, const ModuleApiClient& api);

    /// None: they haven't been read since the start.
    const Observable<std::optional<LoanPolicy>>& policy() const { return policy_; }
    const Observable<MemberReadProblem>& problem() const { return problem_; }
    void startReading();
    Task<Done> read();
    /// Empty: it is done.
    QString save(const LoanPolicy& policy);

  private:
    struct Stored {
        LoanPolicy policy;
        std::optional<qint64> version;
    };

    Task<Done> readNow();
    Task<Stored> readStored();
    Task<std::optional<RecordBody>> newest();

    Database& database_;
    Host& host_;
    ModuleApiClient api_;
    Observable<std::optional<LoanPolicy>> policy_;
    Observable<MemberReadProblem> problem_;
    /// That the next change names.
    std::optional<qint64> version_;
    SharedRun<Done> reading_;
};

/// "7-abc" in quotes is version 7. None: it isn't a number.
std::optional<qint64> versionInTag(const std::optional<QString>& etag);

}  // namespace zeq
