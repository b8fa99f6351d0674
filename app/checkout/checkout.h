#pragma once

#include <variant>

#include "app/checkout/e_receipt.h"
#include "app/checkout/local_receipt.h"
#include "app/checkout/payment_model.h"
#include "app/checkout/sale_history.h"

namespace zeq {

enum class SaleFailureKind { fiscal, loan, noStorage, points, orderChanged };

/// Why a settled sale wasn't kept. Nothing of it stands anywhere.
struct SaleRefusal {
    SaleFailureKind kind;
    QString text;
    bool operator==(const SaleRefusal&) const = default;
};

using SaleOutcome = std::variant<LocalReceipt, SaleRefusal>;

/// Keeps a sale whose payment is settled, with its e-receipt where one is due, and starts a new order. It
/// goes on when the screen that asked for it has gone.
struct CompleteSaleCommand : HostCommand<SaleOutcome> {
    /// As it was priced: what was put into the order since isn't sold.
    SaleOrder order;
    SaleTotals totals;
    CheckoutPayment payment;
};

/// What the customer's display and the sale screens show of the sale that is being paid, or was. The till
/// takes one payment at a time: whoever doesn't find it idle can't begin another.
struct LastSaleStatus {
    enum Stage {
        idle,
        checking,  // somebody wants to pay; whatever could make the sale fail is asked first
        posting,   // somebody takes the payment
        keeping,   // it is confirmed; the receipt is filed and the sale is kept
        posted
    };
    Stage stage = idle;
    /// While it is paid: what it costs, and how far the payment is.
    Tugriks due;
    std::optional<PaymentSummary> payment;
    /// Somebody has paid, though it isn't kept yet: what comes now is the next customer's.
    bool isConfirmed = false;
    /// Once it is kept.
    std::optional<LocalReceipt> receipt;
    /// Whoever took the payment had gone by then: nobody has seen the change, and nothing is printed.
    bool isUnseen = false;

    bool isBeingPaid() const { return stage == checking || stage == posting || stage == keeping; }
    bool operator==(const LastSaleStatus&) const = default;
};
/// The payment's flow sets it until the payment is confirmed; whoever starts the next sale makes it idle.
struct LastSaleState : HostQuery<Observable<LastSaleStatus>&> {};
/// Whether an order is on its way from "pay" to the kept sale. Every way of selling watches this one.
struct OrderBeingPaidQuery : HostQuery<const Observable<bool>&> {};

/// A payment whose sale wasn't kept and who took it doesn't know: the program ended, or a lock took the
/// screen away. Until a person has been told; none as a rule.
struct InterruptedPaymentState : HostQuery<Observable<std::optional<LocalReceipt>>&> {};

/// The last sale, where the program started soon after it: whoever took its money may not have seen that it
/// was kept. Until a person has been told; none as a rule.
struct SaleBeforeStartState : HostQuery<Observable<std::optional<LocalReceipt>>&> {};

/// The sales that this till has kept.
struct SaleHistoryQuery : HostQuery<const SaleHistory&> {};
/// How many there are; for whoever must know of new ones.
struct SaleCountQuery : HostQuery<const Live<int>&> {};

/// A sale stands in the database.
struct SaleKeptEvent : HostEvent {
    LocalReceipt receipt;
    std::optional<SaleFiling> filing;
};

/// A paid order of the counter, written with its sale: its customer is called and its kitchen hears of it
/// whatever happens to this PC.
struct NoteCounterSaleChange : HostChange<> {
    LocalReceipt receipt;
};

/// Whether a sale has paid the appointment's visit, here or at another till.
struct VisitPaidQuery : HostQuery<bool> {
    QString appointmentId;
};
/// The sale of an appointment's visit is being kept: written with it, so that nobody is served or paid twice.
struct FinishPaidVisitChange : HostChange<> {
    LocalReceipt receipt;
};
/// The table's order was paid: written with the sale, so that nobody pays it twice.
struct ReleasePaidTableChange : HostChange<> {
    QString tableId;
    Tugriks paid;
};

/// The customer of this sale is called with another number than it was paid with: a till beside this one was
/// faster.
struct RenumberSaleChange : HostChange<> {
    QString saleId;
    QString callNumber;
};

/// The branch and the storage that sales of this till belong to; none while either is missing.
struct SalePlace {
    QString branchId;
    QString storageId;
    bool operator==(const SalePlace&) const = default;
};
std::optional<SalePlace> saleStorageOfDevice(const Host& host);

}  // namespace zeq
