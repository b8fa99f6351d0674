/*
 * Measures how long the window is held during a stock count of 10 000 products. A faked server
 * gives out the sheet, the count page shows it on a stage, and each step runs under a HoldMeter: a
 * new sheet, sending the entries, a scan, one entry and a search. The steps share one count and
 * must stay in this order, since the first sheet has to be loaded before its lines can be used.
 * Each step is followed by a rest, or is small enough to settle by itself.
 */
#include "app/core/workers.h"
#include "app/counts/ui/count_page.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/motion/motion.h"
#include "app/kit/painted_parts.h"
#include "app/kit/stage.h"
#include "tests/bench/bench.h"
#include "tests/inventory/stock_office.h"
#include "tests/support/scan.h"

namespace zeq::bench {
namespace {

constexpr int products = 10'000;

// The numbers of a line agree: 30 and 12 in, less 18 out, leave 24. The first countedByOthers
// lines also carry a count of 23, hence a difference of -1.
QByteArray sheetOf(int countedByOthers) {
    Json rows = Json::array();
    for (int i = 0; i < products; ++i) {
        rows.push_back({{"product_id", u"p%1"_s.arg(i)},
                        {"name", u"Сүүтэй шоколад %1"_s.arg(i)},
                        {"sku", u"S-%1"_s.arg(i)},
                        {"barcode", u"4870000%1"_s.arg(i, 6, 10, QChar(u'0'))},
                        {"unit", "pcs"},
                        {"cost_amount", 1200 + i},
                        {"opening", "30"},
                        {"in", "12"},
                        {"out", "18"},
                        {"closing", "24"},
                        {"expected", "24"}});
        if (i < countedByOthers) rows.back().update({{"counted", "23"}, {"difference", "-1"}});
    }
    return jsonBytes({{"count", {{"status", "open"}}}, {"rows", std::move(rows)}});
}

/// How long a key press has to wait at most while this goes on.
double longestStep(const std::function<void()>& work) {
    const HoldMeter meter;
    work();
    // Settling before the meter is read brings in what the work has only queued.
    settle();
    return meter.longest();
}

void run() {
    StockOffice office;
    MirrorProductRow product = productRow(u"p0"_s);
    product.trackStock = true;
    office.database.put(MirrorStorageRow{u"room"_s, u"east"_s, {}, u"Агуулах"_s, true, true});
    office.database.transaction([&] {
        for (int i = 0; i < products; ++i) {
            product.id = u"p%1"_s.arg(i);
            product.name = u"Сүүтэй шоколад %1"_s.arg(i);
            office.database.put(product);
            // The number is filled up to six digits, so p9000 has 4870000009000, the code that is
            // scanned below.
            office.database.put(barcodeRow(product.id, u"4870000%1"_s.arg(i, 6, 10, QChar(u'0'))));
        }
    });
    QByteArray sheet = sheetOf(0);
    // The sheet is captured by reference: giving it new content later changes the next answer
    // without another setAnswer.
    office.http.setAnswer([&](const HttpCall&) { return HttpAnswer{200, {}, sheet}; });
    CountsModule counts(office.database, office.host, office.client(), office.folder.path());
    setMotionPreferences({.animationsDisabled = true});
    Theme theme;
    Stage stage(theme);
    stage.resize(1366, 768);
    auto* page = new CountPage({counts, office.host});
    stage.setContent(page);
    stage.show();
    // Takes the first storage that the host knows, so the room must have been written before.
    counts.start(u"Ням гараг"_s, today(), office.host.answer(StoragesQuery{})->front());
    // The server's answer is read, and the file written, on other threads.
    const auto rest = [&] {
        // What a worker finishes may start more work from the event loop, so waiting and settling
        // are done in three rounds.
        for (int i = 0; i < 3; ++i) {
            until([] { return workers().activeThreadCount() == 0; });
            settle();
        }
    };
    rest();
    const auto tell = [](const QString& what, double milliseconds) {
        report(what, milliseconds, u"ms"_s, u"16"_s);
    };
    // Replaced before the clock moves, so that a request made after these 3 s already gets the
    // counts of others.
    sheet = sheetOf(2'000);
    office.clock.advance(3s);
    tell(u"the sheet of 10 000 products, with what others counted"_s, longestStep(rest));
    // The entries are made and put to rest outside the measurement; only what follows the next
    // second on the clock is timed.
    for (int i = 0; i < products; ++i)
        counts.recordEntry(counts.state()->sheet->lines[size_t(i)], Thousandths(24'000));
    rest();
    office.clock.advance(1s);
    tell(u"10 000 entries, sent"_s, longestStep(rest));
    tell(u"a scan"_s, longestStep([&] { scanInto(&stage, u"4870000009000"_s); }));
    // Changes a line that already has 24 to 23, and the time includes the rest that follows.
    tell(u"one more entry"_s, longestStep([&] {
             counts.recordEntry(counts.state()->sheet->lines[9'000], Thousandths(23'000));
             rest();
         }));
    auto* search = stage.findChild<KitTextField*>(u"count-search"_s);
    tell(u"a search"_s, longestStep([&] {
             search->setText(u"99"_s);
             // The signal is emitted by hand after the text is set, to pass the search on as
             // typing would.
             emit search->textEdited(u"99"_s);
         }));
}

const Topic topic("count", run);

}  // namespace
}  // namespace zeq::bench
