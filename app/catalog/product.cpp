/*
 * Gives the item kinds their names and turns products into the short JSON form and back. Both
 * directions must agree on the keys; kind and unit travel as wire texts, not as numbers.
 */
#include "app/catalog/product.h"

#include "app/core/literals.h"

namespace zeq {

template <>
std::span<const Name<ItemKind>> namesOf<ItemKind>() {
    static constexpr Name<ItemKind> names[] = {
        {ItemKind::good, u"good", u"Бараа"},
        {ItemKind::service, u"service", u"Үйлчилгээ"},
        {ItemKind::composite, u"composite", u"Багц"},
    };
    return names;
}

ItemUnit unitFromCode(const QString& code) {
    return fromWire<ItemUnit>(code).value_or(ItemUnit::piece);
}

Json productToJson(const Product& product) {
    return Json{{"id", product.id},
                {"sku", product.sku},
                {"name", product.name},
                {"kind", wireText(product.kind)},
                {"unit", wireText(product.unit)},
                {"price", product.price.value},
                {"tax_category_ids", product.taxCategoryIds},
                {"category_id", product.categoryId},
                {"track_stock", product.trackStock}};
}

Product productFromJson(const Fields& fields) {
    const auto kind = fromWire<ItemKind>(fields.text("kind"));
    // This has to throw, as *kind below needs a value: an unknown kind has no fallback, unlike an
    // unknown unit.
    if (!kind) fields.refuse("kind");
    Product product;
    product.id = fields.text("id");
    product.sku = fields.text("sku");
    product.name = fields.text("name");
    product.kind = *kind;
    product.unit = unitFromCode(fields.text("unit"));
    product.price = Tugriks(fields.integer("price"));
    // Refused, so that a form without the list doesn't pass for a product without taxes.
    if (!fields.has("tax_category_ids")) fields.refuse("tax_category_ids");
    for (const QString& id : fields.texts("tax_category_ids"))
        product.taxCategoryIds.push_back(id);
    product.categoryId = fields.optionalText("category_id");
    product.trackStock = fields.flag("track_stock");
    // Members outside the short form keep their defaults: an archived product comes back active
    // and without barcodes.
    return product;
}

}  // namespace zeq
