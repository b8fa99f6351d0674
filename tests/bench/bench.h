#pragma once

#include <QString>
#include <chrono>
#include <functional>
#include <memory>
#include <vector>

namespace zeq::bench {

/// One subject of `zeq_bench`. A file of this folder registers its own: `const Topic topic("sync", run);`
class Topic {
  public:
    Topic(const char* name, void (*run)());
};

/// One line: what was measured, the figure, and the aim that it is held against.
void report(const QString& what, double figure, const QString& unit, const QString& aim = {});

/// Runs the work once and gives the seconds that it took.
double secondsOf(const std::function<void()>& work);
/// The milliseconds that this thread kept the processor busy: what else runs on this PC says nothing about
/// the till.
double workOf(const std::function<void()>& work);
/// How often this thread has waited for the disk so far. Processor time doesn't show it, and on a hard disk
/// nothing holds the window longer.
int diskWaits();

/// How long somebody who presses a key each millisecond had to wait at most, in milliseconds, since this was
/// made.
class HoldMeter {
  public:
    HoldMeter();
    ~HoldMeter();
    double longest() const;
    /// The till's own work between two presses: other programs don't count, nor does the disk.
    double longestWork() const;

  private:
    struct Person;
    std::unique_ptr<Person> person_;
};

/// Its longest work in one piece, with the wait by the wall's clock beside it.
void reportHold(const QString& what, const HoldMeter& meter, double aim);
/// The median of some, with the shortest and the longest beside it.
void reportHolds(const QString& what, std::vector<double> holds, double aim);

}  // namespace zeq::bench
