#pragma once

#include <future>

struct sqlite3;

namespace zeq {

/// Moves what was committed from the log into the database's file, on a thread of its own: otherwise one sale
/// in some dozens would wait for it. Ends before the connection.
class Checkpoints {
  public:
    explicit Checkpoints(sqlite3* connection);

  private:
    static int committed(void* self, sqlite3* connection, const char* name, int pages);

    /// Waits for its end when it goes.
    std::future<void> running_;
};

}  // namespace zeq
