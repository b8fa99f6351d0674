#pragma once

#include "app/database/database.h"

namespace zeq {

/// What sales sent, and the server took days ago, is read by nobody any more, but would soon be the larger
/// half of the till's file. Empties some of these bodies, oldest first, for as long as nobody notices.
void emptySpentBodies(Database& database);

}  // namespace zeq
