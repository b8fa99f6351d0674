/*
 * Reads the server's JSON of a count into a sheet, lays this till's newer entries over its lines
 * and sums them up. readCountSheetJson comes first: where the server has already booked the
 * differences of a finished count, it takes them out of closing again, and countedLeft and the
 * summary build on that. No state is kept between calls. For what was counted, none and 0 stay
 * apart.
 */
#include "app/counts/stock_count_sheet.h"

#include <QHash>

#include "app/core/text.h"

namespace zeq {

namespace {

using Quantity = std::optional<Thousandths>;

/// Texts as they are, anything else as JSON writes it.
QString textOf(const Json& value) {
    if (value.is_null()) return {};
    return value.is_string() ? value.get<QString>() : jsonText(value);
}

// None for null, so that a missing cost isn't taken for 0. refuse has to throw, since the code
// after it reads the value as a float.
std::optional<qint64> wholeNumber(const Fields& fields, const char* key) {
    const Json& value = fields.member(key);
    if (value.is_null()) return {};
    if (value.is_number_integer()) return value.get<qint64>();
    // The comparison is negated so that NaN is refused as well as what is too large.
    if (!value.is_number_float() || !(std::abs(value.get<double>()) < 1e15)) fields.refuse(key);
    return qRound64(value.get<double>());
}

StockCountLine readLine(const Fields& fields, bool isFinished) {
    const auto text = [&](const char* key) { return textOf(fields.member(key)); };
    const auto quantity = [&](const char* key) { return decimalToThousandths(fields.member(key)); };
    const auto optional = [&](const char* key) {
        return fields.has(key) ? Quantity(quantity(key)) : std::nullopt;
    };
    const auto cost = wholeNumber(fields, "cost_amount");
    return {.productId = text("product_id"),
            .name = text("name"),
            .sku = text("sku"),
            .barcode = text("barcode"),
            .unit = text("unit"),
            .costAmount = cost ? std::optional(Tugriks(*cost)) : std::nullopt,
            .opening = quantity("opening"),
            .inQuantity = quantity("in"),
            .outQuantity = quantity("out"),
            .closing = quantity("closing"),
            .counted = optional("counted"),
            .mine = optional("mine"),
            .expected = quantity("expected"),
            .difference = optional("difference"),
            .moved = fields.optionalFlag("moved").value_or(false),
            .hasMovement = isFinished && fields.has("movement_id")};
}

/// A server may have put the differences of a finished count into its figures already. Most lines tell: of
/// one or the other just as many were sold since.
void takeOutDifferences(std::vector<StockCountLine>& lines) {
    // Each line votes. With 10 expected and a difference of -2, a closing of 8 speaks for booked,
    // 10 against it, and 7 for neither. A difference of 0 fits both and cancels out.
    int booked = 0;
    for (const StockCountLine& line : lines) {
        if (!line.hasMovement || !line.difference) continue;
        booked += line.closing == line.expected + *line.difference;
        booked -= line.closing == line.expected;
    }
    // A tie changes nothing, nor does an open count, whose lines have no movement. Otherwise the
    // lines without a vote are corrected, too: 7 becomes 9.
    if (booked <= 0) return;
    for (StockCountLine& line : lines)
        if (line.hasMovement && line.difference) line.closing -= *line.difference;
}

/// What the others counted of it.
Quantity countedByOthers(const StockCountLine& line) {
    if (!line.mine || !line.counted) return line.counted;
    // Equal figures mean that nobody else counted; a 0 from the others can't be told from that.
    return *line.counted == *line.mine ? std::nullopt : Quantity(*line.counted - *line.mine);
}

void layOver(StockCountLine& line, const StockCountEntry& entry) {
    // Has to come first, as it needs the server's counted and mine, which are both replaced below.
    // With 12 by all and 5 from here the others have 7; a new entry of 6 makes it 13.
    const Quantity others = countedByOthers(line);
    // Whoever counts it first fixes what is expected at the stock of now; a line counted before
    // keeps its figure.
    if (!line.counted) line.expected = line.closing;
    line.mine = entry.counted();
    line.counted.reset();
    if (others || line.mine)
        line.counted = others.value_or(Thousandths()) + line.mine.value_or(Thousandths());
    line.difference = line.counted ? Quantity(*line.counted - line.expected) : std::nullopt;
}

}  // namespace

// Goes by way of text, so that numbers and strings are read alike. 1.2345 becomes 1234
// thousandths, -1.2345 becomes -1235.
Thousandths decimalToThousandths(const Json& value) {
    return toThousandths(parseDecimalMillionths(textOf(value)).value_or(Millionths()));
}

StockCountSheet readCountSheetJson(const Json& response) {
    const Fields fields(response, {}, Fields::lenient);
    StockCountSheet sheet;
    if (const auto count = fields.optionalObject("count")) {
        // Read before the rows, which depend on the status. An unknown status leaves the default,
        // open; an unknown mode becomes none.
        sheet.status = fromWire<StockCountStatus>(textOf(count->member("status"))).value_or(sheet.status);
        sheet.mode = fromWire<StockCountMode>(textOf(count->member("mode")));
    }
    for (const Fields& row : fields.optionalObjects("rows"))
        sheet.lines.push_back(readLine(row, sheet.status == StockCountStatus::finished));
    takeOutDifferences(sheet.lines);
    for (const Fields& code : fields.optionalObjects("unknown"))
        sheet.unknown.push_back({textOf(code.member("code")), decimalToThousandths(code.member("quantity"))});
    for (const Fields& counter : fields.optionalObjects("counters"))
        sheet.counters.push_back({textOf(counter.member("id")), textOf(counter.member("name")),
                                  textOf(counter.member("kind")) == u"phone",
                                  wholeNumber(counter, "lines").value_or(0)});
    return sheet;
}

StockCountSummary summarizeCountLines(const std::vector<StockCountLine>& lines) {
    StockCountSummary summary{.total = int(lines.size())};
    for (const StockCountLine& line : lines) {
        ++(line.counted ? summary.counted : summary.uncounted);
        summary.uncountedWithStock += !line.counted && !line.closing.isZero();
        summary.moved += line.counted && line.moved;
        // What nobody found in a full count is missing, too.
        const bool differs = line.difference && !line.difference->isZero();
        summary.withDifference += differs;
        // Closing has come to just what was counted: expected 10, counted 8, closing 8. A sale of
        // 2 looks the same, so one such line proves nothing.
        summary.corrected += differs && line.closing != line.expected && line.closing == line.counted;
        // Without a known cost a difference adds nothing. Two missing at 500 each give -1000,
        // which goes into shortageValue as 1000.
        const Tugriks value = differenceValue(line).value_or(Tugriks());
        (value.value > 0 ? summary.surplusValue : summary.shortageValue) += value.value > 0 ? value : -value;
    }
    return summary;
}

// Needs at least two corrected lines that make up half of those with a difference: 5 of 10 will
// do, 4 of 10 won't.
QString countedTwiceText(const StockCountSummary& summary) {
    // One or the other was sold by just as many since: whoever counts all of it twice has several.
    if (summary.corrected < 2 || 2 * summary.corrected < summary.withDifference) return {};
    return u"%1 барааны үлдэгдлийг тоолсны дараа зассан байна. Энэ агуулахыг өөр касс тоолж дуусгасан бол "
           "цуцална уу: зөрүү хоёр дахин хасагдана."_s.arg(summary.corrected);
}

std::vector<StockCountLine> stockCountDisplayLines(const StockCount& count, const StockCountSheet& sheet) {
    std::vector<StockCountLine> lines = sheet.lines;
    if (sheet.status == StockCountStatus::finished) return lines;
    // The views point into the keys of count, which outlives the map. Of several entries with one
    // key the last wins, and a key that is no product id of the sheet adds no line.
    QHash<QStringView, const StockCountEntry*> entries;
    entries.reserve(qsizetype(count.lines.size()));
    for (const StockCountEntry& entry : count.lines)
        entries.insert(entry.key, &entry);
    for (StockCountLine& line : lines) {
        if (const StockCountEntry* entry = entries.value(line.productId)) layOver(line, *entry);
    }
    return lines;
}

// Counted 8 of 10 expected, then 3 sold: closing is 7 and the difference -2, so 5 are left.
// Without a difference it is the count itself.
std::optional<Thousandths> countedLeft(const StockCountLine& line) {
    return line.counted && line.difference ? line.closing + *line.difference : line.counted;
}

std::optional<Tugriks> differenceValue(const StockCountLine& line) {
    return line.difference && line.costAmount ? priceOf(*line.costAmount, *line.difference) : std::nullopt;
}

QString countedOfTotalText(int counted, int total) {
    return QStringLiteral("%1 / %2 тоолсон").arg(counted).arg(total);
}

QString mineQuantityText(const StockCountLine& line) {
    return line.mine ? formatThousandths(*line.mine) : QString();
}

}  // namespace zeq
