/*
 * Builds the body of a count's paper as parts that the page layout keeps whole: a table head, one
 * part for each line, and the signatures. A result also gets totals and, if there are any, the
 * codes that weren't known. Three tables with their own columns share one way of setting rows, and
 * the cell texts are made in column order, so columns and cells must be changed together.
 */
#include "app/counts/count_sheet_table.h"

#include "app/core/text.h"

namespace zeq {

using namespace sheet_colours;

PaperText sheetText(const QString& text, double size, TextWeight weight) {
    return {.text = text, .size = size, .weight = weight, .colour = ink};
}

namespace {

// `width` is in points for a fixed column and a proportion of the remaining room for a share.
// `figures` sets a column to the right.
struct Column {
    const char16_t* title;
    double width;
    PaperCell::Width kind = PaperCell::share;
    bool figures = false;
};
constexpr Column countColumns[] = {
    {u"№", 24, PaperCell::fixed, true}, {u"Бараа", 3.2},   {u"Код", 1.6},
    {u"Нэгж", 34, PaperCell::fixed},    {u"Тоолсон", 1.1}, {u"Тайлбар", 1.6},
};
constexpr Column resultColumns[] = {
    {u"№", 24, PaperCell::fixed, true},
    {u"Бараа", 3.4},
    {u"Код", 1.5},
    {u"Эхний үлдэгдэл", 1.0, PaperCell::share, true},
    {u"Орлого", 0.9, PaperCell::share, true},
    {u"Зарлага", 0.9, PaperCell::share, true},
    {u"Эцсийн үлдэгдэл", 1.0, PaperCell::share, true},
    {u"Тоолсон", 0.9, PaperCell::share, true},
    {u"Зөрүү", 0.9, PaperCell::share, true},
    {u"Өртөг", 1.1, PaperCell::share, true},
    {u"Зөрүүний дүн", 1.3, PaperCell::share, true},
};
constexpr Column unknownColumns[] = {{u"Код", 160, PaperCell::fixed}, {u"Тоолсон", 80, PaperCell::fixed}};
// The index of "Зөрүү" in `resultColumns`, counted from 0. It must move along when a column is put
// before it.
constexpr int differenceColumn = 8;

/// One table's way of setting rows.
struct SheetTable {
    std::span<const Column> columns;
    double size;
    QMarginsF inset;
    double leastHeight;

    // Makes one cell for each column. Texts that are missing at the end become empty cells, so a
    // short list still gives a full row.
    PaperBlock row(const QStringList& texts) const {
        PaperBlock block{.height = leastHeight, .line = 0.5, .lineColour = muted};
        for (size_t i = 0; i < columns.size(); ++i) {
            PaperText text = sheetText(texts.value(qsizetype(i)), size);
            text.align =
                columns[i].figures ? Qt::AlignRight | Qt::AlignVCenter : Qt::AlignLeft | Qt::AlignTop;
            block.content.push_back({text, columns[i].kind, columns[i].width, inset});
        }
        return block;
    }
    PaperBlock head() const {
        QStringList titles;
        for (const Column& column : columns)
            titles << QString::fromUtf16(column.title);
        // Built as a usual row first, so the head has the same widths and insets as the rows below
        // it; then only the look of its cells is changed.
        PaperBlock block = row(titles);
        for (size_t i = 0; i < columns.size(); ++i) {
            PaperCell& cell = block.content[i];
            cell.fill = headFill;
            cell.text.size = 7.5;
            cell.text.weight = TextWeight::bold;
            cell.text.colour = accent;
            cell.text.align = (columns[i].figures ? Qt::AlignRight : Qt::AlignHCenter) | Qt::AlignVCenter;
        }
        return block;
    }
};
const SheetTable countTable{countColumns, 8.5, {4, 3, 4, 3}, 24};
const SheetTable resultTable{resultColumns, 8, {4, 2, 4, 2}, 18};
const SheetTable unknownTable{unknownColumns, 8, {5, 5, 5, 5}, 0};

// Looks the unit up in lower case, so "KG" gives "кг" as well. A unit that isn't listed is printed
// as it came.
QString unitWord(const QString& unit) {
    static const std::map<QString, QString> words{
        {u"pcs"_s, u"ш"_s},       {u"piece"_s, u"ш"_s}, {u"ш"_s, u"ш"_s},     {u"kg"_s, u"кг"_s},
        {u"kilogram"_s, u"кг"_s}, {u"l"_s, u"л"_s},     {u"litre"_s, u"л"_s}, {u"liter"_s, u"л"_s}};
    const auto found = words.find(unit.toLower());
    return found == words.end() ? unit : found->second;
}

// The last two cells stay empty to be written on by hand. No stock figure may be added here: the
// foot of this paper says that none is shown.
QStringList countCells(const StockCountLine& line, qsizetype number) {
    const QString code = line.barcode.isEmpty() ? line.sku : line.barcode + u'\n' + line.sku;
    return {QString::number(number), line.name, code, unitWord(line.unit), {}, {}};
}

// A plus stands before whole surpluses only.
QString signedText(Thousandths difference) {
    // 1500 thousandths get a plus and 500 don't, as the limit is one whole piece.
    return (difference.value >= 1000 ? u"+"_s : QString()) + formatThousandths(difference);
}

// The order is that of `resultColumns`. A dash means that nothing was counted, which is not the
// same as a counted 0; a difference, cost or value that is missing leaves its cell empty, and so
// does a value of 0.
QStringList resultCells(const StockCountLine& line, qsizetype number) {
    const Tugriks value = differenceValue(line).value_or(Tugriks());
    const auto counted = countedLeft(line);
    return {QString::number(number),
            line.name,
            line.barcode.isEmpty() ? line.sku : line.barcode,
            formatThousandths(line.opening),
            formatThousandths(line.inQuantity),
            formatThousandths(line.outQuantity),
            formatThousandths(line.closing),
            counted ? formatThousandths(*counted) : u"—"_s,
            line.difference ? signedText(*line.difference) : QString(),
            line.costAmount ? formatMoney(*line.costAmount) : QString(),
            value.isZero() ? QString() : formatMoney(value)};
}

// Sums the values of the differences by sign, so the shortage stays a negative amount: −500, +200
// and −100 give −600 short and 200 over. A line whose value isn't known adds 0, but still counts
// as different if its quantity differs.
void addTotals(std::vector<SheetPart>& parts, const CountSheet& sheet) {
    int different = 0;
    Tugriks shortage, surplus;
    for (const StockCountLine& line : sheet.lines) {
        if (line.difference && !line.difference->isZero()) ++different;
        const Tugriks value = differenceValue(line).value_or(Tugriks());
        (value.value < 0 ? shortage : surplus) += value;
    }
    // Eleven cells, one for each result column; the indexes below are those of the name, the cost
    // and the value of the difference.
    QStringList first(11), second(11);
    first[1] = u"Нийт: %1 бараа, %2 зөрүүтэй бараа"_s.arg(sheet.lines.size()).arg(different);
    first[9] = u"Дутсан"_s;
    first[10] = formatMoney(shortage);
    second[9] = u"Илүүдсэн"_s;
    second[10] = formatMoney(surplus);
    // Both rows go into one part, so a page break can't come between them.
    parts.push_back({{resultTable.row(first), resultTable.row(second)}, resultTable.head()});
}

void addUnknownCodes(std::vector<SheetPart>& parts, const CountSheet& sheet) {
    PaperText heading = sheetText(u"Бүртгэлгүй код"_s, 10, TextWeight::bold);
    heading.colour = warning;
    // The heading never stands alone at the foot of a page.
    std::vector<PaperBlock> blocks{paperGap(10), paperText(heading, u"unknown-codes"_s), paperGap(4),
                                   unknownTable.head()};
    for (const UnknownCountedCode& code : sheet.unknownCodes) {
        blocks.push_back(unknownTable.row({code.code, formatThousandths(code.quantity)}));
        // In the first round `blocks` holds the four heading blocks and the row, so 5; the
        // exchange below empties it, and later rounds hold 1. The first part gets no table head to
        // repeat, since it carries its own and would show it twice on a new page.
        const bool first = blocks.size() > 1;
        parts.push_back(
            {std::exchange(blocks, {}), first ? std::nullopt : std::optional(unknownTable.head())});
    }
}

// One part without a table head, so names, rules and captions move to the next page together. The
// three rows have equally many cells and equal spacing, which keeps each rule under its role.
SheetPart signatures(bool isResult) {
    QStringList roles{u"Тоолсон"_s, u"Хянасан"_s};
    if (isResult) roles << u"Баталсан"_s;
    PaperBlock names{.spacing = 18}, rules{.spacing = 18, .height = 0.6}, captions{.spacing = 18};
    for (const QString& role : roles) {
        names.content.push_back({sheetText(role, 9, TextWeight::bold)});
        // A filled cell 0.6 high serves as the rule; its text is set tiny so that it doesn't make
        // the row higher.
        rules.content.push_back({.text = {.size = 0.1, .lineHeight = 0.1}, .fill = muted});
        captions.content.push_back({sheetText(u"Гарын үсэг / нэр"_s, 7)});
    }
    return {{paperGap(22), names, paperGap(18), rules, paperGap(2), captions}, {}};
}

}  // namespace

std::vector<SheetPart> countSheetBody(const CountSheet& sheet) {
    const bool isResult = sheet.kind == CountSheet::Kind::result;
    const SheetTable& table = isResult ? resultTable : countTable;
    // The head comes first as a part of its own, so a count without lines still shows its table.
    std::vector<SheetPart> parts{{{table.head()}, {}}};
    for (qsizetype i = 0; i < qsizetype(sheet.lines.size()); ++i) {
        const StockCountLine& line = sheet.lines[size_t(i)];
        PaperBlock row = table.row(isResult ? resultCells(line, i + 1) : countCells(line, i + 1));
        if (isResult && line.difference && line.difference->value < 0)
            row.content[differenceColumn].fill = shortage;
        // Each line carries the table head, as a page may break before any of them.
        parts.push_back({{std::move(row)}, table.head()});
    }
    if (isResult) {
        addTotals(parts, sheet);
        if (!sheet.unknownCodes.empty()) addUnknownCodes(parts, sheet);
    }
    parts.push_back(signatures(isResult));
    return parts;
}

}  // namespace zeq
