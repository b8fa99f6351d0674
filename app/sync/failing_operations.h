#pragma once

#include <QHash>
#include <QSet>

#include "app/core/clock.h"
#include "app/database/database.h"
#include "app/sync/push_plan.h"
#include "app/sync/push_results.h"

namespace zeq {

/// Finds out at which operations the server fails, so that the others go on. One at which it failed when it
/// was sent by itself is a suspect; once others have gone through since, the server is well, and that one is
/// to blame.
class FailingOperations {
  public:
    explicit FailingOperations(Database& database) : database_(database) {}

    /// A run begins. `answered` in what follows: how many operations the server has answered in it.
    void begin();
    /// What of them may go now, by itself.
    LoneOperations loneOperations() const;
    /// The server failed at one that was sent by itself. False: it may be starting anew.
    bool suspect(PushOperation& alone, bool isRetry, int answered);
    /// All others have gone. True: those that are to blame are tried once more.
    bool takeTurn(int answered);
    /// At a run's end: whether the others may stay aside. If not, they go as before.
    bool mayStayAside(int answered);

    /// The server answered the batch. `wasTaken`: one at which it had failed before.
    void went(const std::vector<PushOperation>& batch, bool wasTaken);
    /// It failed once more at one of them.
    void failedAgain(milliseconds took);
    /// A person wants them to go now.
    void tryAll();

  private:
    struct Suspect {
        PushOperation operation;
        int answeredBefore;
    };
    struct Run {
        std::vector<Suspect> open = {};
        /// To blame, unless they had bad luck twice.
        QSet<qint64> accused = {};
        bool isTheirTurn = false;
        /// So many more of their kinds may still be tried, for one that goes through.
        int samples = 3;
        Instant begunAt = now();
    };

    void accuse(int answered);
    bool mayRetry() const { return run_.open.empty() || run_.isTheirTurn; }
    /// Whether the server has failed at this one alone for longer than it takes to start anew.
    bool failsForLong(const PushOperation& operation);

    Database& database_;
    Run run_;
    /// By its place in the queue: since when the server fails at an operation that is sent by itself.
    QHash<qint64, Instant> failsAloneSince_;
    /// By their kind, those at which the server failed one after the other, whatever else it took.
    QHash<QString, int> failuresInARow_;
    /// After one that took long, others wait before such are tried again.
    milliseconds retryPause_{0};
    Instant retriedAt_;
};

}  // namespace zeq
