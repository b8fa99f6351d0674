/*
 * Describes the list of items column by column: each column has a key and a label, and functions
 * that turn an ItemRow into a cell, filter values or a number. The category, supplier and tag
 * columns have helpers of their own, because their filter choices are read from the desk. Those
 * helpers keep a copy of the desk and read it when the choices are asked for, so a later supplier
 * or tag is among them. The cost columns are built with the rest and taken out again if the desk
 * refuses.
 */
#include "app/catalog/ui/item_columns.h"

#include "app/catalog/ui/category_options.h"
#include "app/catalog/ui/item_rows.h"
#include "app/core/text.h"

namespace zeq {

namespace {

TextCell markupCell(const ItemRow& row) {
    if (!row.markup) return toneTextCell(std::nullopt);
    const QString text = formatPercent(*row.markup) + u" %"_s;
    if (row.markup->value < 0) return badgeCell(text, Tone::problem);
    if (row.markup->value < 1000) return badgeCell(text, Tone::care);
    return {.text = text, .tone = Tone::good, .strong = true};
}

ListColumn categoryColumn(const CatalogDesk& desk) {
    const auto options = [desk] {
        return withNone(u"Ангилалгүй"_s, categoryOptions(*desk.states().categories));
    };
    return {.key = u"category"_s,
            .label = u"Ангилал"_s,
            .cell = [](const ItemRow& row) { return toneTextCell(row.category); },
            .filter = FilterKind::list,
            .currentOptions = options,
            .values =
                [](const ItemRow& row) {
                    // A row without a category yields one empty string and not an empty list, so
                    // that it still has a value to be filtered by.
                    return row.categoryPath.isEmpty() ? QStringList{QString()} : row.categoryPath;
                }};
}

ListColumn supplierColumn(const CatalogDesk& desk) {
    const auto options = [desk] {
        std::vector<PickerOption> all;
        for (const Supplier& supplier : *desk.suppliers())
            all.push_back({.value = supplier.id, .label = supplier.name});
        return withNone(u"Нийлүүлэгчгүй"_s, std::move(all));
    };
    // As with categories, a missing supplier becomes one empty value.
    return {
        .key = u"supplier"_s,
        .label = u"Нийлүүлэгч"_s,
        .cell = [](const ItemRow& row) { return toneTextCell(row.supplier); },
        .filter = FilterKind::list,
        .currentOptions = options,
        .values = [](const ItemRow& row) { return QStringList{row.product->supplierId.value_or(QString())}; },
        .giveWay = 5};
}

ListColumn tagColumn(const CatalogDesk& desk) {
    const auto options = [desk] {
        std::vector<PickerOption> all;
        for (const Tag& tag : *desk.states().tags)
            all.push_back({.value = tag.id, .label = tag.name});
        return all;
    };
    // An item may have several tags, and each of them is a filter value. Unlike the two columns
    // above, this one offers no choice for "none".
    return {.key = u"tag"_s,
            .label = u"Шошго"_s,
            .cell = [](const ItemRow& row) { return TextCell{row.tags}; },
            .filter = FilterKind::list,
            .currentOptions = options,
            .values = [](const ItemRow& row) { return row.product->tagIds; },
            .giveWay = 6};
}

}  // namespace

std::vector<ListColumn> itemColumns(const CatalogDesk& desk) {
    std::vector<ListColumn> columns{
        {.key = u"name"_s,
         .label = u"Нэр"_s,
         .cell =
             [](const ItemRow& row) {
                 // An inactive item stays in the list, and only the tone of its name tells it
                 // apart.
                 return TextCell{row.product->name, row.product->active ? Tone::none : Tone::plain};
             }},
        ListColumn::money({.key = u"price"_s, .label = u"Кассын үнэ"_s, .endsNarrowRows = true},
                          [](const ItemRow& row) { return row.price; }),
        {.key = u"sku"_s,
         .label = u"Код"_s,
         .cell = [](const ItemRow& row) { return toneTextCell(row.product->sku, Tone::plain); },
         .giveWay = 2},
        categoryColumn(desk),
        {.key = u"kind"_s,
         .label = u"Төрөл"_s,
         .cell = [](const ItemRow& row) { return TextCell{labelOf(row.product->kind)}; },
         .filter = FilterKind::list,
         .giveWay = 4},
        supplierColumn(desk),
        tagColumn(desk),
        ListColumn::money({.key = u"cost"_s, .label = u"Өртөг"_s},
                          [](const ItemRow& row) { return row.cost; }),
        {.key = u"margin"_s,
         .label = u"Ашиг"_s,
         .cell = markupCell,
         .number =
             [](const ItemRow& row) {
                 // Hundredths of a percent become percent: 1250 gives 12.5. The text of the total
                 // goes the other way, from 12.5 back to 1250, so the two factors of 100 must
                 // change together.
                 return row.markup ? std::optional(double(row.markup->value) / 100) : std::nullopt;
             },
         .totalText =
             [](double percent) { return formatPercent(BasisPoints(qRound64(percent * 100))) + u" %"_s; },
         .aggregate = ColumnAggregate::average},
        ListColumn::active([](const ItemRow& row) { return row.product->active; }, 3)};
    // Who may not see costs sees no columns of dashes.
    if (!desk.refusal().isEmpty()) {
        // Columns are found by key, so a changed key for cost or margin has to be changed here
        // too, or the column would stay visible.
        std::erase_if(columns, [](const ListColumn& column) {
            return column.key == u"cost" || column.key == u"margin";
        });
    }
    return columns;
}

}  // namespace zeq
