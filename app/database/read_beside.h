#pragma once

#include "app/core/host.h"
#include "app/core/workers.h"
#include "app/database/database.h"

namespace zeq {

/// The till has drawn its first picture: what somebody will soon ask for can be read now.
struct WindowShownEvent : HostEvent {};

/// The file for another connection that only reads. Empty: the database has none.
QString fileBeside(Database& database);

/// What `read` finds in the till's file as it stood after the last commit. It runs on a thread of the pool,
/// with a connection of its own, and must touch nothing else that changes; a database in memory has only one
/// connection, and is read at once.
template <class Read>
auto readBeside(Database& database, Read read) -> Task<std::invoke_result_t<Read, Database&>> {
    const QString file = fileBeside(database);
    if (file.isEmpty()) co_return read(database);
    auto work = [file, read = std::move(read)] {
        Database beside(file);
        return read(beside);
    };
    co_return co_await onWorker(std::move(work));
}

/// What is read for whoever will ask soon. Who can wait for it needn't read the same in one piece.
class ReadingAhead {
  public:
    bool isUnderWay() const { return isUnderWay_; }
    Task<> run(Task<> reading);

  private:
    bool isUnderWay_ = false;
};

}  // namespace zeq
