#pragma once

#include "launcher/core/layout.h"

namespace zeq::setup {

/// Makes the install root's folders and closes them to others, rid of what somebody with a plain account
/// could have laid there for an administrator's install: links that lead it elsewhere, libraries that its
/// programs would load. Throws when the folders can't be made.
void clearGround(const install::Layout& root);

}  // namespace zeq::setup
