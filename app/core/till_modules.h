#pragma once

#include "app/core/host.h"

namespace zeq {

/// The till's features in their fixed order, with their needs and API paths: the frame that each fills in.
/// Also the features that this build lacks are here, so that a path never falls to somebody else.
std::vector<TillModule> tillModules();

/// The list with the handlers and pages of the features that are built.
std::vector<TillModule> tillModules(std::vector<TillModule> built);

}  // namespace zeq
