#pragma once

#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/sync/push_batch.h"

namespace zeq {

// Opening hours and kitchen routes are written as a whole and have no version. Where two tills send theirs at
// the same moment, the later one takes back what the other has changed, and nobody is refused.

/// Whether the operation writes such a set.
bool writesWholeSet(const OutboxRecordRow& record);
/// They were sent without an answer and have never arrived. Others may have changed the set since.
void awaitPullForSets(Database& database, const std::vector<PushOperation>& sent);

/// Whether the server has just taken a set from this till.
bool hasNewSets(Database& database);
/// After a pull: queues once more what the server has lost of them by now. False: nothing.
bool sendSweptSetsAgain(Database& database, const RecordBodies& bodies);

}  // namespace zeq
