#include <algorithm>

#include "app/printing/printer_bytes.h"
#include "app/printing/receipt_paper.h"
#include "tests/bench/bench.h"
#include "tests/printing/papers.h"

namespace zeq::bench {
namespace {

constexpr int lines = 40;

void run() {
    std::vector<SaleLineTotals> sold;
    for (int i = 0; i < lines; ++i)
        sold.push_back(
            soldLine(u"p%1"_s.arg(i), u"Монгол улсад үйлдвэрлэсэн бараа %1"_s.arg(i), 1000 + i * 37));
    ReceiptSheet sheet = soldSheet(std::move(sold));
    sheet.filing = filingOf(sheet);
    const QString stored = jsonText(receiptToJson(sheet.receipt));

    const auto print = [&] {
        const Json json = *parseJson(stored.toUtf8());
        sheet.receipt = receiptFromJson(Fields(json, {}));
        return escPosBytes(printedPaper(receiptPaper(receiptPrintData(sheet), {}))).size();
    };
    report(u"stored sale to printer bytes, 40 lines, 80 mm: first"_s, secondsOf(print) * 1000, u"ms"_s);
    std::vector<double> times;
    for (int i = 0; i < 50; ++i) {
        // Another number and other amounts each time, as at a counter.
        sheet.receipt.number = QString::number(i);
        times.push_back(secondsOf(print) * 1000);
    }
    std::ranges::sort(times);
    report(u"the following ones"_s, times[times.size() / 2], u"ms"_s, u"under 30 ms"_s);
    report(u"the slowest of them"_s, times.back(), u"ms"_s);
}

const Topic topic("print", run);

}  // namespace
}  // namespace zeq::bench
