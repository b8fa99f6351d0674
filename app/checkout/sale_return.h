#pragma once

#include "app/checkout/local_receipt.h"
#include "app/checkout/payment.h"
#include "app/core/clock.h"
#include "app/core/host.h"
#include "app/core/item_unit.h"
#include "app/core/json.h"

namespace zeq {

/// What became of the sale's e-receipt.
enum class ReturnFilingState { pending, originalNotAccepted, notFiled, deleted, amended };
enum class RefundPaymentStatus { planned, handed, confirmed, waiting, declined };
/// How far a return has been posted. It can go on from each stage after a restart.
enum class ReturnPostingStage { credit, refunds, complete, books, done };

struct ReturnedLine {
    /// Its place in the sale.
    int lineIndex = 0;
    QString itemId;
    QString name;
    QString sku;
    ItemUnit unit = ItemUnit::piece;
    Thousandths quantity;
    Tugriks amount;
    /// The goods go back into stock.
    bool restocked = false;
    /// Empty: the server knows the line by its place.
    QString serverLineId;
    bool operator==(const ReturnedLine&) const = default;
};

struct RefundPayment {
    QString methodId;
    QString methodName;
    PaymentKind kind = PaymentKind::cash;
    Tugriks amount;
    RefundPaymentStatus status = RefundPaymentStatus::planned;
    std::optional<QString> attemptId;
    QString operationId;
    bool operator==(const RefundPayment&) const = default;
};

/// Goods that came back, and the money for them.
struct SaleReturnRecord {
    QString id;
    QString number;
    QString saleId;
    QString saleNumber;
    Instant completedAt;
    QString reason;
    QString actor;
    ReturnFilingState reversal = ReturnFilingState::notFiled;
    qint64 pointsReversed = 0;
    /// The return's own order at the server; empty: none yet.
    QString creditOrderId;
    std::vector<ReturnedLine> lines;
    std::vector<RefundPayment> refunds;

    Tugriks amount() const;
    bool operator==(const SaleReturnRecord&) const = default;
};

/// Goods came back, and all of it stands in the database.
struct GoodsReturnedEvent : HostEvent {
    LocalReceipt sale;
    SaleReturnRecord record;
    /// Nothing of the sale is left.
    bool isWhole = false;
};

Json saleReturnToJson(const SaleReturnRecord& record);
/// Throws for anything but that form.
SaleReturnRecord saleReturnFromJson(const Fields& fields);

}  // namespace zeq
