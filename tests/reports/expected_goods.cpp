/*
 * Works out by plain loops what the tabs on goods, stock and suppliers should show, as texts
 * gathered in `figures_`. The methods walk the sales or moves of `books_`, add them up in maps by
 * product or supplier, then write the sums out through `row`, `figure` and `bar`. Names,
 * categories and units come from `host_`, and `tab_` says which goods are wanted. Quantities are
 * in thousandths and money in whole tugriks, but taxes are in hundredths. `isOnline_` chooses
 * between the server's way of writing an amount and the till's.
 */
#include "app/inventory/stock.h"
#include "app/inventory/supplier.h"
#include "tests/reports/expected_figures.h"
#include "tests/reports/expected_texts.h"

namespace zeq {

// Only lines whose goods the search finds are added up, `all` included, so the shares are of what
// the search leaves and not of all sales.
void ExpectedFigures::itemsSold() {
    struct Sum {
        qint64 quantity = 0, lines = 0, paid = 0;
    };
    std::map<QString, Sum> sums;
    qint64 all = 0;
    for (const PlainSale& sale : books_.sales) {
        for (const PlainLine& line : sale.lines) {
            const Product& goods = product(line.product);
            if (!tab_.finds({goods.name, goods.sku})) continue;
            sums[line.product].quantity += line.quantity;
            ++sums[line.product].lines;
            sums[line.product].paid += line.paid;
            all += line.paid;
        }
    }
    std::map<QString, qint64> categories;
    std::map<ItemUnit, qint64> units;
    for (const auto& [id, sum] : sums) {
        const Product& goods = product(id);
        QString category = dash;
        for (const ProductCategory& each : *host_.answer(CatalogCategoriesQuery{})) {
            if (each.id == goods.categoryId) category = each.name;
        }
        categories[category] += sum.paid;
        units[goods.unit] += sum.quantity;
        // The share in hundredths of a percent, cut and not rounded: 1 of 3 gives 3333, written
        // "33.33%". The remainder is padded to two digits, so 305 becomes "3.05%" and not "3.5%".
        // With nothing paid it is 0, which also avoids a division by zero.
        const qint64 part = all ? sum.paid * 10'000 / all : 0;
        row({goods.name, category, sold(goods, sum.quantity), count(sum.lines),
             u"%1.%2%"_s.arg(part / 100).arg(part % 100, 2, 10, QChar(u'0')), money(sum.paid)});
    }
    moneyBars(u"goods-by-category"_s, categories);
    figure(u"goods-sold-total"_s, QString::number(sums.size()) + u" төрөл"_s);
    for (const auto& [unit, quantity] : units) {
        const QString text = quantityText(Thousandths(quantity), unit);
        if (unit == ItemUnit::piece) figure(u"Ширхэг"_s, formatThousandths(Thousandths(quantity)));
        if (unit == ItemUnit::kilogram) figure(u"Жин"_s, text);
        if (unit == ItemUnit::litre) figure(u"Литр"_s, text);
    }
}

// `flow` is 1 or -1, so multiplying by it both picks the direction and makes the amounts positive:
// a move of -2000 counts as 2000 outbound and is left out inbound.
void ExpectedFigures::stockFlow(Flow flow) {
    std::map<QString, std::map<QString, qint64>> sums;
    const QString storage = tab_.choices.value(u"storage"_s), source = tab_.choices.value(u"source"_s);
    for (const PlainMove& move : books_.moves) {
        const Product& goods = product(move.product);
        if (move.quantity * flow > 0 && (storage.isEmpty() || move.storage == storage) &&
            (source.isEmpty() || move.source == source) && tab_.finds({goods.name, goods.sku}))
            sums[move.product][move.source] += move.quantity * flow;
    }
    for (auto& [id, moved] : sums) {
        const Product& goods = product(id);
        // Looking up a reason that is absent adds it with 0, which leaves the total as it was. The
        // total takes in reasons that have no column of their own, too.
        const qint64 corrected = moved[u"adjustment"_s] + moved[u"recount"_s];
        qint64 total = 0;
        for (const auto& [reason, quantity] : moved)
            total += quantity;
        QStringList cells{goods.name, goods.sku};
        for (const QString& reason : flow == inbound ? QStringList{u"receipt"_s, u"transfer"_s, u"order"_s}
                                                     : QStringList{u"order"_s, u"transfer"_s})
            cells += sold(goods, moved[reason]);
        row(cells + QStringList{sold(goods, corrected), sold(goods, total),
                                goods.cost ? money(costOf(goods, total)) : dash});
    }
}

namespace {

/// What was sold of a supplier's goods.
struct Supplied {
    qint64 sales = 0, net = 0, cost = 0;
};

}  // namespace

void ExpectedFigures::suppliersOverview() {
    // The table's rows, added up; the bars are its columns.
    suppliers();
    // Takes the rows out and leaves `figures_` empty, so the table itself isn't expected on this
    // tab. `suppliers` must run first, and nothing else may be written before this line, or it
    // would be read as a row.
    const Figures rows = std::exchange(figures_, {});
    Supplied all;
    const auto amountOf = [](const QString& text) {
        // Keeps digits and the hyphen: "1 200 ₮" reads as 1200. A dash cell leaves an empty text,
        // which reads as 0, so the net column adds up to nothing for the till. The totals are sums
        // of rounded rows: nets of 0.50 and 0.50 make 2, not 1.
        return QString(text).remove(QRegularExpression(u"[^0-9-]"_s)).toLongLong();
    };
    for (const QString& each : rows) {
        const QStringList cells = each.split(u" | "_s);
        all.sales += amountOf(cells[1]);
        all.net += amountOf(cells[2]);
        all.cost += amountOf(cells[3]);
        bar(u"suppliers-overview-sales"_s, cells[0], amountOf(cells[1]), cells[1]);
        bar(u"suppliers-overview-margin"_s, cells[0], amountOf(cells[4]), cells[4]);
    }
    figure(u"suppliers-sales"_s, money(all.sales));
    figure(u"suppliers-net"_s, isOnline_ ? money(all.net) : dash);
    figure(u"suppliers-cost"_s, money(all.cost));
    figure(u"suppliers-margin"_s, money((isOnline_ ? all.net : all.sales) - all.cost));
}

void ExpectedFigures::suppliers() {
    std::map<QString, Supplied> sums;
    std::map<QString, qint64> quantities;
    for (const PlainSale& sale : books_.sales) {
        // A receipt's tax is rounded once, its lines' taxes one by one, so the two can differ.
        // With 33.4 hundredths on each of three lines, the lines give 99 and the receipt 100: 1 is
        // missing. It starts as the whole tax, and each line takes off its own. A sale needs at
        // least one line here.
        const Taxes whole = taxesOf(sale.lines);
        qint64 missing = whole.vat + whole.city;
        const PlainLine* most = &sale.lines.front();
        for (const PlainLine& line : sale.lines) {
            const Taxes own = taxesOf(line);
            sums[supplierOf(line.product)].sales += line.paid;
            sums[supplierOf(line.product)].net += line.paid * 100 - own.vat - own.city;
            quantities[line.product] += line.quantity;
            missing -= own.vat + own.city;
            const auto rank = [](const Taxes& taxes) { return (taxes.vat > 0) + (taxes.city > 0); };
            // The line with the most kinds of tax bears the difference, and of equals the last,
            // because of `>=`.
            if (rank(own) >= rank(taxesOf(*most))) most = &line;
        }
        // What the lines' rounding missed.
        sums[supplierOf(most->product)].net -= missing;
    }
    // Cost is worked out from a product's whole quantity, since `costOf` cuts the fraction: two
    // halves at a cost of 5 would give 2 + 2, together they give 5.
    for (const auto& [id, quantity] : quantities)
        sums[supplierOf(id)].cost += costOf(product(id), quantity);
    for (const auto& [name, sum] : sums) {
        if (!findsSupplier(name)) continue;
        const qint64 net = halfUp(sum.net, 100);
        row({name, money(sum.sales), isOnline_ ? money(net) : dash, money(sum.cost),
             money((isOnline_ ? net : sum.sales) - sum.cost)});
    }
}

void ExpectedFigures::deliveries() {
    std::map<QString, std::map<QString, qint64>> received;
    for (const PlainMove& move : books_.moves) {
        if (move.source == u"receipt") received[supplierOf(move.product)][move.product] += move.quantity;
    }
    const QString chosen = tab_.choices.value(u"supplier"_s);
    for (const auto& [name, goods] : received) {
        qint64 value = 0;
        for (const auto& [id, quantity] : goods)
            value += costOf(product(id), quantity);
        // The groups go by the supplier's name but the filter holds an id, so the first product of
        // a group tells whose it is. A group exists only once a product is in it.
        const bool isChosen = chosen.isEmpty() || product(goods.begin()->first).supplierId == chosen;
        if (isChosen && findsSupplier(name))
            row({name, isOnline_ ? dash : count(qint64(goods.size())), money(value)});
    }
}

void ExpectedFigures::supplierItems() {
    const QString supplier = tab_.choices.value(u"supplier"_s);
    if (supplier.isEmpty()) {
        figures_.insert(u"Нийлүүлэгч сонгоно уу."_s);
        return;
    }
    // Goes through the catalog and not the sales, so goods that neither sold nor arrived still get
    // a row.
    for (const Product& goods : *host_.answer(CatalogProductsQuery{})) {
        if (goods.supplierId != supplier || !tab_.finds({goods.name, goods.sku})) continue;
        qint64 onHand = 0, bought = 0, received = 0;
        for (const StockLevel& level : host_.answer(StockOfItemQuery{{}, goods.id}))
            onHand += level.quantity.value;
        for (const PlainSale& sale : books_.sales) {
            for (const PlainLine& line : sale.lines)
                bought += line.product == goods.id ? line.quantity : 0;
        }
        for (const PlainMove& move : books_.moves)
            received += move.product == goods.id && move.source == u"receipt" ? move.quantity : 0;
        // The server writes nothing as 0, the till what it can't have as "—".
        const auto text = [&](qint64 quantity) {
            return isOnline_ ? quantityText(Thousandths(quantity), goods.unit) : sold(goods, quantity);
        };
        // Stock of nothing is a bare "0" on the till, unlike the other two columns, where `sold`
        // writes a dash.
        row({goods.name, goods.sku, onHand || isOnline_ ? text(onHand) : u"0"_s, text(bought),
             text(received)});
    }
}

}  // namespace zeq
