/*
 * Sells at the shared large market to see whether work stays level while something piles up: goods
 * never sold before, 2000 sales in one shift, or 150 open tables. The first two run as one topic
 * and the tables as another, each after a day is begun. For the shift and the tables, a median
 * taken at the start is compared with one taken once the pile is there.
 */
#include <algorithm>

#include "app/database/database.h"
#include "app/database/rows/dining_tables.h"
#include "app/kit/motion/motion.h"
#include "app/sale/sale.h"
#include "app/sync/sync.h"
#include "app/tables/tables_module.h"
#include "tests/bench/large_market.h"

namespace zeq::bench {
namespace {

/// What may grow with goods never sold before, with the sales since somebody signed in, and with open tables.
class Growth {
  public:
    void newGoods() {
        std::vector<double> waits, work;
        for (int round = 0; round < 5; ++round) {
            for (const Product& product : market_.unsoldGoods(10))
                editOrder(market_.order(), addProductToOrder, product);
            // What the ten new lines set off must be over before the payment is measured.
            LargeMarket::rest();
            market_.press(u"sell-pay"_s);
            market_.giveCash();
            // diskWaits() is a running count, so the payment's own waits are the difference. Only
            // the confirmation, up to the button for the next sale, lies between the two readings.
            const int before = diskWaits();
            work.push_back(workOf([&] {
                market_.press(u"payment-confirm"_s);
                until([this] { return market_.shows(u"sale-next"_s); });
            }));
            waits.push_back(diskWaits() - before);
            LargeMarket::rest();
            market_.press(u"sale-next"_s);
            LargeMarket::rest();
        }
        report(u"ten goods never sold before are paid, waits for the disk"_s, median(waits), {}, u"3"_s);
        report(u"  work until the next sale can begin"_s, median(work), u"ms"_s);
    }

    void shift() {
        constexpr int many = 2000;
        // Holds beyond this method; tables() sets the defaults again at its end.
        setMotionPreferences({.animationsDisabled = true});
        LargeMarket::rest();
        const double first = saleWork();
        for (int sale = 0; sale < many; ++sale) {
            sell();
            // Pushes after sales 100, 200 and so on, so that the operations waiting for the server
            // don't pile up and blur what the shift itself costs.
            if (sale % 100 == 99) waitFor(market_.till->sync().push().pushOnce());
        }
        LargeMarket::rest();
        const double last = saleWork();
        // The second line gets its remark only if work grew by more than a fifth: from 10 ms, 11
        // ms passes without it and 13 ms doesn't.
        report(u"a sale of three lines after the sign-in, work"_s, first, u"ms"_s);
        report(u"  after %1 sales more"_s.arg(many), last, u"ms"_s,
               last > 1.2 * first ? u"as after the first"_s : QString());
    }

    void tables() {
        constexpr int many = 150;
        const QStringList all = addTables(many);
        market_.till->host().answer(ChosenSaleModeState{}).set(SaleMode::table);
        LargeMarket::rest();
        const double first = dishWork(all.front());
        // Leaves out the first table, open since its own measurement, and the last, which is
        // measured next. These 148 get five dishes each, so 149 tables are open when the last one
        // joins them.
        for (const QString& table : all.mid(1, many - 2)) {
            open(table);
            for (int dish = 0; dish < 5; ++dish)
                addDish();
            openTables().leave();
        }
        const double last = dishWork(all.back());
        report(u"a dish at the only open table, work"_s, first, u"ms"_s);
        report(u"  at one of %1"_s.arg(many), last, u"ms"_s,
               last > 1.2 * first ? u"as at the only one"_s : QString());
        // Each order is emptied before its table is freed, so that the shared market goes on
        // without these open tables.
        for (const QString& table : all) {
            open(table);
            market_.order().set({});
            openTables().free(table);
        }
        market_.till->host().answer(ChosenSaleModeState{}).set(SaleMode::registerSale);
        LargeMarket::rest();
        setMotionPreferences({});
    }

  private:
    // Sorts its own copy. The list mustn't be empty; of an even number it takes the upper middle,
    // so the 46th of 90.
    static double median(std::vector<double> all) {
        std::ranges::sort(all);
        return all[all.size() / 2];
    }
    void sell() { market_.sell({market_.nextProduct(), market_.nextProduct(), market_.nextProduct()}); }
    double saleWork() {
        std::vector<double> rounds;
        for (int round = 0; round < 25; ++round)
            rounds.push_back(workOf([this] { sell(); }));
        return median(rounds);
    }

    QStringList addTables(int count) {
        Database& database = market_.till->database();
        // An active table must exist: it lends the new ones every field but id, name and position.
        // One transaction spares a commit for each row.
        MirrorDiningTableRow row = database.first<MirrorDiningTableRow>("WHERE active").value();
        QStringList ids;
        database.transaction([&] {
            for (int n = 0; n < count; ++n) {
                row.id = Feed::productId(n);
                row.name = u"Т%1"_s.arg(n);
                row.position = 1000 + n;
                database.put(row);
                ids += row.id;
            }
        });
        return ids;
    }
    OpenTables& openTables() { return market_.till->tables().open(); }
    void open(const QString& table) {
        // open() gives something back only when the table couldn't be opened.
        if (openTables().open(table)) report(u"a table that can't be opened"_s, 0, {});
    }
    void addDish() { editOrder(market_.order(), addProductToOrder, market_.nextProduct()); }
    /// A large order costs more than a small one.
    static std::optional<OrderEditProblem> beginAgain(SaleOrder& order) {
        order.lines.clear();
        return {};
    }
    double dishWork(const QString& table) {
        // What the other tables still have to tell the server is another matter.
        waitFor(market_.till->sync().push().pushOnce());
        open(table);
        LargeMarket::rest();
        std::vector<double> rounds;
        for (int round = 0; round < 90; ++round) {
            // Emptied before every tenth dish, so the order never holds more than ten, and the
            // first and the last table are measured at like sizes.
            if (round % 10 == 0) editOrder(market_.order(), beginAgain);
            rounds.push_back(workOf([this] {
                addDish();
                settle();
                // What a screen of tables asks for, whichever shows.
                (void)*openTables().state();
            }));
        }
        // Leaving isn't freeing: the table stays open and counts among those the next measurement
        // meets.
        openTables().leave();
        LargeMarket::rest();
        return median(rounds);
    }

    LargeMarket& market_ = largeMarket();
};

void run() {
    largeMarket().beginDay();
    Growth growth;
    growth.newGoods();
    growth.shift();
}

void openMany() {
    largeMarket().beginDay();
    Growth().tables();
}

const Topic topic("growth", run);
const Topic floor("floor", openMany);

}  // namespace
}  // namespace zeq::bench
