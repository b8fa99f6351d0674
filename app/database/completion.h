#pragma once

struct sqlite3;

namespace zeq {

/// Makes what a file of the present version may still lack: tables and columns of the server's records that
/// came without a new version, so that older releases open the file, too, their rows where they follow from
/// others, and indexes.
void completeFile(sqlite3* connection);

}  // namespace zeq
