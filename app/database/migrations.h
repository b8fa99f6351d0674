#pragma once

#include <QByteArray>

struct sqlite3;

namespace zeq {

constexpr int schemaVersion = 34;

/// Creates the tables of a new file or brings an older file to the present version, whole or not at all.
/// Throws for a file that a newer build has written.
void bringToSchemaVersion(sqlite3* connection);

void execute(sqlite3* connection, const QByteArray& sql);
/// "user_version"
int readNumber(sqlite3* connection, const char* pragma);

}  // namespace zeq
