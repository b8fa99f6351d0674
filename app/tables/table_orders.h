#pragma once

#include "app/core/clock.h"
#include "app/sale/order.h"
#include "app/tables/tables_state.h"

namespace zeq {

class Host;

/// Keeps the orders of this till's tables: on the device at every change, on the server once an order has
/// rested for a second and the till holds the table.
class TableOrders {
  public:
    TableOrders(Database& database, const Host& host, std::function<bool(const QString&)> isHeldHere);
    ~TableOrders();

    void keep(const QString& tableId, const TableOrderEntry& entry);
    /// Sends what waits for it now.
    void flush(const QString& tableId);
    void flushAll();
    /// The table has no order any more.
    void forget(const QString& tableId);
    /// The till takes the table, once more maybe: the server knows nothing of its order, whatever it was
    /// sent.
    void begin(const QString& tableId);
    void keepSeated(const QString& tableId, const SeatedGuests& guests);
    std::map<QString, SeatedGuests> seated() const;
    void keepTaken(const TakenOrder& taken);
    void forgetTaken(const QString& stateId);
    std::vector<TakenOrder> taken() const;
    TableOrderEntries read();

  private:
    /// An order with the text that it was made of.
    struct Read {
        Instant openedAt;
        QByteArray text;
        /// Null: it can't be read.
        std::shared_ptr<const TableOrderEntry> entry;
    };
    struct Waiting {
        SaleOrder order;
        Alarm alarm;
    };
    void send(const QString& tableId, const SaleOrder& order);
    /// An order that is the same in spite of new products stays the one it was.
    void takeApart(Read& read, const QString& tableId, Instant openedAt, QByteArray text) const;

    Database& database_;
    const Host& host_;
    std::function<bool(const QString&)> isHeldHere_;
    /// What the last reading found, and the products in it.
    std::map<QString, Read> read_;
    ProductList products_;
    std::map<QString, Waiting> waiting_;
    /// Lines and total as they went out, so that nothing goes twice.
    std::map<QString, QByteArray> sent_;
};

}  // namespace zeq
