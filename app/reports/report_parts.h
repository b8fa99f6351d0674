#pragma once

#include "app/catalog/product_list.h"
#include "app/reports/report_content.h"

namespace zeq {

// The cells and texts of reports. What nobody knows is "—".

ReportCell moneyCell(std::optional<Tugriks> amount);
/// Taxes: decimals only where there are any.
ReportCell moneyCell(std::optional<Hundredths> amount);
ReportCell countCell(std::optional<qint64> count);
/// Without a unit when the product is unknown.
ReportCell quantityCell(std::optional<Thousandths> quantity, std::optional<ItemUnit> unit);
/// The same, and "—" for nothing.
ReportCell quantityOrDash(Thousandths quantity, std::optional<ItemUnit> unit);

/// Null: the catalogue has it no more.
const Product* productOf(const ReportInputs& inputs, const QString& id);

/// Whose sales a row tells of: a cashier's, a till's or a branch's.
QString scopeNameOf(const ReportRow& row);
/// None: the server doesn't send the measure, or without a value.
std::optional<Tugriks> moneyOf(const ReportRow& row, const QString& measure);
/// A measure that the server doesn't send counts as 0; one without a value stays unknown.
std::optional<qint64> countOrZero(const ReportRow& row, const QString& measure);
std::optional<Tugriks> moneyOrZero(const ReportRow& row, const QString& measure);

QString moneyText(std::optional<Tugriks> amount);
QString taxText(std::optional<Hundredths> amount);
/// For charts and totals.
QString wholeMoneyText(qint64 tugriks);
/// "33%"; "—": there is no total.
QString roundedShareText(qint64 value, std::optional<qint64> total);
/// "12.34%" for 1234.
QString basisPointsText(qint64 basisPoints);
/// `part` of `whole` in hundredths of a percent; 0 of nothing.
qint64 shareInBasisPoints(qint64 part, qint64 whole);

/// Half up. None: nothing is known, or nothing was sold.
std::optional<Tugriks> averageOf(std::optional<Tugriks> sum, std::optional<qint64> count);
/// By what the product costs now: earlier costs aren't kept. None: it has none.
std::optional<Tugriks> costOf(const Product& product, const ProductList& products, Thousandths quantity);

/// A headline figure, as far as somebody knows it.
struct KnownFigure {
    std::optional<qint64> value = {};
    /// The server knows that there is one, but not how much.
    bool isUncertain = false;

    static KnownFigure ofMeasure(const ReportRow& row, const QString& measure);
};
/// The metric with the figure's text.
ReportMetric withFigure(ReportMetric metric, const KnownFigure& figure, const ChartFormat& write);

/// A column of a report. Whoever told the figures, they come as one kind of row, so that each column stands
/// once.
template <class Row>
struct CellColumn {
    /// `named`: a text that says nothing without its title, such as a time. `result`: the money that a row is
    /// about; narrow rows end with it.
    enum Kind { text, named, number, money, result };

    QString title;
    Kind kind;
    std::function<ReportCell(const Row&)> cell;
    ColumnAggregate aggregate = ColumnAggregate::empty;
    /// On narrow windows the highest leave first; none: it stays.
    std::optional<int> giveWay = {};
};

/// Shows the cell that rows have at this place.
ListColumn cellsAt(size_t place, bool isNumeric);

template <class Row>
ReportTable tableOf(ReportTable table, const std::vector<CellColumn<Row>>& columns,
                    const std::vector<Row>& rows) {
    using Column = CellColumn<Row>;
    for (const auto& column : columns) {
        ListColumn shown = cellsAt(table.columns.size(), column.kind >= Column::number);
        shown.label = column.title;
        shown.aggregate = column.aggregate;
        shown.giveWay = column.giveWay;
        shown.isNamed = column.kind == Column::named;
        shown.endsNarrowRows = column.kind == Column::result;
        if (column.kind >= Column::money)
            shown.totalText = [](double sum) { return wholeMoneyText(qRound64(sum)); };
        table.columns.push_back(std::move(shown));
    }
    std::vector<std::vector<ReportCell>> all;
    all.reserve(rows.size());
    for (const Row& row : rows) {
        auto& cells = all.emplace_back();
        cells.reserve(columns.size());
        for (const auto& column : columns)
            cells.push_back(column.cell(row));
    }
    if (table.endsWithSum) {
        for (ReportCell& cell : all.back())
            cell.value.reset();
    }
    table.rows = ReportRows(std::move(all), table.keys);
    return table;
}

/// What only the server knows, or only this till.
inline const QString unknownText = QStringLiteral("—");

}  // namespace zeq
