#pragma once

#include <QString>
#include <set>
#include <vector>

#include "app/core/values.h"
#include "app/database/database.h"

namespace zeq {

/// A payment as the server has taken it: refunds name it.
struct PaymentCapture {
    QString attemptId;
    QString methodId;
    Tugriks amount;
    bool operator==(const PaymentCapture&) const = default;
};

/// What the server has accepted of a sale.
struct SyncedSale {
    /// The sale's there; empty: it hasn't taken the sale.
    QString orderId;
    std::vector<PaymentCapture> captures;
    /// It refused the sale, and nobody has sent it again.
    bool isRefused = false;
    /// Ids of methods by which money came that it hasn't spoken about yet.
    std::set<QString> awaitedMethods = {};
    bool operator==(const SyncedSale&) const = default;
};
SyncedSale syncedPaymentCapturesOf(Database& database, const QString& saleId);

}  // namespace zeq
