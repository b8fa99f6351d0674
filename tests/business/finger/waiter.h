#pragma once

#include <QRandomGenerator>

#include "app/sale/order.h"
#include "tests/business/finger/finger.h"

namespace zeq {

// What everybody does who serves tables by finger.

void backToFloor(Finger& waiter);
/// On a tablet the order stands behind its sum.
void showOrder(Finger& waiter);
/// Dishes by the piece that some station makes, or all of them; each behind its category.
std::vector<std::pair<QString, QString>> dishesByPiece(Finger& waiter, bool withoutStation = false);

/// A dish that doesn't come, or that goes back.
struct TakenBack {
    QString productId;
    /// As the kitchen had got it, and how many of them it doesn't make.
    KitchenSend sent;
    qint64 pieces = 0;
    /// Of several the one with this remark.
    QString remark;
};
/// One or all of the first line that the kitchen has; none: it has nothing of the order that stands open.
std::optional<TakenBack> takeBackDish(Finger& waiter, QRandomGenerator& random);
/// For the next whole hour.
void bookTable(Finger& waiter, const QString& tableId);
/// Of his own guests, to a table that is free at his till.
void moveLine(Finger& waiter, const QString& productId, const QString& tableId);

}  // namespace zeq
