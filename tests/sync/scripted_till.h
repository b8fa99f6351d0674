#pragma once

#include <QTemporaryDir>
#include <deque>

#include "app/server/server_write.h"
#include "app/sync/sync_pull.h"
#include "app/sync/sync_push.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"
#include "tests/sync/feed.h"

namespace zeq {

/// Answers each call with the next one of its answers.
class ScriptedServer : public ScriptedHttp {
  public:
    ScriptedServer() : ScriptedHttp([this](const HttpCall& call) { return next(call); }) {}

    void answer(Answer next) { answers_.push_back(std::move(next)); }
    void answer(const Json& json, int status = 200);
    void refuse(int status, const QString& code);
    void breakLine();
    /// For every call that no other answer is left for.
    Answer otherwise;

    Json bodyOf(size_t call) const { return *parseJson(calls().at(call).body); }

  private:
    HttpAnswer next(const HttpCall& call);

    std::deque<Answer> answers_;
};

/// A registered till whose database is in memory and whose server is scripted.
struct ScriptedTill {
    QTemporaryDir folder;
    Database database{u":memory:"_s};
    DeviceSettings settings{folder.path()};
    SecretStore secretStore{folder.path(), {}};
    QueuedSecrets secrets{secretStore};
    ScriptedServer server;
    ApiClient api{u"https://server.test"_s, [] { return u"credential"_s; }, server};
    Host host;
    Turns talks;
    SyncPull pull{database, api, settings, host, talks};
    RecordBodies bodies;
    SyncPush push{database, api, secrets, bodies, talks};

    ScriptedTill() { join(u"tenant"_s); }
    void join(const QString& tenant);

    SyncPullResult pullOnce() { return waitFor(pull.pullOnce()); }
    SyncPushRunResult pushOnce() { return waitFor(push.pushOnce()); }

    /// Queues an operation and gives its id.
    QString queue(const QString& type, const Json& payload = Json::object(),
                  std::optional<QString> group = {}, std::optional<QString> id = {});
    /// Changes a product's name on the till and queues the write.
    QString rename(const QString& productId, const QString& name);
    OutboxRecordRow record(const QString& operationId);
    QString stateOf(const QString& operationId) { return record(operationId).state; }
    QString productName(const QString& id = u"p1"_s);
};

}  // namespace zeq
