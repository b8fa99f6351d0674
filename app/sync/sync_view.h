#pragma once

#include <QString>
#include <optional>
#include <vector>

#include "app/kit/look/tone.h"
#include "app/sync/refusals.h"
#include "app/sync/sync_messages.h"
#include "app/sync/sync_summary.h"

namespace zeq {

/// All that the texts are made from.
struct SyncFacts {
    SyncStatusSummary summary;
    SyncPushStatus push;
    SyncPullStatus pull;
    /// How far this computer's clock is ahead of the server's.
    std::optional<milliseconds> clockSkew;
    int unfinishedReturns = 0;
    /// The server's certificate isn't valid by this computer's clock.
    bool isDistrusted = false;
    /// What the till proves itself with can't be read: it has to join anew.
    bool needsJoining = false;
    /// For the details alone.
    std::vector<RefusedOperation> refusals = {};
};

struct SyncPill {
    QString text;
    Tone tone = Tone::good;
};

/// A line of the details, with the key of its control.
struct SyncLine {
    QString key;
    QString text;
};

struct RefusedLine {
    SyncLine line;
    QStringList operationIds;
    bool canSendAgain = false;
    /// What is given up when it is put aside.
    QString question;
    /// A guest was promised the hour, and may have paid ahead: it ends through its own question only.
    bool isBooking = false;
};

/// What the pills in the header and the details say. Empty texts aren't shown.
struct SyncView {
    SyncPill status;
    QString care;
    QString clockSkew;
    QString pushLine;
    QString pushFailure;
    QString pullLine;
    QString pullFailure;
    /// What happened at this till and still holds here; and changes, which were taken back.
    std::vector<RefusedLine> refused, undone;
    QString stranded;
    QString strandedQuestion;
};

SyncView describeSync(const SyncFacts& facts);

// Titles above the lists of the details.
extern const QString refusedHeading, undoneHeading;

}  // namespace zeq
