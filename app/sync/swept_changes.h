#pragma once

#include "app/core/clock.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/push_batch.h"

namespace zeq {

// Opening hours and kitchen routes are written as a whole and have no version, and a change of a product
// names all codes that its till knows. One that set out before another till's change had come takes that back
// at the server, and nobody is refused.

/// Whether what the operation has changed can be lost so.
bool canBeSwept(const OutboxRecordRow& record);
/// Sets that were sent without an answer and have never arrived. Others may have changed them since.
void awaitPullForSets(Database& database, const std::vector<PushOperation>& sent);

/// Whether the server has just taken such a change from this till.
bool hasFreshChanges(Database& database);
/// After a pull: queues once more what the server had lost of them when it was asked. False: nothing.
bool sendSweptChangesAgain(Database& database, const RecordBodies& bodies, Instant askedAt);
/// How long until a pull can tell whether the server still has those that were too fresh for the one of that
/// moment. None: there are none.
std::optional<milliseconds> timeToSweepCheck(Database& database, Instant pulledAt);

}  // namespace zeq
