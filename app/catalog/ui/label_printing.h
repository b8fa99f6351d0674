#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/printing/printing.h"

namespace zeq {

/// Null: the till has no label printer.
const PrinterConfig* labelPrinterOf(const Host& host);
/// "192.168.1.20:9100", or the name that this PC's system gives it.
QString placeOf(const PrinterConfig& printer);

/// The product's first code that scanners can read, as it is printed; none: there is no such code.
std::optional<QString> printableCode(const QStringList& barcodes);

struct PrintedLabels {
    bool isPrinted = false;
    /// For the person: "3 шошго хэвлэгдлээ."
    QString text = {};
};
/// At the product's price at the till.
Task<PrintedLabels> printLabels(CatalogDesk desk, Product product, QString code, int copies);

}  // namespace zeq
