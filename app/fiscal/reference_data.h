#pragma once

#include "app/server/module_api.h"

namespace zeq {

struct District {
    QString code;
    QString branch;
    QString subBranch;
    bool operator==(const District&) const = default;
};
struct Classification {
    QString code;
    QString name;
    bool operator==(const Classification&) const = default;
};

enum class TaxpayerLookupStatus { found, notFound, placeholder, unavailable };
struct TaxpayerLookupResult {
    TaxpayerLookupStatus status = TaxpayerLookupStatus::unavailable;
    /// The registered name; empty unless found.
    QString name;
    bool operator==(const TaxpayerLookupResult&) const = default;
};

/// Thrown when the tax authority's lists can't be had now.
class ReferenceDataUnavailable : public Failure {
  public:
    ReferenceDataUnavailable();
};

/// Whether this number or name stands for "the final consumer".
bool isPlaceholderTaxpayer(const QString& number, const QString& name);

/// The tax authority's lists and registers, as the business's server passes them on.
class FiscalReferenceData {
  public:
    explicit FiscalReferenceData(ModuleApiClient api) : api_(std::move(api)) {}

    /// Asked once for each run of the program.
    Task<std::vector<District>> districts();
    Task<std::vector<Classification>> searchClassifications(QString query);
    /// Is this the merchant's own number? A refusal of its form is thrown, with the server's words.
    Task<TaxpayerLookupResult> lookupMerchant(QString taxpayerNumber);
    /// Who is this buyer?
    Task<TaxpayerLookupResult> lookupTaxpayer(QString registrationNumber);

  private:
    ModuleApiClient api_;
    std::optional<std::vector<District>> districts_;
};

}  // namespace zeq
