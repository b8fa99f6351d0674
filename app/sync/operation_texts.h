#pragma once

#include "app/database/rows/sync.h"

namespace zeq {

/// What a refused operation was about: "Өөрчлөлт · Бараа".
QString operationLabel(const OutboxRecordRow& record);
/// Why it wasn't taken, as far as a text is known.
QString outboxReasonText(const OutboxRecordRow& record);

}  // namespace zeq
