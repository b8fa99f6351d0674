#pragma once

#include "app/core/item_unit.h"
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

/// A measure that the server doesn't send counts as 0; one that it sends without a value is "—".
ReportCell measuredMoney(const ReportRow& row, const QString& measure);
ReportCell measuredCount(const ReportRow& row, const QString& measure);
/// The same without the first rule.
std::optional<Tugriks> moneyOf(const ReportRow& row, const QString& measure);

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
/// Sums of this till are whole tugriks wherever no tax is told.
inline Tugriks tugriksOf(Hundredths amount) {
    return Tugriks(amount.value / 100);
}

/// A column of a report: what it is called, and where its cells come from, from the server's rows and from
/// this till's own.
template <class Own>
struct SourcedColumn {
    enum Kind { text, number, money };

    QString title;
    Kind kind;
    std::function<ReportCell(const ReportRow&)> ofServer;
    std::function<ReportCell(const Own&)> ofTill;
    ColumnAggregate aggregate = ColumnAggregate::empty;
};

/// The table with the server's rows, or without an answer with this till's own.
template <class Own>
ReportTable sourcedTable(ReportTable table, const std::vector<SourcedColumn<Own>>& columns,
                         const ReportAnswer* answer, const std::vector<Own>& own) {
    using Column = SourcedColumn<Own>;
    for (const Column& column : columns) {
        table.columns.push_back(
            {.title = column.title, .isNumeric = column.kind != Column::text, .aggregate = column.aggregate});
        if (column.kind == Column::money)
            table.columns.back().totalText = [](double sum) { return wholeMoneyText(qRound64(sum)); };
    }
    const auto add = [&](const auto& rows, const auto cellsFrom) {
        for (const auto& row : rows) {
            auto& cells = table.rows.emplace_back();
            for (const Column& column : columns)
                cells.push_back((column.*cellsFrom)(row));
        }
    };
    answer ? add(answer->rows, &Column::ofServer) : add(own, &Column::ofTill);
    return table;
}

/// What only the server knows, or only this till.
inline const QString unknownText = QStringLiteral("—");

}  // namespace zeq
