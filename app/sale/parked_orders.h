#pragma once

#include "app/sale/order_line.h"

namespace zeq {

/// Orders put aside by cashiers, those that stand open at tables, and the one being sold. `seated`: guests
/// who had booked or came to their table from another one before they ordered; their order is empty. `taken`:
/// what another till's table had when it was taken from there. `visit`: somebody has given money for it in
/// vain.
enum class ParkedKind { table, held, current, seated, taken, visit };

struct ParkedOrder {
    /// The table's or the visit's id, or the held order's number; empty: the one being sold.
    QString slot;
    Instant parkedAt;
    SaleOrder order;
    bool operator==(const ParkedOrder&) const = default;
};

/// In place of what the slot held.
void storeParkedOrder(Database& database, ParkedKind kind, const QString& slot, Instant at,
                      const SaleOrder& order);
void deleteParkedOrder(Database& database, ParkedKind kind, const QString& slot);
/// The one being sold; without lines there is none.
void storeCurrentOrder(Database& database, const SaleOrder& order);
/// Oldest first. An order that can't be read is reported and left out; its row stays.
std::vector<ParkedOrder> loadParkedOrders(Database& database, ParkedKind kind, const ProductList& products);
/// The order of a stored text; none: it can't be read, which is reported.
std::optional<SaleOrder> parkedOrderFrom(const QByteArray& text, const QString& slot,
                                         const ProductList& products);

/// Puts the order aside under the next number and gives that. `heldBy` may be empty.
QString holdOrder(Database& database, SaleOrder order, const QString& heldBy);
/// Gives the held order back and forgets it here. None: there is no such order, or it can't be read.
std::optional<SaleOrder> takeHeldOrder(Database& database, const QString& number,
                                       const ProductList& products);

/// What was scanned while a paid sale was being kept, and waits for the next order.
void storeNextCodes(Database& database, const QStringList& codes);
QStringList loadNextCodes(Database& database);

}  // namespace zeq
