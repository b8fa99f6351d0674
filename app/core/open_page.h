#pragma once

#include "app/core/host.h"

namespace zeq {

/// Leads the signed-in person to a page or section of the menu by its id ("catalog.items", "sell"). Who may
/// not open it stays where they are.
struct OpenMenuChange : HostChange<> {
    QString id;
};
/// Why it wouldn't lead there, for the key that does; empty: it would.
struct OpenMenuRefusalQuery : HostQuery<QString> {
    QString id;
};

}  // namespace zeq
