#pragma once

#include "app/members/members_module.h"

namespace zeq {

/// Below a limit of 0, which reads like none at all.
inline const QString endlessCreditText = QStringLiteral("Хязгааргүй: хэдийг ч кредитээр авна.");

/// What the members' screens work with.
struct MembersDesk {
    MembersModule& members;
    const Host& host;

    const Observable<std::optional<StaffAccess>>& signedIn() const {
        return host.answer(SignedInStaffQuery{});
    }
    /// Why the signed-in person may not change members; empty: they may.
    QString refusal() const;
    QString tierName(const std::optional<QString>& id) const;
    /// What credit begins with: the limit that is known, else the one that the business gives.
    Tugriks firstLimit(Tugriks known) const;
};

/// The members' pages, under the ids of the menu.
std::vector<ModulePage> memberPages(const MembersDesk& desk);

}  // namespace zeq
