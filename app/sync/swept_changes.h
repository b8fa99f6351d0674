#pragma once

#include "app/core/clock.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/push_batch.h"

namespace zeq {

// Opening hours and kitchen routes are written as a whole and have no version, and a change of a product
// names all codes that its till knows. One that set out before another till's change had come takes that back
// at the server, and nobody is refused.

/// By then such a change has arrived, and nobody can have taken the other one back on purpose.
constexpr auto changeIsSafeAfter = 5s;

/// Whether what the operation has changed can be lost so.
bool canBeSwept(const OutboxRecordRow& record);
/// Sets that were sent without an answer and have never arrived. Others may have changed them since.
void awaitPullForSets(Database& database, const std::vector<PushOperation>& sent);

/// Whether the server has just taken such a change from this till.
bool hasFreshChanges(Database& database);
/// After a pull: queues once more what the server has lost of them by now. False: nothing.
bool sendSweptChangesAgain(Database& database, const RecordBodies& bodies);

}  // namespace zeq
