#pragma once

#include "app/core/host.h"
#include "app/database/database.h"
#include "app/printing/paper.h"

namespace zeq {

/// The head that says that a paper was only tried.
Paper withTrialMark(Paper paper);
/// What a preview prints says so at its head: nobody may take it for a receipt. Other tills' papers stay.
Paper marked(Database& database, Paper paper);
/// Whether they do: what a screen shows of a paper is what comes out.
struct PapersAreMarkedQuery : HostQuery<bool> {};

}  // namespace zeq
