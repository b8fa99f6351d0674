#pragma once

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/fiscal/filings.h"
#include "tests/shop/pos_api.h"

namespace zeq {

/// What somebody sees on the service's own page who looks for this: whether it was carried out. A receipt
/// that stands there without its sale is annulled.
inline bool isRegisteredThere(Database& database, const FiscalFiling& asked, shop::PosApi& taxService) {
    for (const Json& receipt : std::vector(taxService.receipts())) {
        const QString id = QString::fromStdString(receipt["id"]);
        const bool isInactive = receipt.value("inactive", false);
        if (asked.kind == FilingKind::deletion) {
            if (id == asked.row.inactiveId) return isInactive;
            continue;
        }
        const bool isKnown =
            database
                .value<qint64>("SELECT 1 FROM fiscal_filings WHERE ddtd = ? AND sale_id <> ?", id, asked.key)
                .has_value();
        if (isKnown || isInactive || receipt["billIdSuffix"] != asked.row.billIdSuffix.toStdString())
            continue;
        taxService.cancel(id);
        return true;
    }
    return false;
}

/// What the till asks for when answers were lost. How many receipts it was about.
inline int lookAfterReceipts(Database& database, Filings& filings, shop::PosApi& taxService) {
    int looked = 0;
    for (const FiscalFiling& open : filings.unanswered()) {
        filings.settleSeen(open.key, isRegisteredThere(database, open, taxService), now());
        ++looked;
    }
    return looked;
}

}  // namespace zeq
