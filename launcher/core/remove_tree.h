#pragma once

#include <QString>

namespace zeq::install {

/// Removes a folder with all that lies in it. A link in it, Windows' junctions among them, goes without what
/// it leads to: anybody may have put it there. False: something stays.
bool removeTree(const QString& folder);

}  // namespace zeq::install
