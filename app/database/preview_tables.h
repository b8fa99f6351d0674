#pragma once

#include "app/database/database.h"

namespace zeq {

/// What only a preview's database has: the shops' files stay as they are, and older releases open them.
const std::vector<const Table*>& previewTables();
void addPreviewTables(Database& database);
/// False on the tills of shops: their pages of these records stay closed.
bool hasPreviewTables(Database& database);

}  // namespace zeq
