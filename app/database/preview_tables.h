#pragma once

#include "app/database/database.h"

namespace zeq {

/// What only a preview's database has: the shops' files stay as they are, and older releases open them.
const std::vector<const Table*>& previewTables();
void addPreviewTables(Database& database);
/// False on the tills of shops: their pages of these records are empty, and nothing new begins there.
bool hasPreviewTables(Database& database);
/// Why that is so; empty: these records are kept here.
QString previewOnlyRefusal(Database& database);

}  // namespace zeq
