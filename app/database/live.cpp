#include "app/database/live.h"

#include "app/database/unread_lists.h"

namespace zeq::detail {

void LiveBase::firstWatcherCame() const {
    bringUpToDate();
}

void LiveBase::invalidate() {
    old_ = true;
    if (isWatched()) refresh_.ask();
}

const QString& LiveBase::error() const {
    bringUpToDate();
    return error_;
}

void LiveBase::bringUpToDate() const {
    // The alarm alone won't do: it is late after the PC slept, and the clock may be set back.
    if (until_ && !old_) old_ = now() >= readUntil_ || now() < readAt_;
    if (std::exchange(allWrites_, database_.writes()) != database_.writes())
        old_ |= database_.writesTo(tables_) != writes_;
    if (old_) const_cast<LiveBase*>(this)->readAndTell();
    // A live answer that another one is made of: that one is old, too, when these tables change.
    database_.noteRead(tables_);
}

void LiveBase::readAndTell() {
    if (!old_) return;
    // Before the reading: a commit during it makes the answer old again.
    old_ = false;
    commits_ = database_.watchCommits([this](TableSet changed) {
        if ((changed & tables_).none() || database_.writesTo(tables_) == writes_) return;
        old_ = true;
        if (isWatched()) refresh_.ask();
    });
    const Instant readAt = now();
    bool changed = false;
    QString error;
    tables_ = database_.tablesReadBy([&] {
        try {
            changed = read();
        } catch (...) {
            error = describe(std::current_exception());
            reportFailure(std::current_exception(), QStringLiteral("read a list"));
        }
    });
    changed |= error != error_;
    if (error.isEmpty() != error_.isEmpty()) unreadLists().note(*this, !error.isEmpty());
    error_ = error;
    setEnd(readAt);
    // A database that can't be read is tried again at the next commit or need.
    if (!error_.isEmpty()) tables_.set();
    writes_ = database_.writesTo(tables_);
    if (changed) tellChanged();
}

void LiveBase::setEnd(Instant readAt) {
    if (!until_) return;
    auto end = error_.isEmpty() ? until_(database_, readAt) : std::nullopt;
    // A time that can't be read counts as 1970: the list would be read again without a pause.
    if (end && *end <= readAt) end.reset();
    readAt_ = readAt;
    readUntil_ = end.value_or(Instant::max());
    if (end) end_.set(*end - now(), [this] { invalidate(); });
}

}  // namespace zeq::detail

std::optional<zeq::Instant> zeq::endOfDay(Database&, Instant readAt) {
    return startOfDay(businessDay(readAt).addDays(1));
}
