#include "app/catalog/ui/item_components.h"

#include "app/core/text.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/tables/document_lines.h"

namespace zeq {

using Components = std::vector<ItemDraft::Component>;

ItemComponents::ItemComponents(ItemEdit& item)
    : item_(item),
      search_(new ItemSearchBox(u"item-component"_s)),
      empty_(noteText(itemErrorText(ItemValidationError::requiredComponent), u"item-component-empty"_s)),
      lines_(new DocumentLines(u"item-component-line"_s,
                               {{u"qty"_s, u"Тоо"_s, DocumentColumn::quantity, 176}}, u"Багцаас хасах"_s)) {
    search_->whenChosen([this](const QString& id) { add(id); });
    lines_->whenTyped([this](int line, const QString&, const QString& text) {
        item_.changeComponents([&](Components& components) { components[size_t(line)].quantity = text; });
    });
    lines_->whenRemoved([this](int line) {
        item_.changeComponents(
            [line](Components& components) { components.erase(components.begin() + line); });
    });
    column(this)->gap(12).add(settingsCaption(u"Бүрэлдэхүүн"_s)).add(search_).add(empty_).add(lines_);
}

void ItemComponents::add(const QString& productId) {
    search_->clear();
    const Product* product = item_.desk().states().products->find(productId);
    const ItemUnit unit = product ? product->unit : ItemUnit::piece;
    const bool isWeighed = unit != ItemUnit::piece;
    item_.changeComponents([&](Components& components) {
        const auto present = std::ranges::find(components, productId, &ItemDraft::Component::productId);
        // A forgotten weight mustn't become a kilogram.
        if (present == components.end())
            return components.push_back({productId, isWeighed ? QString() : u"1"_s});
        const auto quantity = parseQuantityThousandths(present->quantity, unit);
        if (!isWeighed && quantity) present->quantity = formatThousandths(*quantity + Thousandths(1000));
    });
}

void ItemComponents::refresh() {
    const ProductList& products = *item_.desk().states().products;
    std::vector<IndexedItem> offered;
    for (const Product& product : products) {
        if (product.active && product.kind != ItemKind::composite && product.id != item_.draft().id)
            offered.push_back({.id = product.id,
                               .name = product.name,
                               .code = product.sku,
                               .barcodes = product.barcodes,
                               .colourKey = product.categoryId.value_or(QString())});
    }
    search_->setItems(std::make_shared<const ItemIndex>(std::move(offered)));
    std::vector<DocumentLine> lines;
    for (const ItemDraft::Component& component : item_.draft().components) {
        const Product* product = products.find(component.productId);
        const ItemUnit unit = product ? product->unit : ItemUnit::piece;
        const auto quantity = parseQuantityThousandths(component.quantity, unit);
        const bool isWrong = item_.error() == ItemValidationError::invalidComponent &&
                             (!quantity || *quantity < Thousandths(1));
        lines.push_back(
            {component.productId,
             product ? product->name : u"—"_s,
             product ? product->sku : QString(),
             {DocumentCell::quantity(component.quantity, isWrong ? u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s : QString(), unit)}});
    }
    lines_->setLines(lines);
    setShown(lines_, !lines.empty());
    setShown(empty_, lines.empty());
}

}  // namespace zeq
