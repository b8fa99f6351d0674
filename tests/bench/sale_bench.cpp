/*
 * Times a till that holds 50 000 products and 200 discount rules while it scans barcodes and
 * completes sales. The shop is filled in a temporary folder first; then come one cold scan, a run
 * of bare barcode lookups, and a hundred rounds of ten-line sales on the same till. The order
 * matters: the cold scan has to precede whatever else reads the catalogue. In each round a sale
 * and a bare commit are timed after the same preparation, so that the two medians can be compared.
 */
#include <QTemporaryDir>
#include <algorithm>
#include <thread>

#include "tests/bench/bench.h"
#include "tests/checkout/selling_till.h"
#include "tests/support/flow.h"

namespace zeq::bench {
namespace {

constexpr int products = 50'000;
constexpr int rules = 200;

// The number is padded to twelve digits, so 7 ends in 000000000007. Rule targets are built with
// the same function, which is why they match the products.
QString productId(int number) {
    return u"018f0000-0000-7000-8000-%1"_s.arg(number, 12, 10, QChar(u'0'));
}

void fillShop(SellingTill& till) {
    till.fill();
    till.database.transaction([&] {
        for (int n = 0; n < products; ++n) {
            const QString id = productId(n);
            till.addProduct(
                id, 500 + n,
                {.categoryId = u"cat%1"_s.arg(n % 300), .taxCategoryId = u"vat"_s, .trackStock = true});
            till.database.put(
                MirrorBarcodeRow{.id = id, .productId = id, .code = u"4865%1"_s.arg(n, 9, 10, QChar(u'0'))});
        }
        // Dividing by four makes a tree below cat0: cat299 lies in cat74, that in cat18, then
        // cat4, cat1 and cat0.
        for (int n = 0; n < 300; ++n) {
            const QString id = u"cat%1"_s.arg(n);
            till.database.put(
                MirrorProductCategoryRow{.id = id,
                                         .parentId = n ? std::optional(u"cat%1"_s.arg(n / 4)) : std::nullopt,
                                         .name = id,
                                         .active = true});
        }
        for (int n = 0; n < rules; ++n) {
            const QString id = u"rule%1"_s.arg(n);
            MirrorDiscountRuleRow rule{
                .id = id, .name = id, .kind = u"percent"_s, .percentBp = BasisPoints(100)};
            rule.targetType = n % 2 ? u"category"_s : u"product"_s;
            // A category, or fifty products: few rules fit any one product.
            QStringList targets{u"\"cat%1\""_s.arg(n)};
            // An even rule takes a block of fifty products of its own: rule 2 gets products 100 to
            // 149. The last one, rule 198, ends at 9949, well within the products.
            for (int target = 0; target < 50 && n % 2 == 0; ++target)
                targets.push_back(u"\"%1\""_s.arg(productId(n * 50 + target)));
            rule.targetIds = u'[' + targets.join(u',') + u']';
            rule.active = true;
            till.database.put(rule);
        }
    });
}

// The list comes by value, so sorting leaves the caller's order alone. It must not be empty; of
// 100 values the one at index 50 is taken.
double median(std::vector<double> seconds) {
    std::sort(seconds.begin(), seconds.end());
    return seconds[seconds.size() / 2];
}

/// The last digit of a barcode, until the order has its new price.
void scan(SellingTill& till, int product) {
    // The code has to be padded just as in fillShop, or nothing is found and at(0) fails.
    const auto found = till.catalog.products->withCode(u"4865%1"_s.arg(product, 9, 10, QChar(u'0')));
    editOrder(till.order(), addProductToOrder, *found.at(0));
    till.price();
}

void sell(SellingTill& till) {
    std::vector<double> scans, sales, journals, commits;
    const auto fillOrder = [&](int round) {
        till.order().set({});
        for (int line = 0; line < 10; ++line)
            scans.push_back(secondsOf([&] { scan(till, (round * 7919 + line * 104'729) % products); }));
        return till.settled({.tenders = {SellingTill::cash(till.price().due)}});
    };
    constexpr auto lastMovement = "SELECT MAX(rowid) FROM local_stock_movements";
    // Customers pay seconds apart: the disk has rested, and answers later than one that is at work.
    const auto rest = [] { std::this_thread::sleep_for(20ms); };
    for (int round = 0; round < 100; ++round) {
        const auto sale = fillOrder(round);
        rest();
        sales.push_back(secondsOf([&] { waitFor(till.host.carryOut(sale)); }));
        journals.push_back(secondsOf([&] { till.database.value<qint64>(lastMovement); }));
        // The order is filled once more, so the bare commit follows the same scans and the same
        // rest as the sale did. It also doubles the samples, to 2000 scans.
        fillOrder(round);
        rest();
        commits.push_back(secondsOf([&] { till.database.put(LocalSequenceRow{u"bare"_s, round}); }));
    }
    report(u"barcode to priced order of up to 10 lines, 200 rules"_s, median(scans) * 1000, u"ms"_s,
           u"under 5 ms"_s);
    report(u"the slowest of them"_s, *std::max_element(scans.begin(), scans.end()) * 1000, u"ms"_s);
    report(u"one bare durable commit"_s, median(commits) * 1000, u"ms"_s);
    report(u"completing a sale of ten lines"_s, median(sales) * 1000, u"ms"_s,
           u"at most twice the bare commit"_s);
    report(u"its goods in the stock's journal, which nobody waits for"_s, median(journals) * 1000, u"ms"_s);
}

void run() {
    QTemporaryDir folder;
    SellingTill till(folder.filePath(u"zeq_terminal.sqlite"_s));
    fillShop(till);
    report(u"first scan after the start, 50 000 products"_s, secondsOf([&] { scan(till, 7); }) * 1000,
           u"ms"_s);

    const double lookups = secondsOf([&] {
        for (int n = 0; n < 10'000; ++n)
            till.catalog.products->withCode(u"4865%1"_s.arg(n * 7919 % products, 9, 10, QChar(u'0')));
    });
    report(u"barcode to product"_s, lookups * 1e6 / 10'000, u"µs"_s, u"well under 1000 µs"_s);

    sell(till);
}

const Topic topic("sale", run);

}  // namespace
}  // namespace zeq::bench
