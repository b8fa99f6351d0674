#pragma once

#include <map>
#include <vector>

#include "app/core/clock.h"
#include "app/database/database.h"
#include "tests/shop/book.h"

namespace zeq {

// What was sold, taken back, owed and moved, as plain as can be: reports are held against loops over these.

struct PlainLine {
    QString product;
    qint64 quantity = 0, gross = 0, paid = 0;
    /// What was taken off, by its name.
    std::vector<std::pair<QString, qint64>> discounts = {};
};

struct PlainSale {
    QString id, branch, cashier, member;
    Instant time;
    qint64 due = 0, credit = 0;
    /// By the method's name, like refunds.
    std::vector<std::pair<QString, qint64>> payments;
    std::vector<PlainLine> lines;
    /// It has had an e-receipt, which follows whatever comes back.
    bool isFiled = false;
};

struct PlainReturn {
    QString sale, branch, cashier;
    Instant time;
    std::vector<std::pair<QString, qint64>> refunds;
    /// By their place in the sale.
    std::map<size_t, PlainLine> lines;
};

struct PlainDebt {
    QString member;
    /// "sale", "repayment"
    QString type;
    Instant time;
    /// Below 0: the member owes less.
    qint64 amount = 0;
    /// Of a repayment.
    QString method;
};

struct PlainMove {
    QString product, storage, source;
    Instant time;
    qint64 quantity = 0;
};

/// A day of the drawer, as the one who closed it saw it.
struct PlainDay {
    Instant openedAt, closedAt;
    QString closedBy;
    qint64 opening = 0, cashIn = 0, cashOut = 0, counted = 0;
};

/// As the server knows it.
struct PlainTill {
    QString name, branch;
    Instant heardOf;
};

struct PlainBooks {
    std::vector<PlainSale> sales;
    std::vector<PlainReturn> returns;
    std::vector<PlainDebt> debts;
    std::vector<PlainMove> moves;
    std::vector<PlainDay> days;
    std::vector<PlainTill> tills;
};

PlainBooks booksOf(Database& till);
PlainBooks booksOf(const shop::Book& server);

}  // namespace zeq
