#pragma once

#include <QHash>
#include <QString>
#include <optional>

#include "app/core/host.h"
#include "app/database/live.h"

namespace zeq {

/// A place as it was typed or received, in decimal degrees.
struct MerchantLocation {
    QString latitude;
    QString longitude;
    qint64 accuracyM = 0;
    bool operator==(const MerchantLocation&) const = default;
};

/// Who files a branch's receipts, as the tax service knows them.
struct MerchantFiscalSettings {
    QString merchantTin;
    QString merchantName;
    QString branchNo;
    QString districtCode;
    QString posNo;
    std::optional<bool> vatPayer;
    std::optional<MerchantLocation> location;
    bool operator==(const MerchantFiscalSettings&) const = default;
};

/// Whether and how this till files. "till" is the one value of `filing` that makes it file.
struct FiscalTerminalSettings {
    QString filing;
    /// What the server has told this till of the branches that it works and worked for.
    QHash<QString, MerchantFiscalSettings> identities = {};
    /// Sales on credit are kept without a receipt; else they are refused.
    bool creditSalesUnfiled = false;
    bool operator==(const FiscalTerminalSettings&) const = default;

    bool tillFiles() const { return filing == QStringLiteral("till"); }
};
struct FiscalTerminalSettingsQuery : HostQuery<const Live<FiscalTerminalSettings>&> {};

}  // namespace zeq
