#pragma once

#include "app/printing/kitchen_paper.h"
#include "app/printing/label_paper.h"
#include "app/printing/receipt_data.h"

namespace zeq {

/// What samples show of the shop itself.
struct SampleShop {
    QString name;
    /// Shops that serve tables only.
    QString table;
    QString merchantName;
    QString merchantTin;
    /// Whether this till files e-receipts.
    bool files = false;
    bool operator==(const SampleShop&) const = default;
};

ReceiptPrintData sampleReceipt(const SampleShop& shop, Instant time);
KitchenTicket sampleTicket(const QString& station, Instant time);
PriceLabel sampleLabel(Instant time);

/// What the printer puts on its paper, at its own settings: for previews and test pages.
Paper samplePaper(const PrinterConfig& printer, const SampleShop& shop, Instant time);

}  // namespace zeq
