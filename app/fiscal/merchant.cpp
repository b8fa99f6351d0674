/*
 * Works out under which taxpayer, branch, district and place receipts are filed, and which codes
 * their goods carry. The server's answer is stored by `saveFiscalTerminalSettings`, read back by
 * `loadFiscalTerminalSettings` and laid under each branch's own fields by
 * `merchantSettingsByBranch`. Stored settings count only for the registration they were saved
 * under. `readCatalogFiscalCodes` stands apart from these: it goes through the present catalog
 * first, then through what is kept of products that have left it.
 */
#include "app/fiscal/merchant.h"

#include "app/catalog/catalog_reader.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/rows/bookings.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/fiscal.h"
#include "app/fiscal/classification_rows.h"
#include "app/server/device_policy.h"

namespace zeq {

// Checks the form, not the range: "47.918873" and even "999" pass, while "47." and "47.1234567"
// don't.
bool isCoordinate(const QString& text) {
    static const QRegularExpression form(u"-?[0-9]{1,3}(\\.[0-9]{1,6})?"_s);
    return matchesWhole(form, text);
}

MerchantLocation parseLocationLookupOutput(const QString& output) {
    const QString line = output.trimmed().section(u'\n', 0, 0).trimmed();
    if (line == u"denied") throw LocationLookupFailure(LocationLookupFailure::denied);
    const QStringList parts = line.split(u';');
    if (parts.size() != 3 || !isCoordinate(parts[0]) || !isCoordinate(parts[1]))
        throw LocationLookupFailure(LocationLookupFailure::unavailable);
    const double accuracy = parts[2].toDouble();
    // An accuracy that is no number becomes 0, as does a negative one or one from 1e9 on, which
    // keeps the rounding within range. "35.4" gives 35.
    return {parts[0], parts[1], accuracy >= 0 && accuracy < 1e9 ? qRound64(accuracy) : 0};
}

bool isLocationInMongolia(const MerchantLocation& location) {
    if (!isCoordinate(location.latitude) || !isCoordinate(location.longitude)) return false;
    const double latitude = location.latitude.toDouble(), longitude = location.longitude.toDouble();
    // A plain rectangle, so places just over the border pass, too. Swapped coordinates fail: 106.9
    // is no latitude in it.
    return latitude >= 41.58 && latitude <= 52.15 && longitude >= 86.87 && longitude <= 119.98;
}

MerchantFiscalSettings merchantSettingsFromIdentity(const Json& identity) {
    const Fields fields(identity, {}, Fields::lenient);
    const auto text = [&](const char* key) { return fields.optionalText(key).value_or(QString()); };
    MerchantFiscalSettings settings;
    settings.merchantTin = text("merchant_tin");
    settings.branchNo = text("branch_no");
    settings.districtCode = text("district_code");
    if (const auto place = fields.optionalObject("location")) {
        const auto latitude = place->optionalText("latitude"), longitude = place->optionalText("longitude");
        // Half a place is dropped, while a missing accuracy only becomes 0.
        if (latitude && longitude) {
            settings.location = {*latitude, *longitude, place->optionalInteger("accuracy_m").value_or(0)};
        }
    }
    return settings;
}

FiscalTerminalSettings loadFiscalTerminalSettings(Database& database) {
    const auto row = database.find<FiscalTerminalSettingsRow>(1);
    // A row of another registration is treated like no row at all.
    if (!row || row->registration != readRegistrationId(database)) return {};
    const auto identity = parseJson(row->identity.toUtf8());
    if (!identity)
        throw Failure(FailureKind::format, u"read the e-receipt settings"_s, u"the identity is no JSON"_s);
    FiscalTerminalSettings settings{row->filing};
    // An unreadable identity here counts as an empty one; only that of the terminal's own row,
    // checked above, stops the loading.
    for (const auto& known : database.all<FiscalIdentityRow>())
        settings.identities[known.branchId] =
            merchantSettingsFromIdentity(parseJson(known.identity.toUtf8()).value_or(Json()));
    // Comes last, so that the terminal row's identity replaces the one kept for the same branch.
    if (row->branchId) settings.identities[*row->branchId] = merchantSettingsFromIdentity(*identity);
    settings.creditSalesUnfiled = row->creditSale == u"not_filed";
    return settings;
}

void saveFiscalTerminalSettings(Database& database, const Json& answer, Instant now) {
    const Fields fields(answer, {}, Fields::lenient);
    const Json& identity = fields.member("identity");
    FiscalTerminalSettingsRow row;
    row.filing = fields.optionalText("filing").value_or(QString());
    row.outagePolicy = fields.optionalText("outage_policy").value_or(QString());
    row.branchId = fields.optionalText("branch_id");
    row.identity = jsonText(identity.is_null() ? Json::object() : identity);
    row.registration = readRegistrationId(database);
    // Anything but "not_filed", a missing value included, is stored as "refused".
    row.creditSale = fields.optionalText("credit_sale") == u"not_filed"_s ? u"not_filed"_s : u"refused"_s;
    // They are asked for every minute: an idle till writes nothing.
    if (row.branchId) {
        // This is kept even if the answer is put off below, so the identity of the next branch is
        // already here when the till moves.
        const FiscalIdentityRow told{*row.branchId, row.identity};
        if (database.find<FiscalIdentityRow>(told.branchId) != told) database.put(told);
    }
    try {
        const auto known = database.find<FiscalTerminalSettingsRow>(1);
        // With A stored and the till still in A, an answer for B is put off. Once the till's
        // branch is B, the stored A no longer matches it, and the same answer is written.
        const bool isOfNext = known && known->registration == row.registration &&
                              known->branchId == readTillBranch(database).id &&
                              row.branchId != known->branchId;
        if (isOfNext) return;
        // Taking over the old time makes the comparison below cover everything but the time. An
        // unchanged answer thus leaves the row as it was, and `fetchedAt` tells when the settings
        // last changed.
        row.fetchedAt = known ? known->fetchedAt : now;
        if (known == row) return;
    } catch (...) {
        // A damaged row is what the server's word is there to replace.
        reportFailure(std::current_exception(), u"read the e-receipt settings"_s);
    }
    row.fetchedAt = now;
    database.put(row);
}

QHash<QString, MerchantFiscalSettings> merchantSettingsByBranch(Database& database,
                                                                const FiscalTerminalSettings& terminal) {
    QHash<QString, MerchantFiscalSettings> result;
    for (const auto& branch : database.all<MirrorBranchRow>()) {
        // A branch that the server has told nothing of gets empty settings here, and then has only
        // its own fields.
        const MerchantFiscalSettings told = terminal.identities.value(branch.id);
        // Each field is chosen by itself: a branch with its own taxpayer number but an empty
        // district keeps the number and takes the district from the server.
        const auto pick = [&](const std::optional<QString>& own, QString MerchantFiscalSettings::*member) {
            return own && !own->isEmpty() ? *own : told.*member;
        };
        MerchantFiscalSettings settings;
        settings.merchantTin = pick(branch.fiscalMerchantTin, &MerchantFiscalSettings::merchantTin);
        settings.branchNo = pick(branch.fiscalBranchNo, &MerchantFiscalSettings::branchNo);
        settings.districtCode = pick(branch.fiscalDistrictCode, &MerchantFiscalSettings::districtCode);
        // Never the terminal's: a till that moved would file from its old place.
        if (branch.locationLatitude && branch.locationLongitude) {
            settings.location = {*branch.locationLatitude, *branch.locationLongitude,
                                 branch.locationAccuracyM.value_or(0)};
        }
        result.insert(branch.id, settings);
    }
    return result;
}

namespace {

FiscalSoldCodeRow soldCodesOf(Database& database, const QString& productId) {
    if (auto sold = database.find<FiscalSoldCodeRow>(productId)) return *std::move(sold);
    // Earlier releases kept them among the codes of barcodes.
    const auto codeOf = [&](const QString& key) {
        const auto row = database.find<FiscalBarcodeCodeRow>(key);
        return row ? row->code : std::nullopt;
    };
    // For a product "p1" the older keys are "p1" and "p1~tax". Either code may be absent without
    // affecting the other.
    return {productId, codeOf(productId), codeOf(productId + u"~tax"_s)};
}

}  // namespace

CatalogFiscalCodes readCatalogFiscalCodes(Database& database, const CatalogFiscalCodesQuery& query) {
    QStringList productIds;
    for (const auto& [id, category] : query.products)
        productIds << id;
    const CatalogSnapshot products = readCatalogSnapshot(database, productIds);
    QHash<QString, QString> byBarcode;
    for (const QStringList& barcodes : products.barcodes) {
        for (const QString& barcode : barcodes) {
            const auto row = database.find<FiscalBarcodeCodeRow>(barcode);
            // A known barcode without a code goes in as an empty text, and an unknown one stays
            // out.
            if (row) byBarcode.insert(barcode, row->code.value_or(QString()).trimmed());
        }
    }
    CatalogFiscalCodes codes;
    for (const auto& row : classificationRows(products, byBarcode)) {
        if (row.kind != ClassificationRowKind::item) continue;
        // Empty codes are left out, so that `contains` below means that a code was found.
        if (!row.code.isEmpty()) codes.classification.insert(row.id, row.code);
        if (!row.taxProductCode.isEmpty()) codes.taxProduct.insert(row.id, row.taxProductCode);
        if (row.exciseStampRequired) codes.exciseStamps.insert(row.id);
    }
    for (const auto& [id, categoryId] : query.products) {
        // The fallback is for products that have left the catalog. One that is still there without
        // a code stays without, whatever it was sold with before.
        if (codes.classification.contains(id) || database.find<MirrorProductRow>(id)) continue;
        const FiscalSoldCodeRow sold = soldCodesOf(database, id);
        // Taken before the classification code is settled, so it is kept even when that one has to
        // come from the category.
        if (sold.taxProductCode) codes.taxProduct.insert(id, *sold.taxProductCode);
        if (sold.code) {
            codes.classification.insert(id, *sold.code);
            continue;
        }
        if (!categoryId) continue;
        // The category is the one given in the query, since the deleted product has no row left to
        // name it.
        const auto category = database.find<MirrorProductCategoryRow>(*categoryId);
        if (category && category->classificationCode)
            codes.classification.insert(id, *category->classificationCode);
    }
    return codes;
}

}  // namespace zeq
