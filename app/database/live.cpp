#include "app/database/live.h"

#include "app/core/error.h"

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
    if (!old_) return;
    const_cast<LiveBase*>(this)->readAndTell();
}

void LiveBase::readAndTell() {
    if (!old_) return;
    // Before the reading: a commit during it makes the answer old again.
    old_ = false;
    commits_ = database_.watchCommits([this](TableSet changed) {
        if (!(changed & tables_)) return;
        old_ = true;
        if (isWatched()) refresh_.ask();
    });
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
    error_ = error;
    // A database that can't be read is tried again at the next commit or need.
    if (!error_.isEmpty()) tables_ = ~TableSet(0);
    if (changed) tellChanged();
}

}  // namespace zeq::detail
