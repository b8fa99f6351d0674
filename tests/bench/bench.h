#pragma once

#include <QString>
#include <chrono>
#include <functional>
#include <memory>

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

/// The longest time, in milliseconds, that one turn of the event loop took while this lives: how long a
/// person's key press had to wait.
class HoldMeter {
  public:
    HoldMeter();
    ~HoldMeter();
    double longest() const;
    /// The same in the thread's own processor time: other programs at work don't count, nor does the disk.
    double longestWork() const;

  private:
    struct Ticker;
    std::unique_ptr<Ticker> ticker_;
};

}  // namespace zeq::bench
