/*
 * Shows a list as a table or, where room is short, as cards, over one TableModel that is shared
 * with the header, rows, totals and filters. New rows, filters, orders or chosen totals only ask
 * `refresh_`, which runs filterRows: it filters and orders the source, computes the totals and
 * calls arrange. arrange chooses between wide and narrow, places the parts and sets the scroll
 * bars' ranges. When a bar moves, followScrolling writes the new offset into the model. focusRow
 * and revealRow run a pending refresh first, so that they search the rows that were given last.
 */
#include "app/kit/tables/data_table_view.h"

#include <QAbstractScrollArea>
#include <QScrollBar>

#include "app/core/literals.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/tables/filter_row.h"
#include "app/kit/tables/filter_strip.h"
#include "app/kit/tables/table_header.h"
#include "app/kit/tables/table_rows.h"

namespace zeq {

namespace {

/// Above and below everything.
constexpr double edge = 8;
// Counts as content in the scroll range and in the natural height, but not in the least height.
constexpr double belowLastRow = 12;
/// In less room columns that don't fit become narrow rows. Grows with the texts.
constexpr double leastToScroll = 680;

/// Gives the rows their bars. They paint and answer the pointer themselves.
class TableScroll : public QAbstractScrollArea {
  public:
    // `scrolled` gets whether the move was sideways, and by how many pixels the contents move
    // down: a vertical bar that goes from 0 to 56 reports -56.
    TableScroll(TableRows* rows, std::function<void(bool, int)> scrolled) : scrolled_(std::move(scrolled)) {
        setViewport(rows);
        // setViewport makes the scroll area the focus proxy of its viewport. Without this line,
        // focus meant for the rows would go to the frame around them.
        rows->setFocusProxy(nullptr);
        useKitScrollBars(this);
        // With the bar there for short lists too, the width that arrange works with doesn't depend
        // on the number of rows.
        setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOn);
        // Qt paints the corner between the bars otherwise.
        setCornerWidget(new QWidget);
    }

  protected:
    void scrollContentsBy(int sideways, int down) override { scrolled_(sideways != 0, down); }

    // The scroll area sees its viewport's events first. False lets painting, mouse and menu events
    // go on to the rows; others, such as the wheel, are handled as in any scroll area.
    bool viewportEvent(QEvent* event) override {
        switch (event->type()) {
            case QEvent::Paint:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonRelease:
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseMove:
            case QEvent::ContextMenu:
                return false;
            default:
                return QAbstractScrollArea::viewportEvent(event);
        }
    }

  private:
    std::function<void(bool, int)> scrolled_;
};

}  // namespace

DataTableView::DataTableView(const QString& name, std::vector<ListColumn> columns,
                             RowFunction<QString> rowKey, QWidget* parent)
    : Surface(&SurfaceTheme::card, 12, nullptr, name + u"-table-frame"_s, parent),
      model_(std::make_shared<TableModel>()),
      widths_([this] { arrange(); }),
      refresh_(nullptr, [this] { filterRows(); }) {
    model_->name = name;
    model_->columns = std::move(columns);
    model_->rowKey = std::move(rowKey);
    // computeTotals writes by a column's place, so both lists must have the same length.
    model_->totals.resize(model_->columns.size());
    model_->style.emplace(look());
    header_ = new TableHeader(
        *model_, [this](std::optional<TableOrder> order) { setOrder(std::move(order)); }, this);
    rows_ = new TableRows(*model_);
    scroll_ = new TableScroll(rows_, [this](bool sideways, int down) { followScrolling(sideways, down); });
    scroll_->setParent(this);
    scroll_->setObjectName(name + u"-table-scroll"_s);
    scroll_->verticalScrollBar()->setObjectName(name + u"-table"_s);
    scroll_->horizontalScrollBar()->setObjectName(name + u"-sideways"_s);
    totals_ = new TotalsRow(*model_, this);
    rows_->whenRevealed([this](int row) { reveal(row); });
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

void DataTableView::setRows(RowList rows, bool isComplete) {
    // A column without a cell is judged by its action. A list whose row type is void passes for
    // all columns; any other mismatch throws before the model has changed.
    for (const ListColumn& column : model_->columns) {
        const std::type_index type = column.cell ? column.cell.rowType() : column.action.rowType();
        if (type != rows.rowType() && rows.rowType() != typeid(void))
            throw Failure(FailureKind::argument, u"show "_s + model_->name,
                          u"the column "_s + column.key + u" is made for other rows"_s);
    }
    model_->source = std::move(rows);
    model_->isComplete = isComplete;
    refresh_.ask();
}

void DataTableView::setFilters(std::shared_ptr<ListFilterState> filters) {
    model_->filters = std::move(filters);
    // From now on a changed filter asks for a refresh, as new rows do. `filters` must not be null.
    refresh_.watch(*model_->filters);
    filterRow_ = new FilterRow(
        *model_, [this](int place) { revealColumn(place); }, this);
    strip_ = buildFilterStrip(model_);
    strip_->setParent(this);
    // The keyboard comes to them behind the filters.
    for (QWidget* below : {static_cast<QWidget*>(scroll_), static_cast<QWidget*>(totals_)}) {
        // Qt moves a widget to the end of a window's focus chain only when it comes from another
        // window. The detour over nullptr makes it a window of its own for a moment.
        below->setParent(nullptr);
        below->setParent(this);
    }
    refresh_.ask();
}

void DataTableView::setEmptyText(const QString& text) {
    model_->emptyText = text;
    rows_->update();
}

void DataTableView::whenRowPressed(RowFunction<void> pressed) {
    model_->pressed = std::move(pressed);
}

void DataTableView::whenRowReached(RowFunction<void> reached) {
    model_->reached = std::move(reached);
}

void DataTableView::markRows(RowFunction<bool> isMarked) {
    model_->isMarked = std::move(isMarked);
    rows_->update();
}

void DataTableView::setTicks(RowFunction<std::optional<CellAction>> tick, RowFunction<void> ticked) {
    model_->tick = std::move(tick);
    model_->ticked = std::move(ticked);
    rows_->findActions();
    rows_->update();
}

void DataTableView::setNarrow(std::optional<bool> isNarrow) {
    forcedNarrow_ = isNarrow;
    arrange();
}

bool DataTableView::focusRow(const QString& key) {
    refreshNow();
    const int row = rows_->rowWithKey(key);
    if (row < 0) return false;
    Spot{rows_, rows_->partOfRow(row)}.focus();
    return true;
}

void DataTableView::revealRow(const QString& key) {
    refreshNow();
    if (const int row = rows_->rowWithKey(key); row >= 0) reveal(row);
}

bool DataTableView::focusFirstRow() {
    refreshNow();
    if (model_->rows.isEmpty()) return false;
    Spot{rows_, 0}.focus();
    return true;
}

QString DataTableView::focusedRow() const {
    const int row = rows_->hasFocus() ? rows_->rowOf(rows_->currentPart()) : -1;
    return row >= 0 && row < model_->rows.size() ? model_->rowKey(model_->rows[row]) : QString();
}

void DataTableView::filterRows() {
    // The current row is remembered by its key before the rows are replaced: afterwards its number
    // may belong to another row.
    const int current = rows_->rowOf(rows_->currentPart());
    const QString key =
        current >= 0 && current < model_->rows.size() ? model_->rowKey(model_->rows[current]) : QString();
    // Starts from the source each time, so that a loosened filter brings rows back. Totals count
    // only what shows, and arrange comes after them because their texts can decide whether narrow
    // rows get a totals row.
    model_->rows = model_->filters ? applyListFilters(*model_->filters, model_->columns, model_->source)
                                   : model_->source;
    if (model_->order) {
        const auto column = std::ranges::find(model_->columns, model_->order->column, &ListColumn::key);
        model_->rows = orderedRows(model_->rows, *column, model_->order->isDescending);
    }
    computeTotals();
    arrange();
    // The focus stays on its row, or goes to the nearest.
    if (current >= 0) {
        // If the focus was on row 7 and its key is gone from a list of 5, it goes to min(7, 4) =
        // 4. An empty list gives -1, and so does a table without the focus: then no part is
        // current.
        int row = rows_->hasFocus() ? rows_->rowWithKey(key) : -1;
        if (row < 0 && rows_->hasFocus()) row = std::min(current, model_->rows.size() - 1);
        rows_->setCurrentPart(row < 0 ? -1 : rows_->partOfRow(row));
    }
    emit shownRowsChanged();
}

void DataTableView::setOrder(std::optional<TableOrder> order) {
    model_->order = std::move(order);
    scroll_->verticalScrollBar()->setValue(0);
    refresh_.ask();
}

// Moves the bar just far enough. With a frozen edge at 200, a cell that begins at 150 takes it
// back by 50 units; in a view of 800, a cell that ends at 900 takes it on by 100.
void DataTableView::revealColumn(int place) {
    const QRectF cell = model_->cell(place, 0, 0);
    const double right = look().units(header_->width());
    QScrollBar* bar = scroll_->horizontalScrollBar();
    if (cell.left() < model_->frozenEdge()) {
        bar->setValue(bar->value() - look().px(model_->frozenEdge() - cell.left()));
    } else if (cell.right() > right) {
        bar->setValue(bar->value() + look().px(cell.right() - right));
    }
}

void DataTableView::computeTotals() {
    TableTotalsStore& store = dataTableScopeOf(this);
    // The store depends on where the table stands among its parents, so it may differ from the
    // last one. Only then is the watch renewed. A change in the store asks for a refresh, which
    // leads back here.
    if (&store != store_) {
        store_ = &store;
        storeWatch_ = store.watch([this] { refresh_.ask(); });
    }
    for (size_t i = 0; i < model_->columns.size(); ++i) {
        const ListColumn& column = model_->columns[i];
        // A choice in the store goes before the column's own aggregate. Of an incomplete list,
        // each aggregate but `empty` shows "…", as a figure for a part of the rows would mislead.
        const ColumnAggregate aggregate = store.find(model_->name, column.key).value_or(column.aggregate);
        model_->totals[i] = {aggregate, model_->isComplete || aggregate == ColumnAggregate::empty
                                            ? computeColumnTotal(column, aggregate, model_->rows)
                                            : u"…"_s};
    }
}

double DataTableView::topHeight() const {
    const DataTableStyle& style = *model_->style;
    if (model_->isNarrow) return model_->filters ? style.stripHeight() : 0;
    return style.headerHeight() + (model_->filters ? style.filterHeight() : 0);
}

double DataTableView::totalsHeight() const {
    const bool isBare = model_->isNarrow && !model_->offersTotals && !model_->hasTotalTexts();
    return isBare ? 0 : model_->style->totalsHeight();
}

void DataTableView::arrange() {
    const Look& look = this->look();
    TableModel& model = *model_;
    model.style.emplace(look);
    const int bar = scroll_->verticalScrollBar()->sizeHint().width();
    const double room = look.units(width() - bar);
    // Narrow rows may be lower, and the page's own bar goes: they don't turn back for its width.
    const double spare = model.isNarrow ? ScrollBox::gutter + 1 : 0;
    // With a gutter of 10, a table of 555 units turns narrow. If the page's bar then goes and
    // leaves it 565, it stays narrow, because 565 is less than 560 + 11.
    model.isNarrow = forcedNarrow_.value_or(look.units(width()) < 560 + spare);
    widths_.layOut(model, room - spare);
    // At scale 1, columns of 700 units in a room of 650 turn into narrow rows, while columns of
    // 900 in a room of 700 stay wide and scroll sideways. A forced choice skips this.
    if (!forcedNarrow_ && room - spare < leastToScroll * model.style->scale)
        model.isNarrow |= model.width > room - spare;
    // The first layout was for a wide table or for less room than there is, so the widths are
    // chosen again for the final form.
    if (model.isNarrow || spare > 0) widths_.layOut(model, room);
    // Whole pixels, so that scrolled rows can be moved instead of painted again.
    model.rowHeight = look.units(look.px((model.isNarrow ? 72 : 56) * model.style->scale));

    const int top = look.px(edge);
    const int head = look.px(topHeight());
    const int totals = look.px(totalsHeight());
    const int captions = look.px(model.style->headerHeight());
    const int across = width() - bar;
    header_->setVisible(!model.isNarrow);
    header_->setGeometry(0, top, across, captions);
    if (model.filters) {
        filterRow_->setVisible(!model.isNarrow);
        filterRow_->setGeometry(0, top + captions, across, head - captions);
        filterRow_->arrange();
        strip_->setVisible(model.isNarrow);
        strip_->setGeometry(0, top, width(), head);
    }
    // With a height of 600 pixels, edges of 8, a head of 80 and totals of 40, the rows get 600 -
    // 16 - 80 - 40 = 464 from 88 on, and the totals follow at 552.
    scroll_->setGeometry(0, top + head, width(), std::max(0, height() - 2 * top - head - totals));
    totals_->setVisible(totals > 0);
    totals_->setGeometry(0, height() - top - totals, across, totals);

    QScrollBar* down = scroll_->verticalScrollBar();
    QScrollBar* sideways = scroll_->horizontalScrollBar();
    const int row = look.px(model.rowHeight);
    sideways->setRange(0, std::max(0, look.px(model.width) - across));
    sideways->setPageStep(across);
    sideways->setSingleStep(look.px(40));
    // Read only after the scroll area has its new geometry. 20 rows of 56 pixels with 12 below
    // them, on a page of 464, give a range up to 1120 + 12 - 464 = 668.
    const int page = scroll_->viewport()->height();
    down->setRange(0, std::max(0, model.rows.size() * row + look.px(belowLastRow) - page));
    down->setPageStep(page);
    down->setSingleStep(row);
    // Taken after the ranges are set, since a smaller range pulls a bar's value back.
    model.offset = QPointF(look.units(sideways->value()), look.units(down->value()));
    header_->update();
    totals_->update();
    rows_->update();
    updateGeometry();
}

int DataTableView::rowsNeeded() const {
    if (needsAll()) return std::numeric_limits<int>::max();
    constexpr int reserve = 100;
    const QScrollBar* bar = scroll_->verticalScrollBar();
    // Scrolled to 1120 with 464 pixels in sight and rows of 56, this is 1584 / 56 = 28, and 128
    // with the reserve. The lower bound of 1 keeps a row height of 0 from dividing by zero.
    return (bar->value() + scroll_->viewport()->height()) / std::max(1, look().px(model_->rowHeight)) +
           reserve;
}

void DataTableView::followScrolling(bool isSideways, int down) {
    const Look& look = this->look();
    model_->offset = {look.units(scroll_->horizontalScrollBar()->value()),
                      look.units(scroll_->verticalScrollBar()->value())};
    emit scrolled();
    // Down and up, the painted pixels are moved and only the uncovered strip is painted. Sideways
    // that would drag the first column along, so everything is painted again.
    if (!isSideways) return rows_->scroll(0, down);
    rows_->update();
    header_->update();
    totals_->update();
    if (filterRow_) filterRow_->arrange();
}

// A row that is in view moves nothing. With rows of 56 pixels and 464 in sight, row 10 ends at
// 616, so a bar at 0 goes to 152.
void DataTableView::reveal(int row) {
    QScrollBar* bar = scroll_->verticalScrollBar();
    const int high = look().px(model_->rowHeight);
    const int top = row * high;
    if (top < bar->value()) bar->setValue(top);
    if (top + high > bar->value() + scroll_->viewport()->height())
        bar->setValue(top + high - scroll_->viewport()->height());
}

int DataTableView::naturalHeight(int rows) const {
    // Qt's widgets end at 2^24 pixels.
    const double height = topHeight() + totalsHeight() + rows * model_->rowHeight + belowLastRow + 2 * edge;
    // 20,000 rows of 56 units would be 1,120,000 high; the hint stops at a million, and the rows
    // scroll.
    return look().px(std::min(height, 1e6));
}

QSize DataTableView::sizeHint() const {
    // An empty list asks for the height of two rows, which leaves a place for the empty text.
    return {look().px(640), naturalHeight(model_->rows.isEmpty() ? 2 : model_->rows.size())};
}

QSize DataTableView::minimumSizeHint() const {
    return {look().px(240), naturalHeight(2) - look().px(belowLastRow)};
}

void DataTableView::resizeEvent(QResizeEvent*) {
    arrange();
}

bool DataTableView::event(QEvent* event) {
    const bool result = Surface::event(event);
    if (event->type() == lookChangeEvent()) arrange();
    // The scope above is known only now.
    if (event->type() == QEvent::Show) refresh_.ask();
    return result;
}

}  // namespace zeq
