#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// A member as the server keeps it.
struct ServerMember {
    QString id;
    QString name;
    QString phone;
    QString email;
    bool active = true;
    QString kind;
    QString taxId;
    QString note;
    qint64 version = 1;
    /// The server hides phone and e-mail from whoever reads them.
    bool contactMasked = false;
    std::optional<QString> tierId;
    bool pointsEnabled = false;
    bool operator==(const ServerMember&) const = default;
};

/// None: it has no id or no name.
std::optional<ServerMember> serverMemberFromJson(const Json& json);

/// A change of members that this till has queued.
struct MemberWrite {
    QString method;
    QString path;
    Json body = {};
    /// The version that it changes.
    qint64 changes = 0;
    /// The server has taken it.
    bool accepted = false;
    /// It has been sent, and the server may have taken it though nobody has heard so.
    bool sent = false;
    bool operator==(const MemberWrite&) const = default;

    /// Whether a record of this version has the change, as far as one can know. Counted once more, its
    /// version would be that of a colleague's next change.
    bool isIn(qint64 version) const { return (accepted || sent) && version > changes; }
};
/// In queue order, those that wait, and those that the server has taken since the list was read.
std::vector<MemberWrite> memberWritesSince(Database& database, Instant listReadAt);
/// Shows in the server's list what this till has changed.
void applyMemberWrites(std::vector<ServerMember>& members, const std::vector<MemberWrite>& writes);

}  // namespace zeq
