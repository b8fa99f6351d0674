#pragma once

namespace zeq {

/// Registers a way to the disk for SQLite, once, and gives its name. SQLite writes its log in two calls for
/// each page of a commit; the system gets them as one, before anybody reads or syncs the log.
const char* vfsWithJoinedLogWrites();

}  // namespace zeq
