#include "app/catalog/ui/item_form.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/kit/forms/record_edits.h"
#include "app/sale/order_edits.h"

namespace zeq {

const QString shelfCategory = QChar(u'\0') + u"shelf"_s;

static constexpr qint64 whole = 10'000;

ItemForm::ItemForm(const Product* product, const QString& code) {
    // What was searched for may be a name.
    static const QRegularExpression codeForm(u"[!-~]*"_s);
    const bool isCode = matchesWhole(codeForm, code);
    draft.trackStock = true;
    draft.barcodes = QStringList{isCode ? code : QString()};
    if (!isCode) draft.name = code;
    if (product) take(*product);
}

static ItemDraft draftOf(const Product& product) {
    ItemDraft draft{
        .id = product.id,
        .kind = product.kind,
        .name = product.name,
        .sku = product.sku,
        .description = product.description,
        .unit = product.unit,
        .categoryId = product.categoryId,
        .supplierId = product.supplierId,
        .taxCategoryIds = product.taxCategoryIds,
        .price = groupedDigits(product.price.value),
        .cost = product.cost ? groupedDigits(product.cost->value) : QString(),
        .duration = product.durationMinutes ? QString::number(*product.durationMinutes) : QString(),
        .barcodes = product.barcodes,
        .tagIds = product.tagIds,
        .trackStock = product.trackStock,
        .active = product.active};
    for (const ProductComponent& component : product.components)
        draft.components.push_back({component.productId, formatThousandths(component.quantity)});
    // There is always a row to type into.
    if (draft.barcodes.isEmpty()) draft.barcodes = QStringList{QString()};
    return draft;
}

void ItemForm::take(const Product& product) {
    saved = product;
    draft = draftOf(product);
    isCostDerived_ = false;
}

ItemDraft ItemForm::laidOver(const Product& present) const {
    const ItemDraft before = draftOf(*saved), now = draftOf(present);
    ItemDraft wanted = draft;
    const auto take = [&](auto... members) {
        ((wanted.*members = wanted.*members == before.*members
                                ? now.*members
                                : zeq::laidOver(now.*members, before.*members, wanted.*members)),
         ...);
    };
    take(&ItemDraft::kind, &ItemDraft::name, &ItemDraft::sku, &ItemDraft::description, &ItemDraft::unit,
         &ItemDraft::categoryId, &ItemDraft::supplierId, &ItemDraft::taxCategoryIds, &ItemDraft::price,
         &ItemDraft::cost, &ItemDraft::duration, &ItemDraft::barcodes, &ItemDraft::tagIds,
         &ItemDraft::trackStock, &ItemDraft::active, &ItemDraft::components);
    return wanted;
}

void ItemForm::follow(const Product& present) {
    draft = laidOver(present);
    saved = present;
}

void ItemForm::setKind(ItemKind kind) {
    draft.kind = kind;
    if (kind != ItemKind::good) draft.trackStock = false;
}

void ItemForm::takeComponentCost(const ProductList& products) {
    if (draft.kind != ItemKind::composite) return;
    const auto components = parseComponents(draft.components, products);
    const auto cost = components ? costOfComponents(*components, products) : std::nullopt;
    draft.cost = cost ? groupedDigits(cost->value) : QString();
}

void ItemForm::fillFrom(const LibraryProduct& product, const std::vector<ProductCategory>& categories) {
    library = product;
    draft.name = product.name;
    if (!codes().contains(product.barcode)) {
        const int row = freeBarcodeRow(-1);
        row < 0 ? draft.barcodes.push_back(product.barcode) : draft.barcodes.replace(row, product.barcode);
    }
    const QString shelf = normalizedText(product.shelf);
    const auto isShelf = [&shelf](const ProductCategory& category) {
        return category.active && normalizedText(category.name) == shelf;
    };
    const auto found = std::ranges::find_if(categories, isShelf);
    draft.categoryId.reset();
    if (found != categories.end()) {
        draft.categoryId = found->id;
    } else if (!shelf.isEmpty()) {
        draft.categoryId = shelfCategory;
    }
}

void ItemForm::setPrice(const QString& text, const ItemTaxes& taxes) {
    draft.price = text;
    costLeads() ? updateMargin(taxes) : deriveCost(taxes);
}

void ItemForm::setMargin(const QString& text, const ItemTaxes& taxes) {
    margin = text;
    costLeads() ? derivePrice(taxes) : deriveCost(taxes);
}

void ItemForm::setCost(const QString& text, const ItemTaxes& taxes) {
    draft.cost = text;
    isCostDerived_ = false;
    const auto cost = parseWholeAmount(text);
    const bool isPriced = parseWholeAmount(draft.price).has_value();
    cost && !cost->isZero() && !isPriced ? derivePrice(taxes) : updateMargin(taxes);
}

bool ItemForm::costLeads() const {
    const auto cost = parseWholeAmount(draft.cost);
    return cost && *cost > Tugriks(0) && (isCostLocked() || !isCostDerived_);
}

void ItemForm::updateMargin(const ItemTaxes& taxes) {
    const auto cost = parseWholeAmount(draft.cost);
    const auto price = parseWholeAmount(draft.price);
    if (!cost || cost->isZero()) {
        margin.clear();
    } else if (price) {
        const auto markup = markupOf(taxes.tillPrice(*price), cost);
        margin = markup ? formatPercent(*markup) : QString();
    }
}

void ItemForm::deriveCost(const ItemTaxes& taxes) {
    const auto price = parseWholeAmount(draft.price);
    const auto markup = parsePercentHundredths(margin);
    if (isCostLocked() || !price || !markup || markup->value <= -whole) return;
    const auto cost = multiplyDivide(taxes.tillPrice(*price).value, whole, markup->value + whole);
    if (!cost) return;
    draft.cost = groupedDigits(*cost);
    isCostDerived_ = true;
}

void ItemForm::derivePrice(const ItemTaxes& taxes) {
    const auto cost = parseWholeAmount(draft.cost);
    const auto markup = parsePercentHundredths(margin);
    if (!cost || *cost <= Tugriks(0) || !markup) return;
    const auto tillPrice = multiplyDivide(cost->value, markup->value + whole, whole);
    if (tillPrice && *tillPrice >= 0) draft.price = groupedDigits(taxes.priceFor(Tugriks(*tillPrice)).value);
}

bool ItemForm::isCostLocked() const {
    return draft.kind == ItemKind::composite ||
           (saved && saved->kind == ItemKind::good && draft.kind == ItemKind::good && saved->cost);
}

bool ItemForm::offersOpeningStock() const {
    return !saved && draft.kind == ItemKind::good && draft.trackStock;
}

QStringList ItemForm::codes() const {
    QStringList codes;
    for (const QString& typed : draft.barcodes) {
        const QString code = typed.trimmed();
        if (!code.isEmpty() && !codes.contains(code)) codes << code;
    }
    return codes;
}

QString ItemForm::chosenLabelCode() const {
    const QStringList codes = this->codes();
    return codes.contains(labelCode) ? labelCode : codes.value(0);
}

int ItemForm::duplicateBarcodeRow(const ProductList& products) const {
    QStringList seen;
    for (int row = 0; row < draft.barcodes.size(); ++row) {
        const QString code = draft.barcodes[row].trimmed();
        if (code.isEmpty()) continue;
        const auto isOther = [&](const Product* product) { return product->id != draft.id; };
        if (seen.contains(code) || std::ranges::any_of(products.withCode(code), isOther)) return row;
        seen << code;
    }
    return -1;
}

int ItemForm::freeBarcodeRow(int after) const {
    const int count = int(draft.barcodes.size());
    for (int step = 1; step <= count; ++step) {
        const int row = (after + step) % count;
        if (row != after && draft.barcodes[row].trimmed().isEmpty()) return row;
    }
    return -1;
}

}  // namespace zeq
