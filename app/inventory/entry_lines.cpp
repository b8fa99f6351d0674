/*
 * Turns what a person typed or scanned into document lines and tells what is wrong with them.
 * addToEntryLines builds the typed lines, and checkEntryLines marks their errors and gives the
 * read values. supplyRefusal then judges such read lines against the shop's suppliers, storages
 * and catalogue before a document is saved.
 */
#include "app/inventory/entry_lines.h"

#include <algorithm>

#include "app/catalog/item_draft.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/storage.h"
#include "app/inventory/supplier.h"
#include "app/server/staff_access.h"

namespace zeq {

QString wrongQuantityText() {
    return u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s;
}
QString wrongCostText() {
    return wholeAmountText;
}

Refusal invalidEntryLine() {
    return {u"Тоо эсвэл өртөг буруу мөр байна."_s, {}};
}

/// Whether each is a product of the shop's goods that no other line has, with a quantity and no cost below 0.
static bool areLinesOfGoods(const std::vector<StockQuantityLine>& lines, const ProductList& products) {
    // A product listed twice fails the whole check at its second line.
    QSet<QString> seen;
    return std::ranges::all_of(lines, [&](const StockQuantityLine& line) {
        const Product* product = products.find(line.productId);
        const bool isNew = !seen.contains(line.productId);
        seen.insert(line.productId);
        // One thousandth is the smallest quantity there is, so this refuses zero and less. A
        // missing cost counts as zero and passes.
        return isNew && product && product->kind == ItemKind::good && line.quantity >= Thousandths(1) &&
               line.unitCost.value_or(Tugriks()) >= Tugriks();
    });
}

// The first obstacle found is the one returned, permission before all else. An empty id is treated
// like an unknown one, and the refusal carries the key of the field to correct, such as
// "consignment-supplier".
std::optional<Refusal> supplyRefusal(const Host& host, const QString& key, const QString& supplierId,
                                     const QString& storageId, const std::vector<StockQuantityLine>& lines,
                                     const QString& noLines) {
    if (const auto refusal = permissionRefusal(host, Permission::purchasingWrite))
        return Refusal{*refusal, {}};
    const auto isKnown = [](const auto& records, const QString& id) {
        return std::ranges::any_of(records, [&](const auto& record) { return record.id == id; });
    };
    if (!isKnown(*host.answer(SuppliersQuery{}), supplierId))
        return Refusal{u"Нийлүүлэгч сонгоно уу."_s, key + u"-supplier"_s};
    if (!isKnown(*host.answer(StoragesQuery{}), storageId))
        return Refusal{u"Хүлээн авах агуулах сонгоно уу."_s, key + u"-storage"_s};
    if (lines.empty()) return Refusal{noLines, {}};
    if (!areLinesOfGoods(lines, *host.answer(CatalogProductsQuery{}))) return invalidEntryLine();
    return {};
}

std::optional<Thousandths> EntryLine::readQuantity() const {
    return parseQuantityThousandths(quantity, product.unit);
}

std::optional<Tugriks> EntryLine::readCost() const {
    return parseWholeAmount(cost);
}

// Both texts must read before they are multiplied, so a half-filled line has no amount and totalOf
// gives no total while it stands.
std::optional<Tugriks> EntryLine::amount() const {
    const auto count = readQuantity();
    const auto price = readCost();
    return count && price ? priceOf(*price, *count) : std::nullopt;
}

bool EntryLine::hasOddCost() const {
    constexpr qint64 far = 5;
    // A cost that is missing or doesn't read becomes 0, which neither test below calls odd.
    const qint64 now = readCost().value_or(Tugriks()).value;
    const qint64 before = product.cost.value_or(Tugriks()).value;
    const auto isOverPrice = [price = product.price.value](qint64 cost) {
        // Halving the cost avoids the overflow that doubling a huge price could bring. For a price
        // of 1000, 2001 still passes and 2002 is odd.
        return price > 0 && cost / 2 > price;
    };
    if (isOverPrice(now)) return true;
    // Whoever puts a slip right isn't asked about it once more.
    const bool isComparable = now > 0 && before > 0 && !isOverPrice(before);
    // Five times up or down is odd: against 1000 before, 5000 and 200 are, 4999 and 201 aren't.
    // Dividing keeps this clear of overflow too.
    return isComparable && (now / far >= before || before / far >= now);
}

int addToEntryLines(std::vector<EntryLine>& lines, const Product& product, EntryKind kind) {
    // In orders and transfers, goods not sold by the piece begin with an empty quantity, and
    // scanning them again leaves the typed one alone. For a purchase each scan counts one unit.
    const bool isCounted = kind == EntryKind::purchase || product.unit == ItemUnit::piece;
    const auto line =
        std::ranges::find_if(lines, [&](const EntryLine& each) { return each.product.id == product.id; });
    if (line == lines.end()) {
        lines.push_back({product, isCounted ? u"1"_s : QString(),
                         product.cost ? groupedDigits(product.cost->value) : QString()});
        return int(lines.size()) - 1;
    }
    // 1000 thousandths are one unit. A quantity that doesn't read counts as 0, so the scan
    // replaces it with one.
    if (isCounted)
        line->quantity = formatThousandths(line->readQuantity().value_or(Thousandths()) + Thousandths(1000));
    line->quantityError.clear();
    return int(line - lines.begin());
}

std::optional<Tugriks> totalOf(const std::vector<EntryLine>& lines) {
    return sumOfAmounts(lines, [](const EntryLine& line) { return line.amount(); });
}

// Goes through all lines even after a wrong one, so each gets its marks in one pass and old marks
// are cleared. No lines at all give an empty list, not none.
std::optional<std::vector<StockQuantityLine>> checkEntryLines(std::vector<EntryLine>& lines, EntryKind kind) {
    const bool needsCost = kind != EntryKind::transfer;
    std::vector<StockQuantityLine> read;
    for (EntryLine& line : lines) {
        const auto quantity = line.readQuantity();
        const auto cost = needsCost ? line.readCost() : std::nullopt;
        const bool isCounted = quantity && *quantity >= Thousandths(1);
        // Tested only when the quantity is good, so a wrong quantity isn't blamed on the cost. An
        // amount too large for 64 bits is marked at the cost.
        const bool hasAmount = !isCounted || line.amount();
        line.quantityError = isCounted ? QString() : wrongQuantityText();
        line.costError = needsCost && (!cost || !hasAmount) ? wrongCostText() : QString();
        if (line.quantityError.isEmpty() && line.costError.isEmpty())
            read.push_back({line.product.id, *quantity, cost});
    }
    // Only lines without an error were added, so equal sizes mean that all passed.
    return read.size() == lines.size() ? std::optional(std::move(read)) : std::nullopt;
}

}  // namespace zeq
