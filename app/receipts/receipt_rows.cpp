#include "app/receipts/receipt_rows.h"

#include <algorithm>

#include "app/catalog/catalog.h"
#include "app/checkout/sale_returns.h"
#include "app/core/literals.h"
#include "app/fiscal/fiscal_module.h"
#include "app/members/member.h"
#include "app/sale/sale.h"

namespace zeq {

namespace {

bool contains(const QString& text, const QString& search) {
    return text.contains(search, Qt::CaseInsensitive);
}

bool isOf(const Product& product, const QString& search) {
    return contains(product.name, search) || contains(product.sku, search) ||
           std::ranges::any_of(product.barcodes, [&](const QString& code) { return contains(code, search); });
}

/// None: a cashier, the service charge or a bundle has such a name, and only the sales themselves tell of
/// them.
std::optional<SaleMatch> matchOf(Database& database, const Host& host, const QString& search) {
    Rows staff = database.query("SELECT display_name FROM mirror_staff");
    while (staff.next()) {
        if (contains(staff.get<QString>(0), search)) return {};
    }
    const auto charge = priceRules(host).serviceCharge;
    if (charge && isOf(charge->product, search)) return {};
    SaleMatch match;
    if (std::ranges::all_of(search, [](QChar letter) { return letter.isDigit(); }))
        match = saleMatchOf(host, search).value_or(SaleMatch());
    for (const Product& product : *host.answer(CatalogProductsQuery{})) {
        if (!isOf(product, search)) continue;
        if (product.kind == ItemKind::composite) return {};
        match.productIds += product.id;
    }
    for (const MemberProfile& member : *host.answer(MembersQuery{})) {
        if (contains(member.name, search) || contains(member.phone, search)) match.memberIds += member.id;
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
            if (const Product* product = products.find(line.line.product.id)) row.codes += product->barcodes;
        }
        if (sales.match && sales.match->saleIds.contains(sale.id)) row.codes += wanted.search;
        for (const SaleReturnRecord& made : SaleReturns(database).ofSale(sale.id))
            row.returned += made.amount();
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
