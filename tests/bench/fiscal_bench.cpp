/*
 * Measures two costs of e-receipts. The first is noting a receipt in a database before and after
 * its filing, in a new database and again with 200 000 sales kept. The second is building the
 * document of a 100-line sale and writing it as text. The database lies in a temporary folder that
 * goes when noteAll() ends.
 */
#include <QTemporaryDir>

#include "app/database/outbox.h"
#include "app/database/rows/sales.h"
#include "app/fiscal/filings.h"
#include "tests/bench/bench.h"
#include "tests/bench/past.h"
#include "tests/fiscal/receipt_inputs.h"

namespace zeq::bench {
namespace {

/// What the book of e-receipts costs each sale.
void note(Database& database, const QString& age) {
    Filings filings(database);
    const PosApiReceipt receipt;
    std::vector<double> seconds;
    for (int round = 0; round < 100; ++round) {
        const QString key = newUuidV7(now());
        seconds.push_back(secondsOf([&] {
            // Looking for unanswered filings is part of the cost, and a round writes only if there
            // are none.
            if (!filings.unanswered().empty()) return;
            filings.begin({.key = key, .receipt = receipt}, now());
            filings.accept(key, QString(33, u'1'), u"2027-01-01 12:00:00"_s, now());
        }));
    }
    std::ranges::sort(seconds);
    report(u"a receipt noted before and after its filing"_s + age, seconds[50] * 1000, u"ms"_s,
           u"two durable commits"_s);
}

void noteAll() {
    QTemporaryDir folder;
    Database database(folder.filePath(u"zeq_terminal.sqlite"_s));
    note(database, {});
    // One of the filings just noted gets a sale under its id, so that a sale exists before the
    // past is filled in.
    const QString id = database.value<QString>("SELECT sale_id FROM fiscal_filings LIMIT 1").value();
    database.put(LocalSaleRow{
        .id = id, .number = u"1"_s, .completedAt = now(), .snapshot = u"{\"id\":\"%1\"}"_s.arg(id)});
    fillPast(database, 200'000);
    note(database, u", 200 000 sales kept"_s);
}

void run() {
    noteAll();
    std::vector<FiledLine> lines;
    Tugriks total;
    for (int i = 0; i < 100; ++i) {
        lines.push_back(line(QString::number(i), 1000 * (i % 5 + 1), 1000 + 37 * i));
        total += lines.back().amount;
    }
    // The cash is the sum of the lines' own amounts, so it pays the sale exactly.
    const ReceiptBuildInput sale = input(lines, {tender(PaymentKind::cash, total.value)});
    constexpr int rounds = 200;
    qsizetype bytes = 0;
    const double seconds = secondsOf([&] {
        // std::get throws if the build gives anything but a receipt, so a refused sale can't pass
        // for a quick one.
        for (int round = 0; round < rounds; ++round)
            bytes += std::get<PosApiReceipt>(buildPosApiReceipt(sale, u"000001"_s)).toJsonText().size();
    });
    report(u"the document of a 100-line sale, checked and written (%1 kB)"_s.arg(bytes / rounds / 1000),
           seconds / rounds * 1000, u"ms"_s, u"under 2 ms"_s);
}

const Topic topic("fiscal", run);

}  // namespace
}  // namespace zeq::bench
