/*
 * Paints the captions above a table and the totals below it, and turns presses on them into a new
 * order or a new kind of total. Both controls read the table's model through a const reference and
 * don't change it: a caption's press goes to the `ordered_` callback, a chosen total to the
 * table's scope. A part's index in the totals row is a place in `columns()`, which gives the shown
 * columns on a wide table and a selection by width on a narrow one. Layout, painting and presses
 * all start from that list.
 */
#include "app/kit/tables/table_header.h"

#include "app/core/literals.h"
#include "app/kit/overlays/popup_list.h"

namespace zeq {

static constexpr double chevron = 16;
static const QString chooseHint = u"Тооцоо"_s;

// The model is kept by reference and must outlive the control.
TableHeader::TableHeader(const TableModel& model, std::function<void(std::optional<TableOrder>)> ordered,
                         QWidget* parent)
    : PartsControl(model.name + u"-head"_s, parent), model_(model), ordered_(std::move(ordered)) {
    // Enter and the arrows lead from the search to the rows.
    setFocusPolicy(Qt::NoFocus);
}

// The box is the whole cell with its side space, so a press beside the text counts too. Columns
// that can't order the rows stay as parts but are disabled.
Part TableHeader::part(int index) const {
    const ListColumn& column = model_.shownColumn(index);
    return {.key = model_.name + u"-head-"_s + column.key,
            .name = column.label,
            .box = model_.cell(index, 0, box().height()),
            .role = QAccessible::ColumnHeader,
            .enabled = model_.canOrderBy(column)};
}

// Without an order, or with one by another column, a press asks for this column ascending. If it
// is already ascending the press asks for descending, and if descending for no order at all.
void TableHeader::pressPart(int index) {
    const QString column = model_.shownColumn(index).key;
    const auto& order = model_.order;
    if (!order || order->column != column) return ordered_(TableOrder{column});
    ordered_(order->isDescending ? std::nullopt : std::optional(TableOrder{column, true}));
}

void TableHeader::paint(Canvas& canvas, QRectF box) {
    const DataTableStyle& style = *model_.style;
    model_.paintCells(canvas, [&](int place) {
        const ListColumn& column = model_.shownColumn(place);
        const bool isFiltered = model_.filters && model_.filters->columnHasFilter(column.key);
        const bool isOrdered = model_.order && model_.order->column == column.key;
        const bool stands = isFiltered || isOrdered || hoveredPart() == place;
        const QRectF cell = model_.cellContent(place, 0, box.height());
        canvas.text(cell, isFiltered ? column.label + u" •"_s : column.label,
                    stands ? withColour(style.header, style.accentText) : style.header,
                    {.alignment = sideOf(column), .lines = 2});
        if (!isOrdered) return;
        // A label wider than its cell wraps, so the arrow is placed by the cell's width at most.
        const double caption = std::min(canvas.width(column.label, style.header), cell.width());
        // The arrow is 10 wide with a gap of 1. Numeric captions are aligned right, so it stands
        // before them: with the cell's right edge at 200 and a caption of 50 it starts at 139 and
        // ends at 149.
        const double side = column.isNumeric() ? cell.right() - caption - 11 : cell.left() + caption + 1;
        canvas.icon({side, box.center().y() - 5, 10, 10},
                    model_.order->isDescending ? KitIconName::arrowDown : KitIconName::arrowUp,
                    style.accentText);
    });
    canvas.text({4, 0, TableModel::numberWidth, box.height()}, u"#"_s, style.header,
                {.alignment = Qt::AlignCenter});
}

TotalsRow::TotalsRow(const TableModel& model, QWidget* parent)
    : PartsControl(model.name + u"-totals"_s, parent), model_(model), anchor_(new QWidget(this)) {
    // The anchor lies over the total that was pressed last; without this it would take the mouse
    // from the row.
    anchor_->setAttribute(Qt::WA_TransparentForMouseEvents);
    whenPressed([this] { return choose(); });
}

// On a narrow table this walks all the model's columns from the last one and stops at the first
// that doesn't fit, even if a smaller one further left would. The 28 are the 20 that `cell()`
// leaves at the right and 8 at the left. At a width of 328 there is room for 300: two totals of
// 124 with a gap of 12 after each leave 28, and a third is left out.
std::vector<int> TotalsRow::columns() const {
    if (!model_.isNarrow) return model_.shown;
    // From the end, as many as stand there whole.
    std::vector<int> columns;
    double room = box().width() - 28;
    for (int i = static_cast<int>(model_.totals.size()) - 1; i >= 0; --i) {
        const bool isOffered = model_.offersTotals && model_.columns[static_cast<size_t>(i)].isNumeric();
        const bool isEmpty = model_.totals[static_cast<size_t>(i)].aggregate == ColumnAggregate::empty;
        if (isEmpty && !isOffered) continue;
        room -= textWidthOf(i) + 8 + chevron;
        if (room < 0) break;
        // Inserted at the front, so that the result keeps the table's order.
        columns.insert(columns.begin(), i);
        room -= 12;
    }
    return columns;
}

// `column` is a place in the model's columns, not a part's index. A narrow table names a numeric
// total by its column instead of by its kind.
QString TotalsRow::caption(int column) const {
    const ListColumn& asked = model_.columns[static_cast<size_t>(column)];
    if (model_.isNarrow && asked.isNumeric()) return asked.label;
    return labelOf(model_.totals[static_cast<size_t>(column)].aggregate);
}

double TotalsRow::textWidthOf(int column) const {
    const DataTableStyle& style = *model_.style;
    const QString value = model_.totals[static_cast<size_t>(column)].text.value_or(u"—"_s);
    return std::max(textWidth(caption(column), style.totalCaption, style.scale),
                    textWidth(value, style.totalValue, style.scale)) +
           1;
}

// Narrow totals are laid out from the right, with the same widths and gaps that `columns()`
// reckons with; change both together. At a width of 328, two totals of 124 start at 184 and 48.
// The loop ends only at `index`, which must therefore be a valid part.
QRectF TotalsRow::cell(int index) const {
    const double height = box().height();
    if (!model_.isNarrow) return model_.cellContent(index, 0, height);
    const std::vector<int> columns = this->columns();
    double right = box().width() - 20;
    for (int i = static_cast<int>(columns.size()) - 1;; --i) {
        const double width = textWidthOf(columns[static_cast<size_t>(i)]) + 8 + chevron;
        if (i == index) return {right - width, 0, width, height};
        right -= width + 12;
    }
}

Part TotalsRow::part(int index) const {
    const int place = columns()[static_cast<size_t>(index)];
    const ListColumn& column = model_.columns[static_cast<size_t>(place)];
    const ColumnTotal& total = model_.totals[static_cast<size_t>(place)];
    const bool isEmpty = total.aggregate == ColumnAggregate::empty;
    const QString name = isEmpty ? u"Тооцоо сонгох"_s : caption(place) + u' ' + total.text.value_or(u"—"_s);
    return {.key = model_.name + u"-total-"_s + column.key, .name = name, .box = cell(index), .tip = name};
}

// `choose()` reads `pressed_` and opens its list at the anchor, so both are set before `press()`
// starts it. The cell is in units, and the scale turns it into the widget's geometry.
void TotalsRow::pressPart(int index) {
    pressed_ = columns()[static_cast<size_t>(index)];
    const QRectF place = cell(index);
    const double scale = look().scale;
    anchor_->setGeometry(QRectF(place.topLeft() * scale, place.size() * scale).toRect());
    press();
}

Task<> TotalsRow::choose() {
    // Whoever presses the whole row, as a screen reader may, means none of its columns.
    if (pressed_ < 0) co_return;
    // A copy, because the key is needed again after the wait, when the model may hold other
    // columns.
    const ListColumn column = model_.columns[static_cast<size_t>(pressed_)];
    const ColumnAggregate now = model_.totals[static_cast<size_t>(pressed_)].aggregate;
    const std::vector<ColumnAggregate> offered = offeredAggregates(column);
    std::vector<PopupRow> rows;
    const QString key = model_.name + u"-total-"_s + column.key;
    for (const ColumnAggregate aggregate : offered) {
        rows.push_back(
            {.key = key + u'-' + nameOf(aggregate), .text = labelOf(aggregate), .checked = aggregate == now});
    }
    // The popup's rows are built one for one from `offered`, so the choice is an index into it.
    // Without a choice the total stays as it was.
    const auto choice = co_await chooseFromList(anchor_, std::move(rows), key + u"-list"_s);
    if (choice) dataTableScopeOf(this).set(model_.name, column.key, offered[static_cast<size_t>(*choice)]);
}

void TotalsRow::paint(Canvas& canvas, QRectF box) {
    const DataTableStyle& style = *model_.style;
    canvas.fill(box.adjusted(8, 4, -8, -4), 14, style.totalsGround);
    if (model_.isNarrow) {
        for (int i = 0; i < partCount(); ++i)
            paintTotal(canvas, i);
    } else {
        // On a wide table a place among the shown columns is also the part's index, so it can be
        // passed straight on.
        model_.paintCells(canvas, [&](int place) { paintTotal(canvas, place); });
    }
}

// Where no column has a total, arrows alone wouldn't say what they are for.
int TotalsRow::hintedPart() const {
    if (model_.isNarrow || model_.hasTotalTexts()) return -1;
    const DataTableStyle& style = *model_.style;
    // The 9 are the gap of 8 before the arrow and the 1 that `takenBox()` adds to the text. A hint
    // of 60 needs a cell of 85.
    const double needed = textWidth(chooseHint, style.totalCaption, style.scale) + 9 + chevron;
    for (int i = 0; i < partCount(); ++i) {
        if (cell(i).width() >= needed) return i;
    }
    return -1;
}

QString TotalsRow::hintOf(int index) const {
    if (model_.isNarrow) return caption(columns()[static_cast<size_t>(index)]);
    return index == hintedPart() ? chooseHint : QString();
}

// An empty total without a hint takes just its arrow, 16 wide. Otherwise it takes text, gap and
// arrow, but no more than the cell: a text width of 71 makes 95, measured from the right edge for
// numeric columns and narrow tables, and from the left for others.
QRectF TotalsRow::takenBox(int index) const {
    const DataTableStyle& style = *model_.style;
    const int place = columns()[static_cast<size_t>(index)];
    const bool isEmpty = model_.totals[static_cast<size_t>(place)].aggregate == ColumnAggregate::empty;
    const QString hint = hintOf(index);
    const QRectF box = cell(index);
    double used = chevron;
    if (!isEmpty || !hint.isEmpty()) {
        const double text =
            isEmpty ? textWidth(hint, style.totalCaption, style.scale) + 1 : textWidthOf(place);
        used = std::min(text + 8 + chevron, box.width());
    }
    const bool isRight = model_.isNarrow || model_.columns[static_cast<size_t>(place)].isNumeric();
    return {isRight ? box.right() - used : box.left(), box.top(), used, box.height()};
}

std::optional<FocusMark> TotalsRow::partMark(int index) const {
    return FocusMark{takenBox(index).adjusted(-6, 8, 6, -8), 10};
}

void TotalsRow::paintTotal(Canvas& canvas, int index) const {
    const DataTableStyle& style = *model_.style;
    const int place = columns()[static_cast<size_t>(index)];
    const ColumnTotal& total = model_.totals[static_cast<size_t>(place)];
    const bool isRight = model_.isNarrow || model_.columns[static_cast<size_t>(place)].isNumeric();
    const QRectF box = takenBox(index);
    const bool isEmpty = total.aggregate == ColumnAggregate::empty;
    const bool isHovered = hoveredPart() == index;
    // This is -8 where the box holds the arrow alone. Such a total is empty and has no hint, so
    // the function returns before the width is used.
    const double left = box.left(), text = box.width() - 8 - chevron;
    canvas.icon({box.right() - chevron, box.center().y() - chevron / 2, chevron, chevron},
                KitIconName::chevronDown,
                withOpacity(style.totalCaption.colour, isEmpty && !isHovered ? 0.5 : 1));
    if (isEmpty) {
        if (const QString hint = hintOf(index); !hint.isEmpty())
            canvas.text({left, box.top(), text, box.height()}, hint, style.totalCaption,
                        {.alignment = Qt::AlignLeft | Qt::AlignVCenter});
        return;
    }
    const double caption = canvas.height(style.totalCaption);
    const double value = canvas.height(style.totalValue);
    // Caption and value are centred as one block: heights of 15 and 20 in a box 56 high put the
    // caption at 10.5 and the value at 25.5.
    const double top = box.center().y() - (caption + value) / 2;
    const Qt::Alignment side = (isRight ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter;
    canvas.text({left, top, text, caption}, this->caption(place), style.totalCaption, {.alignment = side});
    canvas.text({left, top + caption, text, value}, total.text.value_or(u"—"_s), style.totalValue,
                {.alignment = side, .fit = TextFit::shrink});
}

}  // namespace zeq
