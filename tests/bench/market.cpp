/*
 * Sets up a till with a feed in the server's place, fills its catalogue straight through the
 * database and puts a window over it. Signing in and selling go through the till's own modules and
 * commands, not through clicks. The window refers to the till, so reopen() drops it before the
 * till is opened anew.
 */
#include "tests/bench/market.h"

#include "app/codes/codes.h"
#include "app/database/database.h"
#include "app/database/read_beside.h"
#include "app/database/rows/fiscal.h"
#include "app/kit/motion/motion.h"
#include "app/server/till_access.h"
#include "app/shell/ui/till_pages.h"
#include "tests/bench/bench.h"

namespace zeq::bench {

Market::Market() {
    setMotionPreferences({.animationsDisabled = true});
    feed->isOpen = false;
    // Set ahead of SetUp(), so that whatever is built there already finds the closed feed.
    http = feed;
    SetUp();
    taxService.lotteries = 1'000'000;
}

void Market::addPages() {
    addTillPages(*till, theme_, preferences_);
}

void Market::fillCatalogue() {
    Database& database = till->database();
    // Each product is a copy of this one with its own id, sku and name; without the sample,
    // value() throws.
    const MirrorProductRow sample = database.first<MirrorProductRow>("WHERE name = 'Сүүтэй цай'").value();
    database.transaction([&] {
        for (int n = 0; n < Feed::products; ++n) {
            MirrorProductRow row = sample;
            row.id = Feed::productId(n);
            row.sku = u"S%1"_s.arg(n);
            // Multiplying by 7919 scatters the names, so their order isn't that of the ids. They
            // stay distinct unless Feed::products is a multiple of 7919.
            row.name = u"Бараа %1"_s.arg(n * 7919 % Feed::products);
            database.put(row);
            // Six fixed digits and n padded to six, so 42 gives 290000000042 before the check
            // digit is added.
            const QString code = withCheckDigit(u"290000%1"_s.arg(n, 6, 10, QChar(u'0')));
            database.put(MirrorBarcodeRow{.id = row.id, .productId = row.id, .code = code});
            // The server was asked long ago.
            database.put(FiscalBarcodeCodeRow{.barcode = code, .checkedAt = now()});
        }
        // Each lies in every storage.
        database.run(
            "INSERT INTO mirror_stock_levels (id, product_id, storage_id, quantity_micro, version, "
            "server_updated_at, generation) SELECT p.id || s.id, p.id, s.id, p.rowid % 90 * 1000000, 1, "
            "p.server_updated_at, 0 FROM mirror_products p CROSS JOIN mirror_storages s WHERE p.sku LIKE "
            "'S%'");
    });
}

void Market::reopen() {
    window_.reset();
    openTill();
    openWindow();
}

void Market::openWindow() {
    window_ = std::make_unique<TillWindow>(*till, theme_, preferences_);
    window_->resize(1366, 768);
    window_->show();
    settle();
    till->host().publish(WindowShownEvent{});
}

void Market::signInOwner() {
    // After a reopening the staff may not be offered yet, and the owner can't be chosen before.
    until([&] { return !till->access().staffOffered()->empty(); });
    PinSignIn& signIn = till->access().pinSignIn();
    signIn.choosePinPerson(shop::sampleId(u"staff-owner"_s));
    signIn.setPinDigits(u"1111"_s);
    run(signIn.submitPinSignIn());
    settle();
}

std::vector<Product> Market::unsoldGoods(int count) {
    const auto& all = *till->host().answer(CatalogProductsQuery{});
    std::vector<Product> goods;
    // Steps through the feed's goods by 7919 at a time. The result of find() is used unchecked, so
    // the catalogue must hold the feed's products by now.
    for (int line = 0; line < count; ++line)
        goods.push_back(*all.find(Feed::productId(++sold_ * 7919 % Feed::products)));
    return goods;
}

void Market::sell(const std::vector<Product>& goods) {
    // The goods join whatever the order already holds, and all of it is priced and paid with
    // exactly the sum due. A refusal is reported, and the caller goes on.
    for (const Product& product : goods)
        editOrder(order(), addProductToOrder, product);
    const SaleTotals totals = priceOrder(*order(), priceRules(till->host()));
    const CompleteSaleCommand sale{
        {}, *order(), totals, {.tenders = {tender(PaymentKind::cash, totals.due)}}};
    const auto outcome = waitFor(till->host().carryOut(sale));
    if (const auto* refusal = std::get_if<SaleRefusal>(&outcome))
        report(u"refused: "_s + refusal->text, 0, {});
    settle();
}

}  // namespace zeq::bench
