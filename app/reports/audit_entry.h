#pragma once

#include <vector>

#include "app/admin/audit_event.h"
#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/core/names.h"
#include "app/server/staff_access.h"

namespace zeq {

template <>
std::span<const Name<AuditOutcome>> namesOf<AuditOutcome>();
template <>
std::span<const Name<ActorKind>> namesOf<ActorKind>();

/// Who did what, or tried to.
struct AuditEntry {
    /// The server's, or "audit-local-1" for what this till has noted since it started.
    QString id;
    Instant time;
    ActorKind actorKind = ActorKind::system;
    QString actor;
    /// "branch.updated"
    QString action;
    QString subject;
    AuditOutcome outcome = AuditOutcome::succeeded;
    /// Labels and values, as people read them.
    std::vector<std::pair<QString, QString>> details;
    bool operator==(const AuditEntry&) const = default;
};

/// "Салбар өөрчилсөн"; the code itself when nobody has named it.
QString auditActionLabel(const QString& action);
/// With what was acted on: "Салбар өөрчилсөн: Төв салбар".
QString auditActionText(const AuditEntry& entry);

/// A portion of the server's log.
struct AuditPage {
    std::vector<AuditEntry> entries;
    /// Changes of settings are left out: only owners see them.
    bool isOperational = false;
    /// Where the next one begins; empty: this is the last.
    QString next;
};
/// Throws for anything but such a portion. Entries that can't be read are left out.
AuditPage auditPageFromJson(const Json& answer);

}  // namespace zeq
