#pragma once

#include <QString>
#include <QStringList>
#include <map>
#include <optional>
#include <vector>

#include "app/admin/branch.h"
#include "app/catalog/product.h"
#include "app/core/clock.h"
#include "app/core/values.h"

namespace zeq {

/// What of a line went to the kitchen at one time.
struct KitchenSend {
    Instant at;
    Thousandths quantity;
    /// Empty: the product has no station and was only marked as sent.
    QString station;
    /// What the station was told of these.
    QString note;
    bool operator==(const KitchenSend&) const = default;
};

struct LineOption {
    QString group;
    QString name;
    Tugriks priceDelta;
    bool operator==(const LineOption&) const = default;
};

/// What goods that are sold by weight still need before anybody may pay for them.
enum class Weighing {
    done,
    first,   // never weighed: a kilogram holds the quantity's place
    another  // one more weight is to come, on top of the quantity
};

/// A product in an order. An order has one line for each product, and finds it by the product's id.
struct OrderLine {
    /// As the catalogue had it when the line was made.
    Product product;
    Thousandths quantity{1000};
    /// Of what the kitchen hasn't got, else of all that it got: `remarks.h`.
    QString note;
    std::optional<QString> staffId;
    /// How much of the quantity the kitchen has. It may be more than `sends` tell of.
    Thousandths sentQuantity;
    std::vector<LineOption> options;
    std::optional<Instant> startedAt;
    std::optional<Instant> endedAt;
    /// Oldest first.
    std::vector<KitchenSend> sends;
    /// Above 0 on the service charge's own line only.
    BasisPoints serviceCharge;
    Weighing weighing = Weighing::done;
    /// The day whose discounts the buyer was promised, also after midnight. None: those of today.
    std::optional<QDate> orderedOn;
    bool operator==(const OrderLine&) const = default;
};

/// Where an order belongs: nowhere, to a table (its id), to a number that is called out, to an appointment.
struct OrderSource {
    SaleMode mode = SaleMode::registerSale;
    QString reference;
    bool operator==(const OrderSource&) const = default;
};

/// Excise stamps that were scanned, by product id.
using StampCodes = std::map<QString, QStringList>;

/// What is being sold, before it is paid. The empty one is a fresh order of the register.
struct SaleOrder {
    /// Who put it aside; empty: it isn't held.
    QString heldBy;
    OrderSource source;
    std::vector<OrderLine> lines;
    BasisPoints discount;
    std::optional<QString> customerId;
    std::optional<QString> selectedProductId;
    StampCodes stamps;
    /// What somebody has given for it, by way to pay, although no sale came of it: it must not be taken
    /// again.
    std::map<QString, Tugriks> given;
    /// The money that was asked for by phone, come or not: references of payment requests.
    QStringList requests;
    /// What the customer brought and nobody sold, by its code: it is told until somebody has read it.
    QStringList unsold;
    /// The same of whoever comes next: it was scanned while this was being paid.
    QStringList unsoldNext;
    bool serviceChargeWaived = false;
    bool takeAway = false;
    bool operator==(const SaleOrder&) const = default;
};

}  // namespace zeq
