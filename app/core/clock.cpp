/*
 * Gives the time, turns moments into Ulaanbaatar days and ISO text and back, and rings alarms.
 * While `stopped` is set, now() and the stopwatches read it instead of the system's clocks.
 * Alarm::set decides by it too: an alarm waits either in its QTimer or in manualAlarms, where only
 * ManualClock::advance rings it. A ManualClock must therefore exist before the alarms that it is
 * to ring are set.
 */
#include "app/core/clock.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QRegularExpression>
#include <QTimeZone>
#include <QTimer>
#include <algorithm>
#include <vector>

#include "app/core/stopwatch.h"
#include "app/core/wrong_clock.h"

namespace zeq {

namespace {

constexpr auto ulaanbaatarOffset = 8h;
constexpr qint64 epochJulianDay = 2'440'588;

std::optional<Instant> stopped;
milliseconds wrongBy{};
/// How far the stopped clock was turned, which took no time.
milliseconds turnedBy{};
// Weak, so that an alarm ends with its owner; advance() sweeps out what has expired.
std::vector<std::weak_ptr<Alarm::Entry>> manualAlarms;

/// Runs evenly, from any beginning.
milliseconds runningTime() {
    // turnClock moves both by the same amount, so the difference doesn't notice a turn.
    if (stopped) return stopped->time_since_epoch() - turnedBy;
    return std::chrono::duration_cast<milliseconds>(std::chrono::steady_clock::now().time_since_epoch());
}

}  // namespace

struct Alarm::Entry : std::enable_shared_from_this<Alarm::Entry> {
    Instant due;
    /// Of the delay, without the present slice of sleep.
    milliseconds left{};
    std::function<void()> call;
    QTimer timer;

    // QTimer counts 32 bits of milliseconds: long waits are slept in slices. When the system clock is set
    // back meanwhile, what was slept counts.
    void sleep() {
        // A delay of 30 h sleeps 24 h and then 6 h. If the clock was set ahead by 2 h meanwhile,
        // the second slice is only 4 h, as `due` is nearer than `left` says.
        const milliseconds slice = std::clamp<milliseconds>(std::min(left, due - now()), 0ms, 24h);
        left -= slice;
        timer.start(slice);
    }
    void wake() { left > 0ms && due > now() ? sleep() : ring(); }

    void ring() {
        // The call may set, cancel or destroy its own Alarm, which lets go of this entry and its
        // timer; `keep` holds them until it returns. The call is taken out first, so isSet() is
        // already false while it runs.
        const auto keep = shared_from_this();
        if (auto ringing = std::exchange(call, nullptr)) ringing();
    }
};

Instant now() {
    if (stopped) return *stopped;
    return std::chrono::time_point_cast<milliseconds>(std::chrono::system_clock::now()) + wrongBy;
}

milliseconds setClockWrong(milliseconds ahead) {
    // Returns the earlier error, so that a caller can put it back.
    return std::exchange(wrongBy, ahead);
}

Stopwatch::Stopwatch() : begun_(runningTime()) {}

milliseconds Stopwatch::time() const {
    return runningTime() - begun_;
}

QDate businessDay(Instant moment) {
    // 17:00 UTC on 31 December is 01:00 on 1 January here. Floor, and not a cut towards zero,
    // keeps moments before 1970 in their own day.
    const auto day = std::chrono::floor<std::chrono::days>(moment + ulaanbaatarOffset);
    return QDate::fromJulianDay(epochJulianDay + day.time_since_epoch().count());
}

QDate today() {
    return businessDay(now());
}

int minuteOfDay(Instant moment) {
    const auto local = moment + ulaanbaatarOffset;
    return int(std::chrono::floor<std::chrono::minutes>(local - std::chrono::floor<std::chrono::days>(local))
                   .count());
}

Instant startOfDay(QDate day) {
    // Midnight in Ulaanbaatar is 16:00 UTC of the day before.
    return Instant(std::chrono::days(day.toJulianDay() - epochJulianDay)) - ulaanbaatarOffset;
}

Alarm::Alarm() = default;
Alarm::~Alarm() {
    cancel();
}
Alarm::Alarm(Alarm&&) noexcept = default;
Alarm& Alarm::operator=(Alarm&& other) noexcept {
    cancel();
    entry_ = std::move(other.entry_);
    return *this;
}

void Alarm::set(milliseconds delay, std::function<void()> call) {
    cancel();
    entry_ = std::make_shared<Entry>();
    entry_->left = std::max(delay, 0ms);
    entry_->due = now() + entry_->left;
    entry_->call = std::move(call);
    if (stopped) {
        manualAlarms.push_back(entry_);
        return;
    }
    entry_->timer.setSingleShot(true);
    // The plain pointer is enough, since the timer is part of the entry. A shared one kept in the
    // entry's own timer would hold the entry forever.
    QObject::connect(&entry_->timer, &QTimer::timeout, &entry_->timer,
                     [entry = entry_.get()] { entry->wake(); });
    entry_->sleep();
}

void Alarm::cancel() {
    if (!entry_) return;
    entry_->call = nullptr;
    entry_->timer.stop();
    entry_.reset();
}

bool Alarm::isSet() const {
    return entry_ && entry_->call;
}

ManualClock::ManualClock(Instant start) {
    stopped = start;
}

ManualClock::~ManualClock() {
    stopped.reset();
    manualAlarms.clear();
}

void ManualClock::set(Instant moment) {
    // Rings nothing: alarms that were passed wait for the next advance().
    stopped = moment;
}

// Needs a stopped clock. Alarms keep their remaining wait: turned from 10:00 to 11:00, one due at
// 10:05 is due at 11:05.
void turnClock(milliseconds by) {
    *stopped += by;
    turnedBy += by;
    for (const auto& alarm : manualAlarms)
        if (const auto entry = alarm.lock()) entry->due += by;
}

void ManualClock::advance(milliseconds time) {
    // Somebody may turn the clock meanwhile.
    const auto end = [start = *stopped + time - turnedBy] { return start + turnedBy; };
    for (;;) {
        // What the last alarm posted runs before the next one rings.
        QCoreApplication::processEvents();
        // After this each lock() below yields an entry. Cancelled and expired alarms go together.
        std::erase_if(manualAlarms, [](const auto& alarm) { return alarm.expired() || !alarm.lock()->call; });
        const auto next =
            std::min_element(manualAlarms.begin(), manualAlarms.end(),
                             [](const auto& a, const auto& b) { return a.lock()->due < b.lock()->due; });
        if (next == manualAlarms.end() || next->lock()->due > end()) break;
        // Held and taken off the list before it rings, because the call may add alarms, and `next`
        // would no longer be valid. Of alarms due at the same moment the one set first rings
        // first.
        const auto entry = next->lock();
        manualAlarms.erase(next);
        // An alarm may be overdue after set(); the clock doesn't go back for it.
        stopped = std::max(*stopped, entry->due);
        entry->ring();
    }
    stopped = end();
}

QString isoText(Instant moment) {
    return QDateTime::fromMSecsSinceEpoch(moment.time_since_epoch().count(), Qt::UTC)
        .toString(QStringLiteral("yyyy-MM-ddTHH:mm:ss.zzzZ"));
}

std::optional<Instant> parseIso(const QString& text) {
    static const QRegularExpression form(
        QStringLiteral("\\A(\\d{4})-(\\d{2})-(\\d{2})[T "
                       "](\\d{2}):(\\d{2})(?::(\\d{2})(?:[.,](\\d{1,9}))?)?(Z|[+-]\\d{2}:?\\d{2})\\z"));
    const auto match = form.match(text);
    if (!match.hasMatch()) return {};
    const QDate day(match.captured(1).toInt(), match.captured(2).toInt(), match.captured(3).toInt());
    const int hour = match.captured(4).toInt(), minute = match.captured(5).toInt(),
              second = match.captured(6).toInt();
    if (!day.isValid() || hour > 23 || minute > 59 || second > 59) return {};
    // Adding the offset back to startOfDay gives midnight UTC. Decimals are filled up or cut to
    // three: "5" is 500 ms, "123456" is 123 ms, and none is 0.
    Instant moment = startOfDay(day) + ulaanbaatarOffset + std::chrono::hours(hour) +
                     std::chrono::minutes(minute) + std::chrono::seconds(second) +
                     milliseconds(match.captured(7).leftJustified(3, u'0', true).toInt());
    const QString zone = match.captured(8);
    if (zone != u"Z") {
        const auto offset = std::chrono::hours(QStringView(zone).mid(1, 2).toInt()) +
                            std::chrono::minutes(QStringView(zone).right(2).toInt());
        // A zone ahead of UTC is taken off: 20:30+08:00 is 12:30Z.
        moment -= zone[0] == u'-' ? -offset : offset;
    }
    return moment;
}

}  // namespace zeq
