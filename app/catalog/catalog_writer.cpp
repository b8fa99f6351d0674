/*
 * Saves categories, tags and discount rules through one ServerRecords object for each kind, which
 * is given the record's name, its path and its body function. The methods share one pattern:
 * edit() gives a row, the new values go into it, and save, savePart or remove passes it on. Full
 * bodies are made from the changed row and not from the argument, so the mirror and the server get
 * the same values. Deleting a tag changes products too, and therefore writes through the API
 * client itself.
 */
#include "app/catalog/catalog_writer.h"

#include "app/core/text.h"

namespace zeq {

namespace {

std::optional<QString> dayOrNone(const std::optional<QDate>& day) {
    return day ? std::optional(dayText(*day)) : std::nullopt;
}

// Percent and amount exclude each other, so one side is set and the other cleared; a rule that
// changes its kind keeps nothing of the old one. Percent with 1500 gives percentBp 1500 and
// neither amount nor currency; amount with 5000 gives amountMinor 5000 in MNT and no percentBp.
void fill(MirrorDiscountRuleRow& row, const DiscountRule& rule) {
    const bool isPercent = rule.kind == DiscountKind::percent;
    row.name = rule.name;
    row.kind = wireText(rule.kind);
    row.percentBp = isPercent ? std::optional(BasisPoints(rule.value)) : std::nullopt;
    row.amountMinor = isPercent ? std::nullopt : std::optional(rule.value);
    row.currency = isPercent ? std::nullopt : std::optional(u"MNT"_s);
    row.targetType = wireText(rule.target);
    // A rule for all goods stores an empty list, whatever ids it still holds.
    row.targetIds = rule.target == DiscountTarget::all ? u"[]"_s : jsonText(rule.targetIds);
    row.precedence = rule.precedence;
    row.exclusive = rule.exclusive;
    row.active = rule.active;
    row.startsOn = dayOrNone(rule.startsOn);
    row.endsOn = dayOrNone(rule.endsOn);
}

// The row keeps the target ids as JSON text. They are decoded here so that the body holds a list
// and not a quoted string.
Json bodyOf(const MirrorDiscountRuleRow& row) {
    return {{"name", row.name},
            {"kind", row.kind},
            {"percent_bp", row.percentBp ? Json(row.percentBp->value) : Json()},
            {"amount_minor", row.amountMinor},
            {"currency", row.currency},
            {"target_type", row.targetType},
            {"target_ids", decodeIdList(row.targetIds)},
            {"precedence", row.precedence},
            {"exclusive", row.exclusive},
            {"active", row.active},
            {"starts_on", row.startsOn},
            {"ends_on", row.endsOn}};
}

// The classification code isn't part of this body: it has a path of its own, which
// setCategoryClassification uses.
Json bodyOf(const MirrorProductCategoryRow& row) {
    return {{"parent_id", row.parentId},
            {"name", row.name},
            {"description", row.description},
            {"sort_order", row.sortOrder},
            {"active", row.active}};
}

Json bodyOf(const MirrorTagRow& row) {
    return {{"name", row.name}};
}

}  // namespace

CatalogWriter::CatalogWriter(Database& database, const ModuleApiClient& api)
    : database_(database),
      api_(api),
      categories_(database, api, u"product_category"_s, u"/catalog/categories"_s, bodyOf),
      tags_(database, api, u"tag"_s, u"/catalog/tags"_s, bodyOf),
      discountRules_(database, api, u"discount_rule"_s, u"/catalog/discount-rules"_s, bodyOf) {}

ProductCategory CatalogWriter::save(ProductCategory category) {
    auto edit = categories_.edit(category.id);
    // A new category comes in without an id, so the caller learns it from the row.
    category.id = edit.row.id;
    edit.row.parentId = category.parentId;
    edit.row.name = category.name;
    edit.row.description = textOrNone(category.description);
    edit.row.sortOrder = category.sortOrder;
    edit.row.active = category.active;
    categories_.save(edit, bodyOf(edit.row));
    return category;
}

void CatalogWriter::deactivateCategory(const QString& id) {
    auto edit = categories_.edit(id);
    edit.row.active = false;
    // Sends this one field to its own path; the other fields of the category stay out of the
    // request.
    categories_.savePart(edit, u"/active"_s, {{"active", false}});
}

void CatalogWriter::setCategoryClassification(const QString& id, const QString& code) {
    auto edit = categories_.edit(id);
    edit.row.classificationCode = textOrNone(code);
    // The request carries the code as it was given, even when it is empty, while the mirror's
    // column goes through textOrNone.
    categories_.savePart(edit, u"/classification"_s, {{"classification_code", code}});
}

Tag CatalogWriter::save(Tag tag) {
    auto edit = tags_.edit(tag.id);
    tag.id = edit.row.id;
    edit.row.name = tag.name;
    tags_.save(edit, bodyOf(edit.row));
    return tag;
}

// The products are looked up before the write, because both the request and the change of the
// mirrors need them: the request names each as touched, and the change takes the tag off each.
void CatalogWriter::deleteTag(const QString& id) {
    const auto edit = tags_.edit(id);
    ServerWrite write = tags_.removeRequest(edit);
    // In quotes: an id may be the beginning of another.
    const auto products = database_.all<MirrorProductRow>("WHERE instr(tag_ids, ?) > 0", u'"' + id + u'"');
    for (const MirrorProductRow& product : products)
        write.touched.push_back({u"product"_s, product.id});
    api_.write(write, [&] {
        database_.remove<MirrorTagRow>(id);
        for (const MirrorProductRow& product : products) {
            // Only this id leaves the list, and the others keep their order: a product with tags a
            // and b is left with b when a is deleted.
            QStringList left = decodeIdList(product.tagIds);
            left.removeAll(id);
            database_.run("UPDATE mirror_products SET tag_ids = ? WHERE id = ?", jsonText(left), product.id);
        }
    });
}

DiscountRule CatalogWriter::save(DiscountRule rule) {
    auto edit = discountRules_.edit(rule.id);
    rule.id = edit.row.id;
    fill(edit.row, rule);
    discountRules_.save(edit, bodyOf(edit.row));
    return rule;
}

void CatalogWriter::deleteDiscountRule(const QString& id) {
    discountRules_.remove(discountRules_.edit(id));
}

}  // namespace zeq
