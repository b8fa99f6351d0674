#pragma once

#include "app/sale/order_line.h"
#include "app/tables/table_numbers.h"

namespace zeq {

/// How much more there is of a dish; below zero: how much less.
struct ChangedDish {
    QString productId;
    Thousandths quantity;
    /// Of that the kitchen has so much.
    Thousandths sent;
    /// The station that has it, else what the kitchen is still to be told.
    QString text;
    bool operator==(const ChangedDish&) const = default;
};

/// What a bill is besides its dishes.
struct OrderCharge {
    BasisPoints discount;
    bool isServiceWaived = false;
    bool operator==(const OrderCharge&) const = default;
};
OrderCharge chargeOf(const SaleOrder& order);

/// What was done at one till to the order of a table that another one holds. The holder lays it over its
/// order and cancels its number then; until it has, all tills do the same for themselves.
struct OrderChange {
    QString id;
    QString tableId;
    /// The opening of the table that it was about.
    QString stateId;
    QString deviceId;
    Instant at;
    /// These are paid. Else they were ordered or taken back there; without any, the table was left there.
    bool isPaid = false;
    /// Its guests sit at another table since.
    bool haveMoved = false;
    std::vector<ChangedDish> dishes;
    /// What was promised to them. None: that stays.
    std::optional<OrderCharge> charge;
    bool operator==(const OrderChange&) const = default;
};

/// `id` and `deviceId` are the database's to give.
void tellOrderChange(Database& database, const QString& branchId, const OrderChange& change);
/// None: the number tells of something else.
std::optional<OrderChange> orderChangeFrom(const TableNumber& number);

/// What has to be done to the first ones to make them the second ones.
std::vector<ChangedDish> dishesBetween(const std::vector<OrderLine>& before,
                                       const std::vector<OrderLine>& after);
/// All of them go, those that the kitchen has before others.
std::vector<ChangedDish> withoutThese(const std::vector<OrderLine>& lines);
/// A dish that the catalogue doesn't know is left out.
SaleOrder withDishes(SaleOrder order, const std::vector<ChangedDish>& dishes, Instant at,
                     const ProductList& products);
SaleOrder withChange(SaleOrder order, const OrderChange& change, const ProductList& products);

}  // namespace zeq
