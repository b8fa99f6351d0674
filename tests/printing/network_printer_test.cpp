/*
 * Prints over real local sockets to a PlayedPrinter and checks that papers come out whole, in
 * order and once, or that the till is told why not. A PlayedTill sends jobs through its own queue;
 * the printer takes the bytes apart and counts papers, drawer pulses and stray letters. Each paper
 * has its own number of black dots, which is how the tests recognise it at the other end. Faults
 * are set on the printer between jobs, so a job has to be waited for before the next fault is set.
 */
#include <gtest/gtest.h>

#include "app/printing/print_queue.h"
#include "app/printing/printer_bytes.h"
#include "tests/printing/played_printer.h"
#include "tests/support/flow.h"

using namespace zeq;

namespace {

/// With so many black dots.
PrintJob paperOf(int black, int rows = 300) {
    // A row is 576 dots, which makes 72 bytes. Each black dot stands at the left edge of a row of
    // its own, so black must not exceed rows. The usual 300 rows make 21 625 bytes: 21 600 of
    // picture, two band heads of 8, and 9 for start, feed and cut.
    MonoBitmap picture{576, rows, QByteArray(72 * rows, '\0')};
    for (int dot = 0; dot < black; ++dot)
        picture.bytes[dot * 72] = '\x80';
    return {PrintJob::paper, QStringLiteral("paper"), escPosBytes(picture)};
}

const PrintJob pulse{PrintJob::drawerPulse, QStringLiteral("drawer"), drawerPulse()};

// Holds the printer by reference, so the printer has to be declared first and outlive the till.
// Each till has a queue of its own; two of them know nothing of each other and meet only at the
// printer's port.
struct PlayedTill {
    const PlayedPrinter& printer;
    PrintQueue queue{printersIn(QStringLiteral("none"))};

    Task<std::optional<PrintProblem>> start(const PrintJob& job) {
        return queue.send(printer.address(), job);
    }
    std::optional<PrintProblem> print(const PrintJob& job) { return waitFor(start(job)); }
};

}  // namespace

TEST(NetworkPrinter, PapersOfTwoTillsComeOutWholeAndInOrder) {
    PlayedPrinter printer;
    PlayedTill first{printer}, second{printer};
    std::vector<Task<std::optional<PrintProblem>>> jobs;
    for (int sale = 1; sale <= 20; ++sale) {
        jobs.push_back(first.start(pulse));
        jobs.push_back(first.start(paperOf(sale)));
        // The second till prints at odd sales only, with 101 to 119 dots. The first stays at 20 or
        // below, so the count alone tells whose paper it is.
        if (sale % 2) jobs.push_back(second.start(paperOf(100 + sale, 200)));
    }
    for (const auto& problem : waitFor(together(std::move(jobs))))
        EXPECT_FALSE(problem) << int(*problem);
    EXPECT_EQ(printer.drawerPulses, 20);
    EXPECT_EQ(printer.letters, 0);
    const auto ofTill = [&](bool isSecond) {
        // Copied, since erase_if would take the other till's papers out of the printer's own list.
        // How the two tills interleave is left open; only the order within each is checked.
        std::vector<int> papers = printer.papers;
        std::erase_if(papers, [&](int black) { return (black > 100) != isSecond; });
        return papers;
    };
    EXPECT_EQ(ofTill(false),
              (std::vector{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20}));
    EXPECT_EQ(ofTill(true), (std::vector{101, 103, 105, 107, 109, 111, 113, 115, 117, 119}));
}

// Whoever pays in cash waits for the drawer, too.
TEST(NetworkPrinter, ALongPaperOfAnotherTillIsWaitedFor) {
    PlayedPrinter printer;
    PlayedTill till{printer};
    EXPECT_FALSE(till.print(paperOf(1)));
    QTcpSocket other;
    const auto place = std::get<NetworkPrinter>(printer.address());
    // The port opens again only after the till's line has ended, so connecting at once could be
    // refused.
    until([&] { return printer.isListening(); });
    other.connectToHost(place.host, quint16(place.port));
    // The printer closes its port when it begins to serve. Without this wait the till might get in
    // before the other computer does.
    until([&] { return !printer.isListening(); });
    QTimer::singleShot(5s, &other, [&] { other.disconnectFromHost(); });
    EXPECT_FALSE(till.print(pulse));
    EXPECT_FALSE(till.print(paperOf(2)));
    EXPECT_EQ(printer.papers, (std::vector{1, 2}));
    EXPECT_EQ(printer.drawerPulses, 1);
}

// The port is closed for good: what came behind the drawer's pulse needn't wait again.
TEST(NetworkPrinter, WhoNeverTakesAnythingIsWaitedForOnce) {
    PlayedPrinter printer;
    PlayedTill till{printer};
    // Nobody has connected yet, so nothing will open the port again, and the 41 jobs all have to
    // end as away.
    printer.close();
    QElapsedTimer time;
    time.start();
    std::vector<Task<std::optional<PrintProblem>>> jobs;
    jobs.push_back(till.start(pulse));
    for (int paper = 1; paper <= 40; ++paper)
        jobs.push_back(till.start(paperOf(paper)));
    for (const auto& problem : waitFor(together(std::move(jobs))))
        EXPECT_EQ(problem, PrintProblem::away);
    // A second one to wait would need as long again.
    EXPECT_LT(time.elapsed(), 30'000);
}

TEST(NetworkPrinter, ARollThatEndsInTheMiddleIsToldAndThePaperComesAgain) {
    // The paper has 300 rows. With 290 on the roll, 720 bytes are left over, and the printer still
    // reads a question sent behind them. With 100, 14 400 bytes are left, but it stops reading
    // once 8192 are waiting, so such a question is never reached.
    for (const int rows : {100, 290}) {
        PlayedPrinter printer;
        PlayedTill till{printer};
        EXPECT_FALSE(till.print(paperOf(1)));
        printer.roll = rows;
        // Where the rest fills all that there is between them, nobody is told why the printer stands still.
        EXPECT_EQ(till.print(paperOf(2)), rows == 290 ? PrintProblem::noPaper : PrintProblem::brokeOff);
        EXPECT_TRUE(till.print(paperOf(2))) << rows;
        printer.putNewRoll();
        // The printer still waits for the rows of the broken picture. If the till didn't complete
        // them first, this pulse would be swallowed as dots and not be counted.
        EXPECT_FALSE(till.print(pulse));
        EXPECT_FALSE(till.print(paperOf(2)));
        EXPECT_EQ(printer.drawerPulses, 1) << rows;
        EXPECT_EQ(printer.letters, 0) << rows;
        // Only the last paper is compared, because the completed remains of the broken one may
        // come out before it.
        EXPECT_EQ(printer.papers.back(), 2) << rows;
    }
}

TEST(NetworkPrinter, APulledPlugIsToldAndThePaperComesAgain) {
    // Both numbers lie below the 21 625 bytes of the paper, the second shortly before its end. The
    // count starts after the first paper and is lifted once the plug was pulled, so the next try
    // goes through.
    for (const qsizetype bytes : {10'000, 21'000}) {
        PlayedPrinter printer;
        PlayedTill till{printer};
        EXPECT_FALSE(till.print(paperOf(1)));
        printer.plug = bytes;
        EXPECT_EQ(till.print(paperOf(2)), PrintProblem::brokeOff) << bytes;
        EXPECT_FALSE(till.print(paperOf(2)));
        EXPECT_EQ(printer.papers, (std::vector{1, 2}));
        EXPECT_EQ(printer.letters, 0);
    }
}

TEST(NetworkPrinter, WhoSaysNothingOfThePaperPrintsAllTheSame) {
    PlayedPrinter silent, shy;
    silent.tellsPaper = false;
    shy.tellsAtTheBeginningOnly = true;
    // One never answers, the other answers only a question that opens the connection. Silence must
    // count neither as a missing roll nor as a reason to print again, hence exactly three papers.
    for (PlayedPrinter* printer : {&silent, &shy}) {
        PlayedTill till{*printer};
        for (int paper = 1; paper <= 3; ++paper)
            EXPECT_FALSE(till.print(paperOf(paper, 50)));
        EXPECT_EQ(printer->papers, (std::vector{1, 2, 3}));
    }
}

TEST(NetworkPrinter, TheDrawerOpensWithoutPaper) {
    PlayedPrinter printer;
    PlayedTill till{printer};
    printer.roll = 0;
    EXPECT_FALSE(till.print(pulse));
    EXPECT_EQ(till.print(paperOf(1)), PrintProblem::noPaper);
    EXPECT_FALSE(till.print(pulse));
    EXPECT_EQ(printer.drawerPulses, 2);
}

TEST(NetworkPrinter, WhoWasBusyAtFirstIsStillAskedForItsPaper) {
    PlayedPrinter printer;
    PlayedTill till{printer};
    // The first paper gets no answer, the later ones do. A till that took the first silence for
    // good would miss the empty roll at the third paper.
    printer.tellsPaper = false;
    EXPECT_FALSE(till.print(paperOf(1)));
    printer.tellsPaper = true;
    EXPECT_FALSE(till.print(paperOf(2)));
    printer.roll = 0;
    EXPECT_EQ(till.print(paperOf(3)), PrintProblem::noPaper);
}

TEST(NetworkPrinter, ATillThatEndedInTheMiddleLeavesNoLetters) {
    PlayedPrinter printer;
    QTcpSocket cutOff;
    const auto place = std::get<NetworkPrinter>(printer.address());
    cutOff.connectToHost(place.host, quint16(place.port));
    // The cut falls within the first band of 256 rows. After 2 bytes of start and 8 of band head,
    // 9990 bytes make 138 rows and 54 bytes, so the printer waits for 118 more rows, the first of
    // them begun. The next till knows nothing of this and still has to get its pulse through.
    cutOff.write(paperOf(1).bytes.left(10'000));
    until([&] { return cutOff.bytesToWrite() == 0 && cutOff.state() == QTcpSocket::ConnectedState; });
    settle();
    cutOff.disconnectFromHost();
    PlayedTill next{printer};
    EXPECT_FALSE(next.print(pulse));
    EXPECT_FALSE(next.print(paperOf(2)));
    EXPECT_EQ(printer.drawerPulses, 1);
    EXPECT_EQ(printer.letters, 0);
    EXPECT_EQ(printer.papers.back(), 2);
}
