#pragma once

#include "app/database/database.h"
#include "app/printing/paper.h"

namespace zeq {

/// What a preview prints says so at its head: nobody may take it for a receipt. Other tills' papers stay.
Paper marked(Database& database, Paper paper);

}  // namespace zeq
