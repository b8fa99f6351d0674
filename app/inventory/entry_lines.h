#pragma once

#include <optional>
#include <vector>

#include "app/catalog/catalog.h"
#include "app/inventory/goods_receipt.h"

namespace zeq {

QString wrongQuantityText();
QString wrongCostText();
/// A document can't be saved for one of its lines.
Refusal invalidEntryLine();
/// What stands in the way of a document about these goods of a supplier. `key` begins the keys of its fields,
/// `noLines` says that nothing is in it.
std::optional<Refusal> supplyRefusal(const Host& host, const QString& key, const QString& supplierId,
                                     const QString& storageId, const std::vector<StockQuantityLine>& lines,
                                     const QString& noLines);

/// Purchases and orders need the cost of each line.
enum class EntryKind { purchase, order, transfer };

/// One product of a document that is being written: what a person typed, and what is wrong with it.
struct EntryLine {
    /// With an id only: it has left the catalogue.
    Product product;
    QString quantity;
    /// Of one unit.
    QString cost = {};
    QString quantityError = {};
    QString costError = {};

    std::optional<Thousandths> readQuantity() const;
    std::optional<Tugriks> readCost() const;
    /// None: something doesn't read, or the amount has no place in 64 bits.
    std::optional<Tugriks> amount() const;
    /// A slip more often than not: far more than the goods sell for, or a digit more or less than they have
    /// cost so far.
    bool hasOddCost() const;
};

/// A scanned product: a line of its own, or one more on the line that has it. What is weighed waits for its
/// weight, unless it has come already. Gives the line's place.
int addToEntryLines(std::vector<EntryLine>& lines, const Product& product, EntryKind kind);
/// None as soon as one of them has no amount, or the sum no place in 64 bits.
template <class Lines, class Amount>
std::optional<Tugriks> sumOfAmounts(const Lines& lines, Amount amountOf) {
    std::optional<qint64> total = 0;
    for (const auto& line : lines) {
        const std::optional<Tugriks> amount = amountOf(line);
        if (amount) total = checkedAdd(*total, amount->value);
        if (!amount || !total) return {};
    }
    return Tugriks(*total);
}
std::optional<Tugriks> totalOf(const std::vector<EntryLine>& lines);
/// Marks what is wrong with each line. None: some line is wrong.
std::optional<std::vector<StockQuantityLine>> checkEntryLines(std::vector<EntryLine>& lines, EntryKind kind);

}  // namespace zeq
