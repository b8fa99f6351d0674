#pragma once

#include "app/database/read_beside.h"
#include "app/members/loan_policy.h"
#include "app/members/loyalty.h"
#include "app/members/member_editing.h"
#include "app/members/member_lookup.h"
#include "app/members/points_ledger.h"
#include "app/server/staff_access.h"
#include "app/sync/sync_messages.h"

namespace zeq {

/// The business's members: for their own screens, and for other features through the host.
class MembersModule {
  public:
    MembersModule(Database& database, Host& host, const ModuleApiClient& api);

    TillModule module();

    /// The till stands alone: no server has terms, lists or points of its own.
    bool isPreview() const { return points_.isKept(); }
    MemberList& members() { return members_; }
    bool isReadingAhead() const { return readingAhead_.isUnderWay(); }
    CreditLedger& credit() { return credit_; }
    MemberEditing& editing() { return editing_; }
    LoanPolicyDesk& loanPolicy() { return loanPolicy_; }
    PointsLedger& points() { return points_; }
    const Live<std::vector<MemberTier>>& tiers() const { return tiers_; }

  private:
    const Observable<Members>& profiles();
    void startReading();
    Task<std::vector<FoundMember>> findByPhone(QString phone);
    Task<> readAhead();
    void readWhenSignedIn();
    Task<> readForPerson();
    Task<> readAfterPull(PullEnded pull);

    /// The server shows more to some than to others.
    struct Reader {
        std::set<QString> roles, permissions;
        std::optional<AccessSource> source;
        bool operator==(const Reader&) const = default;
    };

    const Host& host_;
    ModuleApiClient api_;
    MemberList members_;
    ReadingAhead readingAhead_;
    CreditLedger credit_;
    MemberEditing editing_;
    LoanPolicyDesk loanPolicy_;
    PointsLedger points_;
    Live<std::vector<MemberTier>> tiers_;
    // Made when somebody asks: the list is read from then on.
    std::optional<Derived<Members>> profiles_;
    Watch signedIn_;
    /// For whom the list was last read, and when that began.
    Reader reader_;
    Instant readAt_;
    Flows flows_;
};

}  // namespace zeq
