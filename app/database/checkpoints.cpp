#include "app/database/checkpoints.h"

#include <sqlite3.h>

#include <QByteArray>
#include <QThreadPool>

namespace zeq {

namespace {

/// In pages of 4 kB.
constexpr int worthIt = 1000;
/// Nothing was carried over for long: better now than never.
constexpr int tooMuch = 100'000;

struct Checkpoints {
    QByteArray path;
    /// The log's length when it was last carried over.
    int begunAt = 0;
    /// Waits for its end when it goes.
    QThreadPool thread;
};

// What fails is tried again after the next commit.
void carryOver(const QByteArray& path) {
    sqlite3* connection = nullptr;
    if (sqlite3_open_v2(path.constData(), &connection, SQLITE_OPEN_READWRITE, nullptr) == SQLITE_OK)
        sqlite3_exec(connection, "PRAGMA wal_checkpoint(PASSIVE)", nullptr, nullptr, nullptr);
    sqlite3_close(connection);
}

int hearOfCommit(void* data, sqlite3* connection, const char* database, int pages) {
    auto& checkpoints = *static_cast<Checkpoints*>(data);
    // It begins anew when all of it was carried over.
    if (pages < checkpoints.begunAt) checkpoints.begunAt = 0;
    if (pages >= tooMuch) {
        sqlite3_wal_checkpoint_v2(connection, database, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    } else if (pages - checkpoints.begunAt >= worthIt && checkpoints.thread.activeThreadCount() == 0) {
        checkpoints.begunAt = pages;
        checkpoints.thread.start([path = checkpoints.path] { carryOver(path); });
    }
    return SQLITE_OK;
}

}  // namespace

void keepCheckpointsBeside(sqlite3* connection) {
    sqlite3_wal_hook(connection, hearOfCommit,
                     new Checkpoints{.path = sqlite3_db_filename(connection, "main")});
}

void endCheckpoints(sqlite3* connection) {
    // It gives back what it was called with before.
    delete static_cast<Checkpoints*>(sqlite3_wal_hook(connection, nullptr, nullptr));
}

}  // namespace zeq
