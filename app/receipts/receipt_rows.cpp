/*
 * Reads a portion of kept sales and adds to each what lists show and search: the member, the
 * barcodes and the sum returned. A search is first turned into ids of goods, members and sales, by
 * which the history narrows its page. Where the words may mean something that has no such id, the
 * page isn't narrowed, and the texts of the rows have to decide. `searchTextsOf` gives those
 * texts.
 */
#include "app/receipts/receipt_rows.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/checkout/sale_returns.h"
#include "app/core/literals.h"
#include "app/core/search_words.h"
#include "app/fiscal/fiscal_module.h"
#include "app/members/member.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

bool isOf(const Product& product, const SearchWords& words) {
    return words.fit(product.name) || words.fit(product.sku) || words.fitAny(product.barcodes);
}

/// None: a cashier, the service charge or a bundle has such a name, and only the sales themselves tell of
/// them.
std::optional<SaleMatch> matchOf(Database& database, const Host& host, const QString& search) {
    // An empty result differs from a match without ids: the first leaves the sales unfiltered, the
    // second is passed on as a filter. That is why a fitting cashier or service charge returns at
    // once.
    const SearchWords words(search);
    Rows staff = database.query("SELECT display_name FROM mirror_staff");
    while (staff.next()) {
        if (words.fit(staff.get<QString>(0))) return {};
    }
    const auto charge = priceRules(host).serviceCharge;
    if (charge && isOf(charge->product, words)) return {};
    SaleMatch match;
    // Only a search made of digits alone can be a number that `saleMatchOf` knows; its result is
    // then extended with goods and members.
    if (std::ranges::all_of(search, [](QChar letter) { return letter.isDigit(); }))
        match = saleMatchOf(host, search).value_or(SaleMatch());
    for (const Product& product : *host.answer(CatalogProductsQuery{})) {
        if (!isOf(product, words)) continue;
        // One fitting bundle is enough to give up narrowing, even if other goods have already been
        // collected.
        if (product.kind == ItemKind::composite) return {};
        match.productIds += product.id;
    }
    for (const MemberProfile& member : *host.answer(MembersQuery{})) {
        if (words.fit(member.name) || words.fit(member.phone)) match.memberIds += member.id;
    }
    return match;
}

}  // namespace

std::vector<KeptSaleRow> readReceiptRows(Database& database, const Host& host,
                                         const ReceiptRowsQuery& wanted) {
    SalesWanted sales{.length = wanted.length};
    if (wanted.behind) sales.behind = SaleInList{wanted.behind->completedAt, wanted.behind->number};
    sales.days = wanted.days;
    sales.due = wanted.due;
    if (!wanted.search.isEmpty()) sales.match = matchOf(database, host, wanted.search);

    const ProductList& products = *host.answer(CatalogProductsQuery{});
    std::vector<KeptSaleRow> rows;
    for (LocalReceipt& sale : SaleHistory(database).page(sales)) {
        KeptSaleRow row;
        if (const auto member =
                sale.customerId ? host.answer(MemberQuery{{}, *sale.customerId}) : std::nullopt) {
            row.member = member->name;
            row.phone = member->phone;
        }
        for (const SaleLineTotals& line : sale.totals.lines) {
            // Goods that are no longer in the catalog add no barcodes; their name and sku still
            // come from the sale's own line.
            if (const Product* product = products.find(line.line.product.id)) row.codes += product->barcodes;
        }
        // Such a sale was found by its id, and none of its texts need contain the search. Adding
        // the search to the codes keeps the row from being dropped when the texts are compared.
        if (sales.match && sales.match->saleIds.contains(sale.id)) row.codes += wanted.search;
        for (const SaleReturnRecord& made : SaleReturns(database).ofSale(sale.id))
            row.returned += made.amount();
        // Moved last, since the steps above still read the sale's id, lines and customer.
        row.sale = std::move(sale);
        rows.push_back(std::move(row));
    }
    return rows;
}

QStringList searchTextsOf(const KeptSaleRow& row) {
    QStringList texts{row.sale.number, row.member, row.phone, row.sale.actor};
    for (const SaleLineTotals& line : row.sale.totals.lines)
        texts << line.line.product.name << line.line.product.sku;
    return texts + row.codes;
}

}  // namespace zeq
