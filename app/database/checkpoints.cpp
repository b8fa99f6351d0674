#include "app/database/checkpoints.h"

#include <sqlite3.h>

#include <string>

namespace zeq {

namespace {

/// When the log has as many pages; about four megabytes.
constexpr int fullLog = 1000;

void checkpoint(const std::string& file) {
    sqlite3* connection = nullptr;
    const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX;
    // What fails is tried again after the next commit; meanwhile the log keeps everything.
    if (sqlite3_open_v2(file.c_str(), &connection, flags, nullptr) == SQLITE_OK)
        sqlite3_exec(connection, "PRAGMA wal_checkpoint", nullptr, nullptr, nullptr);
    sqlite3_close(connection);
}

}  // namespace

Checkpoints::Checkpoints(sqlite3* connection) {
    sqlite3_wal_hook(connection, committed, this);
}

int Checkpoints::committed(void* self, sqlite3* connection, const char*, int pages) {
    std::future<void>& running = static_cast<Checkpoints*>(self)->running_;
    const bool isRunning =
        running.valid() && running.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    if (pages >= fullLog && !isRunning) {
        const std::string file = sqlite3_db_filename(connection, "main");
        running = std::async(std::launch::async, checkpoint, file);
    }
    return SQLITE_OK;
}

}  // namespace zeq
