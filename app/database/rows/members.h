#pragma once

#include <QString>

#include "app/core/clock.h"

namespace zeq {

/// A member as the server's list had it when it was last read.
struct LocalMemberRow {
    QString id;
    /// The server's own JSON.
    QString record;
    Instant readAt;
    QString registration;
    bool operator==(const LocalMemberRow&) const = default;
};

}  // namespace zeq
