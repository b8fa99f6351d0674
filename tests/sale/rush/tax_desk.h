#pragma once

#include "app/core/literals.h"
#include "app/database/database.h"
#include "app/fiscal/filings.h"
#include "app/fiscal/pos_api_client.h"
#include "tests/shop/pos_api.h"
#include "tests/support/flow.h"

namespace zeq {

/// What the till asks for when answers were lost: somebody looks at the service's own page, and cancels what
/// stands there without its sale. How many receipts it was about.
inline int lookAfterReceipts(Database& database, Filings& filings, shop::PosApi& taxService) {
    int looked = 0;
    for (const FiscalFiling& open : filings.unanswered()) {
        for (const Json& receipt : taxService.receipts()) {
            const QString id = QString::fromStdString(receipt["id"]);
            const bool isKnown =
                database.value<qint64>("SELECT 1 FROM fiscal_filings WHERE ddtd = ?", id).has_value();
            if (isKnown || receipt.value("inactive", false) ||
                receipt["billIdSuffix"] != open.row.billIdSuffix.toStdString())
                continue;
            HttpClient http;
            PosApiClient service(http, taxService.url(), {.head = 5s, .body = 5s});
            waitFor(service.withdraw(id, QString::fromStdString(receipt["date"])));
        }
        filings.markChecked(open.key, u"looked"_s, now());
        ++looked;
    }
    return looked;
}

}  // namespace zeq
