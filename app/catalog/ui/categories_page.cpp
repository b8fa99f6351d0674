/*
 * Shows the category tree as a searchable list with indented names, and facts about the chosen
 * category beside it. refresh() builds all rows anew from the catalogue's states, and runs again
 * when the categories, products, tax codes or signed-in person change. Opening a row leads to the
 * category editor, which returns nothing to this page: what it changed arrives through the watched
 * states.
 */
#include "app/catalog/ui/categories_page.h"

#include "app/catalog/category_tree.h"
#include "app/catalog/ui/category_editor.h"
#include "app/catalog/ui/item_columns.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/open_page.h"
#include "app/core/text.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

// Used both to open that page and to ask whether it may be opened, so the two always concern the
// same page.
const QString starterPage = u"settings.starterCategories"_s;

struct CategoryRow {
    ProductCategory category;
    // 1 at the top level; the name column indents by one less.
    int depth = 1;
    /// Of its own, without those of categories below it.
    int items = 0;
    /// Its names and those below it: who searches for a category sees the way to it.
    QStringList searched = {};
};

// Products without a category are counted nowhere, and a category without products gets 0.
std::vector<CategoryRow> categoryRows(const CatalogDesk& desk) {
    QHash<QString, int> items;
    for (const Product& product : *desk.states().products) {
        if (product.categoryId) ++items[*product.categoryId];
    }
    std::vector<CategoryRow> rows;
    for (const CategoryTreeEntry& entry : flattenCategoryTree(*desk.states().categories))
        rows.push_back({entry.category, entry.depth, items.value(entry.category.id)});
    // Relies on the order of the flattened tree, where what lies below a category follows it
    // directly with a greater depth. With depths 1, 2, 3, 2, 1 the first row collects the texts of
    // the first four and stops at the fifth, and the second row collects its own and the third's.
    // The check comes after the first step, because a row is never deeper than itself and would
    // otherwise miss its own texts.
    for (size_t row = 0; row < rows.size(); ++row) {
        size_t below = row;
        do {
            rows[row].searched << rows[below].category.name << rows[below].category.description;
            ++below;
        } while (below < rows.size() && rows[below].depth > rows[row].depth);
    }
    return rows;
}

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell =
                 [](const CategoryRow& row) {
                     return TextCell{.text = row.category.name, .indent = row.depth - 1};
                 }},
            {.key = u"description"_s,
             .label = u"Тайлбар"_s,
             .cell = [](const CategoryRow& row) { return toneTextCell(row.category.description); },
             .giveWay = 1},
            {.key = u"items"_s,
             .label = u"Бараа"_s,
             .cell = [](const CategoryRow& row) { return TextCell{QString::number(row.items)}; },
             .number = [](const CategoryRow& row) { return std::optional<double>(row.items); }},
            ListColumn::active([](const CategoryRow& row) { return row.category.active; })};
}

}  // namespace

CategoriesPage::CategoriesPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    // An indented name makes sense only under its parent, so the rows have to stay in the order of
    // the tree.
    list_->table()->keepOrder();
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.states().products);
    // No column shows these codes, but the details beside the list do.
    refresh_.watch(desk.states().categoryCodes);
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

// Runs while list_ is being initialized, so list_ may be used only inside the functions that are
// called later. It also sets ready_, which refresh() needs.
RecordList CategoriesPage::makeList() {
    RecordList list{.name = u"categories"_s, .columns = columns(), .rowKey = [](const CategoryRow& row) {
                        return row.category.id;
                    }};
    list.searchTexts = [](const CategoryRow& row) { return row.searched; };
    // Without the texts from below, unlike searchTexts: this tells a row that matches by itself
    // from one that only leads to a match.
    list.ownTexts = [](const CategoryRow& row) {
        return QStringList{row.category.name, row.category.description};
    };
    // No row means a new category. It has no id, which is how the editor knows it as new, and its
    // name starts as the text that was searched for without result.
    list.open = [this](const CategoryRow* row) {
        return editCategory(this, desk_,
                            row ? row->category : ProductCategory{.name = list_->soughtInVain()});
    };
    list.newLabel = u"Шинэ ангилал"_s;
    list.emptyText = u"Ангилал бүртгэгдээгүй байна."_s;
    // With their tax codes: a new shop needs them before its first sale.
    ready_ = new KitButton(u"categories-starter"_s, u"Бэлэн ангиллаас сонгох"_s, KitButtonTone::tonal);
    ready_->whenPressed([this] { desk_.host.write(OpenMenuChange{{}, starterPage}); });
    list.emptyAction = ready_;
    list.searchHint = u"Ангилал хайх"_s;
    list.details = [this](const CategoryRow& row) { return details(row.category); };
    list.showsEdit = true;
    // A negative `selected` means that no row is chosen; the figure is then the number of rows
    // shown instead of the items of one category.
    list.summary = [](KitListHero& hero, const RowList& shown, int selected) {
        const auto* row = selected < 0 ? nullptr : &shown.at<CategoryRow>(selected);
        hero.setTitle(row ? itemsTitle(row->category.name) : u"Нийт ангилал"_s);
        hero.setFigure({.value = groupedDigits(row ? row->items : shown.size())});
    };
    return list;
}

std::vector<QWidget*> CategoriesPage::details(const ProductCategory& category) const {
    const auto& all = *desk_.states().categories;
    // A category without a parent matches nothing here and is shown as top level, and so is one
    // whose parent is no longer in the list.
    const auto parent =
        std::ranges::find_if(all, [&](const auto& each) { return each.id == category.parentId; });
    // Counts direct children only, just as the items below are only those of the category itself.
    const auto below =
        std::ranges::count_if(all, [&](const auto& each) { return each.parentId == category.id; });
    const QString code = desk_.states().categoryCodes->value(category.id);
    const auto items = productsWhere(*desk_.states().products, [&category](const Product& product) {
        return product.categoryId == category.id;
    });
    auto* head =
        new RowTile(u"categories-side-head"_s, rowStyles::list,
                    {.title = category.name,
                     .subtitle = parent == all.end() ? u"Үндсэн түвшин"_s : parent->name + u" дотор"_s,
                     .mark = {.name = category.name},
                     .value = activeCell(category.active).text,
                     .tone = category.active ? Tone::good : Tone::plain});
    auto* facts = new FactList(u"categories-side"_s);
    facts->setFacts({{u"Бараа"_s, groupedDigits(qint64(items.size())), KitIconName::tag},
                     {u"Дэд ангилал"_s, groupedDigits(below), KitIconName::category},
                     {u"БҮНА код"_s, code.isEmpty() ? u"—"_s : code, KitIconName::receipt}});
    auto* products = new KitSideList(u"categories-side-items"_s, u"Энэ ангиллын бараа"_s, u"Бараа алга"_s);
    return {head, facts, withProducts(products, items)};
}

void CategoriesPage::refresh() {
    list_->setRows(categoryRows(desk_), desk_.states().categories.error());
    list_->setNewBlocked(desk_.refusal());
    // If the page with ready-made categories can't be opened, that reason is shown before a
    // missing permission.
    const QString closed = desk_.host.answer(OpenMenuRefusalQuery{{}, starterPage});
    ready_->setBlocked(closed.isEmpty() ? desk_.refusal() : closed);
}

}  // namespace zeq
