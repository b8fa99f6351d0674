/*
 * Finds what stands against a sale and words it for the cashier. Most checks read the host's
 * answers about branch, storage, catalogue and stock; those for payment methods and excise stamps
 * work on their arguments alone. Shortages and missing stamps are first gathered as lists, which
 * separate functions then turn into text, so a caller can also use the bare lists.
 */
#include "app/checkout/pay_checks.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/inventory/stock.h"
#include "app/sale/order_line.h"
#include "app/sale/sale_texts.h"

namespace zeq {

std::optional<QString> saleBlockCheck(const Host& host) {
    if (saleStorageOfDevice(host)) return {};
    // With a branch assigned and the branch list here, the storage is what is lacking. Otherwise
    // the branch data hasn't come yet, and the text asks to connect and try again.
    if (host.answer(CurrentBranchQuery{})->assigned && !host.answer(BranchListQuery{})->empty()) {
        return refusalText(SaleFailureKind::noStorage);
    }
    return u"Энэ кассын салбар хараахан ирээгүй. Сервертэй холбогдоод дахин оролдоно уу. Төлбөр аваагүй."_s;
}

std::vector<StockShortage> stockShortagesCheck(const Host& host, const SaleOrder& order) {
    const auto place = saleStorageOfDevice(host);
    // Without a storage there is nothing to compare with; saleBlockCheck is what refuses such a
    // sale.
    if (!place) return {};
    const BranchPolicies& policies = valueForRule(host.answer(BranchPoliciesQuery{{}, place->branchId}));
    if (policies.stockPolicy != StockPolicy::block) return {};
    std::vector<OrderLine> served = order.lines, wanted = order.lines;
    for (size_t i = 0; i < order.lines.size(); ++i) {
        // Each line is split into what was sent and what is still wanted. A line of 5 with 3 sent
        // gives 3 and 2. The smaller number is taken so that a line cut below what was sent wants
        // nothing rather than less than nothing.
        served[i].quantity = std::min(order.lines[i].sentQuantity, order.lines[i].quantity);
        wanted[i].quantity -= served[i].quantity;
    }
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    const auto asked = sumQuantitiesByProduct(wanted, products);
    StockOfItemsQuery query{{}, place->storageId, {}};
    for (const ProductQuantity& entry : asked)
        query.itemIds.push_back(entry.product.id);
    auto stock = host.answer(query);
    // Served goods use up stock first, also where another line wants the same product. With 4 in
    // stock, 3 served and 2 wanted, 1 is left and the product is short. Served products that
    // nobody wants more of may get an entry here too, but the loop below reads just the wanted
    // ones.
    for (const auto& [product, quantity] : sumQuantitiesByProduct(served, products))
        stock[product.id] -= quantity;
    std::vector<StockShortage> shortages;
    for (const auto& [product, quantity] : asked) {
        // Nobody has less than none left.
        const Thousandths left = std::max(stock.value(product.id), Thousandths());
        if (left < quantity) shortages.push_back({product, left});
    }
    return shortages;
}

/// Nobody delivers what the shop cooks itself, nor puts a code on it.
static bool isBought(const Host& host, const QString& productId) {
    const Product* product = host.answer(CatalogProductsQuery{})->find(productId);
    if (product && !product->barcodes.isEmpty()) return true;
    const StockMovementsQuery delivered{{}, productId, 1, {}, nullptr, std::nullopt, MovementSource::receipt};
    return !host.answer(delivered).empty();
}

QString shortagesText(const Host& host, const std::vector<StockShortage>& shortages) {
    QStringList lines;
    for (const auto& [product, left] : shortages)
        lines << u"%1: %2 үлдсэн"_s.arg(product.name, quantityWithUnit(left, product.unit));
    const auto bought = std::ranges::count_if(
        shortages, [&](const StockShortage& each) { return isBought(host, each.product.id); });
    // An empty line parts the shortages from the advice. A list with both bought and home-made
    // goods gets both sentences.
    lines << QString();
    if (bought > 0) lines << u"Бараа байгаа бол тоог нь засна: Нөөц → Үлдэгдэл → «Тоо засах»."_s;
    if (bought < std::ssize(shortages))
        lines << u"Өөрсдөө хийдэг хоол, унд бол «Нөөц тоолно»-г унтраана: Каталог → Бараа."_s;
    return lines.join(u'\n');
}

std::optional<QString> paymentMethodsRefusal(const std::vector<PaymentMethod>& methods) {
    const auto isEnabled = [](const PaymentMethod& method) { return method.enabled; };
    if (std::any_of(methods.begin(), methods.end(), isEnabled)) return {};
    return u"Идэвхтэй төлбөрийн хэрэгсэл алга. ZEQ-тэй холбогдож идэвхжүүлнэ үү."_s;
}

int stampsOf(const OrderLine& line) {
    // A part of a piece bears a whole stamp.
    return line.product.unit == ItemUnit::piece ? int((line.quantity.value + 999) / 1000) : 1;
}

std::vector<MissingStamps> linesMissingStamps(const std::vector<OrderLine>& lines, const StampCodes& stamps) {
    std::vector<MissingStamps> missing;
    for (const OrderLine& line : lines) {
        const int needed = stampsOf(line);
        const auto scanned = stamps.find(line.product.id);
        // A product without an entry has had nothing scanned. `needed` is the full number for the
        // line, not what is still lacking.
        if (scanned == stamps.end() || scanned->second.size() < needed) missing.push_back({line, needed});
    }
    return missing;
}

QString exciseStampMissingText(const std::vector<MissingStamps>& missing) {
    QStringList names;
    for (const MissingStamps& entry : missing)
        names.push_back(entry.line.product.name);
    return u"Онцгой албан татварын тэмдэг уншуулаагүй тул зарах боломжгүй: "_s + names.join(u", "_s) + u'.';
}

}  // namespace zeq
