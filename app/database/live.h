#pragma once

#include <QString>
#include <functional>
#include <optional>

#include "app/core/clock.h"
#include "app/core/observable.h"
#include "app/database/database.h"

namespace zeq {

namespace detail {

/// Until when an answer that depends on the time, too, holds if it was read at `readAt`; none: for ever.
using LiveUntil = std::function<std::optional<Instant>(Database&, Instant readAt)>;

/// Knows when a query's answer is old: a commit touched a table that the query read, or its time is over.
class LiveBase : public Watchable {
  public:
    LiveBase(Database& database, LiveUntil until)
        : database_(database), refresh_([this] { readAndTell(); }), until_(std::move(until)) {}

    /// Reads again at the next need, for what neither a table nor the time tells of.
    void invalidate();
    /// The last reading's error, when it had one. The value is the last good one then.
    const QString& error() const;

  protected:
    void bringUpToDate() const;
    virtual bool read() const = 0;
    Database& database() const { return database_; }

  private:
    void firstWatcherCame() const override;
    void readAndTell();
    void setEnd(Instant readAt);

    Database& database_;
    mutable Refresh refresh_;
    LiveUntil until_;
    Alarm end_;
    Instant readAt_, readUntil_;
    mutable Watch commits_;
    mutable TableSet tables_ = 0;
    mutable bool old_ = true;
    mutable QString error_;
};

}  // namespace detail

/// A query whose answer follows the database: read at the first need and again after commits that touched its
/// tables, once in a turn of the event loop. Reading it never gives an old answer.
template <class T>
class Live final : public detail::LiveBase {
  public:
    Live(Database& database, std::function<T(Database&)> query, detail::LiveUntil until = {})
        : LiveBase(database, std::move(until)), query_(std::move(query)) {}

    const T& value() const {
        bringUpToDate();
        return value_;
    }
    const T& operator*() const { return value(); }
    const T* operator->() const { return &value(); }

  private:
    bool read() const override {
        T fresh = query_(database());
        if constexpr (std::equality_comparable<T>) {
            if (fresh == value_) return false;
        }
        value_ = std::move(fresh);
        return true;
    }

    std::function<T(Database&)> query_;
    mutable T value_{};
};

}  // namespace zeq
