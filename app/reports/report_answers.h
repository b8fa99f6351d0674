#pragma once

#include <map>

#include "app/core/date_range.h"
#include "app/core/host.h"
#include "app/database/database.h"
#include "app/reports/report_answer.h"
#include "app/server/module_api.h"

namespace zeq {

/// A question to the server. Equal ones share their answer.
struct ReportRequest {
    /// Below /v1/reports: "items".
    QString path;
    DateRange days;
    /// Empty values aren't sent.
    QMap<QString, QString> query = {};
    /// Of the whole business; otherwise of this till's branch, unless the query names another one.
    bool allBranches = false;

    bool operator==(const ReportRequest&) const = default;
    QString text() const;
};

/// How a question stands.
struct ReportReading {
    /// `sending`: there is an answer, which is behind.
    enum class State { asking, answered, sending, signInNeeded, signInEnded, forbidden, failed, hasNoServer };

    State state = State::asking;
    /// The last one; it stays while the server is asked again, and for some time when it can't be.
    std::shared_ptr<const ReportAnswer> answer;
    /// When that came.
    Instant answeredAt = {};
    /// It lacks sales that this till is still sending, or has just sent: the next one will be larger.
    bool isBehind = false;
};

/// The server's figures. An answer counts for half a minute, and until the till has sent something.
class ReportAnswers {
  public:
    ReportAnswers(Database& database, const Host& host, ModuleApiClient api);

    /// What is known now; without a fresh answer the server is asked. Whoever shows it comes back after each
    /// change.
    ReportReading answer(const ReportRequest& request);
    /// Asks at once and keeps nothing: for long lists, which come in portions.
    Task<ReportReading> read(ReportRequest request);
    /// How long it is worth waiting before this till's own figures show: a server that was there just now
    /// answers, or the line fails.
    milliseconds patience() const;
    /// A question is on its way.
    bool isAsking() const;
    /// Some answer came, or all are out of date.
    const Watchable& changes() const { return changes_; }

  private:
    struct Question {
        ReportRequest request;
        ReportReading reading;
        /// When the last answer came; none: it is out of date.
        std::optional<Instant> answeredAt;
        Instant usedAt;
        milliseconds took{};
        Flows flows;
    };

    void follow();
    /// The server is about to hear of this till's sales: until then its figures are too small.
    bool isSendingSales() const;
    Task<> ask(Question* question);
    /// All portions of a list: totals are made of its rows.
    Task<ReportReading> readWhole(ReportRequest request);
    /// `hasMoved`: the list changed while it came, and something may be missing.
    Task<ReportReading> readPortions(ReportRequest request, bool* hasMoved);

    Database& database_;
    const Host& host_;
    ModuleApiClient api_;
    std::map<QString, std::unique_ptr<Question>> questions_;
    Observable<int> changes_;
    /// How much waited to be sent when somebody last looked, and who asks.
    qint64 pending_ = 0;
    /// Since when there is something to send and somebody to take it, and when that last moved.
    Instant sendingSince_, sentAt_;
    QString asker_;
    std::optional<Instant> failedAt_;
    Watch pushes_, people_;
};

}  // namespace zeq
