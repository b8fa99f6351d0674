#pragma once

#include "launcher/core/layout.h"

namespace zeq::setup {

/// Makes the install root's folders and closes them to others, rid of the links that somebody with a plain
/// account could have laid there to lead an administrator's install elsewhere. Throws when the folders can't
/// be made.
void clearGround(const install::Layout& root);

/// Takes away what such a person has laid beside the launcher: libraries that an administrator's program
/// would load. Only in the installer's turn: what another one is writing there looks the same.
void clearLauncher(const install::Layout& root);

}  // namespace zeq::setup
