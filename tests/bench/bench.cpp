/*
 * Runs the registered topics by name and gives them their measuring tools: wall time, the
 * processor time of one thread, a count of disk waits and a meter for how long the event loop is
 * held. Topics enter a shared list while static objects are made, before main goes through it. The
 * meter has a second thread that posts an event each millisecond; the thread that made the meter
 * handles these events and so finds out how long they waited. Both kinds of report end in one
 * printed line.
 */
#include "tests/bench/bench.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <QApplication>
#include <algorithm>
#include <atomic>
#include <cstdio>
#include <ctime>
#include <thread>

#include "app/core/literals.h"

// Counted for each thread apart, so a wait on a worker doesn't show in the figure of the till's
// thread.
static thread_local int waits = 0;

/// SQLite's way to wait for the disk: this program's function takes the place of the library's.
extern "C" int fdatasync(int file) {
    ++waits;
    // Goes to the kernel directly, since a call of fdatasync here would end up in this same
    // function.
    return int(syscall(SYS_fdatasync, file));
}

namespace zeq::bench {

namespace {

using Clock = std::chrono::steady_clock;

struct Entry {
    const char* name;
    void (*run)();
};

// Topics of other files register before main, in no set order between files. A static inside the
// function is made at the first call, so the list exists whichever comes first.
std::vector<Entry>& topics() {
    static std::vector<Entry> all;
    return all;
}

double secondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// The clock of the calling thread only: time spent asleep or in other threads doesn't count.
double workSeconds() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
}

}  // namespace

Topic::Topic(const char* name, void (*run)()) {
    topics().push_back({name, run});
}

void report(const QString& what, double figure, const QString& unit, const QString& aim) {
    // Figures below 100 get two decimals and others none: 12.5 prints as 12.50 and 250.4 as 250.
    const QString line = u"  %1  %2 %3"_s.arg(what, -52).arg(figure, 10, 'f', figure < 100 ? 2 : 0).arg(unit);
    std::printf("%s%s\n", qUtf8Printable(line),
                aim.isEmpty() ? "" : qUtf8Printable(u"   (aim: "_s + aim + u')'));
    // Without this, lines sent to a file or a pipe would wait in the buffer until much later.
    std::fflush(stdout);
}

double secondsOf(const std::function<void()>& work) {
    const auto start = Clock::now();
    work();
    return secondsSince(start);
}

double workOf(const std::function<void()>& work) {
    const double before = workSeconds();
    work();
    return 1000 * (workSeconds() - before);
}

int diskWaits() {
    return waits;
}

// Made on the thread that is measured. The presses come from the second thread, but note() runs
// where till lives, so the figures are touched by one thread and only hasGone is shared.
struct HoldMeter::Person {
    QObject till;
    double longest = 0, longestWork = 0, lastWork = workSeconds();
    Clock::time_point lastTurn = Clock::now();
    std::atomic<bool> hasGone = false;
    // Declared last, because the thread starts at once and uses till and hasGone.
    std::thread thread{[this] { press(); }};

    ~Person() {
        // The flag has to be set before the join, or the loop would never end. The join comes
        // before till is destroyed, so nothing is posted to a dead object.
        hasGone = true;
        thread.join();
    }
    void press() {
        while (!hasGone) {
            const auto pressed = Clock::now();
            QMetaObject::invokeMethod(
                &till, [this, pressed] { note(pressed); }, Qt::QueuedConnection);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    // A press made at 100 ms and handled at 112 ms had a wait of 12 ms. The work is the processor
    // time since the last press was handled, so one long piece on the loop shows whole.
    void note(Clock::time_point pressed) {
        longest = std::max(longest, 1000 * secondsSince(pressed));
        const double work = 1000 * (workSeconds() - lastWork);
        longestWork = std::max(longestWork, work);
        tell(work);
        // Read again after tell(), so that printing isn't booked as work of the next turn.
        lastWork = workSeconds();
        lastTurn = Clock::now();
    }
    /// With ZEQ_BENCH_HOLDS=8 each work of 8 ms tells when it was: `perf script --time` shows what it did, if
    /// `perf record -k CLOCK_MONOTONIC` ran.
    void tell(double work) const {
        // Read once, at the first press that is handled; without the variable only work of a whole
        // second is told.
        static const double told = qEnvironmentVariable("ZEQ_BENCH_HOLDS", u"1000"_s).toDouble();
        const auto secondsOf = [](Clock::time_point time) {
            return std::chrono::duration<double>(time.time_since_epoch()).count();
        };
        if (work >= told)
            std::printf("    %.1f ms: %.6f,%.6f\n", work, secondsOf(lastTurn), secondsOf(Clock::now()));
    }
};

HoldMeter::HoldMeter() : person_(std::make_unique<Person>()) {}
HoldMeter::~HoldMeter() = default;

double HoldMeter::longest() const {
    // The last press may still wait.
    QCoreApplication::sendPostedEvents(&person_->till);
    return person_->longest;
}

double HoldMeter::longestWork() const {
    return person_->longestWork;
}

void reportHold(const QString& what, const HoldMeter& meter, double aim) {
    // longest() goes first: it delivers the presses that still wait, and with them books the
    // latest work before longestWork() is read.
    const double wait = meter.longest(), work = meter.longestWork();
    // The aim is printed only when it is missed: with an aim of 16, work of 20 ms adds "under 16"
    // and work of 8 ms adds nothing.
    report(what, work, u"ms of work, %1 ms by the wall"_s.arg(wait, 0, 'f', 0),
           work > aim ? u"under %1"_s.arg(aim) : QString());
}

void reportHolds(const QString& what, std::vector<double> holds, double aim) {
    std::ranges::sort(holds);
    // Needs at least one value. With an even number this is the upper of the middle two: of four,
    // the third.
    const double median = holds[holds.size() / 2];
    const auto text = [](double hold) { return QString::number(hold, 'f', 1); };
    report(what, median, u"ms of work, %1 to %2"_s.arg(text(holds.front()), text(holds.back())),
           median > aim ? u"under %1"_s.arg(aim) : QString());
}

}  // namespace zeq::bench

/// Without arguments every topic runs, else those named.
int main(int argc, char** argv) {
    using namespace zeq::bench;
    // Papers need fonts, and tables widgets; nothing needs a screen.
    qputenv("QT_QPA_PLATFORM", "offscreen");
    // GLib's event loop turns in circles for the last millisecond before each timer, and motions are made of
    // timers. Windows has no such thing.
    qputenv("QT_NO_GLIB", "1");
    QApplication application(argc, argv);
    const QStringList wanted = application.arguments().mid(1);
    int ran = 0;
    for (const auto& topic : topics()) {
        if (!wanted.isEmpty() && !wanted.contains(QString::fromUtf8(topic.name))) continue;
        std::printf("%s\n", topic.name);
        topic.run();
        ++ran;
    }
    // An unknown name lists the topics and returns 2, but only after the known ones have run: of
    // two names with one unknown, ran is 1 and less than 2.
    if (ran == 0 || ran < wanted.size()) {
        std::printf("topics:");
        for (const auto& topic : topics())
            std::printf(" %s", topic.name);
        std::printf("\n");
        return 2;
    }
    return 0;
}
