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
    Json json;
    json["id"] = product.id;
    json["sku"] = product.sku;
    json["name"] = product.name;
    json["kind"] = wireText(product.kind);
    json["unit"] = wireText(product.unit);
    json["price"] = product.price.value;
    json["tax_category_ids"] = product.taxCategoryIds;
    json["category_id"] = product.categoryId ? Json(*product.categoryId) : Json();
    json["track_stock"] = product.trackStock;
    return json;
}

Product productFromJson(const Fields& fields) {
    const auto kind = fromWire<ItemKind>(fields.text("kind"));
    if (!kind) fields.refuse("kind");
    Product product;
    product.id = fields.text("id");
    product.sku = fields.text("sku");
    product.name = fields.text("name");
    product.kind = *kind;
    product.unit = unitFromCode(fields.text("unit"));
    product.price = Tugriks(fields.integer("price"));
    if (!fields.has("tax_category_ids")) fields.refuse("tax_category_ids");
    for (const QString& id : fields.texts("tax_category_ids"))
        product.taxCategoryIds.push_back(id);
    product.categoryId = fields.optionalText("category_id");
    product.trackStock = fields.flag("track_stock");
    return product;
}

}  // namespace zeq
