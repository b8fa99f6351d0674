/*
 * Shows categories and products with their codes and puts those that need attention first. The
 * rows are read through the host, again whenever classifications or the signed-in person change,
 * and each answer goes through refresh(), which works out `codelessIds_` before it hands the rows
 * to the list. Cells, the count in the header and the side panel all read that one set, so they
 * agree on what is missing. Opening a row leads to the code editor.
 */
#include "app/catalog/ui/classification_page.h"

#include "app/catalog/ui/classification_editor.h"
#include "app/catalog/ui/product_side_list.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

namespace {

/// Of a category with thousands of products the first are enough.
constexpr size_t mostShown = 60;

QString kindText(ClassificationRowKind kind) {
    return kind == ClassificationRowKind::item ? u"Бараа"_s : u"Ангилал"_s;
}

QString sourceText(ClassificationSource source) {
    switch (source) {
        case ClassificationSource::own:
            return u"Өөрийн код"_s;
        case ClassificationSource::barcodeTable:
            return u"Баркодын жагсаалт"_s;
        case ClassificationSource::category:
            return u"Ангиллын код"_s;
        case ClassificationSource::none:
            // Gives the empty text, which details() turns into a dash.
            break;
    }
    return {};
}

// A code alone isn't enough: a row that has one but lacks its tax product code counts as
// unfinished too.
bool isComplete(const ClassificationRow& row) {
    return !row.code.isEmpty() && !row.lacksTaxProductCode;
}

/// Products that lack a code, and the categories that could give them one. A category whose products have
/// codes of their own needs none.
QSet<QString> codeless(const std::vector<ClassificationRow>& rows) {
    // A product without a code puts in itself and its category: product P in category C gives {P,
    // C}. One that has a code and lacks only the tax product code gives just P, as a code on the
    // category wouldn't help it.
    QSet<QString> ids;
    for (const ClassificationRow& row : rows) {
        if (row.kind != ClassificationRowKind::item || isComplete(row)) continue;
        ids << row.id;
        if (row.code.isEmpty()) ids << row.categoryId.value_or(QString());
    }
    return ids;
}

// The code column keeps a reference to `codeless` and reads it whenever a cell is made. The set
// must outlive the list and be refilled in place.
std::vector<ListColumn> columns(const QSet<QString>& codeless) {
    return {{.key = u"name"_s,
             .label = u"Нэр"_s,
             .cell = [](const ClassificationRow& row) { return TextCell{row.name}; },
             .aggregate = ColumnAggregate::count},
            {.key = u"kind"_s,
             .label = u"Төрөл"_s,
             .cell = [](const ClassificationRow& row) { return TextCell{kindText(row.kind)}; },
             .giveWay = 2},
            {.key = u"source"_s,
             .label = u"Хаанаас"_s,
             .cell = [](const ClassificationRow& row) { return toneTextCell(sourceText(row.source)); },
             .giveWay = 1},
            {.key = u"code"_s, .label = u"БҮНА код"_s, .cell = [&codeless](const ClassificationRow& row) {
                 // Asked first, so a missing tax product code is told instead of the code. Below,
                 // a category without a code gets a plain dash unless one of its products waits
                 // for it.
                 if (row.lacksTaxProductCode && !row.code.isEmpty())
                     return TextCell{.text = u"Татварын код алга"_s, .tone = Tone::problem};
                 if (!row.code.isEmpty()) return TextCell{row.code};
                 return codeless.contains(row.id) ? TextCell{.text = u"Кодгүй"_s, .tone = Tone::problem}
                                                  : toneTextCell(u"—"_s, Tone::plain);
             }}};
}

QWidget* itemsOf(const ClassificationRow& category, const std::vector<ClassificationRow>& all) {
    std::vector<SideListItem> items;
    qint64 count = 0;
    for (const ClassificationRow& row : all) {
        // Products that a new code on the category would reach: those that already take it from
        // there and those with none. One with its own or a barcode's code is left out.
        const bool takes = row.source == ClassificationSource::category || row.code.isEmpty();
        if (row.categoryId != category.id || !takes) continue;
        // Counts every match but lists only the first ones: with 75 products the list holds 60 and
        // its heading says 75.
        if (size_t(count++) >= mostShown) continue;
        items.push_back({.id = row.id,
                         .name = row.name,
                         .subtitle = row.barcodes.value(0),
                         .value = row.code.isEmpty() ? u"Кодгүй"_s : row.code});
    }
    auto* list = new KitSideList(u"buna-side-items"_s, u"Энэ кодыг авах бараа"_s);
    list->setItems(items, groupedDigits(count));
    return list;
}

}  // namespace

// makeList() ties the columns to `codelessIds_`, which is declared before `list_` and so is built
// earlier and destroyed later. The first read waits for the body, when all members exist.
ClassificationPage::ClassificationPage(const CatalogDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      refresh_(this, [this] { rows_.ask(); }),
      rows_([this] { return desk_.host.carryOut(ReadClassificationRowsCommand{}); }, [this] { refresh(); }) {
    column(this)->add(list_, 1);
    refresh_.watch(desk.host.answer(ClassificationChangesQuery{}));
    refresh_.watch(desk.whoIsSignedIn());
    rows_.ask();
}

RecordList ClassificationPage::makeList() {
    RecordList list{
        .name = u"buna"_s, .columns = columns(codelessIds_), .rowKey = [](const ClassificationRow& row) {
            // The prefix keeps a product and a category with the same id apart as rows.
            const bool isItem = row.kind == ClassificationRowKind::item;
            return (isItem ? u"item-"_s : u"category-"_s) + row.id;
        }};
    list.searchTexts = [](const ClassificationRow& row) {
        return QStringList{row.name, row.code} + row.barcodes;
    };
    list.open = [this](const ClassificationRow* row) { return editClassification(this, desk_, *row); };
    list.emptyText = u"Ангилал, бараа алга."_s;
    list.searchHint = u"Нэр эсвэл код хайх"_s;
    list.details = [this](const ClassificationRow& row) { return details(row); };
    list.isDone = [](const ClassificationRow& row) { return isComplete(row); };
    list.showsEdit = true;
    list.editLabel = u"Код сонгох"_s;
    // Takes the figure from refresh() and ignores the rows it is given, so the count covers
    // everything that was read.
    list.summary = [this](KitListHero& hero, const RowList&, int) {
        hero.setTitle(u"Кодгүй"_s);
        hero.setFigure({.value = groupedDigits(codeless_) + u" мөр"_s});
    };
    return list;
}

std::vector<QWidget*> ClassificationPage::details(const ClassificationRow& row) const {
    RowContent content{.title = row.name, .subtitle = kindText(row.kind), .mark = {.name = row.name}};
    // Holds for categories as well: one is in the set as soon as a single product of it lacks a
    // code.
    if (codelessIds_.contains(row.id)) {
        content.value = u"Зарагдахгүй"_s;
        content.tone = Tone::problem;
    }
    auto* head = new RowTile(u"buna-side-head"_s, rowStyles::list, std::move(content));
    // The offer asks the server as soon as it is made, so each showing of a category's details
    // sends a question.
    if (row.kind == ClassificationRowKind::category)
        return {head, new ClassificationOffer(desk_, row), itemsOf(row, *rows_)};
    auto* facts = new FactList(u"buna-side"_s);
    facts->setFacts(
        {{u"БҮНА код"_s, row.code.isEmpty() ? u"Кодгүй"_s : row.code, KitIconName::fiscal},
         {u"Хаанаас"_s, orDash(sourceText(row.source)), KitIconName::category},
         {u"Татварын код"_s, row.lacksTaxProductCode ? u"НӨАТ-гүй тул заавал"_s : orDash(row.taxProductCode),
          KitIconName::taxCategory}});
    return {head, facts};
}

void ClassificationPage::refresh() {
    // Must come before the rows reach the list, as the count, the order and the cells depend on
    // it.
    codelessIds_ = codeless(*rows_);
    const auto isCodeless = [this](const ClassificationRow& row) { return codelessIds_.contains(row.id); };
    // Rows are counted and not the ids in the set: a product without a category puts an empty id
    // there that stands for no row.
    codeless_ = int(std::ranges::count_if(*rows_, isCodeless));
    const RowList rows = rows_.value() ? RowList(rows_.value()) : RowList();
    // The key is false for rows in the set, and false sorts before true, which brings them to the
    // top.
    list_->setRows(rows.ordered([isCodeless](const void* row) {
        return !isCodeless(*static_cast<const ClassificationRow*>(row));
    }),
                   rows_.error());
}

}  // namespace zeq
