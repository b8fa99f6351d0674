#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <optional>

#include "app/catalog/product.h"
#include "app/checkout/filing_settings.h"
#include "app/core/host.h"
#include "app/core/json.h"
#include "app/database/live.h"

namespace zeq {

/// Decimal degrees with up to 6 decimals.
bool isCoordinate(const QString& text);
bool isLocationInMongolia(const MerchantLocation& location);

class LocationLookupFailure : public Failure {
  public:
    enum Kind { denied, unavailable };
    explicit LocationLookupFailure(Kind kind)
        : Failure(FailureKind::service, QStringLiteral("find this PC's place"), {}), reason(kind) {}
    const Kind reason;
};
/// Reads what the system's location command printed: "47.918873;106.917017;35". Throws a
/// LocationLookupFailure.
MerchantLocation parseLocationLookupOutput(const QString& output);

MerchantFiscalSettings merchantSettingsFromIdentity(const Json& identity);

/// The defaults when nothing was stored for this business. Throws when what is stored can't be read: a till
/// that files must not sell as if it didn't.
FiscalTerminalSettings loadFiscalTerminalSettings(Database& database);
/// Rules of the next branch wait until the till has moved there.
void saveFiscalTerminalSettings(Database& database, const Json& answer, Instant now);

/// By branch: its own fields, and where it has none those that the server gave the till there.
QHash<QString, MerchantFiscalSettings> merchantSettingsByBranch(Database& database,
                                                                const FiscalTerminalSettings& terminal);

/// What the receipt lines need, by product.
struct CatalogFiscalCodes {
    QHash<QString, QString> classification;
    QHash<QString, QString> taxProduct;
    QSet<QString> exciseStamps;
    bool operator==(const CatalogFiscalCodes&) const = default;
};

struct CatalogFiscalCodesQuery : HostQuery<CatalogFiscalCodes> {
    /// Each with the category that it was ordered with.
    std::vector<std::pair<QString, std::optional<QString>>> products;
    void add(const Product& product) { products.emplace_back(product.id, product.categoryId); }
};
/// A product's own code, else that of its first barcode that has one, else its category's. One that was
/// deleted has what it was sold with, else its category's, too.
CatalogFiscalCodes readCatalogFiscalCodes(Database& database, const CatalogFiscalCodesQuery& query);
struct MerchantSettingsQuery : HostQuery<MerchantFiscalSettings> {
    QString branchId;
};

}  // namespace zeq
