#pragma once

struct sqlite3;

namespace zeq {

/// From now on, what was committed is carried over from SQLite's log to the file on a thread of its own.
/// SQLite does it within a commit every now and then, and the window would wait for it.
void keepCheckpointsBeside(sqlite3* connection);
/// Before the connection is closed: waits for the one that is under way.
void endCheckpoints(sqlite3* connection);

}  // namespace zeq
