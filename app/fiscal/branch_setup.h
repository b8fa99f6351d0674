#pragma once

#include "app/fiscal/merchant.h"
#include "app/fiscal/reference_data.h"

namespace zeq {

/// A branch's e-receipt data as an owner types it.
struct BranchSetupForm {
    struct Place {
        QString latitude;
        QString longitude;
        /// In metres.
        QString accuracy;
        bool operator==(const Place&) const = default;
    };
    QString merchantTin;
    QString branchNo;
    QString districtCode;
    Place place;
    bool operator==(const BranchSetupForm&) const = default;

    static BranchSetupForm of(const MerchantFiscalSettings& settings);
    MerchantFiscalSettings settings() const;
};

/// What the tax authority's register says of a number, and the key under which a page shows it.
struct RegisterAnswer {
    QString key;
    QString text;
};
const RegisterAnswer& registerAnswer(TaxpayerLookupStatus status);

/// What the tax authority said of a number, and whether the owner has recognised the name.
struct CheckedTaxpayer {
    QString number;
    TaxpayerLookupResult result;
    bool isConfirmed = false;
};

/// 11 to 14 digits.
bool isTaxpayerNumber(const QString& text);

std::optional<QString> coordinateProblem(const BranchSetupForm& form);
/// Why the changes can't be saved; none: they can, or there are none.
std::optional<QString> branchSetupProblem(const BranchSetupForm& form, const BranchSetupForm& stored,
                                          const std::optional<CheckedTaxpayer>& checked);

/// The lowest number that no branch has: "002".
QString freeBranchNo(const Host& host);
/// Why a branch can't file under this number: another one of the same taxpayer does.
std::optional<QString> branchNoProblem(const Host& host, const QString& branchId,
                                       const BranchSetupForm& form);

/// The districts whose code and names hold every word, 30 at most.
std::vector<District> findDistricts(const std::vector<District>& districts, const QString& text);
QString districtName(const District& district);

/// Changes what a branch's receipts say: at once here, and on the server. Needs somebody who is signed in.
struct SaveBranchFiscalChange : HostChange<> {
    QString branchId;
    MerchantFiscalSettings settings;
    /// As the person saw them: what they left as it was stays as it is now.
    MerchantFiscalSettings seen = {};
};
/// How these settings become the body of their write.
void tellBranchFiscal(Database& database, const ModuleApiClient& branches);
/// Carries it out through the branches' own way to the server.
void saveBranchFiscal(Database& database, const ModuleApiClient& branches,
                      const SaveBranchFiscalChange& change);

/// Asks the operating system where this PC is. Throws a LocationLookupFailure.
Task<MerchantLocation> locateThisPc();
/// A place that is no better known than so many metres has to be looked at.
constexpr qint64 roughAccuracy = 150;
/// Stores the place of this till's branch, when it has none, an owner is signed in, and the PC knows where it
/// is. Where there are several branches somebody has confirmed before that it stands in this one.
Task<> fillBranchLocation(const Host& host);

}  // namespace zeq
