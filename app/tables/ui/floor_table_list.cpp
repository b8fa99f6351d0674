/*
 * Shows the floor's tables as a list that can be searched and filtered. setRows() keeps the full
 * set in all_, and search() hands the rows that fit the typed words to the table view. The view
 * narrows them further by the column filters, whose state it shares with this widget. When its
 * shown rows change, the summary gets the new count beside the size of all_, so both steps are
 * measured against the whole floor.
 */
#include "app/tables/ui/floor_table_list.h"

#include "app/core/search_words.h"
#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/stage.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/filter_summary.h"

namespace zeq {

namespace {

using Row = FloorTableRow;

// An absent value stays absent instead of becoming 0, so a table without a line count differs from
// one with no lines. The seats are a plain number and turn into the optional by themselves.
std::optional<double> numberOf(std::optional<qint64> value) {
    return value ? std::optional(double(*value)) : std::nullopt;
}

std::vector<ListColumn> columns() {
    return {
        {.key = u"table"_s,
         .label = u"Ширээ"_s,
         .cell = [](const Row& row) { return toneTextCell(row.table.name); }},
        {.key = u"zone"_s,
         .label = u"Танхим"_s,
         .cell = [](const Row& row) { return toneTextCell(row.table.zone); },
         .filter = FilterKind::list},
        {.key = u"state"_s,
         .label = u"Төлөв"_s,
         .cell = [](const Row& row) { return toneTextCell(row.status, Tone::news); },
         .filter = FilterKind::list},
        {.key = u"staff"_s,
         .label = u"Ажилтан"_s,
         .cell = [](const Row& row) { return toneTextCell(row.waiter); },
         .filter = FilterKind::list},
        {.key = u"opened"_s,
         .label = u"Нээсэн"_s,
         .cell =
             [](const Row& row) {
                 return toneTextCell(row.openedAt ? std::optional(clockText(*row.openedAt)) : std::nullopt);
             }},
        {.key = u"seats"_s,
         .label = u"Суудал"_s,
         .cell = [](const Row& row) { return toneTextCell(QString::number(row.table.seats)); },
         .number = [](const Row& row) { return numberOf(row.table.seats); },
         .giveWay = 2},
        {.key = u"lines"_s,
         .label = u"Мөр"_s,
         .cell =
             [](const Row& row) {
                 return toneTextCell(row.lines ? std::optional(QString::number(*row.lines)) : std::nullopt);
             },
         .number = [](const Row& row) { return numberOf(row.lines); },
         .giveWay = 1},
        ListColumn::money({.key = u"amount"_s, .label = u"Дүн"_s}, [](const Row& row) { return row.total; }),
    };
}

}  // namespace

FloorTableList::FloorTableList(std::function<void(const QString&)> opened, QWidget* parent)
    : QWidget(parent),
      filters_(std::make_shared<ListFilterState>()),
      search_(new KitSearchField(u"sell-tables-search"_s, u"Хайх"_s)),
      summary_(new FilterSummary(u"sell-tables"_s, [this] { filters_->clearAllFilters(); })),
      table_(new DataTableView(u"sell-table"_s, columns(), [](const Row& row) { return row.table.id; })) {
    table_->setFilters(filters_);
    table_->setEmptyText(nothingFoundText);
    // The id is copied for the call: if the callback replaces the rows, the row's reference may
    // dangle, but the copy lives until the call returns.
    table_->whenRowPressed([opened = std::move(opened)](const Row& row) { opened(QString(row.table.id)); });
    // With 20 tables, 6 that fit the words and 4 left by a filter, the summary gets 4, 20 and
    // true.
    connect(table_, &DataTableView::shownRowsChanged, this,
            [this] { summary_->set(table_->shownRows().size(), int(all_.size()), filters_->isActive()); });
    connect(search_, &KitTextField::textEdited, this, [this] { search(); });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->focusAnew(); });
    search_->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    search_->whenArrowDown([this] { table_->focusFirstRow(); });
    column(this)->gap(12).add(holder(&(new Wrap)->add(search_).add(summary_))).add(table_, 1);
}

void FloorTableList::setRows(std::vector<FloorTableRow> rows) {
    all_ = std::move(rows);
    // New rows pass through the words still in the field, so a refresh during a search doesn't
    // bring back the other tables.
    search();
}

// Starts from all_ and copies what fits, so deleting a letter brings rows back. A row fits by its
// name or zone; the waiter and state are left to the filters.
void FloorTableList::search() {
    const SearchWords wanted(search_->text());
    std::vector<FloorTableRow> found;
    std::ranges::copy_if(all_, std::back_inserter(found), [&](const Row& row) {
        return wanted.fitAny({row.table.name, row.table.zone});
    });
    table_->setRows(std::move(found));
}

}  // namespace zeq
