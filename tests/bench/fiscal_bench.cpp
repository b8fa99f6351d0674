#include "tests/bench/bench.h"
#include "tests/fiscal/receipt_inputs.h"

namespace zeq::bench {
namespace {

void run() {
    std::vector<FiledLine> lines;
    Tugriks total;
    for (int i = 0; i < 100; ++i) {
        lines.push_back(line(QString::number(i), 1000 * (i % 5 + 1), 1000 + 37 * i));
        total += lines.back().amount;
    }
    const ReceiptBuildInput sale = input(lines, {tender(PaymentKind::cash, total.value)});
    constexpr int rounds = 200;
    qsizetype bytes = 0;
    const double seconds = secondsOf([&] {
        for (int round = 0; round < rounds; ++round)
            bytes += std::get<PosApiReceipt>(buildPosApiReceipt(sale, u"000001"_s)).toJsonText().size();
    });
    report(u"the document of a 100-line sale, checked and written (%1 kB)"_s.arg(bytes / rounds / 1000),
           seconds / rounds * 1000, u"ms"_s, u"under 2 ms"_s);
}

const Topic topic("fiscal", run);

}  // namespace
}  // namespace zeq::bench
