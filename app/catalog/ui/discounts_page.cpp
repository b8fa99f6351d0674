/*
 * Lists the discount rules and shows what the chosen one covers. refresh() turns the desk's rules
 * into rows, and runs again when a watched state changes and when a new day begins. The cells, the
 * search and the summary read only those rows, while the details go back to the desk for products
 * and categories. Editing is handed to editDiscount(), and its result comes back through the
 * watched states.
 */
#include "app/catalog/ui/discounts_page.h"

#include "app/catalog/category_tree.h"
#include "app/catalog/ui/discount_editor.h"
#include "app/catalog/ui/discount_texts.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/date_range.h"
#include "app/core/text.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

// The target's text and the state are worked out once per refresh, because they need the
// categories and the day, which a cell's function isn't given. `state` points into the static
// table behind stateOf() and so stays valid as long as the row does.
struct DiscountRow {
    DiscountRule rule;
    QString target;
    const DiscountState* state;
};

std::vector<ListColumn> columns() {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](const DiscountRow& row) { return TextCell{row.rule.name}; },
             .aggregate = ColumnAggregate::count},
            {.key = u"value"_s,
             .label = u"Хөнгөлөлт"_s,
             .cell = [](const DiscountRow& row) { return TextCell{valueText(row.rule)}; }},
            {.key = u"target"_s,
             .label = u"Хамрах"_s,
             .cell = [](const DiscountRow& row) { return TextCell{row.target}; },
             .giveWay = 2},
            {.key = u"period"_s,
             .label = u"Хугацаа"_s,
             .cell = [](const DiscountRow& row) { return TextCell{periodText(row.rule)}; },
             .giveWay = 1},
            {.key = u"state"_s,
             .label = u"Төлөв"_s,
             .cell = [](const DiscountRow& row) { return badgeCell(row.state->label, row.state->tone); },
             .filter = FilterKind::list,
             .options = discountStateOptions()}};
}

QString dayOrNone(const std::optional<QDate>& day) {
    return day ? formatSlashDate(*day) : u"Хугацаагүй"_s;
}

}  // namespace

// makeList() runs while the members are still being set up, so it only stores functions that read
// them later. The first refresh() comes last, when the list and the alarm exist.
DiscountsPage::DiscountsPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk.states().discountRules);
    refresh_.watch(desk.states().categories);
    refresh_.watch(desk.states().products);
    refresh_.watch(desk.whoIsSignedIn());
    refresh();
}

RecordList DiscountsPage::makeList() {
    RecordList list{.name = u"discount-rules"_s, .columns = columns(), .rowKey = [](const DiscountRow& row) {
                        return row.rule.id;
                    }};
    // The target is searched too: a category's name finds a rule for that category alone, but not
    // one for three, whose text is only a count.
    list.searchTexts = [](const DiscountRow& row) { return QStringList{row.rule.name, row.target}; };
    list.ownTexts = [](const DiscountRow& row) { return QStringList{row.rule.name}; };
    // No row means a new rule, and the null goes on to the editor, which then adds one.
    list.open = [this](const DiscountRow* row) {
        return editDiscount(this, desk_, row ? &row->rule : nullptr);
    };
    list.newLabel = u"Шинэ дүрэм"_s;
    list.emptyText = u"Хөнгөлөлтийн дүрэм алга. Касс өөрөө хэрэгжүүлэх хөнгөлөлт нэмнэ үү."_s;
    list.searchHint = u"Дүрэм хайх"_s;
    list.details = [this](const DiscountRow& row) { return details(row.rule); };
    list.showsEdit = true;
    // A negative `selected` means that no row is chosen; the figure is then the number of rows in
    // `shown` instead of the chosen rule's value.
    list.summary = [](KitListHero& hero, const RowList& shown, int selected) {
        const bool isChosen = selected >= 0;
        hero.setTitle(isChosen ? u"Хөнгөлөлт"_s : u"Нийт дүрэм"_s);
        hero.setFigure({.value = isChosen ? valueText(shown.at<DiscountRow>(selected).rule)
                                          : groupedDigits(shown.size())});
    };
    return list;
}

std::vector<QWidget*> DiscountsPage::details(const DiscountRule& rule) const {
    const DiscountState& state = stateOf(rule, today());
    auto* head = new RowTile(u"discount-rules-side-head"_s, rowStyles::list,
                             {.title = rule.name,
                              .subtitle = rule.exclusive ? u"Бусадтай давхцахгүй"_s : u"Бусадтай нэмэгдэнэ"_s,
                              .mark = {.icon = KitIconName::discount, .colourKey = rule.id},
                              .value = state.label,
                              .tone = state.tone});
    auto* facts = new FactList(u"discount-rules-side"_s);
    facts->setFacts({{u"Эхлэх өдөр"_s, dayOrNone(rule.startsOn), KitIconName::calendar},
                     {u"Дуусах өдөр"_s, dayOrNone(rule.endsOn), KitIconName::calendar},
                     {u"Дараалал"_s, QString::number(rule.precedence), KitIconName::transfer}});
    // Only a rule for single items lists products. The other two targets are shown by category,
    // with counts.
    if (rule.target != DiscountTarget::items) return {head, facts, coveredCategories(rule)};
    std::vector<const Product*> products;
    for (const QString& id : rule.targetIds) {
        // An id that finds no product is left out, so this list can be shorter than the count in
        // the row's target text.
        if (const Product* product = desk_.states().products->find(id)) products.push_back(product);
    }
    auto* covers = new KitSideList(u"discount-rules-side-covers"_s, u"Хамрах бараа"_s);
    return {head, facts, withProducts(covers, products)};
}

// Counts the products of each category in one pass, then adds up the whole branch below each
// covered category. This way the products aren't walked again for every row.
QWidget* DiscountsPage::coveredCategories(const DiscountRule& rule) const {
    const auto& all = *desk_.states().categories;
    QHash<QString, int> items;
    for (const Product& product : *desk_.states().products) {
        // A product without a category is in none of the counts.
        if (product.categoryId) ++items[*product.categoryId];
    }
    std::vector<SideListItem> rows;
    for (const ProductCategory& category : all) {
        // A rule for everything lists the top categories alone, since their counts take in what
        // lies below. With 2 products in a parent and 3 in its child, that is one row with 5. If a
        // rule names both, each gets a row: 5 and 3.
        const bool isCovered =
            rule.target == DiscountTarget::all ? !category.parentId : rule.targetIds.contains(category.id);
        if (!isCovered) continue;
        int count = 0;
        // value() gives 0 for a category without products and, unlike the [] above, adds no entry.
        for (const QString& id : categoryAndDescendantIds(all, category.id))
            count += items.value(id);
        rows.push_back({.id = category.id, .name = category.name, .subtitle = itemCountText(count)});
    }
    auto* list = new KitSideList(u"discount-rules-side-covers"_s, u"Хамрах ангилал"_s);
    list->setItems(rows);
    return list;
}

// Each run sets the alarm anew, also the run that the alarm itself started, so the page goes on
// from one day to the next.
void DiscountsPage::refresh() {
    std::vector<DiscountRow> rows;
    for (const DiscountRule& rule : *desk_.states().discountRules)
        rows.push_back({rule, targetText(rule, *desk_.states().categories), &stateOf(rule, today())});
    list_->setRows(std::move(rows), desk_.states().discountRules.error());
    list_->setNewBlocked(desk_.refusal());
    // The wait lasts until the next day starts, not a fixed 24 hours: at 22:30 it is usually an
    // hour and a half.
    const Instant tomorrow = startOfDay(today().addDays(1));
    midnight_.set(std::chrono::duration_cast<milliseconds>(tomorrow - now()), [this] { refresh(); });
}

}  // namespace zeq
