#pragma once

#include <QString>

struct sqlite3;

namespace zeq {

class Database;

/// A newer program that brings the file to its version may fail before it has opened a till, and the older
/// one can't read the file any more. So the file as it was stays beside it until then.
void keepWayBack(sqlite3* connection);
/// Puts it back when a newer program never got further. True: the connection is closed; open the file again.
bool goBack(sqlite3*& connection);
/// The till has opened: from now on the shop's work stands in the new file only.
void endWayBack(Database& database);

}  // namespace zeq
