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
        : database_(database), refresh_(nullptr, [this] { readAndTell(); }), until_(std::move(until)) {}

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
    mutable TableSet tables_;
    mutable bool old_ = true;
    /// The database's counts when the value was found to be good.
    mutable quint64 allWrites_ = 0, writes_ = 0;
    mutable QString error_;
};

}  // namespace detail

/// A query whose answer follows the database: read at the first need and again after commits that touched its
/// tables, once in a turn of the event loop. Reading it never gives an old answer, not even behind a write in
/// the same transaction.
template <class T>
class Live final : public detail::LiveBase {
  public:
    Live(Database& database, std::function<T(Database&)> query, detail::LiveUntil until = {})
        : LiveBase(database, std::move(until)), query_(std::move(query)) {}

    const T& value() const {
        bringUpToDate();
        return *value_;
    }
    const T& operator*() const { return value(); }
    const T* operator->() const { return &value(); }

  private:
    bool read() const override {
        auto fresh = std::make_unique<T>(query_(database()));
        if constexpr (std::equality_comparable<T>) {
            if (*fresh == *value_) return false;
        }
        std::swap(value_, fresh);
        // Whoever writes may still hold the value that the write made old.
        if (database().isInTransaction())
            earlier_.push_back(std::move(fresh));
        else
            earlier_.clear();
        return true;
    }

    std::function<T(Database&)> query_;
    mutable std::unique_ptr<T> value_ = std::make_unique<T>();
    mutable std::vector<std::unique_ptr<T>> earlier_;
};

/// For a `Live` that holds until the business's day is over.
std::optional<Instant> endOfDay(Database& database, Instant readAt);

}  // namespace zeq
