/*
 * Times the way from a receipt's stored JSON to the bytes for the printer, for 50 sales of 40
 * lines. Making the JSON isn't timed; reading it, working out the filing, the layout and the
 * encoding are.
 */
#include <algorithm>

#include "app/printing/printer_bytes.h"
#include "app/printing/receipt_paper.h"
#include "tests/bench/bench.h"
#include "tests/printing/papers.h"

namespace zeq::bench {
namespace {

constexpr int lines = 40;

/// A sale of goods that no earlier one had, as the database keeps it.
QByteArray storedSale(int number) {
    std::vector<SaleLineTotals> sold;
    for (int i = 0; i < lines; ++i) {
        // Numbers run on from sale to sale: sale 2 has goods 80 to 119. No line's text comes
        // twice, so none can profit from an earlier one.
        const int good = number * lines + i;
        sold.push_back(soldLine(u"p%1"_s.arg(good), u"Монгол улсад үйлдвэрлэсэн бараа %1"_s.arg(good),
                                1000 + good * 37));
    }
    return jsonBytes(receiptToJson(soldSheet(std::move(sold)).receipt));
}

qsizetype printed(const QByteArray& stored) {
    const Json json = *parseJson(stored);
    ReceiptSheet sheet{.receipt = receiptFromJson(Fields(json, {})), .headerName = u"Төв салбар"_s};
    sheet.filing = filingOf(sheet);
    return escPosBytes(printedPaper(receiptPaper(receiptPrintData(sheet), {}))).size();
}

void run() {
    std::vector<double> times;
    for (int number = 0; number < 50; ++number) {
        const QByteArray stored = storedSale(number);
        times.push_back(secondsOf([&] { printed(stored); }) * 1000);
    }
    // Read before sorting, which loses the order. The figure after it is the median of all 50.
    report(u"stored sale to printer bytes, 40 lines, 80 mm: the first"_s, times.front(), u"ms"_s);
    std::ranges::sort(times);
    report(u"the others"_s, times[times.size() / 2], u"ms"_s, u"under 30 ms"_s);
}

const Topic topic("print", run);

}  // namespace
}  // namespace zeq::bench
