#pragma once

#include <QStringList>
#include <vector>

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/members/member.h"
#include "app/server/module_api.h"

namespace zeq {

/// An appointment that a member came to.
struct MemberVisit {
    QString appointmentId;
    /// The appointment's, as the server writes it: not everybody came.
    QString state;
    Instant startsAt;
    QStringList services;
    QString resourceName;
    Tugriks amount;
    bool operator==(const MemberVisit&) const = default;
};

/// A member as the front desk needs it.
struct FoundMember {
    QString id;
    QString name;
    QString phone;
    QString note;
    /// None: the server counts them, and couldn't be asked.
    std::optional<qint64> visits;
    qint64 noShows = 0;
    std::optional<MemberVisit> lastVisit;
    bool operator==(const FoundMember&) const = default;
};

/// Whether `typed` is this phone, or its end.
bool endsWithDigits(const QString& phone, const QString& typed);

/// By the server, which also knows when they came. When it can't be asked, those who are known here; throws
/// when there are none.
struct FindMembersByPhoneCommand : HostCommand<std::vector<FoundMember>> {
    /// Digits alone.
    QString phone;
};
/// Throws when the server doesn't answer.
struct MemberVisitsCommand : HostCommand<std::vector<MemberVisit>> {
    QString memberId;
};

/// `known`: who is known here, asked only when the server can't be.
Task<std::vector<FoundMember>> findMembersByPhone(ModuleApiClient api, std::function<Members()> known,
                                                  QString phone);
Task<std::vector<MemberVisit>> readMemberVisits(ModuleApiClient api, QString memberId);

struct PhoneSearchState {
    enum Stage { idle, searching, found, failed };
    Stage stage = idle;
    std::vector<FoundMember> members;
    bool operator==(const PhoneSearchState&) const = default;
};

/// Looks members up while a phone number is typed. An older search never answers after a newer one.
class PhoneSearch {
  public:
    explicit PhoneSearch(const Host& host) : host_(host) {}

    const Observable<PhoneSearchState>& state() const { return state_; }
    void search(const QString& typed);

  private:
    Task<> look(QString digits);

    const Host& host_;
    Observable<PhoneSearchState> state_;
    Flows flows_;
};

}  // namespace zeq
