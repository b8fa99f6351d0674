/*
 * Kills a selling till at random moments and checks that its books, the tax service's and the
 * server's still agree. The test program starts itself again as a child that runs the Victim test,
 * where Cashier sells and tells what happens on standard output. Storm breaks and mends the
 * services meanwhile, counts the child's words and kills it. Between two lives it looks after
 * unanswered receipts in the data folder that both processes use, and after the last one it opens
 * the till itself and compares.
 */
#include <gmock/gmock.h>

#include <QProcess>
#include <QRandomGenerator>

#include "app/checkout/sale_history.h"
#include "app/core/wrong_clock.h"
#include "app/database/database.h"
#include "app/drawer/drawer.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/overlays/layer.h"
#include "app/server/till_access.h"
#include "app/sync/sync.h"
#include "tests/sale/ui/selling_window.h"
#include "tests/support/tax_desk.h"

namespace zeq {
namespace {

/// Tells the test what has happened, before it can be killed.
void tell(const char* word) {
    // Standard output is a pipe here and is buffered: without the flush a kill would swallow the
    // word, and the count of goods would be too low.
    std::puts(word);
    std::fflush(stdout);
}

/// A cashier who sells at a till that others joined, whatever the screen says, until somebody kills it.
class Cashier {
  public:
    // The pages are added before the till starts, and the window is made after that, which is why
    // window_ is an optional.
    Cashier() {
        setMotionPreferences({.animationsDisabled = true});
        addTillPages(till_, theme_, preferences_);
        till_.start();
        window_.emplace(till_, theme_, preferences_);
        preferences_.set({1, true});
        window_->resize(1366, 768);
        window_->show();
        window_->activateWindow();
    }

    void signIn() {
        PinSignIn& signIn = till_.access().pinSignIn();
        // A till that is signed in already skips the loop. A refused attempt is repeated after 20
        // ms.
        while (!*till_.access().signedIn()) {
            waitFor(pause(20ms));
            signIn.choosePinPerson(shop::sampleId(u"staff-manager"_s));
            signIn.setPinDigits(u"2222"_s);
            waitFor(signIn.submitPinSignIn());
        }
        settle();
        if (!shows(u"sell-code"_s)) tap(u"menu-sell"_s);
        until([this] { return shows(u"sell-code"_s); });
        settle();
    }

    void tellWhatWaited() {
        for (qsizetype i = till_.host().answer(NextCodesState{})->size(); i > 0; --i)
            tell("waited");
    }

    /// False: the till wants somebody to look at the tax service first.
    bool serve() {
        // Somebody sets the PC's clock, or its battery is empty.
        const milliseconds wrong[] = {0h, 0h, 0h, 5h, -9h, 26h, -24h * 365, 24h * 365};
        // One call in five sets the clock. Three of the eight choices are zero, so a draw can also
        // set it right again.
        if (random_.bounded(5) == 0) setClockWrong(wrong[random_.bounded(8)]);
        if (shows(u"payment-interrupted"_s)) {
            tell("interrupted");
            press(Qt::Key_Return);
        }
        const auto goods = plainGoods(till_.host());
        for (int piece = 1 + random_.bounded(3); piece > 0; --piece) {
            // The word is told only once the piece is counted. A kill in between leaves a piece
            // that the till has and the test never heard of.
            const int before = pieces();
            scanAny(goods);
            until([&] { return pieces() == before + 1; });
            tell("scanned");
        }
        press(Qt::Key_F12);
        untilAny(
            {u"confirm-shop"_s, u"sell-payment-dialog"_s, u"receipt-unanswered"_s, u"pay-not-started"_s});
        if (shows(u"confirm-shop"_s)) {
            press(Qt::Key_Return);
            untilAny({u"sell-payment-dialog"_s, u"receipt-unanswered"_s, u"pay-not-started"_s});
        }
        if (shows(u"receipt-unanswered"_s)) return false;
        // No payment window means that the payment was refused or not started. The order isn't
        // emptied here, so the next call adds its goods to it.
        if (!shows(u"sell-payment-dialog"_s)) {
            press(Qt::Key_Escape);
            return true;
        }
        press(Qt::Key_F1);
        press(Qt::Key_Return);
        // The next customer's goods lie there already.
        for (int early = random_.bounded(3); early > 0 && shows(u"sale-keeping"_s); --early) {
            scanAny(goods);
            tell("scanned");
        }
        untilAny({u"sale-result"_s});
        while (shows(u"sale-result"_s)) {
            waitFor(pause(20ms));
            tap(u"sale-next"_s);
        }
        return true;
    }

  private:
    static Till::Place place() {
        Till::Place place{
            qEnvironmentVariable("ZEQ_STORM_FOLDER"), {}, qEnvironmentVariable("ZEQ_STORM_SHOP")};
        place.taxService = {qEnvironmentVariable("ZEQ_STORM_TAX"), {}, {.head = 1s, .body = 1s}};
        place.printerFolder = place.folder + u"/printers"_s;
        return place;
    }
    void scanAny(const std::vector<const Product*>& goods) {
        scanInto(&*window_, goods[size_t(random_.bounded(int(goods.size())))]->barcodes.front());
    }
    /// In this order, and waiting for the next one.
    int pieces() {
        // Each waiting code counts as one piece: two codes and a line of 3000 thousandths make 5.
        qint64 all = till_.host().answer(NextCodesState{})->size();
        for (const OrderLine& line : till_.host().answer(CurrentOrderState{})->lines)
            all += line.quantity.value / 1000;
        return int(all);
    }
    bool shows(const QString& key) { return bool(findSpot(&*window_, key)); }
    /// One of them, or the till has given up and said why.
    void untilAny(const QStringList& keys) {
        // An error notice ends the wait too, so callers have to check what is shown. The notices
        // are emptied at the end, because an old error would end the next wait at once.
        auto& notices = layerOf(&window_->stage()).notices();
        const auto isRefused = [&] {
            return std::ranges::any_of(*notices, [](const Notice& notice) { return notice.isError; });
        };
        until([&] {
            return isRefused() ||
                   std::ranges::any_of(keys, [this](const QString& key) { return shows(key); });
        });
        notices.set({});
        settle();
    }
    void press(Qt::Key key) {
        QWidget* focus = window_->focusWidget();
        QTest::keyClick(focus ? focus : &*window_, key);
        settle();
    }
    void tap(const QString& key) {
        if (const Spot found = findSpot(&*window_, key))
            QTest::mouseClick(found.widget, Qt::LeftButton, {}, found.box().center());
        settle();
    }

    WindowChannel windows_;
    Till till_{place(), windows_};
    Theme theme_;
    Observable<DisplayPreferences> preferences_;
    std::optional<TillWindow> window_;
    // Seeded anew in each life: ZEQ_STORM_SEED repeats the draws of Storm, but not the cashier's.
    QRandomGenerator random_{QRandomGenerator::securelySeeded()};
};

// The DISABLED_ prefix keeps this out of an ordinary run. sellAndKill asks for it by filter and
// allows disabled tests.
TEST(Victim, DISABLED_SellsUntilItIsKilled) {
    Cashier cashier;
    cashier.signIn();
    tell("ready");
    cashier.tellWhatWaited();
    while (cashier.serve()) {
    }
    tell("stuck");
}

/// The till is killed again and again while clock, network, printer and tax service fail as they like.
class Storm : public SellingWindow {
  protected:
    void SetUp() override {
        SellingWindow::SetUp();
        addPrinter();
        openDay();
        ASSERT_FALSE(till->drawer().closeDay(till->drawer().closeOf({})));
        openDay();
        // The window goes before the till it refers to, and both go before the first child opens
        // the same folder.
        window.reset();
        till.reset();
    }

    void fail() {
        // Cashier's till gives the tax service 1 second, so an answer that is 1500 ms late comes
        // too late, and one that is 200 ms late still arrives.
        const std::vector<Fault> faults{Fault::dropped(),   Fault::lostAnswer(),  Fault::late(1500ms),
                                        Fault::late(200ms), Fault::cutAfter(150), Fault::answer({500, "{}"}),
                                        Fault::html()};
        const auto fault = [&] { return faults[size_t(random.bounded(int(faults.size())))]; };
        switch (random.bounded(6)) {
            case 0:
                return taxService.http().fail(u"/rest/receipt"_s, fault());
            case 1:
                return taxService.http().fail(u"/rest/info"_s, fault());
            case 2:
                return server.http().fail(u"/v1/"_s, fault(), 3);
            case 3:
                return server.stop();
            case 4:
                return taxService.stop();
            default:
                // Drawn twice in a row, the second rename finds no folder and just returns false.
                // The same holds for the way back in mend.
                QDir(folder.path()).rename(u"printers/bills"_s, u"printers/gone"_s);
        }
    }
    // Ends whatever fail has piled up since the last time. A service that still runs isn't started
    // again.
    void mend() {
        server.http().clearFaults();
        taxService.http().clearFaults();
        if (!server.http().isRunning()) server.start();
        if (!taxService.http().isRunning()) taxService.start();
        QDir(folder.path()).rename(u"printers/gone"_s, u"printers/bills"_s);
    }

    /// One life of the till.
    void sellAndKill() {
        QProcess victim;
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(u"ZEQ_STORM_FOLDER"_s, folder.path());
        environment.insert(u"ZEQ_STORM_SHOP"_s, server.url());
        environment.insert(u"ZEQ_STORM_TAX"_s, taxService.url());
        victim.setProcessEnvironment(environment);
        victim.setProcessChannelMode(QProcess::ForwardedErrorChannel);
        victim.start(QCoreApplication::applicationFilePath(),
                     {u"--gtest_filter=Victim.*"_s, u"--gtest_also_run_disabled_tests"_s});
        QByteArray told;
        // Gives up after two minutes or when the child has ended, so callers have to check for
        // themselves what was told.
        const auto wait = [&](auto isOver) {
            const Instant end = now() + 2min;
            while (!isOver() && now() < end && victim.state() != QProcess::NotRunning) {
                QCoreApplication::processEvents(QEventLoop::AllEvents, 5);
                told += victim.readAllStandardOutput();
            }
        };
        wait([&] { return told.contains("ready"); });
        EXPECT_TRUE(told.contains("ready"));
        const Instant end = now() + milliseconds(random.bounded(4000));
        Instant change = now();
        wait([&] {
            // The first change comes almost at once, the next ones less than half a second apart.
            // Faults of several draws can stand together until a mend.
            if (now() > change) {
                random.bounded(2) ? fail() : mend();
                change = now() + milliseconds(random.bounded(500));
            }
            return now() > end || told.contains("stuck");
        });
        victim.kill();
        victim.waitForFinished();
        // Words that were still in the pipe at the kill count too. The counts below look for
        // substrings, so no told word may contain another.
        told += victim.readAllStandardOutput();
        scanned += int(told.count("scanned"));
        interrupted += int(told.count("interrupted"));
        waited += int(told.count("waited"));
        ++lives;
    }

    void lookAtTheTaxService() {
        mend();
        // What the till sent in its last moment arrives first.
        settle();
        // The file is opened directly, which is possible as the child is dead, and closed again at
        // the end of the method, before the next child starts.
        Database database(folder.filePath(u"zeq_terminal.sqlite"_s));
        Filings filings(database);
        looked += lookAfterReceipts(database, filings, taxService);
    }

    QRandomGenerator random{quint32(qEnvironmentVariableIntValue("ZEQ_STORM_SEED"))};
    int lives = 0, scanned = 0, interrupted = 0, waited = 0, looked = 0;
};

TEST_F(Storm, AllBooksAgreeInTheEnd) {
    const int most = qEnvironmentVariableIsSet("ZEQ_STORM") ? qEnvironmentVariableIntValue("ZEQ_STORM") : 6;
    while (lives < most && !HasFailure()) {
        sellAndKill();
        lookAtTheTaxService();
    }
    openTill();
    signIn();
    until([&] {
        // Started anew on each look, so a push that fails is followed by another.
        till->sync().push().start();
        return till->sync().summary()->pending == 0;
    });

    const auto sales = SaleHistory(till->database()).page({.length = 100'000});
    std::printf(
        "%d lives, %d goods, %d sales, %d payments cut short, %d codes kept for the next one, %d receipts "
        "looked after\n",
        lives, scanned, int(sales.size()), interrupted, waited, looked);
    // Without a single sale the comparisons below would agree about nothing.
    EXPECT_GT(sales.size(), 0U);

    // Whatever was entered was sold, or is in the order still. One code may have come in the moment of a
    // kill.
    qint64 pieces = till->host().answer(NextCodesState{})->size();
    Tugriks cash;
    std::map<QString, qint64> filed;
    for (const LocalReceipt& sale : sales) {
        for (const SaleLineTotals& line : sale.totals.lines)
            pieces += line.line.quantity.value / 1000;
        // Tenders are added up whatever their kind, so the comparison with the drawer's cash sales
        // holds only while Cashier takes nothing but cash.
        for (const PaymentTender& tender : sale.payments)
            cash += tender.amount;
        const auto filings = till->fiscal().filings().ofSale(sale.id);
        ASSERT_FALSE(filings.empty());
        EXPECT_EQ(filings.front().state, FilingState::accepted);
        filed[filings.front().receiptId] = sale.totals.due.value;
    }
    for (const OrderLine& line : order()->lines)
        pieces += line.quantity.value / 1000;
    // With 40 goods told in 6 lives, 40 to 46 pieces are right. Fewer means that goods were lost,
    // more that some were counted twice.
    EXPECT_GE(pieces, scanned);
    EXPECT_LE(pieces, scanned + lives);

    std::map<QString, qint64> atTheTaxService;
    for (const Json& receipt : taxService.receipts()) {
        // A withdrawn receipt is inactive and left out, and one without the mark counts. The maps
        // hold ids and amounts, so a missing, additional or wrongly priced receipt fails.
        if (!receipt.value("inactive", false))
            atTheTaxService[QString::fromStdString(receipt["id"])] = receipt["totalAmount"].get<qint64>();
    }
    EXPECT_EQ(atTheTaxService, filed);

    std::map<QString, qint64> atTheServer;
    for (const auto& [id, order] : server.cafe().book.rows(u".order"_s)) {
        EXPECT_EQ(order["state"], "completed");
        atTheServer[QString::fromStdString(order.value("receipt_id", std::string()))] =
            order["total"].get<qint64>();
    }
    EXPECT_EQ(atTheServer, filed);
    for (const auto& row : till->database().all<OutboxRecordRow>("WHERE state <> 'accepted'"))
        ADD_FAILURE() << row.operationType.toStdString() << ' '
                      << row.reasonCode.value_or(QString()).toStdString();
    EXPECT_EQ(till->drawer().totals()->cashSales, cash);
}

}  // namespace
}  // namespace zeq
