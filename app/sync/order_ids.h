#pragma once

#include "app/core/json.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"

namespace zeq {

// The server gives a sale its id when it takes "order.create". What was queued with the sale gets it on its
// way out.

bool needsServerOrderId(const QString& operationType, const Json& payload);
Json withServerOrderId(const QString& operationType, Json payload, const QString& orderId);

/// How the server stands to the sale that a record belongs to. The sale's own operation bears the id of the
/// group.
struct ServerSale {
    bool isRefused = false;
    /// Empty: none came.
    QString orderId;
};
ServerSale saleOf(Database& database, const OutboxRecordRow& record);

}  // namespace zeq
