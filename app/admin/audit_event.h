#pragma once

#include <utility>
#include <vector>

#include "app/core/host.h"

namespace zeq {

enum class AuditOutcome { succeeded, failed, denied };

/// Somebody changed a setting or acted as an owner, or tried to.
struct AuditEvent : HostEvent {
    /// "branch.updated"
    QString action;
    /// What was acted on, as people call it.
    QString subject;
    /// Labels and values, as people read them.
    std::vector<std::pair<QString, QString>> details;
    AuditOutcome outcome = AuditOutcome::succeeded;
};

}  // namespace zeq
