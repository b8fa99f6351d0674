/*
 * Works out from plain books what a report tab should show, and turns a shown report into the same
 * kind of texts, so that the two multisets can be compared. figuresOf visits the report's sections
 * with Reader; ExpectedFigures cuts the books to the tab's days, and of() runs the method for that
 * tab, which adds to figures_. Names, separators and left-out bars have to agree on both sides. An
 * object is meant for one call of of(), since figures_ is not emptied there and records may be
 * erased.
 */
#include "tests/reports/expected_figures.h"

#include "app/admin/branch.h"
#include "app/inventory/supplier.h"
#include "app/sample/sample_business.h"
#include "tests/reports/expected_texts.h"

namespace zeq {

namespace {

/// Writes down what a report's content shows.
class Reader {
  public:
    explicit Reader(std::multiset<QString>& figures) : figures_(figures) {}

    // A row becomes one text in cell order, and empty cells keep their separators, so a shifted
    // column shows up as a difference.
    void operator()(const ReportTable& table) {
        for (const ReportTableRow& row : table.rows) {
            QStringList texts;
            for (const ReportCell& cell : row.cells)
                texts += cell.text;
            figures_.insert(texts.join(u" | "_s));
        }
    }
    void operator()(const ReportMetrics& metrics) {
        for (const ReportMetric& metric : metrics.metrics)
            add(metric.id, metric.value);
    }
    void operator()(const ReportStrip& strip) { addFacts(strip.figures); }
    void operator()(const ReportHeadline& headline) {
        add(headline.key, headline.value);
        addFacts(headline.lines);
    }
    void operator()(const ReportChart& chart) {
        // Bars of zero or less are left out, as in ExpectedFigures::bar; both sides must drop the
        // same ones.
        const auto bar = [&](const QString& label, qint64 value) {
            if (value > 0) add(chart.key + u' ' + label, chart.format(value));
        };
        for (const ChartValue& each : chart.values)
            bar(each.label, each.value);
        // A column counts by its total; how it is made up is not compared.
        for (const ColumnChartBar& each : chart.columns)
            bar(each.label, each.total());
    }
    void operator()(const ReportStatement& statement) {
        add(statement.title, statement.subtitle);
        if (!statement.badge.text.isEmpty()) figures_.insert(statement.badge.text);
        for (const auto* lines : {&statement.lines, &statement.moreLines}) {
            for (const auto& line : *lines)
                add(line.label, line.value);
        }
    }
    void operator()(const ReportNote& note) { figures_.insert(note.text); }
    void operator()(const ReportTitle&) {}

  private:
    void add(const QString& name, const QString& value) { figures_.insert(name + u": "_s + value); }
    void addFacts(const std::vector<FactRow>& facts) {
        for (const FactRow& fact : facts)
            add(fact.label, fact.value);
    }

    std::multiset<QString>& figures_;
};

}  // namespace

// Repeats are kept, so a figure shown twice has to be expected twice.
std::multiset<QString> figuresOf(const ReportContent& content) {
    std::multiset<QString> figures;
    Reader reader(figures);
    for (const ReportSection& section : content.sections)
        std::visit(reader, section);
    for (const ReportSide& side : content.side)
        std::visit(reader, side.section);
    return figures;
}

// books_ gets the records within the tab's days, while all_ keeps the whole, because a sale of the
// period may be returned after it. The end is the start of the day after the last and is excluded:
// 23:59 on the last day counts, the midnight after it does not.
ExpectedFigures::ExpectedFigures(const PlainBooks& books, const Host& host, ReportTab tab, bool isOnline)
    : all_(books), host_(host), tab_(std::move(tab)), isOnline_(isOnline) {
    const Instant from = startOfDay(tab_.days.start), to = startOfDay(tab_.days.end.addDays(1));
    const auto keep = [&](const auto& records, auto& kept, auto time) {
        for (const auto& record : records) {
            if (record.*time >= from && record.*time < to) kept.push_back(record);
        }
    };
    keep(all_.sales, books_.sales, &PlainSale::time);
    keep(all_.returns, books_.returns, &PlainReturn::time);
    keep(all_.debts, books_.debts, &PlainDebt::time);
    keep(all_.moves, books_.moves, &PlainMove::time);
    keep(all_.days, books_.days, &PlainDay::openedAt);
}

std::optional<ExpectedFigures::Figures> ExpectedFigures::of(const QString& tab) {
    using Me = ExpectedFigures;
    // A tab without a line here fails the test.
    static const std::map<QString, std::function<void(Me&)>> tabs{
        {u"finance-overview"_s, &Me::finance},
        {u"finance-discounts"_s, &Me::discounts},
        {u"money-payments"_s, &Me::payments},
        {u"money-closes"_s, &Me::closes},
        {u"tax-overview"_s, &Me::taxes},
        {u"goods-itemsSold"_s, &Me::itemsSold},
        {u"goods-stockIn"_s, [](Me& me) { me.stockFlow(inbound); }},
        {u"goods-stockOut"_s, [](Me& me) { me.stockFlow(outbound); }},
        {u"members-overview"_s, &Me::membersOverview},
        {u"members-purchases"_s, &Me::purchases},
        {u"members-credit"_s, &Me::credit},
        {u"members-points"_s,
         [](Me& me) { me.figures_.insert(u"Оноо сервертэй холбогдоогүй тул тайлан гарахгүй."_s); }},
        {u"suppliers-overview"_s, &Me::suppliersOverview},
        {u"suppliers-sales"_s, &Me::suppliers},
        {u"suppliers-receiving"_s, &Me::deliveries},
        {u"suppliers-items"_s, &Me::supplierItems},
        {u"staff-cashiers"_s, &Me::cashiers},
        {u"staff-workDays"_s, &Me::workDays},
        {u"branches-overview"_s, &Me::branches},
        {u"branches-tills"_s, &Me::tills},
    };
    const auto found = tabs.find(tab);
    if (found == tabs.end()) return {};
    // All others are about the till's own branch.
    const QString branch = host_.answer(CurrentBranchQuery{})->id;
    // Offline, no record is dropped by branch. Online, both sets are cut, since linesLeftOf looks
    // up returns in all_; debts, moves and days stay as they are.
    if (isOnline_ && tab != u"branches-overview") {
        const auto isElsewhere = [&](const auto& record) { return record.branch != branch; };
        for (PlainBooks* books : {&all_, &books_}) {
            std::erase_if(books->sales, isElsewhere);
            std::erase_if(books->returns, isElsewhere);
        }
    }
    found->second(*this);
    return figures_;
}

void ExpectedFigures::bar(const QString& chart, const QString& label, qint64 value, const QString& text) {
    if (value > 0) figure(chart + u' ' + label, text);
}

void ExpectedFigures::moneyBars(const QString& chart, const std::map<QString, qint64>& values) {
    for (const auto& [label, value] : values)
        bar(chart, label, value, money(value));
}

const Product& ExpectedFigures::product(const QString& id) const {
    return *host_.answer(CatalogProductsQuery{})->find(id);
}

QString ExpectedFigures::supplierOf(const QString& productId) const {
    for (const Supplier& supplier : *host_.answer(SuppliersQuery{})) {
        if (supplier.id == product(productId).supplierId) return supplier.name;
    }
    return u"Нийлүүлэгчгүй"_s;
}

bool ExpectedFigures::findsSupplier(const QString& name) const {
    // Nobody has no name to be found by.
    return tab_.finds({name == u"Нийлүүлэгчгүй" ? QString() : name});
}

// Hundredths of a tugrik, taken out of a paid amount that includes the taxes. For 11,200 paid with
// both taxes the divisor is 112, which gives 100,000 and 20,000, that is 1,000 of VAT and 200 of
// city tax.
ExpectedFigures::Taxes ExpectedFigures::taxesOf(const PlainLine& line) const {
    const QStringList& ids = product(line.product).taxCategoryIds;
    const qint64 vat = ids.contains(sample::sampleId(u"tax-vat"_s)) ? 10 : 0,
                 city = ids.contains(sample::sampleId(u"tax-city"_s)) ? 2 : 0;
    const auto part = [&](qint64 rate) { return halfUp(line.paid * 100 * rate, 100 + vat + city); };
    return {part(vat), part(city)};
}

// Rounds once, after adding, where summing the single results would round per line. Two lines of 5
// with VAT alone hold 45.45 hundredths each: rounded apart they give 90, together 91.
ExpectedFigures::Taxes ExpectedFigures::taxesOf(const std::vector<PlainLine>& lines) const {
    // In parts of a hundredth that can hold eleventh and twenty-eighth parts alike.
    constexpr qint64 parts = 110 * 112;
    Taxes sum;
    for (const PlainLine& line : lines) {
        // The rounded amounts serve only to tell which taxes apply to the line.
        const Taxes own = taxesOf(line);
        const qint64 exact = line.paid * 100 * parts / (own.city ? 112 : 110);
        if (own.vat) sum.vat += exact * 10;
        if (own.city) sum.city += exact * 2;
    }
    return {halfUp(sum.vat, parts), halfUp(sum.city, parts)};
}

// Lowers what was paid for a line by its returns, those after the period too. `place` is the
// line's index in the sale, and the other fields stay as sold.
std::vector<PlainLine> ExpectedFigures::linesLeftOf(const PlainSale& sale) const {
    std::vector<PlainLine> lines = sale.lines;
    for (const PlainReturn& back : all_.returns) {
        if (back.sale != sale.id) continue;
        for (const auto& [place, line] : back.lines)
            lines[place].paid -= line.paid;
    }
    return lines;
}

// A return counts on the day it was made, not on that of its sale, so a day can fall below zero
// and then has no bar. The hours count sales alone.
void ExpectedFigures::finance() {
    qint64 gross = 0, discounts = 0, returned = 0;
    std::map<QString, qint64> days, hours;
    for (const PlainSale& sale : books_.sales) {
        for (const PlainLine& line : sale.lines)
            gross += line.gross;
        discounts += discountOf(sale);
        days[businessDay(sale.time).toString(u"MM/dd"_s)] += sale.due;
        // Keeps the hour and the colon, so 14:35 is counted under 14:00.
        hours[clockText(sale.time).left(3) + u"00"_s] += sale.due;
    }
    for (const PlainReturn& back : books_.returns) {
        returned += paidFor(back);
        days[businessDay(back.time).toString(u"MM/dd"_s)] -= paidFor(back);
    }
    // The average receipt is taken from what was due before returns.
    const qint64 due = dueOf(books_.sales), receipts = qint64(books_.sales.size());
    figure(u"statement-net-income"_s, money(due - returned));
    figure(u"Нийт үнэ"_s, money(gross));
    figure(u"Хөнгөлөлт"_s, money(-discounts));
    figure(u"Буцаалт"_s, money(-returned));
    figure(u"Баримт"_s, count(receipts));
    figure(u"Дундаж баримт"_s, average(due, receipts));
    if (tab_.days.start != tab_.days.end) moneyBars(u"finance-overview-trend"_s, days);
    moneyBars(u"finance-overview-hours"_s, hours);
}

void ExpectedFigures::discounts() {
    // `sales` is a set, so a sale with the same discount on three lines adds three to the lines
    // but one to the sales.
    struct Sum {
        qint64 lines = 0, amount = 0;
        std::set<QString> sales;
    };
    std::map<QString, Sum> sums;
    // No choice takes all lines, `taxed` those with a tax category and another value those
    // without. This is judged line by line, so one sale can count under both.
    const QString choice = tab_.choices.value(u"tax"_s);
    for (const PlainSale& sale : books_.sales) {
        for (const PlainLine& line : sale.lines) {
            const bool isTaxed = !product(line.product).taxCategoryIds.isEmpty();
            if (!choice.isEmpty() && isTaxed != (choice == u"taxed")) continue;
            for (const auto& [name, amount] : line.discounts) {
                ++sums[name].lines;
                sums[name].amount += amount;
                sums[name].sales.insert(sale.id);
            }
        }
    }
    for (const auto& [name, sum] : sums) {
        // The server is told of several as of one.
        const QString together = name.contains(u", ") ? u" · хамт хэрэглэсэн"_s : QString();
        // The search is given the bare name, without the words added for several discounts.
        if (tab_.finds({name}))
            row({name + together, count(sum.lines), count(qint64(sum.sales.size())), money(sum.amount)});
    }
}

}  // namespace zeq
