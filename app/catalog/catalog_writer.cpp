#include "app/catalog/catalog_writer.h"

#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/server/record_write.h"

namespace zeq {

namespace {

const QString categories = u"/catalog/categories"_s;
const QString tags = u"/catalog/tags"_s;
const QString discountRules = u"/catalog/discount-rules"_s;

TouchedRecord categoryRecord(const QString& id) {
    return {u"product_category"_s, id};
}
TouchedRecord tagRecord(const QString& id) {
    return {u"tag"_s, id};
}
TouchedRecord ruleRecord(const QString& id) {
    return {u"discount_rule"_s, id};
}

template <class Row>
std::optional<qint64> versionOf(const std::optional<Row>& row) {
    return row ? std::optional(row->version) : std::nullopt;
}

template <class T>
Json orNull(const std::optional<T>& value) {
    return value ? Json(*value) : Json();
}

std::optional<QString> dayOrNone(const std::optional<QDate>& day) {
    return day ? std::optional(dayText(*day)) : std::nullopt;
}

MirrorDiscountRuleRow rowOf(const DiscountRule& rule, std::optional<MirrorDiscountRuleRow> stored) {
    const bool isPercent = rule.kind == DiscountKind::percent;
    MirrorDiscountRuleRow row = nextRow(std::move(stored));
    row.id = rule.id;
    row.name = rule.name;
    row.kind = wireText(rule.kind);
    row.percentBp = isPercent ? std::optional(BasisPoints(rule.value)) : std::nullopt;
    row.amountMinor = isPercent ? std::nullopt : std::optional(rule.value);
    row.currency = isPercent ? std::nullopt : std::optional(u"MNT"_s);
    row.targetType = wireText(rule.target);
    row.targetIds = rule.target == DiscountTarget::all ? u"[]"_s : jsonText(rule.targetIds);
    row.precedence = rule.precedence;
    row.exclusive = rule.exclusive;
    row.active = rule.active;
    row.startsOn = dayOrNone(rule.startsOn);
    row.endsOn = dayOrNone(rule.endsOn);
    return row;
}

Json bodyOf(const MirrorDiscountRuleRow& row) {
    return {{"name", row.name},
            {"kind", row.kind},
            {"percent_bp", row.percentBp ? Json(row.percentBp->value) : Json()},
            {"amount_minor", orNull(row.amountMinor)},
            {"currency", orNull(row.currency)},
            {"target_type", row.targetType},
            {"target_ids", decodeIdList(row.targetIds)},
            {"precedence", row.precedence},
            {"exclusive", row.exclusive},
            {"active", row.active},
            {"starts_on", orNull(row.startsOn)},
            {"ends_on", orNull(row.endsOn)}};
}

}  // namespace

ProductCategory CatalogWriter::save(ProductCategory category) {
    const auto stored = storedRowOf<MirrorProductCategoryRow>(database_, categoryRecord(category.id));
    if (!stored) category.id = newUuidV7();
    MirrorProductCategoryRow row = nextRow(stored);
    row.id = category.id;
    row.parentId = category.parentId;
    row.name = category.name;
    row.description = textOrNone(category.description);
    row.sortOrder = category.sortOrder;
    row.active = category.active;
    const Json body{{"parent_id", orNull(row.parentId)},
                    {"name", row.name},
                    {"description", orNull(row.description)},
                    {"sort_order", row.sortOrder},
                    {"active", row.active}};
    api_.write(saveRecord(categoryRecord(row.id), categories, versionOf(stored), body),
               [&] { database_.put(row); });
    return category;
}

void CatalogWriter::deactivateCategory(const QString& id) {
    const auto stored = mirroredRow<MirrorProductCategoryRow>(database_, categoryRecord(id));
    MirrorProductCategoryRow row = nextRow<MirrorProductCategoryRow>(stored);
    row.active = false;
    api_.write(changeRecord(u"PUT"_s, categoryRecord(id), categories, u"/active"_s, stored.version,
                            Json{{"active", false}}),
               [&] { database_.put(row); });
}

void CatalogWriter::setCategoryClassification(const QString& id, const QString& code) {
    const auto stored = mirroredRow<MirrorProductCategoryRow>(database_, categoryRecord(id));
    MirrorProductCategoryRow row = nextRow<MirrorProductCategoryRow>(stored);
    row.classificationCode = textOrNone(code);
    api_.write(changeRecord(u"PUT"_s, categoryRecord(id), categories, u"/classification"_s, stored.version,
                            Json{{"classification_code", code}}),
               [&] { database_.put(row); });
}

Tag CatalogWriter::save(Tag tag) {
    const auto stored = storedRowOf<MirrorTagRow>(database_, tagRecord(tag.id));
    if (!stored) tag.id = newUuidV7();
    MirrorTagRow row = nextRow(stored);
    row.id = tag.id;
    row.name = tag.name;
    api_.write(saveRecord(tagRecord(tag.id), tags, versionOf(stored), Json{{"name", tag.name}}),
               [&] { database_.put(row); });
    return tag;
}

void CatalogWriter::deleteTag(const QString& id) {
    const auto stored = mirroredRow<MirrorTagRow>(database_, tagRecord(id));
    ServerWrite write = changeRecord(u"DELETE"_s, tagRecord(id), tags, {}, stored.version);
    // In quotes: an id may be the beginning of another.
    const auto products = database_.all<MirrorProductRow>("WHERE instr(tag_ids, ?) > 0", u'"' + id + u'"');
    for (const MirrorProductRow& product : products)
        write.touched.push_back({u"product"_s, product.id});
    api_.write(write, [&] {
        database_.remove<MirrorTagRow>(id);
        for (const MirrorProductRow& product : products) {
            QStringList left = decodeIdList(product.tagIds);
            left.removeAll(id);
            database_.run("UPDATE mirror_products SET tag_ids = ? WHERE id = ?", jsonText(left), product.id);
        }
    });
}

DiscountRule CatalogWriter::save(DiscountRule rule) {
    const auto stored = storedRowOf<MirrorDiscountRuleRow>(database_, ruleRecord(rule.id));
    if (!stored) rule.id = newUuidV7();
    const MirrorDiscountRuleRow row = rowOf(rule, stored);
    api_.write(saveRecord(ruleRecord(rule.id), discountRules, versionOf(stored), bodyOf(row)),
               [&] { database_.put(row); });
    return rule;
}

void CatalogWriter::deleteDiscountRule(const QString& id) {
    const auto stored = mirroredRow<MirrorDiscountRuleRow>(database_, ruleRecord(id));
    api_.write(changeRecord(u"DELETE"_s, ruleRecord(id), discountRules, {}, stored.version),
               [&] { database_.remove<MirrorDiscountRuleRow>(id); });
}

}  // namespace zeq
