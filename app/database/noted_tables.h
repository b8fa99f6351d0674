#pragma once

struct sqlite3;

namespace zeq {

/// SQLite asks leave for every table that a statement touches while it is prepared: from then on each knows
/// its tables for free. Once for a connection: each time, SQLite prepares all its statements anew.
void noteTables(sqlite3* connection);

}  // namespace zeq
