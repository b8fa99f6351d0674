/*
 * Reports the taxes of the chosen days: what is owed after returns, a row for each tax, and how
 * much of the tax stands on accepted receipts. With an answer from the server, the first request
 * gives the summary and the second the accepted and other amounts. Without one, both are worked
 * out from the till's own sums, the summary by taxSummaryOf. Where the server leaves out a figure,
 * the result that depends on it becomes unknown as a whole instead of showing a part of the
 * amount.
 */
#include "app/core/text.h"
#include "app/reports/report_definition.h"
#include "app/reports/report_parts.h"
#include "app/reports/sum_writer.h"

namespace zeq {

namespace {

// The order is fixed: overview reads the tax categories as the first answer and the fiscal states
// as answer 1.
std::vector<ReportRequest> requests(const ReportTab& tab) {
    return {{.path = u"tax-categories"_s, .days = tab.days, .query = {{u"bucket"_s, u"total"_s}}},
            {.path = u"fiscal"_s, .days = tab.days}};
}

/// None: a figure is missing, and the others would tell something wrong.
std::optional<TaxSummary> serverTaxes(const ReportAnswer& answer) {
    TaxSummary summary;
    for (const ReportRow& row : answer.rows) {
        // The order of the keys below is the order of the names that the amounts are unpacked into
        // further down. All have one type, so a change in one list must be made in the other.
        std::array<Hundredths, 8> amounts;
        auto amount = amounts.begin();
        for (const char16_t* key :
             {u"tax.taxable_sales", u"tax.base", u"sales.vat", u"sales.city_tax", u"returns.taxable_sales",
              u"returns.base", u"returns.vat", u"returns.city_tax"}) {
            const auto value = row.hundredths(QString::fromUtf16(key));
            // One absent figure gives up the whole summary, including the rows already added.
            if (!value) return {};
            *amount++ = *value;
        }
        const auto& [sold, base, vat, city, returned, returnsBase, returnsVat, returnsCity] = amounts;
        // Returns count as well, so a tax that was only given back in these days still gets its
        // line.
        const bool hasVat = !vat.isZero() || !returnsVat.isZero();
        const bool hasCity = !city.isZero() || !returnsCity.isZero();
        // Goods without a code, or with neither tax in sales or returns, are untaxed. They take
        // the sales amounts and not the bases.
        if (row.attribute(u"code"_s).isEmpty() || (!hasVat && !hasCity)) {
            summary.untaxed += {.base = sold, .returnsBase = returned};
            continue;
        }
        // The base is added once for a row, even if both taxes apply. With a base of 1000 and both
        // taxes, each tax line gets 1000 and this also gets 1000, so it isn't the sum of the two
        // lines. Returns are already taken off here.
        summary.taxedBase += base - returnsBase;
        // By position: the bases of sales and returns come first, then their taxes.
        if (hasVat) summary.vat += {base, returnsBase, vat, returnsVat};
        if (hasCity) summary.cityTax += {base, returnsBase, city, returnsCity};
    }
    return summary;
}

/// The taxes on receipts that the tax service has accepted, and on all others; none: nobody knows.
struct FiledTaxes {
    std::optional<Hundredths> registered, unregistered;
};

FiledTaxes serverFiledTaxes(const ReportAnswer& answer) {
    // Both start at a known zero, so an answer without rows means no tax and not an unknown one.
    FiledTaxes taxes{Hundredths(), Hundredths()};
    for (const ReportRow& row : answer.rows) {
        // Any state other than this one, an empty one included, counts as not registered.
        auto& sum = row.attribute(u"state"_s) == u"ACCEPTED" ? taxes.registered : taxes.unregistered;
        const auto vat = row.hundredths(u"fiscal.declared_vat"_s);
        const auto city = row.hundredths(u"fiscal.declared_city_tax"_s);
        // Once a row lacks a figure, its side stays unknown: 100 + 20 gives 120, a next row
        // without VAT empties it, and later rows can't bring it back. The other side isn't
        // touched.
        sum = sum && vat && city ? std::optional(*sum + *vat + *city) : std::nullopt;
    }
    return taxes;
}

// Works out the registered part by subtraction, as the till keeps sums only for what isn't filed.
FiledTaxes tillFiledTaxes(const ReportInputs& inputs, const TaxSummary& summary) {
    const auto sumOf = [&inputs](SumTopic topic) {
        Hundredths amount;
        for (const TillSum& sum : inputs.of(topic))
            amount += sum.amount;
        return amount;
    };
    const Hundredths unfiled = sumOf(SumTopic::unfiled);
    // This takes the taxes of sales before returns, because the unfiled sums are also written from
    // sales alone. With taxes of 900 and 180, 200 unfiled and 50 corrected, 930 is registered.
    return {summary.vat.tax + summary.cityTax.tax - unfiled + sumOf(SumTopic::corrected), unfiled};
}

/// "10.5%"
QString rateText(const TaxLine& line) {
    // Without a base above zero there is no rate, and the division below would have nothing to
    // divide by.
    if (line.base <= Hundredths()) return unknownText;
    // The rate is worked out in hundredths of a percent: a tax of 210 on a base of 2000 gives
    // 1050, which is "10.5%". If the calculation gives no result, the rate is 0.
    return formatPercent(BasisPoints(multiplyDivide(line.tax.value, 10'000, line.base.value).value_or(0))) +
           u'%';
}

// A row that isn't taxed shows only its base; its rate and all its tax cells are unknown text
// instead of zero.
struct TaxRow {
    QString label;
    TaxLine line;
    bool isTaxed = true;

    ReportCell tax(Hundredths amount) const { return isTaxed ? moneyCell(amount) : ReportCell(unknownText); }
};
using TaxColumn = CellColumn<TaxRow>;

// The tax on returns is shown with its sign turned: 900 on sales and 100 on returns stand as 900
// and −100.
const std::vector<TaxColumn> taxColumns{
    {u"Татвар"_s, TaxColumn::text, [](const TaxRow& row) -> ReportCell { return row.label; }},
    {u"Хувь"_s,
     TaxColumn::number,
     [](const TaxRow& row) -> ReportCell { return row.isTaxed ? rateText(row.line) : unknownText; },
     {},
     1},
    {u"Ногдох дүн"_s, TaxColumn::money, [](const TaxRow& row) { return moneyCell(row.line.base); }},
    {u"Татварын дүн"_s, TaxColumn::money, [](const TaxRow& row) { return row.tax(row.line.tax); }},
    {u"Буцаалт"_s, TaxColumn::money, [](const TaxRow& row) { return row.tax(-row.line.returnsTax); }},
    {u"Төлөх"_s, TaxColumn::money, [](const TaxRow& row) { return row.tax(row.line.owed()); }},
};

ReportMetrics figuresOf(const std::optional<TaxSummary>& summary) {
    // The given function runs only when there is a summary, so none of them has to check. Without
    // one, every figure here is unknown.
    const auto figure = [&summary](auto amount) { return summary ? taxText(amount(*summary)) : unknownText; };
    const QString lessReturns = u"Борлуулалтын татвар, буцаалтынх хассан."_s;
    return {
        {{.id = u"owed"_s,
          .label = u"Төлөх татвар"_s,
          .value = figure([](const TaxSummary& sum) { return sum.vat.owed() + sum.cityTax.owed(); }),
          .explanation = u"НӨАТ ба НХАТ, буцаалтын татвар хассан."_s,
          .highlighted = true},
         {.id = u"vat"_s,
          .label = u"НӨАТ"_s,
          .value = figure([](const TaxSummary& sum) { return sum.vat.owed(); }),
          .explanation = lessReturns},
         {.id = u"city-tax"_s,
          .label = u"НХАТ"_s,
          .value = figure([](const TaxSummary& sum) { return sum.cityTax.owed(); }),
          .explanation = lessReturns},
         {.id = u"taxed-base"_s,
          .label = u"Татвар ногдох дүн"_s,
          .value = figure([](const TaxSummary& sum) { return sum.taxedBase; }),
          .explanation = u"Татвартай мөрүүдийн татваргүй дүн."_s},
         {.id = u"untaxed"_s,
          .label = u"Татваргүй дүн"_s,
          .value = figure([](const TaxSummary& sum) { return sum.untaxed.base - sum.untaxed.returnsBase; }),
          .explanation = u"Татвар ногдохгүй мөрүүдийн дүн."_s}},
        true};
}

ReportContent overview(const ReportInputs& inputs) {
    const ReportAnswer* answer = inputs.answer();
    // The till's summary always has a value; only the server's can be none.
    const auto summary =
        answer ? serverTaxes(*answer) : std::optional(taxSummaryOf(inputs.of(SumTopic::taxes)));
    // Both amounts start unknown. They stay so if the first answer is there and the second isn't,
    // since the till's sums aren't mixed with the server's.
    FiledTaxes filed;
    if (!answer)
        filed = tillFiledTaxes(inputs, *summary);
    else if (inputs.answer(1))
        filed = serverFiledTaxes(*inputs.answer(1));

    // Without a summary the table has no rows. With one it has all three, even if their amounts
    // are zero.
    std::vector<TaxRow> taxes;
    if (summary)
        taxes = {{u"НӨАТ"_s, summary->vat},
                 {u"НХАТ"_s, summary->cityTax},
                 {u"Татваргүй"_s, summary->untaxed, false}};
    const ReportTable table = tableOf({.name = reportKey(u"tax", u"overview") + u"-taxes"_s,
                                       .emptyText = u"Энэ хугацаанд татвартай борлуулалт алга."_s},
                                      taxColumns, taxes);
    return {.sections = {figuresOf(summary), ReportTitle{u"Татвараар"_s}, table,
                         ReportTitle{u"И-баримтад бүртгэгдсэн татвар"_s},
                         ReportMetrics{{{.id = u"registered"_s,
                                         .label = u"Бүртгэгдсэн"_s,
                                         .value = taxText(filed.registered),
                                         .explanation = u"И-баримт баталгаажуулсан баримтын татвар."_s},
                                        {.id = u"unregistered"_s,
                                         .label = u"Бүртгэгдээгүй"_s,
                                         .value = taxText(filed.unregistered),
                                         .explanation = u"Баталгаажаагүй баримтын татвар."_s}},
                                       true}}};
}

}  // namespace

// The till needs all three topics: the taxes for the summary, and the unfiled and corrected sums
// for the registered amount. The tab loads no lists, as the tax sums already carry everything the
// rows need.
ReportDefinition taxReport() {
    return {u"reports.tax"_s,
            u"tax"_s,
            {{.slug = u"overview"_s,
              .title = u"Тойм"_s,
              .requests = requests,
              .topics = {SumTopic::taxes, SumTopic::unfiled, SumTopic::corrected},
              .content = overview}}};
}

}  // namespace zeq
