#pragma once

#include <QString>

namespace zeq {

/// The text with credentials replaced by "[REDACTED]". Logs, reports and notices all pass through here.
QString redacted(const QString& text);

}  // namespace zeq
