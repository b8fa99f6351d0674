/*
 * Describes the columns of a count's table, for the sheet that is being counted and for the
 * result. countColumns puts them together from small builders: quantityColumn gives the common
 * shape, and countedColumn and differenceColumn start from it and replace its filter or cell. The
 * columns hold no lines; their functions read each figure from the line they are given.
 */
#include "app/counts/ui/count_columns.h"

#include "app/core/text.h"
#include "app/kit/look/look.h"

namespace zeq {

namespace {

using Row = const StockCountLine&;
using Quantity = std::optional<Thousandths>;

TextCell quantityCell(Quantity quantity, QString (*text)(Thousandths)) {
    return toneTextCell(quantity ? std::optional(text(*quantity)) : std::nullopt);
}

// Takes plain function pointers, so the lambdas passed in must not capture anything.
ListColumn quantityColumn(const QString& key, const QString& label, Quantity (*quantity)(Row),
                          QString (*text)(Thousandths) = formatThousandths) {
    return {.key = key,
            .label = label,
            .cell = [quantity, text](Row row) { return quantityCell(quantity(row), text); },
            .number =
                [quantity](Row row) {
                    const Quantity shown = quantity(row);
                    // Sums run in whole units: 1500 thousandths count as 1.5. totalText rounds on
                    // the way back, so 0.1 + 0.2 gives 300 thousandths in spite of the error in
                    // the double.
                    return shown ? std::optional(double(shown->value) / 1000) : std::nullopt;
                },
            .totalText = [](double total) { return formatThousandths(Thousandths(qRound64(total * 1000))); },
            .aggregate = ColumnAggregate::sum,
            .filter = FilterKind::none};
}

Quantity countedByPhones(Row row) {
    // Of 12 by all and 5 from this till, 7 remain. Equal figures give none instead of 0.
    if (!row.counted || !row.mine) return row.counted;
    return *row.counted == *row.mine ? std::nullopt : Quantity(*row.counted - *row.mine);
}

// Shared by options and values, which have to use the same strings for a filter to match.
const QString yes = u"yes"_s, no = u"no"_s;

ListColumn nameColumn(std::function<bool()> hasMoved) {
    return {
        .key = u"name"_s,
        .label = u"Бараа"_s,
        .cell =
            [](Row row) { return TextCell{.text = row.name, .tone = row.moved ? Tone::care : Tone::none}; },
        .filter = FilterKind::list,
        .currentOptions =
            [hasMoved] {
                // Put together on each call, so the option is there only while hasMoved says so.
                // hasMoved must hold a function, or the call throws.
                std::vector<PickerOption> options;
                if (hasMoved()) options.push_back({.value = u"moved"_s, .label = u"Хөдөлсөн"_s});
                return options;
            },
        .values = [](Row row) { return row.moved ? QStringList(u"moved"_s) : QStringList(); }};
}

ListColumn countedColumn(CountTable table) {
    ListColumn column = quantityColumn(
        u"counted"_s, u"Тоолсон"_s,
        table == CountTable::result ? countedLeft : [](Row row) { return row.mine; });
    column.filter = FilterKind::list;
    column.options = {{.value = yes, .label = u"Тоолсон"_s}, {.value = no, .label = u"Тоологдоогүй"_s}};
    // Goes by what all have counted, though the sheet's cell shows this till's share: a product
    // that only a phone counted has no figure here and still passes as counted.
    column.values = [](Row row) { return QStringList(row.counted ? yes : no); };
    return column;
}

ListColumn differenceColumn() {
    ListColumn column = quantityColumn(
        u"difference"_s, u"Зөрүү"_s, [](Row row) { return row.difference; }, changeText);
    column.cell = [](Row row) {
        TextCell cell = quantityCell(row.difference, changeText);
        // 0 and none keep the plain cell; only a real difference gets a tone and a badge.
        if (!row.difference || row.difference->isZero()) return cell;
        cell.tone = row.difference->value < 0 ? Tone::problem : Tone::care;
        cell.badge = true;
        return cell;
    };
    column.filter = FilterKind::list;
    column.options = {{.value = yes, .label = u"Зөрүүтэй"_s}};
    column.values = [](Row row) {
        return row.difference && !row.difference->isZero() ? QStringList(yes) : QStringList();
    };
    return column;
}

ListColumn valueColumn() {
    return ListColumn::money({.key = u"value"_s,
                              .label = u"Зөрүү ₮"_s,
                              .aggregate = ColumnAggregate::sum,
                              .filter = FilterKind::none,
                              .giveWay = 2},
                             [](Row row) {
                                 const auto value = differenceValue(row);
                                 // A value of 0 becomes none, so figures stand only where the
                                 // difference costs something.
                                 return value && value->isZero() ? std::nullopt : value;
                             });
}

}  // namespace

bool hasNarrowRows(const QWidget* page) {
    // Measured in the look's units, not in pixels; exactly 700 is not narrow any more.
    return lookOf(page).units(page->width()) < 700;
}

std::vector<ListColumn> countColumns(CountTable table, std::function<bool()> hasMoved) {
    ListColumn code{.key = u"code"_s,
                    .label = u"Баркод"_s,
                    .cell = [](Row row) { return toneTextCell(row.code(), Tone::plain); },
                    .filter = FilterKind::none,
                    .giveWay = 3};
    ListColumn opening =
        quantityColumn(u"opening"_s, u"Эхний"_s, [](Row row) { return Quantity(row.opening); });
    ListColumn in = quantityColumn(
        u"in"_s, u"Орлого"_s, [](Row row) { return Quantity(row.inQuantity); }, changeText);
    // The sign is forced, so an outQuantity of 3 and one of -3 both show as -3.
    ListColumn out = quantityColumn(
        u"out"_s, u"Зарлага"_s,
        [](Row row) { return Quantity(Thousandths(-std::abs(row.outQuantity.value))); }, changeText);
    // Has to be set before the list below, which copies the columns.
    opening.giveWay = 6;
    in.giveWay = 5;
    out.giveWay = 4;
    std::vector<ListColumn> columns{nameColumn(std::move(hasMoved)), code, opening, in, out};
    // While people count, what was there when each was counted: what is sold since looks like a wrong sum.
    const bool isSheet = table == CountTable::sheet;
    // The result takes closing because countedLeft builds on it: 7, a difference of -2 and 5 left
    // add up. On the sheet the same product reads 10, 8 counted and -2.
    columns.push_back(quantityColumn(
        u"closing"_s, u"Байх ёстой"_s,
        isSheet ? [](Row row) { return Quantity(row.counted ? row.expected : row.closing); }
                : [](Row row) { return Quantity(row.closing); }));
    if (table == CountTable::sheet) {
        columns.push_back(quantityColumn(u"phones"_s, u"Утсаар"_s, countedByPhones));
        columns.back().giveWay = 1;
    }
    // These three stay last and in this order, because endsNarrowRows is set by counting from the
    // end: 3 back is the counted column of the sheet, 2 back the difference of the result.
    columns.push_back(countedColumn(table));
    columns.push_back(differenceColumn());
    columns.push_back(valueColumn());
    // What is typed here; in the end, what differs.
    columns[columns.size() - (table == CountTable::sheet ? 3 : 2)].endsNarrowRows = true;
    return columns;
}

}  // namespace zeq
