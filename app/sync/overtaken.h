#pragma once

#include "app/core/task.h"
#include "app/database/database.h"
#include "app/database/rows/sync.h"
#include "app/server/record_bodies.h"

namespace zeq {

/// A write was refused because somebody else had changed its record first: what to wait for before it goes
/// again. Empty: nothing helps.
QString waitAfterConflict(Database& database, const RecordBodies& bodies, const OutboxRecordRow& record,
                          const QString& reasonCode);

/// The server refused the write. Of records that the till has no copies of, what waits behind it was written
/// over it, and goes only over what the server has.
void readAnewBehind(Database& database, const RecordBodies& bodies, const OutboxRecordRow& refused);

/// What the writes that an earlier release queued change, as far as the copies here still tell. Without it
/// they would take back what a colleague has changed since. To be called before anything is pulled.
void noteEarlierChanges(Database& database, const RecordBodies& bodies);

/// Whether writes wait for a pull, or, when that has caught up, for being sent.
bool writesAwaitPull(Database& database, bool caughtUp);

/// Lays what the write changes over its record as the copies here have it from the server. False: there was
/// nothing newer.
bool layOverCopy(Database& database, const RecordBodies& bodies, OutboxRecordRow& record);
/// The same for the writes that wait for records of which there are no copies. What can't be read now waits
/// on.
Task<> layOverServersRecords(Database& database, const RecordBodies& bodies);

}  // namespace zeq
