/*
 * Works out what the tabs on payments, day closes and taxes should show. Each method adds up the
 * plain sales, returns and debts, then writes texts into `figures_`. Payments and closes count in
 * whole tugriks, while taxes count in hundredths until `tax` writes them. Payments and taxes keep
 * to `books_`, but closes takes only its days from there and finds their money in `all_`.
 */
#include "tests/reports/expected_figures.h"
#include "tests/reports/expected_texts.h"

namespace zeq {

void ExpectedFigures::payments() {
    struct Sum {
        qint64 count = 0, paid = 0, refunded = 0;
    };
    std::map<QString, Sum> methods;
    for (const PlainSale& sale : books_.sales) {
        for (const auto& [method, amount] : sale.payments) {
            ++methods[method].count;
            methods[method].paid += amount;
        }
    }
    for (const PlainDebt& entry : books_.debts) {
        if (entry.type != u"repayment") continue;
        ++methods[entry.method].count;
        // Repayments are entries below zero: one of -5 000 adds 5 000 to what was paid.
        methods[entry.method].paid -= entry.amount;
    }
    for (const PlainReturn& back : books_.returns) {
        for (const auto& [method, amount] : back.refunds)
            methods[method].refunded += amount;
    }
    qint64 net = 0, came = 0;
    for (const auto& [name, sum] : methods) {
        if (!sum.paid && !sum.refunded) continue;
        net += sum.paid - sum.refunded;
        // The whole for the shares counts only methods that kept money. With 300 by card and -100
        // in cash, the net is 200, but the card's share is 300 of 300. The bars need a second loop
        // because this sum must be complete first.
        came += std::max(sum.paid - sum.refunded, qint64(0));
        row({name, count(sum.count), money(sum.paid), sum.refunded ? money(-sum.refunded) : dash,
             money(sum.paid - sum.refunded)});
    }
    figure(u"statement-net"_s, money(net));
    for (const auto& [name, sum] : methods)
        bar(u"money-methods"_s, name, sum.paid - sum.refunded, share(sum.paid - sum.refunded, came));
}

void ExpectedFigures::closes() {
    const QString cash = u"Бэлэн мөнгө"_s;
    const auto signedMoney = [](qint64 sum) { return (sum > 0 ? u"+"_s : QString()) + money(sum); };
    for (const PlainDay& day : books_.days) {
        std::map<QString, qint64> paid;
        qint64 sold = 0, credit = 0, returned = 0, income = 0;
        for (const PlainSale& sale : all_.sales) {
            // Sales, returns and repayments belong to a close when they fall on the business day
            // it was opened on, whatever the time of closing.
            if (businessDay(sale.time) != businessDay(day.openedAt)) continue;
            sold += sale.due;
            credit += sale.credit;
            for (const auto& [method, amount] : sale.payments)
                paid[method] += amount;
        }
        // Only cash counts as income of the drawer: cash paid for sales, less cash refunds, plus
        // debts repaid in cash. `paid` itself stays as the sales made it, for the figures by
        // method below.
        income = paid[cash];
        for (const PlainReturn& back : all_.returns) {
            if (businessDay(back.time) != businessDay(day.openedAt)) continue;
            returned += paidFor(back);
            for (const auto& [method, amount] : back.refunds)
                income -= method == cash ? amount : 0;
        }
        for (const PlainDebt& entry : all_.debts) {
            const bool isCash = entry.type == u"repayment" && entry.method == cash;
            if (isCash && businessDay(entry.time) == businessDay(day.openedAt)) income -= entry.amount;
        }
        // Opening 10 000, income 50 000, 5 000 put in and 20 000 taken out make 45 000 expected.
        // If 44 500 is counted, the gap is -500: below zero is short, above is over.
        const qint64 expected = day.opening + income + day.cashIn - day.cashOut, gap = day.counted - expected;
        const QString date = formatSlashDate(businessDay(day.openedAt)), opened = clockText(day.openedAt),
                      closed = clockText(day.closedAt);
        row({date, day.closedBy, opened, closed, money(sold), signedMoney(gap)});
        // Compares addresses, so `day` must stay a reference: a copy would never be the last
        // element.
        if (&day != &books_.days.back()) continue;

        // The latest one stands beside the list.
        figure(u"day-close-net"_s, money(sold - returned));
        figure(u"Нийт борлуулалт"_s, money(sold));
        figure(u"Буцаалт"_s, money(-returned));
        figure(date, opened + u" – "_s + closed + u" · "_s + day.closedBy);
        if (gap) figures_.insert((gap < 0 ? u"Дутуу "_s : u"Илүү "_s) + money(std::abs(gap)));
        figure(u"Эхний бэлэн"_s, money(day.opening));
        figure(u"Бэлэн орлого"_s, money(income));
        figure(u"Оруулсан"_s, money(day.cashIn));
        figure(u"Гаргасан"_s, money(-day.cashOut));
        figure(u"Кассанд байх ёстой"_s, money(expected));
        figure(u"Тоолсон"_s, money(day.counted));
        figure(u"Зөрүү"_s, signedMoney(gap));
        // The label and the payment method's name differ for cash. A method nobody used still gets
        // its figure, of 0.
        for (const auto& [label, method] : {std::pair(u"Бэлэн"_s, cash),
                                            {u"Карт"_s, u"Карт"_s},
                                            {u"QPay"_s, u"QPay"_s},
                                            {u"Шилжүүлэг"_s, u"Шилжүүлэг"_s}})
            figure(label, money(paid[method]));
        if (credit) figure(u"Зээлээр"_s, money(credit));
    }
    if (books_.days.empty()) figure(u"day-close-net"_s, dash);
}

void ExpectedFigures::taxes() {
    struct Line {
        qint64 base = 0, tax = 0, returned = 0;
    };
    Line vat, city;
    qint64 taxedBase = 0, untaxed = 0, untaxedReturns = 0, registered = 0, unregistered = 0;
    const auto isTaxed = [this](const PlainLine& line) { return taxesOf(line).vat > 0; };
    for (const PlainSale& sale : books_.sales) {
        const Taxes taxes = taxesOf(sale.lines);
        // Starts below zero by the receipt's taxes, so that adding what was paid for taxed lines
        // leaves the base without tax. With 100.00 of VAT in 1 100 paid, -10 000 + 110 000 = 100
        // 000 hundredths. `withoutCity` is the part that bears VAT alone.
        qint64 base = -taxes.vat - taxes.city, withoutCity = 0;
        for (const PlainLine& line : sale.lines) {
            (isTaxed(line) ? base : untaxed) += line.paid * 100;
            if (isTaxed(line) && !taxesOf(line).city) withoutCity += line.paid * 100 - taxesOf(line).vat;
        }
        taxedBase += base;
        vat.base += base;
        vat.tax += taxes.vat;
        // Without this condition a receipt with no city tax could still leave a rounding
        // difference in the city's base, as `base` takes off the tax rounded once and
        // `withoutCity` that of each line.
        if (taxes.city) city.base += base - withoutCity;
        city.tax += taxes.city;
        // A filed receipt counts with the taxes of the goods left after returns, an unfiled one
        // with those of the whole sale.
        const Taxes declared = taxesOf(linesLeftOf(sale));
        if (sale.isFiled)
            registered += declared.vat + declared.city;
        else
            unregistered += taxes.vat + taxes.city;
    }
    for (const PlainReturn& back : books_.returns) {
        for (const auto& [place, line] : back.lines) {
            const Taxes taxes = taxesOf(line);
            if (isTaxed(line))
                taxedBase -= line.paid * 100 - taxes.vat - taxes.city;
            else
                untaxedReturns += line.paid * 100;
            vat.returned += taxes.vat;
            city.returned += taxes.city;
        }
    }
    figure(u"owed"_s, tax(vat.tax - vat.returned + city.tax - city.returned));
    figure(u"vat"_s, tax(vat.tax - vat.returned));
    figure(u"city-tax"_s, tax(city.tax - city.returned));
    figure(u"taxed-base"_s, tax(taxedBase));
    figure(u"untaxed"_s, tax(untaxed - untaxedReturns));
    figure(u"registered"_s, tax(registered));
    figure(u"unregistered"_s, tax(unregistered));
    for (const auto& [name, line] : {std::pair(u"НӨАТ"_s, vat), {u"НХАТ"_s, city}}) {
        // The rate that really came out, in hundredths of a percent: tax of 1 000 on a base of 10
        // 000 gives 1 000, ten percent. Without a base there is nothing to divide by, hence the
        // dash.
        const QString rate =
            line.base > 0 ? formatPercent(BasisPoints(halfUp(line.tax * 10'000, line.base))) + u'%' : dash;
        row({name, rate, tax(line.base), tax(line.tax), tax(-line.returned), tax(line.tax - line.returned)});
    }
    row({u"Татваргүй"_s, dash, tax(untaxed), dash, dash, dash});
}

}  // namespace zeq
