#include <cmath>

#include "app/core/day_text.h"
#include "app/core/text.h"
#include "app/reports/report_board.h"
#include "tests/reports/plain_books.h"

namespace zeq {
namespace {

using Rows = std::vector<QStringList>;

/// Each figure of a report under its key, and the rows of its table.
struct Shown {
    std::map<QString, QString> figures;
    std::map<QString, std::vector<ChartValue>> charts;
    Rows rows;

    explicit Shown(const ReportContent& content) {
        for (const ReportSection& section : content.sections)
            std::visit([this](const auto& part) { add(part); }, section);
        for (const ReportSide& side : content.side)
            std::visit([this](const auto& part) { add(part); }, side.section);
    }

  private:
    void add(const ReportTable& table) {
        for (const auto& cells : table.rows) {
            QStringList texts;
            for (const ReportCell& cell : cells)
                texts += cell.text;
            rows.push_back(texts);
        }
    }
    void add(const ReportMetrics& metrics) {
        for (const ReportMetric& metric : metrics.metrics)
            figures[metric.id] = metric.value;
    }
    void add(const ReportStrip& strip) {
        for (const FactRow& figure : strip.figures)
            figures[figure.label] = figure.value;
    }
    void add(const ReportHeadline& headline) {
        figures[headline.key] = headline.value;
        for (const FactRow& line : headline.lines)
            figures[line.label] = line.value;
    }
    void add(const ReportChart& chart) {
        charts[chart.key] = chart.values;
        for (const ColumnChartBar& bar : chart.columns)
            charts[chart.key].push_back({bar.label, bar.total()});
    }
    template <class Other>
    void add(const Other&) {}
};

QString money(qint64 amount) {
    return formatMoney(Tugriks(amount));
}

/// Everything that the reports of a period should show, worked out by plain loops.
class Expected {
  public:
    Expected(PlainBooks books, const Host& host) : books_(std::move(books)), host_(host) {
        for (const PlainSale& sale : books_.sales) {
            sold += sale.due;
            for (const PlainLine& line : sale.lines) {
                gross += line.gross;
                vat += line.vat;
                cityTax += line.cityTax;
            }
        }
        for (const PlainReturn& record : books_.returns) {
            for (const PlainLine& line : record.lines) {
                returned += line.paid;
                vat -= line.vat;
                cityTax -= line.cityTax;
            }
        }
    }

    qint64 sold = 0, gross = 0, returned = 0, vat = 0, cityTax = 0;

    std::map<QString, qint64> salesBy(const std::function<QString(const PlainSale&)>& name) const {
        std::map<QString, qint64> sums;
        for (const PlainSale& sale : books_.sales)
            sums[name(sale)] += sale.due;
        return sums;
    }
    Rows discounts() const {
        struct Sum {
            qint64 lines = 0, amount = 0;
            std::set<const PlainSale*> sales;
        };
        std::map<QString, Sum> sums;
        for (const PlainSale& sale : books_.sales) {
            for (const PlainLine& line : sale.lines) {
                for (const auto& [name, amount] : line.discounts) {
                    ++sums[name].lines;
                    sums[name].amount += amount;
                    sums[name].sales.insert(&sale);
                }
            }
        }
        Rows rows;
        for (const auto& [name, sum] : sums)
            rows.push_back(
                {name, QString::number(sum.lines), QString::number(sum.sales.size()), money(sum.amount)});
        return rows;
    }
    Rows cashiers() const {
        struct Sum {
            qint64 receipts = 0, discounts = 0, returns = 0, sales = 0;
        };
        std::map<QString, Sum> sums;
        for (const PlainSale& sale : books_.sales) {
            ++sums[sale.cashier].receipts;
            sums[sale.cashier].sales += sale.due;
            for (const PlainLine& line : sale.lines) {
                for (const auto& [name, amount] : line.discounts)
                    sums[sale.cashier].discounts += amount;
            }
        }
        for (const PlainReturn& record : books_.returns) {
            for (const PlainLine& line : record.lines)
                sums[record.cashier].returns += line.paid;
        }
        Rows rows;
        for (const auto& [name, sum] : sums) {
            const qint64 average = (sum.sales + sum.receipts / 2) / sum.receipts;
            rows.push_back({name, QString::number(sum.receipts), money(-sum.discounts), money(-sum.returns),
                            money(average), money(sum.sales)});
        }
        return rows;
    }
    Rows workDays() const {
        std::map<std::pair<QDate, QString>, std::vector<const PlainSale*>> days;
        for (const PlainSale& sale : books_.sales)
            days[{businessDay(sale.time), sale.cashier}].push_back(&sale);
        Rows rows;
        for (const auto& [place, sales] : days) {
            Instant first = Instant::max(), last{};
            qint64 sum = 0;
            for (const PlainSale* sale : sales) {
                first = std::min(first, sale->time);
                last = std::max(last, sale->time);
                sum += sale->due;
            }
            rows.push_back({formatSlashDate(place.first), place.second, clockText(first), clockText(last),
                            QString::number(sales.size()), money(sum)});
        }
        return rows;
    }
    Rows goods() const {
        struct Sum {
            qint64 quantity = 0, lines = 0, paid = 0;
        };
        std::map<QString, Sum> sums;
        qint64 all = 0;
        for (const PlainSale& sale : books_.sales) {
            for (const PlainLine& line : sale.lines) {
                sums[line.product].quantity += line.quantity;
                ++sums[line.product].lines;
                sums[line.product].paid += line.paid;
                all += line.paid;
            }
        }
        const auto& categories = *host_.answer(CatalogCategoriesQuery{});
        Rows rows;
        for (const auto& [id, sum] : sums) {
            const Product& product = *host_.answer(CatalogProductsQuery{})->find(id);
            const auto category = std::ranges::find(categories, *product.categoryId, &ProductCategory::id);
            const qint64 share = sum.paid * 10'000 / all;
            rows.push_back({product.name, category->name,
                            quantityText(Thousandths(sum.quantity), product.unit), QString::number(sum.lines),
                            u"%1.%2%"_s.arg(share / 100).arg(share % 100, 2, 10, QChar(u'0')),
                            money(sum.paid)});
        }
        return rows;
    }
    /// By the supplier's name, what was sold of its goods; and what these cost.
    std::map<QString, std::pair<qint64, qint64>> suppliers() const {
        std::map<QString, std::pair<qint64, qint64>> sums;
        std::map<QString, qint64> quantities;
        for (const PlainSale& sale : books_.sales) {
            for (const PlainLine& line : sale.lines) {
                sums[supplierOf(line.product)].first += line.paid;
                quantities[line.product] += line.quantity;
            }
        }
        for (const auto& [id, quantity] : quantities) {
            const Product& product = *host_.answer(CatalogProductsQuery{})->find(id);
            sums[supplierOf(id)].second += quantity * product.cost.value_or(Tugriks()).value / 1000;
        }
        return sums;
    }
    /// Name, receipts, sum.
    Rows members() const {
        std::map<QString, std::pair<qint64, qint64>> sums;
        for (const PlainSale& sale : books_.sales) {
            if (sale.member.isEmpty()) continue;
            ++sums[sale.member].first;
            sums[sale.member].second += sale.due;
        }
        Rows rows;
        for (const MemberProfile& member : *host_.answer(MembersQuery{})) {
            if (sums.contains(member.id))
                rows.push_back(
                    {member.name, QString::number(sums[member.id].first), money(sums[member.id].second)});
        }
        return rows;
    }
    const PlainBooks& books() const { return books_; }

  private:
    QString supplierOf(const QString& productId) const {
        const auto id = host_.answer(CatalogProductsQuery{})->find(productId)->supplierId;
        for (const Supplier& supplier : *host_.answer(SuppliersQuery{})) {
            if (supplier.id == id) return supplier.name;
        }
        return u"Нийлүүлэгчгүй"_s;
    }

    PlainBooks books_;
    const Host& host_;
};

class ReportFigures : public BusyMonth {
  protected:
    /// What the tab shows of the whole month once its figures are there.
    Shown shown(const QString& report, const QString& slug, QMap<QString, QString> choices = {}) {
        const auto& reports = reportDefinitions();
        const auto found = std::ranges::find(reports, report, &ReportDefinition::id);
        const auto tab = std::ranges::find(found->tabs, slug, &ReportTabDefinition::slug);
        ReportBoard board(till->reports(), nullptr);
        board.show(*tab, {.days = {firstDay, lastDay}, .choices = std::move(choices)});
        until([&] {
            const auto& content = *board.content();
            return content &&
                   (content->source.isEmpty() || content->source.startsWith(u"Энэ касс"_s) != isOnline);
        });
        return Shown(**board.content());
    }
    static Rows sorted(Rows rows) {
        std::ranges::sort(
            rows, [](const QStringList& a, const QStringList& b) { return a.join(u'|') < b.join(u'|'); });
        return rows;
    }
    static Rows columnsOf(const Rows& rows, std::initializer_list<int> places) {
        Rows chosen;
        for (const QStringList& row : rows) {
            QStringList cells;
            for (const int place : places)
                cells += row[place];
            chosen.push_back(cells);
        }
        return chosen;
    }

    void compare(const Expected& expected);
    void compareFinance(const Expected& expected);
    void compareMoney(const Expected& expected);
    void compareTaxes(const Expected& expected);
    void compareStock();
    void compareCredit(const Expected& expected);

    bool isOnline = true;
};

void ReportFigures::compareFinance(const Expected& expected) {
    const Shown overview = shown(u"finance"_s, u"overview"_s);
    const qint64 receipts = qint64(expected.books().sales.size());
    EXPECT_EQ(overview.figures.at(u"statement-net-income"_s), money(expected.sold - expected.returned));
    EXPECT_EQ(overview.figures.at(u"Нийт үнэ"_s), money(expected.gross));
    EXPECT_EQ(overview.figures.at(u"Хөнгөлөлт"_s), money(expected.sold - expected.gross));
    EXPECT_EQ(overview.figures.at(u"Буцаалт"_s), money(-expected.returned));
    EXPECT_EQ(overview.figures.at(u"Баримт"_s), QString::number(receipts));
    EXPECT_EQ(overview.figures.at(u"Дундаж баримт"_s), money((expected.sold + receipts / 2) / receipts));
    const auto drawn = [&overview](const QString& chart) {
        std::map<QString, qint64> values;
        for (const ChartValue& value : overview.charts.at(chart)) {
            if (value.value) values[value.label] = value.value;
        }
        return values;
    };
    EXPECT_EQ(drawn(u"finance-overview-trend"_s), expected.salesBy([](const PlainSale& sale) {
        return businessDay(sale.time).toString(u"MM/dd"_s);
    }));
    EXPECT_EQ(drawn(u"finance-overview-hours"_s),
              expected.salesBy([](const PlainSale& sale) { return clockText(sale.time).left(3) + u"00"_s; }));
}

void ReportFigures::compareMoney(const Expected& expected) {
    std::map<QString, std::pair<qint64, qint64>> methods;
    for (const PlainSale& sale : expected.books().sales) {
        for (const auto& [method, amount] : sale.payments)
            methods[method].first += amount;
    }
    if (isOnline) {
        for (const auto& [id, payment] : server.cafe().book.rows(u".payment"_s)) {
            const Json& method =
                *server.cafe().book.find(u"payment_method"_s, shop::textOf(payment, "method_id"));
            methods[shop::textOf(method, "display_name")].second += shop::integerOf(payment, "refunded");
        }
    } else {
        for (const PlainReturn& record : expected.books().returns) {
            for (const auto& [method, amount] : record.refunds)
                methods[method].second += amount;
        }
        for (const MemberProfile& member : *till->host().answer(MembersQuery{})) {
            for (const LoanEntry& entry : till->members().credit().entriesOf(member.id)) {
                if (entry.type == LoanEntryType::repayment)
                    methods[entry.methodName].first -= entry.amount.value;
            }
        }
    }
    Rows rows;
    for (const auto& [name, sums] : methods) {
        const auto& [paid, refunded] = sums;
        rows.push_back({name, money(paid), refunded ? money(-refunded) : u"—"_s, money(paid - refunded)});
    }
    EXPECT_EQ(sorted(columnsOf(shown(u"money"_s, u"payments"_s).rows, {0, 2, 3, 4})), sorted(rows));
}

void ReportFigures::compareTaxes(const Expected& expected) {
    const Shown taxes = shown(u"tax"_s, u"overview"_s);
    // Each line and each sale may be rounded apart: a hundredth of a tugrik at most.
    const auto expectNear = [&taxes](const QString& figure, qint64 hundredths) {
        const QString digits = QString(taxes.figures.at(figure)).remove(QRegularExpression(u"[^0-9.-]"_s));
        EXPECT_NEAR(digits.toDouble(), double(hundredths) / 100, 3) << figure.toStdString();
    };
    expectNear(u"vat"_s, expected.vat);
    expectNear(u"city-tax"_s, expected.cityTax);
    expectNear(u"owed"_s, expected.vat + expected.cityTax);
    expectNear(u"taxed-base"_s, (expected.sold - expected.returned) * 100 - expected.vat - expected.cityTax);
    expectNear(u"untaxed"_s, 0);
    qint64 unfiled = 0, filed = 0;
    for (const PlainSale& sale : expected.books().sales) {
        for (const PlainLine& line : sale.lines)
            (sale.isFiled ? filed : unfiled) += line.vat + line.cityTax;
    }
    expectNear(u"registered"_s, filed);
    expectNear(u"unregistered"_s, unfiled);
}

/// The movements themselves, from whoever has them: product, source and thousandths.
void ReportFigures::compareStock() {
    std::vector<std::tuple<QString, QString, qint64>> moves;
    if (isOnline) {
        for (const auto& [id, move] : server.cafe().book.rows(u".movement"_s))
            moves.emplace_back(shop::textOf(move, "product_id"), shop::textOf(move, "source_type"),
                               std::llround(shop::textOf(move, "delta").toDouble() * 1000));
    } else {
        for (const auto& row : till->database().all<LocalStockMovementRow>())
            moves.emplace_back(row.itemId, row.source, row.delta.value);
    }
    for (const bool isInbound : {true, false}) {
        std::map<QString, qint64> totals;
        for (const auto& [product, source, delta] : moves) {
            EXPECT_EQ(source, u"order");
            if ((delta > 0) == isInbound) totals[product] += std::abs(delta);
        }
        Rows rows;
        for (const auto& [id, quantity] : totals) {
            const Product& product = *till->host().answer(CatalogProductsQuery{})->find(id);
            const QString text = quantityText(Thousandths(quantity), product.unit);
            rows.push_back({product.name, text, text, money(quantity * product.cost->value / 1000)});
        }
        const auto places =
            isInbound ? std::initializer_list<int>{0, 4, 6, 7} : std::initializer_list<int>{0, 2, 5, 6};
        const Rows found = shown(u"goods"_s, isInbound ? u"stockIn"_s : u"stockOut"_s).rows;
        EXPECT_EQ(sorted(columnsOf(found, places)), sorted(rows));
    }
}

void ReportFigures::compareCredit(const Expected& expected) {
    std::map<QString, std::pair<qint64, qint64>> changes;
    qint64 given = 0, repaid = 0;
    for (const PlainSale& sale : expected.books().sales) {
        if (sale.credit) changes[sale.member].first += sale.credit;
        given += sale.credit;
    }
    for (const MemberProfile& member : *till->host().answer(MembersQuery{})) {
        for (const LoanEntry& entry : till->members().credit().entriesOf(member.id)) {
            if (entry.type != LoanEntryType::repayment) continue;
            changes[member.id].second -= entry.amount.value;
            repaid -= entry.amount.value;
        }
    }
    EXPECT_GT(repaid, 0);
    const Shown overview = shown(u"members"_s, u"overview"_s);
    EXPECT_EQ(overview.figures.at(u"members-charged"_s), money(given));
    EXPECT_EQ(overview.figures.at(u"members-repaid"_s), money(repaid));
    Rows rows;
    const auto debts = till->host().answer(MemberDebtsQuery{});
    for (const MemberProfile& member : *till->host().answer(MembersQuery{})) {
        if (!member.loanEnabled) continue;
        const auto text = [this](qint64 sum) { return sum || isOnline ? money(sum) : u"—"_s; };
        const auto debt = debts.find(member.id);
        rows.push_back({member.name, money(debt == debts.end() ? 0 : debt->second.value),
                        money(member.creditLimit.value), text(changes[member.id].first),
                        text(changes[member.id].second)});
    }
    EXPECT_EQ(sorted(columnsOf(shown(u"members"_s, u"credit"_s).rows, {0, 3, 4, 5, 6})), sorted(rows));
}

void ReportFigures::compare(const Expected& expected) {
    compareFinance(expected);
    compareMoney(expected);
    compareTaxes(expected);
    compareStock();
    compareCredit(expected);
    EXPECT_EQ(sorted(shown(u"staff"_s, u"cashiers"_s).rows), sorted(expected.cashiers()));
    EXPECT_EQ(sorted(shown(u"staff"_s, u"workDays"_s).rows), sorted(expected.workDays()));
    EXPECT_EQ(sorted(shown(u"goods"_s, u"itemsSold"_s).rows), sorted(expected.goods()));
    EXPECT_EQ(sorted(columnsOf(shown(u"members"_s, u"purchases"_s).rows, {0, 3, 4})),
              sorted(expected.members()));
    Rows suppliers;
    for (const auto& [name, sums] : expected.suppliers())
        suppliers.push_back({name, money(sums.first), money(sums.second)});
    EXPECT_EQ(sorted(columnsOf(shown(u"suppliers"_s, u"sales"_s).rows, {0, 1, 3})), sorted(suppliers));
}

TEST_F(ReportFigures, AreThoseOfTheBooks) {
    liveThrough();
    const Instant from = startOfDay(firstDay), to = startOfDay(lastDay.addDays(1));
    {
        SCOPED_TRACE("from the server");
        const Expected expected(booksOf(server.cafe().book, from, to), till->host());
        compare(expected);
        const Shown branches = shown(u"branches"_s, u"overview"_s);
        EXPECT_EQ(branches.rows.back()[2], money(expected.sold));
        EXPECT_EQ(branches.rows.size(), 3u);
    }
    server.stop();
    isOnline = false;
    till.reset();
    openTill();
    until([&] { return till->access().staffOffered()->size() > 0; });
    signIn();
    {
        SCOPED_TRACE("from this till");
        const Expected expected(booksOf(till->database(), from, to), till->host());
        compare(expected);
        EXPECT_EQ(sorted(shown(u"finance"_s, u"discounts"_s).rows), sorted(expected.discounts()));
    }

    // Days, thirds of months and months have sums of their own: they tell the same.
    TillSums& sums = till->reports().sums();
    const auto amountsIn = [&sums](std::map<QString, qint64>& amounts, SumTopic topic, DateRange days) {
        for (const TillSum& sum : waitFor(sums.read(topic, days)))
            amounts[sum.key + sum.part] += sum.amount.value + sum.quantity.value;
    };
    for (const SumTopic topic : {SumTopic::products, SumTopic::stock, SumTopic::taxes, SumTopic::payments}) {
        std::map<QString, qint64> byDay, atOnce;
        for (QDate day = firstDay; day <= lastDay.addDays(1); day = day.addDays(1))
            amountsIn(byDay, topic, {day, day});
        amountsIn(atOnce, topic, {firstDay, lastDay.addDays(1)});
        EXPECT_FALSE(atOnce.empty());
        EXPECT_EQ(byDay, atOnce);
    }
}

}  // namespace
}  // namespace zeq
