#include "app/checkout/pay_checks.h"

#include <algorithm>

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/inventory/stock.h"
#include "app/sale/order_line.h"

namespace zeq {

std::optional<QString> saleBlockCheck(const Host& host) {
    if (saleStorageOfDevice(host)) return {};
    if (host.answer(CurrentBranchQuery{})->assigned && !host.answer(BranchListQuery{})->empty()) {
        return refusalText(SaleFailureKind::noStorage);
    }
    return u"Энэ кассын салбар хараахан ирээгүй. Сервертэй холбогдоод дахин оролдоно уу. Төлбөр аваагүй."_s;
}

std::vector<StockShortage> stockShortagesCheck(const Host& host, const SaleOrder& order) {
    const auto place = saleStorageOfDevice(host);
    if (!place) return {};
    const BranchPolicies& policies = valueForRule(host.answer(BranchPoliciesQuery{{}, place->branchId}));
    if (policies.stockPolicy != StockPolicy::block) return {};
    const auto wanted = sumQuantitiesByProduct(order.lines, host.answer(CatalogProductsQuery{}).value());
    StockOfItemsQuery query{{}, place->storageId, {}};
    for (const ProductQuantity& entry : wanted)
        query.itemIds.push_back(entry.product.id);
    const auto stock = host.answer(query);
    std::vector<StockShortage> shortages;
    for (const auto& [product, quantity] : wanted) {
        const Thousandths left = stock.value(product.id);
        if (left < quantity) shortages.push_back({product, left});
    }
    return shortages;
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
