#pragma once

#include <QHash>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/catalog/tax.h"
#include "app/database/database.h"
#include "app/database/rows/taxes.h"

namespace zeq {

/// The rule in force of each tax category that has one: the latest that has begun and not ended.
QHash<QString, MirrorTaxRuleRow> activeTaxRulesByCategory(Database& database, Instant moment = now());
/// When the next rule begins or ends after this moment.
std::optional<Instant> nextTaxChange(Database& database, Instant moment);

/// By name; those without a rule in force are left out.
std::vector<TaxCategory> readTaxCategories(Database& database);
/// Prices contain their taxes unless a rule in force says otherwise.
TaxPriceMode readTaxPriceMode(Database& database);
/// The codes in capitals, by id. Unknown ids are absent.
QHash<QString, QString> readTaxCodes(Database& database, const QStringList& ids);

}  // namespace zeq
