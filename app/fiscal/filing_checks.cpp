/*
 * Looks for reasons why a sale's receipt couldn't be filed, asking the host for settings,
 * catalogue and service status and keeping no state of its own. One check covers the till as a
 * whole, another the lines of an order, and each stops at the first problem it finds. Apart from
 * these, the place of the PC is made into a key of branch, hardware address and network gateway. A
 * confirmed key is remembered in the device settings, and later questions about the place compare
 * against it.
 */
#include "app/fiscal/filing_checks.h"

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/checkout/checkout_texts.h"
#include "app/core/data_folder.h"
#include "app/core/device_settings.h"
#include "app/core/machine_facts.h"
#include "app/core/text.h"
#include "app/database/unread_lists.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/service_texts.h"

namespace zeq {

/// Without a gateway nobody can tell the next place from this one: then it counts for the day.
static QString keyOf(const PlaceToConfirm& place) {
    // A change in any of the three parts gives another key, so a PC that is moved or given another
    // branch is asked about again. With today's date in place of the gateway, tomorrow's key
    // differs from the one remembered today.
    const QString network = place.gateway.isEmpty() ? dayText(today()) : place.gateway;
    return place.branchId + u'|' + place.pcAddress + u'|' + network;
}

// One query for the whole order rather than one for each line.
static CatalogFiscalCodes codesOf(const Host& host, const std::vector<OrderLine>& lines) {
    CatalogFiscalCodesQuery query;
    for (const OrderLine& line : lines)
        query.add(line.product);
    return host.answer(query);
}

bool tillFilesReceipts(const Host& host) {
    return host.answer(FiscalTerminalSettingsQuery{})->tillFiles();
}

/// None: there is one shop only.
static Task<std::optional<PlaceToConfirm>> placeOf(const Host& host) {
    const CurrentBranch branch = *host.answer(CurrentBranchQuery{});
    const auto& branches = *host.answer(BranchListQuery{});
    // With fewer than two active branches there is no other shop to mistake this one for. This
    // comes before the address and the network are read, so a single shop doesn't wait for either.
    if (branch.id.isEmpty() || std::ranges::count_if(branches, &Branch::active) < 2) co_return std::nullopt;
    PlaceToConfirm place{branch.id, branch.record ? branch.record->name : QString()};
    place.pcAddress = co_await readMacAddress();
    place.gateway = co_await probeNetworkPlace();
    co_return place;
}

Task<std::optional<PlaceToConfirm>> placeToConfirm(const Host& host) {
    // A preview stands in no shop.
    if (!tillFilesReceipts(host) || isInMemory(host.answer(DeviceSettingsQuery{}).folder()))
        co_return std::nullopt;
    auto place = co_await placeOf(host);
    // The same key that rememberConfirmedPlace stores: once it is there, nobody is asked again.
    if (place && host.answer(DeviceSettingsQuery{}).isShopPlace(keyOf(*place))) place.reset();
    co_return place;
}

// Unlike placeToConfirm, this doesn't ask whether the till files or where its data folder is. No
// place to tell apart counts as yes.
Task<bool> standsInItsBranch(const Host& host) {
    const auto place = co_await placeOf(host);
    co_return !place || host.answer(DeviceSettingsQuery{}).isShopPlace(keyOf(*place));
}

QString wrongBranchText() {
    return u"Касс өөр салбарт байна: эзэмшигч энэ төхөөрөмжийн салбарыг засна уу."_s;
}

void rememberConfirmedPlace(const Host& host, const PlaceToConfirm& place) {
    host.answer(DeviceSettingsQuery{}).addShopPlace(keyOf(place));
}

// What can be told from settings and stored filings comes first, and the service, which has to be
// waited for, last. The cashier gets the first problem only.
Task<std::optional<QString>> fiscalPreflightCheck(const Host& host, bool hasReceiptPrinter) {
    if (!tillFilesReceipts(host)) co_return std::nullopt;
    const QString branch = host.answer(CurrentBranchQuery{})->id;
    if (const auto missing = missingMerchantText(host.answer(MerchantSettingsQuery{{}, branch})))
        co_return missing;
    if (!hasReceiptPrinter) {
        co_return u"Баримтын принтер сонгоогүй: И-баримт бүрийг хэвлэх ёстой. Тохиргоо → Тоног төхөөрөмж "
                  u"хэсэгт принтерээ сонгоно уу."_s;
    }
    if (const int unanswered = unansweredFilingsCount(host)) co_return unansweredReceiptsText(unanswered);
    ServiceStatus& status = host.answer(FiscalServiceStatusQuery{});
    co_await status.refreshInfo();
    // Read after the refresh, since the status before it may be out of date. If there is still no
    // health to judge by, nothing is held against the sale here.
    const auto health = *status.health();
    co_return health ? serviceBlockText(*health) : std::nullopt;
}

// None has several causes: no merchant settings, no information from the service, a taxpayer
// number that the service doesn't list, or a listed merchant without the VAT flag. Callers must
// not take it for "no".
std::optional<bool> paysVat(const Host& host) {
    const auto merchant = host.answer(CurrentMerchantSettingsQuery{});
    const auto& health = *host.answer(FiscalServiceStatusQuery{}).health();
    if (!merchant || !health || !health->info) return {};
    const PosApiMerchant* known = health->info->merchantByTin(merchant->merchantTin);
    return known ? known->vatPayer : std::nullopt;
}

std::optional<QString> fiscalLinesCheck(const Host& host, const std::vector<OrderLine>& lines) {
    if (!tillFilesReceipts(host)) return {};
    const auto& taxes = *host.answer(TaxCategoriesQuery{});
    const auto codes = codesOf(host, lines);
    const std::optional<bool> vatPayer = paysVat(host);
    const ProductList& products = *host.answer(CatalogProductsQuery{});
    // The first line with a problem decides, and the lines after it aren't looked at.
    for (const OrderLine& line : lines) {
        // Nobody can give it a code any more; the one that it was sold with before is still known.
        if (!products.find(line.product.id) && codes.classification.value(line.product.id).isEmpty())
            return ereceiptProblemText({FiscalIssue::itemGone, line.product.name});
        // A product that has left the catalogue but still has a classification code gets this far,
        // and is judged like the others.
        const LineTaxProfile profile = lineTaxProfile(line.product, taxes);
        if (const auto problem = fiscalLineIssue(line.product, codes, {}, profile, vatPayer))
            return ereceiptProblemText(*problem);
    }
    return {};
}

// Amendments and deletions without an answer aren't counted, nor are receipts that are known to be
// left at the service.
int unansweredFilingsCount(const Host& host) {
    if (!tillFilesReceipts(host)) return 0;
    // One of those that can't be read may be such a receipt.
    return unansweredSales(valueForRule(host.answer(UnansweredFilingsQuery{})));
}

std::vector<OrderLine> linesWithStamps(const Host& host, const std::vector<OrderLine>& lines) {
    std::vector<OrderLine> stamped;
    if (!tillFilesReceipts(host)) return stamped;
    const auto codes = codesOf(host, lines);
    for (const OrderLine& line : lines) {
        // It takes both: a tax category on the product as it stands in the order, and a stamp
        // noted among its fiscal codes.
        if (!line.product.taxCategoryIds.isEmpty() && codes.exciseStamps.contains(line.product.id))
            stamped.push_back(line);
    }
    return stamped;
}

}  // namespace zeq
