/*
 * Answers the GET requests under /reports, computing the figures anew from the book for each one.
 * A typical handler reads the period and branch into a ReportWanted, walks the sales, returns or
 * stock movements that fall into it, sums them in a map by its grouping key and writes the groups
 * as Rows. reportOf wraps the rows in the common envelope, and rankedReport sorts them and cuts
 * out a portion first. Amounts of money are whole tugriks, while taxes are kept in hundredths, so
 * the two need different writers. The handlers read the book and don't write to it.
 */
#include <set>

#include "app/core/day_text.h"
#include "app/core/text.h"
#include "tests/shop/endpoints.h"
#include "tests/shop/sold.h"
#include "tests/shop/stock.h"

namespace zeq::shop {

namespace {

// A parameter that is missing and one that is blank both come back empty, so callers test
// isEmpty() for either.
QString given(const Ask& ask, const QString& key) {
    auto found = ask.query.find(key);
    return found == ask.query.end() ? QString() : found->second;
}

// Matches "q" as a part of one of the texts, ignoring case. Without "q" the search text is empty,
// which every text contains, so nothing is filtered out.
bool finds(const Ask& ask, std::initializer_list<QString> texts) {
    QString search = given(ask, u"q"_s).toLower();
    return std::ranges::any_of(texts, [&](const QString& text) { return text.toLower().contains(search); });
}

// Looks up one text field of a record by its id. With another key it also follows links, as from a
// product to its category_id. An unknown id gives an empty text, not an error.
QString nameOf(const Ask& ask, const char* kind, const QString& id, const char* key = "name") {
    const Json* record = ask.book().find(QLatin1StringView(kind), id);
    return record ? textOf(*record, key) : QString();
}

/// A row of any report, written measure by measure.
struct Row {
    // The lists "measures", "tallies" and "quantities" come into being with the first entry
    // pushed, so a row without counts has no "tallies" at all.
    Json json;

    explicit Row(const QString& key = {}, const QString& label = {}) : json{{"key", key}, {"label", label}} {}
    Row& attribute(const char* name, const QString& text) {
        json["attrs"][name] = text;
        return *this;
    }
    // Takes whole tugriks; for hundredths use tax().
    Row& money(const char* key, qint64 tugriks) {
        json["measures"].push_back({{"key", key}, {"amount", moneyJson(tugriks)}});
        return *this;
    }
    // Goes into the same "measures" list as money(), but with exponent 2: 1050 stands for 10.50
    // MNT.
    Row& tax(const char* key, qint64 hundredths) {
        json["measures"].push_back(
            {{"key", key}, {"amount", {{"amount", hundredths}, {"currency", "MNT"}, {"exponent", 2}}}});
        return *this;
    }
    Row& count(const char* key, qint64 count) {
        json["tallies"].push_back({{"key", key}, {"count", count}});
        return *this;
    }
    Row& quantity(const char* key, Thousandths quantity) {
        json["quantities"].push_back({{"key", key}, {"value", formatThousandths(quantity)}});
        return *this;
    }
};

// Puts the rows under the name that the report uses for its list and merges `more` in beside them,
// where a member of the same name would replace what is there.
Json reportOf(const char* list, Json rows, Json more = Json::object()) {
    Json report{{"coverage", {{"as_of", isoText(now())}, {"missing", Json::array()}}},
                {list, std::move(rows)}};
    report.update(more);
    return {{"report", report}};
}

/// The rows with the highest figure first, in portions of as many as were asked for.
Json rankedReport(const Ask& ask, std::vector<std::pair<qint64, Row>> rows, Json more = Json::object()) {
    // The sort has to be stable: callers that give their rows the same figure, such as 0, rely on
    // keeping the order in which they passed them.
    std::ranges::stable_sort(rows, std::greater(), [](const auto& row) { return row.first; });
    // The cursor is the index of the first row wanted, held within the list. With 5 rows and a
    // limit of 2, cursor 2 gives rows 2 and 3 and next_cursor "4"; cursor 4 gives the last row and
    // a null next_cursor. Without a limit the rest comes in one portion.
    const size_t first = std::min<size_t>(given(ask, u"cursor"_s).toULongLong(), rows.size());
    const size_t limit =
        given(ask, u"limit"_s).isEmpty() ? rows.size() : given(ask, u"limit"_s).toULongLong();
    const size_t end = std::min(first + limit, rows.size());
    Json list = Json::array();
    for (size_t i = first; i < end; ++i)
        list.push_back(std::move(rows[i].second.json));
    more["next_cursor"] = end < rows.size() ? Json(QString::number(end)) : Json();
    return reportOf("rows", list, more);
}

/// What sales and returns come to together.
struct Takings {
    // tax is in hundredths, the other amounts in whole tugriks. add() leaves returns alone: the
    // handlers add those themselves from takenBackIn.
    qint64 receipts = 0, total = 0, gross = 0, discounts = 0, returns = 0, tax = 0;

    void add(const Ask& ask, const Sold& sale) {
        ++receipts;
        total += sale.total;
        for (const SoldLine& line : sale.lines) {
            gross += line.gross;
            discounts += line.discount;
        }
        for (const ContainedTaxes& taxes : taxesIn(ask, sale.lines))
            tax += taxes.vat + taxes.cityTax;
    }
    // grand_total stays as sold, and returns come off just in the net figure: 50,000 sold and
    // 8,000 returned give 42,000. Taxes are contained in the prices, hence the zero on top.
    void writeTo(Row& row) const {
        row.count("orders.completed_count", receipts)
            .money("sales.grand_total", total)
            .money("sales.list_gross", gross)
            .money("sales.discounts", discounts)
            .money("sales.tax_on_top", 0)
            .money("sales.returns", returns)
            .money("sales.net_after_returns", total - returns)
            .tax("sales.tax", tax);
    }
};

Json sales(Ask& ask, const char*) {
    ReportWanted wanted(ask);
    const QString bucket = given(ask, u"bucket"_s);
    bool byCashier = given(ask, u"group_by"_s) == u"cashier"_s;
    // Gives the group that a sale or a return belongs to. Without a bucket the whole period is one
    // group that starts at wanted.from, and without group_by the staff part is empty, so cashiers
    // fall together.
    auto placeOf = [&](Instant time, const QString& staff) {
        Instant start = wanted.from;
        if (bucket == u"day"_s) start = startOfDay(businessDay(time));
        // The integer division drops the minutes: 875 minutes into the day give 14, so the group
        // starts 14 hours after the start of the day.
        if (bucket == u"hour"_s) start = startOfDay(businessDay(time)) + minuteOfDay(time) / 60 * 1h;
        return std::pair(start, byCashier ? staff : QString());
    };
    std::map<std::pair<Instant, QString>, Takings> groups;
    for (const Sold& sale : soldIn(ask, wanted))
        groups[placeOf(sale.time, sale.staffId)].add(ask, sale);
    // A return counts at its own time and for the cashier who took it, not for those of the sale.
    // A group can therefore have returns and no receipts.
    for (const TakenBack& back : takenBackIn(ask, wanted))
        groups[placeOf(back.time, back.staffId)].returns += back.total();
    Json rows = Json::array();
    for (const auto& [place, takings] : groups) {
        Row row;
        takings.writeTo(row);
        row.json["period"] = {{"from", isoText(place.first)}};
        if (byCashier)
            row.json["scope"] = {{"cashier_name", nameOf(ask, "staff", place.second, "display_name")}};
        rows.push_back(row.json);
    }
    return reportOf("rows", rows);
}

/// The till writes a cashier's own discount as its rate alone.
QString discountName(const QString& reason) {
    static const QRegularExpression rate(u"[0-9.]+%"_s);
    QStringList parts = reason.split(u", "_s);
    // Bare rates would otherwise make a reason each. "5%" and "10%" now fall under one name, and
    // in "Summer, 10%" just the last part is replaced. An empty reason splits into one empty part,
    // so last() has something to return.
    if (matchesWhole(rate, parts.last())) parts.last() = u"Гараар өгсөн хөнгөлөлт"_s;
    return parts.join(u", "_s);
}

// Sums discounts line by line under their reason. "tax" narrows the lines to taxed or untaxed
// products, and "q" then searches the finished reasons.
Json discounts(Ask& ask, const char*) {
    struct Given {
        qint64 lines = 0, amount = 0;
        // A set, so that an order with three discounted lines of one reason counts as three lines
        // but one receipt.
        std::set<QString> orders;
    };
    std::map<QString, Given> reasons;
    for (const Sold& sale : soldIn(ask, ReportWanted(ask)))
        for (const SoldLine& line : sale.lines) {
            const QString tax = given(ask, u"tax"_s);
            // What is free of tax has a category, too.
            const bool isTaxed = !nameOf(ask, "product", line.productId, "tax_category_id").isEmpty();
            const QString own = isTaxed ? u"taxed"_s : u"untaxed"_s;
            // Lines without a discount are left out here, before they can open a group with a zero
            // amount.
            if (line.discount <= 0 || (!tax.isEmpty() && tax != own)) continue;
            Given& reason = reasons[discountName(line.discountReason)];
            ++reason.lines;
            reason.amount += line.discount;
            reason.orders.insert(sale.orderId);
        }
    std::vector<std::pair<qint64, Row>> rows;
    for (const auto& [reason, sum] : reasons) {
        if (!finds(ask, {reason})) continue;
        Row row(reason, reason);
        row.count("discounts.line_count", sum.lines)
            .count("discounts.receipt_count", qint64(sum.orders.size()))
            .money("discounts.amount", sum.amount);
        // The till names everything that took part in one line's discount.
        if (reason.contains(u", "_s)) row.attribute("combined", u"true"_s);
        rows.emplace_back(sum.amount, row);
    }
    return rankedReport(ask, rows);
}

/// What is summed up for one product.
struct Goods {
    Thousandths quantity;
    qint64 lines = 0, paid = 0;
};
// Sums up the sales of the period by product. What was returned isn't taken off.
std::map<QString, Goods> goodsSold(const Ask& ask) {
    std::map<QString, Goods> goods;
    for (const Sold& sale : soldIn(ask, ReportWanted(ask)))
        for (const SoldLine& line : sale.lines) {
            Goods& sum = goods[line.productId];
            sum.quantity += line.quantity;
            sum.paid += line.paid;
            ++sum.lines;
        }
    return goods;
}

Json items(Ask& ask, const char*) {
    std::vector<std::pair<qint64, Row>> rows;
    qint64 total = 0;
    auto goods = goodsSold(ask);
    // Filters before the total is taken, so the shares below relate to the products found and not
    // to everything sold.
    std::erase_if(goods, [&](const auto& entry) {
        return !finds(ask, {nameOf(ask, "product", entry.first), nameOf(ask, "product", entry.first, "sku")});
    });
    for (const auto& [id, sum] : goods)
        total += sum.paid;
    for (const auto& [id, sum] : goods) {
        Row row(id, nameOf(ask, "product", id));
        // The share is in basis points of the total: 2,500 paid out of 10,000 gives 2500, which is
        // 25%. The division cuts off fractions, so the shares can add up to slightly under 10,000.
        // A total of zero gives 0 instead of a division by zero.
        row.attribute("category", nameOf(ask, "product_category", nameOf(ask, "product", id, "category_id")))
            .attribute("share_bp", QString::number(total ? sum.paid * 10'000 / total : 0))
            .quantity("qty.sold", sum.quantity)
            .count("orders.completed_count", sum.lines)
            .money("sales.grand_total", sum.paid);
        rows.emplace_back(sum.paid, row);
    }
    return rankedReport(ask, rows);
}

Json cashierDays(Ask& ask, const char*) {
    struct Day {
        Instant first, last;
        qint64 receipts = 0, total = 0;
    };
    // std::greater puts the newest day first and, within a day, the names in descending order.
    std::map<std::pair<QDate, QString>, Day, std::greater<>> days;
    for (const Sold& sale : soldIn(ask, ReportWanted(ask))) {
        Day& day = days[{businessDay(sale.time), nameOf(ask, "staff", sale.staffId, "display_name")}];
        // The first sale of a group sets `first`, and later ones just move `last`. This needs
        // soldIn to give the sales in order of time.
        if (!day.receipts++) day.first = sale.time;
        day.last = sale.time;
        day.total += sale.total;
    }
    Json rows = Json::array();
    for (const auto& [place, day] : days)
        rows.push_back(Row()
                           .attribute("day", formatSlashDate(place.first))
                           .attribute("cashier", place.second)
                           .attribute("first_sale_at", isoText(day.first))
                           .attribute("last_sale_at", isoText(day.last))
                           .count("orders.completed_count", day.receipts)
                           .money("sales.grand_total", day.total)
                           .json);
    return reportOf("rows", rows);
}

// Splits sales and returns by the combination of taxes that the lines contain, not by a product's
// category. Sums are in hundredths, to match the taxes.
Json taxCategories(Ask& ask, const char*) {
    struct Sum {
        qint64 paid = 0, vat = 0, city = 0;
        void add(const SoldLine& line, const ContainedTaxes& taxes) {
            // Brings whole tugriks to the hundredths that the taxes are in.
            paid += line.paid * 100;
            vat += taxes.vat;
            city += taxes.cityTax;
        }
    };
    // By the taxes that a line has; returns stand second.
    std::map<QString, std::pair<Sum, Sum>> codes;
    // Lines that contain neither tax gather under an empty code and still get a row.
    auto codeOf = [](const ContainedTaxes& taxes) {
        if (taxes.vat && taxes.cityTax) return u"VAT_CITY"_s;
        if (taxes.cityTax) return u"CITY"_s;
        return taxes.vat ? u"VAT"_s : QString();
    };
    ReportWanted wanted(ask);
    for (const Sold& sale : soldIn(ask, wanted)) {
        // taxes[i] belongs to sale.lines[i], so both lists must keep the same order.
        const auto taxes = taxesIn(ask, sale.lines);
        for (size_t i = 0; i < taxes.size(); ++i)
            codes[codeOf(taxes[i])].first.add(sale.lines[i], taxes[i]);
    }
    // Fills the second sum of the pair. A code that occurs in returns alone gets a row with zero
    // sales.
    for (const TakenBack& back : takenBackIn(ask, wanted))
        for (const SoldLine& line : back.lines)
            codes[codeOf(taxesIn(ask, line))].second.add(line, taxesIn(ask, line));
    Json rows = Json::array();
    for (const auto& [code, sums] : codes) {
        Row row(code, code);
        row.attribute("code", code);
        auto write = [&row](const Sum& sum, std::array<const char*, 4> keys) {
            // The base is what was paid less the taxes within it. For 11,200 tugriks with 1,000
            // VAT and 200 city tax that is 1,120,000 - 100,000 - 20,000 = 1,000,000 hundredths, or
            // 10,000 tugriks.
            row.tax(keys[0], sum.paid).tax(keys[1], sum.paid - sum.vat - sum.city);
            row.tax(keys[2], sum.vat).tax(keys[3], sum.city);
        };
        write(sums.first, {"tax.taxable_sales", "tax.base", "sales.vat", "sales.city_tax"});
        write(sums.second, {"returns.taxable_sales", "returns.base", "returns.vat", "returns.city_tax"});
        rows.push_back(row.json);
    }
    return reportOf("rows", rows);
}

/// What came back has left the receipt.
std::vector<SoldLine> linesInForce(const Sold& sale, const std::vector<TakenBack>& returns) {
    std::vector<SoldLine> lines = sale.lines;
    // taken.place is the line's index in the sale, so the copy must keep the sale's order and
    // length. A line paid with 9,000 of which 3,000 went back stays with 6,000; a full return
    // leaves 0 and doesn't remove the line.
    for (const TakenBack& back : returns)
        for (const SoldLine& taken : back.lines)
            if (back.orderId == sale.orderId) lines[taken.place].paid -= taken.paid;
    return lines;
}

// Sums the VAT and city tax of the period's sales by whether the order's receipt has been filed.
Json fiscal(Ask& ask, const char*) {
    ReportWanted wanted(ask), ever = wanted;
    // Returns are gathered without an end, because one made after the period still lowers the
    // receipt of a sale within it.
    ever.to = Instant::max();
    const auto returns = takenBackIn(ask, ever);
    std::map<QString, ContainedTaxes> states;
    for (const Sold& sale : soldIn(ask, wanted)) {
        const Json& order = needed(ask, ".order", sale.orderId);
        // Tells three cases apart: no receipt_id means not filed, a filled one means filed, and
        // one that is there but empty means that the receipt was deleted.
        const bool wasFiled = order.contains("receipt_id"), isFiled = !textOf(order, "receipt_id").isEmpty();
        // A deleted receipt declares nothing.
        if (wasFiled && !isFiled) continue;
        ContainedTaxes& state = states[isFiled ? u"ACCEPTED"_s : u"NOT_FILED"_s];
        // Returns are taken off filed receipts alone; an unfiled sale counts as it was sold. The
        // names in the brackets bind by position, so they depend on ContainedTaxes having its VAT
        // before its city tax.
        for (const auto& [vat, city] : taxesIn(ask, isFiled ? linesInForce(sale, returns) : sale.lines)) {
            state.vat += vat;
            state.cityTax += city;
        }
    }
    Json rows = Json::array();
    for (const auto& [state, sum] : states) {
        Row row;
        row.tax("fiscal.declared_vat", sum.vat).tax("fiscal.declared_city_tax", sum.cityTax);
        rows.push_back({{"state", state}, {"amounts", row.json["measures"]}});
    }
    return reportOf("submissions", rows);
}

// Lists what came in and went out by payment method, with sales on credit as a method of their own
// at the end.
Json tenders(Ask& ask, const char*) {
    struct Sum {
        qint64 count = 0, paid = 0, refunded = 0;
    };
    const ReportWanted wanted(ask);
    std::map<QString, Sum> methods;
    for (const auto& [method, amount] : moneyMovedIn(ask, wanted)) {
        Sum& sum = methods[method];
        // Adds 1 for money received and 0 for a refund. Amounts carry their sign: 20,000 and
        // -5,000 give paid 20,000, refunded 5,000 and a count of 1.
        sum.count += amount > 0;
        (amount > 0 ? sum.paid += amount : sum.refunded -= amount);
    }
    qint64 onAccount = 0;
    for (const Sold& sale : soldIn(ask, wanted))
        onAccount += sale.charge;
    Json rows = Json::array();
    // id is a Json and not a QString so that the credit row can pass null, as it has no payment
    // method behind it.
    auto add = [&rows](const Json& id, const QString& name, const QString& kind, const Sum& sum) {
        Row row;
        row.money("tenders.confirmed", sum.paid).money("refunds.confirmed", sum.refunded);
        rows.push_back({{"method_id", id},
                        {"display_name", name},
                        {"kind", kind},
                        {"measures", row.json["measures"]},
                        {"attempts", {{"key", "attempts"}, {"count", sum.count}}}});
    };
    for (const auto& [id, sum] : methods)
        add(id, nameOf(ask, "payment_method", id, "display_name"), nameOf(ask, "payment_method", id, "kind"),
            sum);
    // Left out when nothing was charged. Its count of attempts stays 0.
    if (onAccount) add(nullptr, u"Кредит"_s, u"on_account"_s, {0, onAccount, 0});
    return reportOf("methods", rows);
}

// Members.

bool isWanted(const Ask& ask, const Json& member) {
    // The tier has to match exactly, while "q" may be part of the name or the phone. Without
    // either parameter a member passes.
    QString tier = given(ask, u"tier_id"_s);
    return (tier.isEmpty() || textOf(member, "tier_id") == tier) &&
           finds(ask, {textOf(member, "name"), textOf(member, "phone")});
}

// The common beginning of a member's row, to which members and memberCredit add their own figures.
Row memberRow(const Ask& ask, const QString& id, const Json& member) {
    Row row(id, textOf(member, "name"));
    row.attribute("phone", textOf(member, "phone"))
        .attribute("tier", nameOf(ask, "member_tier", textOf(member, "tier_id")));
    return row;
}

Json members(Ask& ask, const char* kind) {
    ReportWanted wanted(ask), ever = wanted;
    ever.from = {};
    ever.to = Instant::max();
    struct Visits {
        qint64 receipts = 0, total = 0;
        Instant first, last;
    };
    std::map<QString, Visits> inPeriod, all;
    qint64 everybody = 0;
    for (const Sold& sale : soldIn(ask, ever)) {
        Visits& visits = all[sale.customerId];
        // First and last visit again depend on the sales coming in order of time.
        if (!visits.receipts++) visits.first = sale.time;
        visits.last = sale.time;
        if (!wanted.has(sale.time, sale.branchId)) continue;
        // Counts sales without a member, too, so that the members' share can be set against the
        // whole.
        everybody += sale.total;
        ++inPeriod[sale.customerId].receipts;
        inPeriod[sale.customerId].total += sale.total;
    }
    // Sales without a member were gathered under the empty id. They must go before the loop, where
    // needed() looks up a member for each id.
    inPeriod.erase(QString());
    std::vector<std::pair<qint64, Row>> rows;
    qint64 receipts = 0, total = 0, added = 0;
    for (const auto& [id, visits] : inPeriod) {
        const Json& member = needed(ask, kind, id);
        receipts += visits.receipts;
        total += visits.total;
        // Adds 1 for a member whose first visit falls into the period. Of 10 members in the period
        // with 3 of them new, the other 7 are returning.
        added += all[id].first >= wanted.from;
        // Stands after the sums, so the totals cover the period's members whatever the search or
        // tier leaves in the list.
        if (!isWanted(ask, member)) continue;
        rows.emplace_back(visits.total, memberRow(ask, id, member)
                                            .attribute("last_visit_at", isoText(all[id].last))
                                            .count("orders.completed_count", visits.receipts)
                                            .money("sales.grand_total", visits.total));
    }
    Row totals;
    totals.money("members.sales", total)
        .money("sales.grand_total", everybody)
        .count("members.new_count", added)
        .count("members.returning_count", qint64(inPeriod.size()) - added)
        .count("members.receipts", receipts);
    return rankedReport(ask, rows, {{"totals", totals.json}});
}

// Lists what members owe, the highest debt first, with what they charged and repaid in the period.
Json memberCredit(Ask& ask, const char* kind) {
    ReportWanted wanted(ask);
    std::map<QString, std::pair<qint64, qint64>> moved;
    for (const auto& [id, entry] : ask.book().rows(u".loan_entry"_s)) {
        Instant time = parseIso(textOf(entry, "occurred_at")).value_or(Instant());
        // Passes the wanted branch itself, so the entry is judged by its time alone.
        if (!wanted.has(time, wanted.branchId)) continue;
        auto& [charged, repaid] = moved[textOf(entry, "customer_id")];
        if (textOf(entry, "entry_type") == u"sale"_s) charged += moneyOf(entry, "amount");
        // Repayments are subtracted because their amounts are negative in the book: -30,000 adds
        // 30,000 to repaid.
        if (textOf(entry, "entry_type") == u"repayment"_s) repaid -= moneyOf(entry, "amount");
    }
    std::vector<std::pair<qint64, Row>> rows;
    qint64 allCharged = 0, allRepaid = 0;
    for (const auto& [id, member] : ask.book().rows(QLatin1StringView(kind))) {
        const Json* balance = ask.book().find(u"customer_loan_balance"_s, id);
        // Creates a pair of zeros for a member without entries in the period.
        const auto& [charged, repaid] = moved[id];
        // Added before the filter below, so the totals cover the members left out of the list as
        // well.
        allCharged += charged;
        allRepaid += repaid;
        qint64 owed = balance ? integerOf(*balance, "balance_minor") : 0;
        bool mayOwe = balance && balance->value("loan_enabled", false);
        // Leaves out members who may not buy on credit, owe nothing and had no movement. One who
        // lost the right to credit but still owes stays in the list.
        if ((!mayOwe && !owed && !charged && !repaid) || !isWanted(ask, member)) continue;
        Row row = memberRow(ask, id, member);
        qint64 limit = balance ? integerOf(*balance, "credit_limit_minor") : 0;
        // A limit of 0 means that there is none, which is also what a member without a balance
        // record shows.
        row.attribute("unlimited", limit ? u"false"_s : u"true"_s)
            .money("loans.balance", owed)
            .money("loans.limit", limit)
            .money("loans.charged", charged)
            .money("loans.repaid", repaid);
        rows.emplace_back(owed, row);
    }
    Row totals;
    totals.money("loans.charged", allCharged).money("loans.repaid", allRepaid);
    return rankedReport(ask, rows, {{"totals", totals.json}});
}

// Stock and suppliers.

qint64 valueOf(const Ask& ask, const QString& productId, Thousandths quantity) {
    // The quantity is in thousandths, hence the division: 2.5 pieces at a cost of 1,200 are 2500 *
    // 1200 / 1000 = 3,000. Uses the cost that the product has now, and an unknown product is worth
    // 0.
    const Json* product = ask.book().find(u"product"_s, productId);
    return product ? quantity.value * integerOf(*product, "cost_amount") / 1000 : 0;
}

struct Moved {
    QString storage, source;
    // Positive for goods that came in, negative for goods that left.
    Thousandths delta;
};
// Gathers the period's stock movements by product, for the reports on flow and suppliers.
std::map<QString, std::vector<Moved>> movedStock(const Ask& ask) {
    ReportWanted wanted(ask);
    std::map<QString, std::vector<Moved>> products;
    for (const auto& [id, entry] : ask.book().rows(u".movement"_s)) {
        QString storage = textOf(entry, "storage_id");
        Instant time = parseIso(textOf(entry, "occurred_at")).value_or(Instant());
        // A movement names just its storage, so its branch is found through that. A time that
        // can't be read counts as the default Instant.
        if (!wanted.has(time, nameOf(ask, "storage", storage, "branch_id"))) continue;
        Millionths delta = parseDecimalMillionths(textOf(entry, "delta")).value_or(Millionths());
        products[textOf(entry, "product_id")].push_back(
            {storage, textOf(entry, "source_type"), toThousandths(delta)});
    }
    return products;
}

// Shows for each product what came in or what went out, by source. A direction other than "in"
// means out.
Json stockFlow(Ask& ask, const char*) {
    bool in = given(ask, u"direction"_s) == u"in"_s;
    std::vector<std::pair<qint64, Row>> rows;
    for (const auto& [id, moves] : movedStock(ask)) {
        std::map<QString, Thousandths> sources;
        Thousandths total;
        for (const Moved& move : moves) {
            QString storage = given(ask, u"storage_id"_s), source = given(ask, u"source_type"_s);
            // Keeps the movements of the direction asked for, then those of the storage and source
            // if these were given.
            if ((move.delta.value > 0) != in || (!storage.isEmpty() && move.storage != storage) ||
                (!source.isEmpty() && move.source != source))
                continue;
            // Turns the sign for goods going out, so both directions show positive quantities:
            // movements of -2, +5 and -1 give 3 out or 5 in.
            sources[move.source] += in ? move.delta : -move.delta;
            total += in ? move.delta : -move.delta;
        }
        QString name = nameOf(ask, "product", id), sku = nameOf(ask, "product", id, "sku");
        if (total.isZero() || !finds(ask, {name, sku})) continue;
        Row row(id, name);
        row.attribute("sku", sku);
        // Names the sources one by one so that the rows have the same columns, with zero where
        // nothing moved. A source outside this list shows in the total alone.
        for (const char* source : {"receipt", "transfer", "order", "adjustment", "recount"})
            row.quantity((QByteArray("qty.") + source).constData(), sources[QLatin1StringView(source)]);
        row.quantity("qty.total", total).money("stock.value_estimate", valueOf(ask, id, total));
        rows.emplace_back(0, row);
    }
    // Sorted by name here; the equal figure of 0 lets rankedReport keep this order.
    std::ranges::sort(rows, {}, [](const auto& row) { return textOf(row.second.json, "label"); });
    return rankedReport(ask, rows);
}

// Compares suppliers either by the sales of their goods or, with view=receipts, by the value of
// the goods received. Products without a supplier gather under an empty id.
Json suppliers(Ask& ask, const char* kind) {
    struct Sum {
        qint64 sales = 0, net = 0, cost = 0, received = 0;
    };
    std::map<QString, Sum> sums;
    std::map<QString, qint64> hundredths;
    for (const Sold& sale : soldIn(ask, ReportWanted(ask))) {
        const auto taxes = taxesIn(ask, sale.lines);
        for (size_t i = 0; i < taxes.size(); ++i) {
            const QString supplier = nameOf(ask, "product", sale.lines[i].productId, "supplier_id");
            sums[supplier].sales += sale.lines[i].paid;
            // Collected in hundredths over the whole period and turned into tugriks once per
            // supplier, so that no fraction is lost line by line.
            hundredths[supplier] += sale.lines[i].paid * 100 - taxes[i].vat - taxes[i].cityTax;
        }
    }
    for (const auto& [supplier, amount] : hundredths)
        sums[supplier].net = multiplyDivide(amount, 1, 100).value_or(0);
    for (const auto& [id, goods] : goodsSold(ask))
        sums[nameOf(ask, "product", id, "supplier_id")].cost += valueOf(ask, id, goods.quantity);
    bool receipts = given(ask, u"view"_s) == u"receipts"_s;
    if (receipts) {
        // The sales figures are dropped along with their suppliers, so this view lists just those
        // whose goods had a receipt movement.
        sums.clear();
        for (const auto& [id, moves] : movedStock(ask))
            for (const Moved& move : moves)
                if (move.source == u"receipt"_s)
                    sums[nameOf(ask, "product", id, "supplier_id")].received += valueOf(ask, id, move.delta);
    }
    Sum all;
    std::vector<std::pair<qint64, Row>> rows;
    auto write = [](Row& row, const Sum& sum) {
        row.money("sales.grand_total", sum.sales)
            .money("supplier.net_sales", sum.net)
            .money("items.cost_estimate", sum.cost)
            .money("supplier.margin_estimate", sum.net - sum.cost);
    };
    for (const auto& [id, sum] : sums) {
        Row row(id, nameOf(ask, kind, id));
        if (!finds(ask, {textOf(row.json, "label")})) continue;
        receipts ? void(row.money("stock.value_estimate", sum.received)) : write(row, sum);
        rows.emplace_back(receipts ? sum.received : sum.sales, row);
        // Reached just by the rows that the search found, so these totals follow the list, unlike
        // those of the members' reports.
        all = {all.sales + sum.sales, all.net + sum.net, all.cost + sum.cost, 0};
    }
    Row totals;
    write(totals, all);
    return rankedReport(ask, rows, {{"totals", totals.json}});
}

// Starts from the supplier's products and not from the sales, so goods that neither sold nor moved
// are listed with zeros.
Json supplierItems(Ask& ask, const char*) {
    auto sold = goodsSold(ask);
    auto moved = movedStock(ask);
    std::vector<std::pair<qint64, Row>> rows;
    for (const auto& [id, product] : ask.book().rows(u"product"_s)) {
        if (textOf(product, "supplier_id") != given(ask, u"supplier_id"_s) ||
            !finds(ask, {textOf(product, "name"), textOf(product, "sku")}))
            continue;
        Thousandths received, onHand;
        for (const Moved& move : moved[id])
            if (move.source == u"receipt"_s) received += move.delta;
        // Sums the stock of the product over the storages as it stands now; the period and branch
        // asked for don't narrow it.
        for (const auto& [key, level] : ask.book().rows(u"stock"_s))
            if (textOf(level, "product_id") == id)
                onHand +=
                    toThousandths(parseDecimalMillionths(textOf(level, "quantity")).value_or(Millionths()));
        Row row(id, textOf(product, "name"));
        row.attribute("sku", textOf(product, "sku"))
            .quantity("qty.on_hand", onHand)
            .quantity("qty.sold", sold[id].quantity)
            .quantity("qty.receipt", received);
        rows.emplace_back(0, row);
    }
    return rankedReport(ask, rows);
}

// The whole business.

Json coverage(Ask& ask, const char*) {
    Json tills = Json::array();
    for (const auto& [id, till] : ask.book().rows(u".till"_s)) {
        QString branch = given(ask, u"branch_id"_s);
        if (branch.isEmpty() || textOf(till, "branch_id") == branch) tills.push_back(till);
    }
    return reportOf("devices", tills);
}

// Puts the branches side by side, with a sum over the whole business.
Json consolidation(Ask& ask, const char*) {
    ReportWanted wanted(ask);
    // Drops the branch that was asked for, so that the period alone decides.
    wanted.branchId.clear();
    std::map<QString, Takings> branches;
    Takings all;
    for (const auto& [id, branch] : ask.book().rows(u"branch"_s))
        branches[id];
    for (const Sold& sale : soldIn(ask, wanted)) {
        branches[sale.branchId].add(ask, sale);
        all.add(ask, sale);
    }
    for (const TakenBack& back : takenBackIn(ask, wanted)) {
        branches[back.branchId].returns += back.total();
        all.returns += back.total();
    }
    Json rows = Json::array();
    for (const auto& [id, takings] : branches) {
        Row row(id);
        takings.writeTo(row);
        row.json["scope"] = {{"branch_name", nameOf(ask, "branch", id)}};
        rows.push_back(row.json);
    }
    // Summed from the same sales and returns as the rows, so it agrees with them.
    Row total;
    all.writeTo(total);
    return reportOf("branches", rows, {{"consolidated", total.json}});
}

/// Newest first, in portions.
Json stockMovements(Ask& ask, const char*) {
    const ReportWanted wanted(ask);
    std::vector<std::pair<QString, Row>> found;
    for (const auto& [id, entry] : ask.book().rows(u".movement"_s)) {
        const QString time = textOf(entry, "occurred_at"), product = textOf(entry, "product_id"),
                      storage = textOf(entry, "storage_id"), item = nameOf(ask, "product", product),
                      reason = textOf(entry, "reason");
        const QString source = given(ask, u"source_type"_s), place = given(ask, u"storage_id"_s);
        // The branch is compared through the storage; "q" looks at the product's name and the
        // reason of the movement.
        if (!wanted.has(*parseIso(time), nameOf(ask, "storage", storage, "branch_id")) ||
            (!place.isEmpty() && place != storage) ||
            (!source.isEmpty() && source != textOf(entry, "source_type")) || !finds(ask, {item, reason}))
            continue;
        Row row(product, item);
        row.attribute("occurred_at", time)
            .attribute("item", item)
            .attribute("storage", nameOf(ask, "storage", storage))
            .attribute("reason", reason)
            .attribute("actor", nameOf(ask, "staff", textOf(entry, "staff_id"), "display_name"))
            .quantity("qty.delta", toThousandths(quantityOf(entry, "delta")));
        // The key is the time followed by the id. Movements of the same moment thus have a fixed
        // order, and a portion neither repeats nor skips one while the book stays the same.
        found.emplace_back(time + id, std::move(row));
    }
    // Compares the times as text, which gives their true order as long as they are written in one
    // format and time zone. rankedReport can't serve here because it ranks by a number.
    std::ranges::sort(found, std::greater(), [](const auto& row) { return row.first; });
    // Works by index as in rankedReport: of 120 movements, cursor 50 and limit 50 give those from
    // 50 to 99 and next_cursor "100", and the next portion ends the list with null.
    const size_t first = given(ask, u"cursor"_s).toULongLong(), limit = given(ask, u"limit"_s).toULongLong();
    Json rows = Json::array();
    for (size_t place = first; place < std::min(first + limit, found.size()); ++place)
        rows.push_back(std::move(found[place].second.json));
    const bool hasMore = first + limit < found.size();
    return reportOf("rows", rows, {{"next_cursor", hasMore ? Json(QString::number(first + limit)) : Json()}});
}

// The last column reaches the handler as `kind`. It is filled in for the three handlers that read
// it; the others name their tables themselves.
constexpr Endpoint endpoints[] = {
    {"GET", "/reports/sales", "orders.read", sales},
    {"GET", "/reports/discounts", "orders.read", discounts},
    {"GET", "/reports/tenders", "orders.read", tenders},
    {"GET", "/reports/items", "reports.read", items},
    {"GET", "/reports/cashier-days", "reports.read", cashierDays},
    {"GET", "/reports/tax-categories", "tax.read", taxCategories},
    {"GET", "/reports/fiscal", "tax.read", fiscal},
    {"GET", "/reports/members", "reports.read", members, ".customer"},
    {"GET", "/reports/member-credit", "reports.read", memberCredit, ".customer"},
    {"GET", "/reports/stock-flow", "reports.read", stockFlow},
    {"GET", "/reports/stock-movements", "reports.read", stockMovements},
    {"GET", "/reports/suppliers", "reports.read", suppliers, "supplier"},
    {"GET", "/reports/supplier-items", "reports.read", supplierItems},
    {"GET", "/reports/coverage", "orders.read_all", coverage},
    {"GET", "/reports/consolidation", "orders.read_all", consolidation},
};

}  // namespace

// The span points into a constexpr array of static lifetime, so callers may keep it.
std::span<const Endpoint> reportEndpoints() {
    return endpoints;
}

}  // namespace zeq::shop
