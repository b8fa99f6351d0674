/*
 * Edits what a bundle is made of: a search adds products, and a table holds the typed quantity of
 * each. A handler copies the components from the form's record, changes the copy and hands it back
 * through setComponents. The widgets are filled from the draft in refresh, which runs when the
 * form shows a bundle. Quantities stay as typed text, so unfinished or wrong input is kept as it
 * was written, and they are parsed to add a piece or to find a wrong line.
 */
#include "app/catalog/ui/item_components.h"

#include "app/core/text.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/tables/document_lines.h"

namespace zeq {

using Components = std::vector<ItemDraft::Component>;

static const QString lineKey = u"item-component-line"_s;

// Parses a list of just this component, which tells whether this line is wrong and not merely that
// one of them is.
static bool isWrong(const ItemDraft::Component& component, const ProductList& products) {
    return !parseComponents({component}, products);
}

ItemComponents::ItemComponents(ItemForm& form)
    : form_(form),
      search_(new ItemSearchBox(u"item-component"_s)),
      empty_(noteText(itemErrorText(ItemValidationError::requiredComponent), u"item-component-empty"_s)),
      lines_(new DocumentLines(lineKey, {{u"qty"_s, u"Тоо"_s, DocumentColumn::quantity, 176}},
                               u"Багцаас хасах"_s)) {
    search_->follow(form.desk().host.answer(GoodsIndexQuery{}));
    search_->whenChosen([this](const QString& id) { add(id); });
    lines_->whenTyped([this](int line, const QString&, const QString& text) {
        // The line number is used as an index into typedComponents. That holds because refresh
        // makes one line per component in the same order.
        Components components = form_.record().typedComponents;
        components[size_t(line)].quantity = text;
        form_.setComponents(std::move(components));
    });
    lines_->whenRemoved([this](int line) {
        Components components = form_.record().typedComponents;
        components.erase(components.begin() + line);
        form_.setComponents(std::move(components));
    });
    column(this)->gap(12).add(settingsCaption(u"Бүрэлдэхүүн"_s)).add(search_).add(empty_).add(lines_);
    form.show([this](const ItemDraft& draft) {
        // For other kinds the widget is hidden and its lines are left as they were.
        const bool isBundle = draft.kind == ItemKind::composite;
        setShown(this, isBundle);
        if (isBundle) refresh(draft);
    });
}

// A product counted in pieces starts at 1, and choosing it again adds 1000 thousandths: "1" is
// read as 1000, becomes 2000 and is written back as 2. A weighed product starts empty, and
// choosing it again changes nothing. Text that can't be read is left for the person to correct. A
// product that isn't found counts as pieces.
void ItemComponents::add(const QString& productId) {
    search_->clear();
    const Product* product = form_.desk().states().products->find(productId);
    const ItemUnit unit = product ? product->unit : ItemUnit::piece;
    const bool isWeighed = unit != ItemUnit::piece;
    Components components = form_.record().typedComponents;
    const auto present = std::ranges::find(components, productId, &ItemDraft::Component::productId);
    // A forgotten weight mustn't become a kilogram.
    if (present == components.end()) {
        components.push_back({productId, isWeighed ? QString() : u"1"_s});
    } else if (const auto quantity = parseQuantityThousandths(present->quantity, unit);
               quantity && !isWeighed) {
        present->quantity = formatThousandths(*quantity + Thousandths(1000));
    }
    form_.setComponents(std::move(components));
}

// Gives the field's key, counted from zero: a wrong third line gives "item-component-line-2-qty".
// The "qty" part is the key of the column made in the constructor. Empty: nothing is wrong.
QString ItemComponents::wrongField(const ItemDraft& draft, const ProductList& products) {
    const Components& components = draft.typedComponents;
    const auto wrong = std::ranges::find_if(
        components, [&](const ItemDraft::Component& each) { return isWrong(each, products); });
    return wrong == components.end() ? QString()
                                     : u"%1-%2-qty"_s.arg(lineKey).arg(wrong - components.begin());
}

void ItemComponents::refresh(const ItemDraft& draft) {
    const ProductList& products = *form_.desk().states().products;
    // A bundle can't hold another bundle, an inactive product or itself. The id is copied, because
    // the filter is kept by the search after this call, while the draft is only a reference.
    search_->setOffered([this, id = draft.id](const IndexedItem& item) {
        const Product* product = form_.desk().states().products->find(item.id);
        return product && product->active && product->kind != ItemKind::composite && product->id != id;
    });
    // Lines are marked only once the form has reported a problem in one of them, so a quantity
    // isn't called wrong while it is first being typed. From then on each wrong line is marked,
    // not just the reported one.
    const bool isRefused = form_.problem() && form_.problem()->field.startsWith(lineKey);
    std::vector<DocumentLine> lines;
    for (const ItemDraft::Component& component : draft.typedComponents) {
        const Product* product = products.find(component.productId);
        const QString error = isRefused && isWrong(component, products)
                                  ? u"Тоо буруу байна. Ширхэгийг бүхлээр бичнэ."_s
                                  : QString();
        // A product that isn't found still gets a line, with a dash for its name; leaving it out
        // would shift the indexes that the handlers rely on.
        lines.push_back(
            {component.productId,
             product ? product->name : u"—"_s,
             product ? product->sku : QString(),
             {DocumentCell::quantity(component.quantity, error, product ? product->unit : ItemUnit::piece)}});
    }
    lines_->setLines(lines);
    setShown(lines_, !lines.empty());
    setShown(empty_, lines.empty());
}

}  // namespace zeq
