#pragma once

#include "app/database/database.h"

namespace zeq::bench {

/// Gives the till a past: the last kept sale again and again, three minutes apart, with its lines, goods,
/// operations and e-receipt, all answered long ago.
void fillPast(Database& database, int sales);

}  // namespace zeq::bench
