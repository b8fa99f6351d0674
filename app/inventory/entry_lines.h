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
/// Whether each is a product of the shop's goods that no other line has, with a quantity and no cost below 0.
bool areLinesOfGoods(const std::vector<StockQuantityLine>& lines, const ProductList& products);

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
};

/// A scanned product: a line of its own, or one more on the line that has it. What is weighed waits for its
/// weight, unless it has come already. Gives the line's place.
int addToEntryLines(std::vector<EntryLine>& lines, const Product& product, EntryKind kind);
/// None as soon as one line has no amount.
std::optional<Tugriks> totalOf(const std::vector<EntryLine>& lines);
/// Marks what is wrong with each line. None: some line is wrong.
std::optional<std::vector<StockQuantityLine>> checkEntryLines(std::vector<EntryLine>& lines, EntryKind kind);

}  // namespace zeq
