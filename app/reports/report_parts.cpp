/*
 * Turns figures into the cells, texts and rows that reports show, and does their arithmetic. A
 * missing figure passes through the helpers as an empty optional and ends as unknownText in a cell
 * without a number, which keeps it distinct from a real zero. Amounts stay integers in tugriks,
 * hundredths or thousandths until a cell takes them as a double in full units.
 */
#include "app/reports/report_parts.h"

#include "app/catalog/catalog.h"
#include "app/catalog/item_draft.h"
#include "app/core/text.h"
#include "app/core/workers.h"
#include "app/fiscal/pos_api_values.h"

namespace zeq {

ReportRows::ReportRows(std::vector<std::vector<ReportCell>> rows, const std::vector<QString>& keys) {
    std::vector<ReportTableRow> all;
    all.reserve(rows.size());
    // The size before the push is the row's place, so keys are "0", "1" and so on when none are
    // given. Otherwise there must be a key for each row: at() throws if they run out.
    for (auto& cells : rows)
        all.push_back({keys.empty() ? QString::number(all.size()) : keys.at(all.size()), std::move(cells)});
    constexpr size_t many = 3000;
    // Runs when the last copy of the rows goes. Above 3000 rows the contents are handed to
    // freeOnWorker first, and only the emptied vector is deleted here.
    const auto free = [](std::vector<ReportTableRow>* old) {
        if (old->size() > many) freeOnWorker(std::move(*old));
        delete old;
    };
    rows_ = {new std::vector<ReportTableRow>(std::move(all)), free};
}

ListColumn cellsAt(size_t place, bool isNumeric) {
    ListColumn column{.key = QString::number(place),
                      .cell =
                          [place](const ReportTableRow& row) {
                              const ReportCell& cell = row.cells[place];
                              const bool isBadge = cell.tone != Tone::none;
                              // A cell with a tone is a badge and keeps its tone even around a
                              // dash; a dash without one is shown plain.
                              const bool isKnown = isBadge || cell.text != unknownText;
                              return TextCell{.text = cell.text,
                                              .tone = isKnown ? cell.tone : Tone::plain,
                                              .badge = isBadge};
                          },
                      .growth = place == 0  ? 4
                                : isNumeric ? 2
                                            : 3};
    if (isNumeric) column.number = [place](const ReportTableRow& row) { return row.cells[place].value; };
    return column;
}

const Product* productOf(const ReportInputs& inputs, const QString& id) {
    return inputs.lists.products.find(id);
}

ReportCell moneyCell(std::optional<Tugriks> amount) {
    if (!amount) return unknownText;
    return {formatMoney(*amount), double(amount->value)};
}

ReportCell moneyCell(std::optional<Hundredths> amount) {
    if (!amount) return unknownText;
    // The text keeps its decimals and the number is in full tugriks: 1250 hundredths become 12.5,
    // so they add up with whole amounts.
    return {taxText(amount), double(amount->value) / 100};
}

ReportCell countCell(std::optional<qint64> count) {
    if (!count) return unknownText;
    return {groupedDigits(*count), double(*count)};
}

ReportCell quantityCell(std::optional<Thousandths> quantity, std::optional<ItemUnit> unit) {
    if (!quantity) return unknownText;
    return {unit ? quantityText(*quantity, *unit) : formatThousandths(*quantity),
            double(quantity->value) / 1000};
}

ReportCell quantityOrDash(Thousandths quantity, std::optional<ItemUnit> unit) {
    return quantity.isZero() ? ReportCell(unknownText) : quantityCell(quantity, unit);
}

QString scopeNameOf(const ReportRow& row) {
    QString name;
    // From the narrowest scope to the widest: the first name that isn't empty wins, so a row with
    // both a cashier and a branch is named after the cashier.
    for (const char16_t* scope : {u"cashier_name", u"terminal_name", u"branch_name"}) {
        if (name.isEmpty()) name = row.attribute(QString::fromUtf16(scope));
    }
    return name.isEmpty() ? unknownText : name;
}

std::optional<Tugriks> moneyOf(const ReportRow& row, const QString& measure) {
    const auto value = row.value(measure);
    return value ? std::optional(Tugriks(*value)) : std::nullopt;
}

std::optional<qint64> countOrZero(const ReportRow& row, const QString& measure) {
    // Whether the measure is there is asked first, as value() alone can't tell a missing measure
    // from one without a value.
    return row.measure(measure) ? row.value(measure) : 0;
}

std::optional<Tugriks> moneyOrZero(const ReportRow& row, const QString& measure) {
    return row.measure(measure) ? moneyOf(row, measure) : Tugriks();
}

QString moneyText(std::optional<Tugriks> amount) {
    return amount ? formatMoney(*amount) : unknownText;
}

QString taxText(std::optional<Hundredths> amount) {
    if (!amount) return unknownText;
    // 1500 hundredths are written as 15 whole tugriks, while 1550 keep their decimals.
    return amount->value % 100 == 0 ? formatMoney(wholeTugriks(*amount)) : formatMoney(*amount);
}

QString wholeMoneyText(qint64 tugriks) {
    return formatMoney(Tugriks(tugriks));
}

QString roundedShareText(qint64 value, std::optional<qint64> total) {
    if (!total || *total < 1) return unknownText;
    return QString::number(multiplyDivide(value, 100, *total).value_or(0)) + u'%';
}

QString basisPointsText(qint64 basisPoints) {
    // The remainder is padded to two digits: 1205 gives "12.05%", not "12.5%".
    return u"%1.%2%"_s.arg(basisPoints / 100).arg(basisPoints % 100, 2, 10, QChar(u'0'));
}

qint64 shareInBasisPoints(qint64 part, qint64 whole) {
    // Cut off, not rounded: 2 of 3 give 6666, not 6667.
    return multiplyDivide(part, 10'000, whole, Rounding::towardZero).value_or(0);
}

std::optional<Tugriks> averageOf(std::optional<Tugriks> sum, std::optional<qint64> count) {
    if (!sum || !count || *count == 0) return {};
    // Adding half the count before the integer division rounds halves up: 100 over 8 gives (100 +
    // 4) / 8 = 13.
    return Tugriks((sum->value + *count / 2) / *count);
}

std::optional<Tugriks> costOf(const Product& product, const ProductList& products, Thousandths quantity) {
    const auto one = presentCost(product, products);
    if (!one) return {};
    // The quantity is in thousandths and the cost is for one unit: 1500 at a cost of 333 make
    // 499500 / 1000, cut to 499.
    const auto cost = multiplyDivide(quantity.value, one->value, 1000, Rounding::towardZero);
    return cost ? std::optional(Tugriks(*cost)) : std::nullopt;
}

KnownFigure KnownFigure::ofMeasure(const ReportRow& row, const QString& measure) {
    const auto value = row.value(measure);
    // Uncertain only when the row has the measure but no value in it; a missing measure is merely
    // unknown.
    return {value, !value && row.measure(measure)};
}

ReportMetric withFigure(ReportMetric metric, const KnownFigure& figure, const ChartFormat& write) {
    metric.value = figure.value ? write(*figure.value) : unknownText;
    if (figure.isUncertain) metric.detail = u"Тодорхойгүй"_s;
    return metric;
}

}  // namespace zeq
