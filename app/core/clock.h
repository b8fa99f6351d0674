#pragma once

#include <QDate>
#include <QString>
#include <chrono>
#include <functional>
#include <memory>
#include <optional>

namespace zeq {

using namespace std::chrono_literals;
using std::chrono::milliseconds;

/// A moment, in milliseconds since 1970 UTC.
using Instant = std::chrono::sys_time<milliseconds>;

/// The one clock of the till. Every "now", wait and back-off goes through it, so that tests can set it.
Instant now();

/// The day in Ulaanbaatar (UTC+8 all year), whatever the PC's own zone says.
QDate businessDay(Instant moment);
QDate today();
/// Minutes since midnight in Ulaanbaatar.
int minuteOfDay(Instant moment);
Instant startOfDay(QDate day);

/// Calls back once, on this thread's event loop. Setting it again forgets the earlier call; so does its end.
class Alarm {
  public:
    Alarm();
    ~Alarm();
    Alarm(Alarm&&) noexcept;
    Alarm& operator=(Alarm&&) noexcept;

    void set(milliseconds delay, std::function<void()> call);
    void cancel();
    bool isSet() const;

    struct Entry;

  private:
    std::shared_ptr<Entry> entry_;
};

/// Stops the clock while it lives (tests). `advance` moves it and rings the alarms on the way, in their
/// order.
class ManualClock {
  public:
    explicit ManualClock(Instant start);
    ~ManualClock();
    ManualClock(const ManualClock&) = delete;

    void set(Instant moment);
    void advance(milliseconds time);
};

/// "2026-12-31T12:30:00.000Z"; reading also takes offsets and any number of decimals. None: no such time.
QString isoText(Instant moment);
std::optional<Instant> parseIso(const QString& text);

}  // namespace zeq
