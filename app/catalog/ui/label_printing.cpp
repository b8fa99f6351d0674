/*
 * Finds the label printer and a code that can be printed, sends the job through the host and puts
 * the outcome into words. Callers settle printer and code first, because printLabels() checks
 * neither.
 */
#include "app/catalog/ui/label_printing.h"

#include "app/codes/codes.h"
#include "app/core/literals.h"

namespace zeq {

const PrinterConfig* labelPrinterOf(const Host& host) {
    const auto& printer = *host.answer(LabelPrinterQuery{});
    return printer ? &*printer : nullptr;
}

QString placeOf(const PrinterConfig& printer) {
    // A connection that isn't a network one has to be a SystemPrinter; std::get throws for any
    // other kind.
    if (const auto* network = std::get_if<NetworkPrinter>(&printer.connection))
        return network->host + u':' + QString::number(network->port);
    return std::get<SystemPrinter>(printer.connection).name;
}

std::optional<QString> printableCode(const QStringList& barcodes) {
    for (const QString& barcode : barcodes) {
        // Codes that can't be normalised are passed over, not reported.
        if (auto code = normalizeEan13(barcode)) return code;
    }
    return {};
}

Task<PrintedLabels> printLabels(CatalogDesk desk, Product product, QString code, int copies) {
    PrintLabelsCommand print;
    print.job = {product.name, code, desk.tillPriceOf(product), copies, product.unit};
    // The answer holds a problem or nothing, and nothing means printed.
    const PrintAnswer problem = co_await desk.host.carryOut(print);
    const QString text = problem ? u"Шошго хэвлэгдсэнгүй: "_s + printProblemText(*problem, PrinterRole::label)
                                 : QString::number(copies) + u" шошго хэвлэгдлээ."_s;
    co_return PrintedLabels{!problem, text};
}

}  // namespace zeq
