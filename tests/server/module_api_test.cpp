/*
 * Runs a module's server client against scripted HTTP and an in-memory database, covering reads,
 * token refresh, path ownership and queued writes. The fixture hands the client callbacks that
 * look at the fixture's own members for token, staff id and session end, so a test changes the
 * session by assigning to them between calls. Reads show up as entries in http.calls(), while
 * writes become outbox and pending edit rows and are checked there with queries.
 */
#include "app/server/module_api.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "app/core/literals.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/sync.h"
#include "app/server/outbox_probes.h"
#include "tests/support/flow.h"
#include "tests/support/scripted_http.h"

namespace zeq {
namespace {

class ModuleApiTest : public testing::Test {
  protected:
    ModuleApiTest() {
        routes.claim(u"catalog"_s, {u"/v1/catalog"_s});
        routes.claim(u"stock"_s, {u"/v1/catalog/suppliers"_s});
        // The answer goes by the last header alone, so it relies on the client putting the bearer
        // token last: "Bearer old" there gives 401, anything else gives 200 with an empty text.
        http.setAnswer([](const HttpCall& call) {
            return ScriptedHttp::json(call.headers.back().second == "Bearer old" ? 401 : 200, "");
        });
    }

    Task<QString> refresh() { co_return refreshed; }

    // A different exception isn't caught here and fails the test by itself, so false means that
    // the call finished normally.
    template <class Error>
    bool fails(Task<Json> call) {
        try {
            waitFor(std::move(call));
        } catch (const Error&) {
            return true;
        }
        return false;
    }

    // Members are constructed in this order, and store, secrets, api, access and client take
    // earlier ones as arguments, so none may move above what it uses.
    QTemporaryDir folder;
    SecretStore store{folder.path(), {}};
    QueuedSecrets secrets{store};
    Database database{u":memory:"_s};
    ModuleRoutes routes;
    ScriptedHttp http;
    ApiClient api{u"https://api.example.mn"_s, [] { return u"device"_s; }, http};
    QString token, staffId = u"s1"_s, refreshed;
    bool ended = false;
    ModuleApiAccess access{.routes = routes,
                           .api = api,
                           .database = database,
                           .secrets = secrets,
                           .serverToken = [this] { return token; },
                           .staffId = [this] { return staffId; },
                           .hasSessionEnded = [this] { return ended; },
                           .refreshToken = [this] { return refresh(); }};
    ModuleApiClient client{access, u"catalog"_s};
};

TEST_F(ModuleApiTest, ReadsForStaffGoThroughTheDevice) {
    // The letters and the space are percent-encoded as UTF-8, so the space becomes %20, and the
    // entry without a value is dropped. The path inside the body has also lost its /v1.
    const ApiQuery query{{u"q"_s, u"а б"_s}, {u"none"_s, {}}};
    waitFor(client.get(u"/v1/catalog/items"_s, ApiActor::owner, query));
    const HttpCall& call = http.calls().back();
    EXPECT_EQ(call.method, "POST");
    EXPECT_EQ(call.url.path(), u"/v1/sync/read"_s);
    EXPECT_EQ(call.body, R"({"staff_id":"s1","path":"/catalog/items?q=%D0%B0%20%D0%B1"})");

    // Without a token an owner's write is refused before anything is sent, and the exception tells
    // whether the session has ended. The one call counted below is still the read above.
    EXPECT_TRUE(fails<OwnerAuthorityRequired>(client.post(u"/v1/catalog/items"_s, {}, ApiActor::owner)));
    ended = true;
    EXPECT_TRUE(fails<StaffSignInExpired>(client.post(u"/v1/catalog/items"_s, {}, ApiActor::owner)));
    EXPECT_EQ(http.calls().size(), 1u);
}

TEST_F(ModuleApiTest, AnOldTokenIsRefreshedOnce) {
    token = u"old"_s;
    refreshed = u"new"_s;
    // The old token gets 401, refresh() gives "new" and the repeated request gets 200: two calls.
    // Since refresh() leaves token as it is, the later reads in this test begin with a 401 again.
    EXPECT_EQ(waitFor(client.get(u"/v1/catalog/items"_s, ApiActor::owner)), Json::object());
    EXPECT_EQ(http.calls().size(), 2u);
    // A refreshed token that is refused as well ends in a failure instead of another round.
    refreshed = u"old"_s;
    EXPECT_TRUE(fails<ApiFailure>(client.get(u"/v1/catalog/items"_s, ApiActor::owner)));
    refreshed.clear();
    EXPECT_TRUE(fails<ApiFailure>(client.get(u"/v1/catalog/items"_s, ApiActor::owner)));
    ended = true;
    EXPECT_TRUE(fails<StaffSignInExpired>(client.get(u"/v1/catalog/items"_s, ApiActor::owner)));
}

TEST_F(ModuleApiTest, PathsOfOthersAreRefusedBeforeAnythingElse) {
    ApiClient nowhere(
        {}, [] { return QString(); }, http);
    const ModuleApiAccess unconfigured{routes, nowhere, database, secrets, {}, {}, {}, {}};
    const ModuleApiClient other(unconfigured, u"catalog"_s);
    EXPECT_TRUE(fails<ApiFailure>(other.get(u"/v1/catalog/items"_s)));
    try {
        // Writes name their path without /v1, while claims and the message have it. The path lies
        // below catalog's claim too, but the longer claim of stock decides.
        other.write({u"POST"_s, u"/catalog/suppliers"_s});
        FAIL();
    } catch (const Failure& failure) {
        EXPECT_EQ(failure.text(),
                  u"catalog may not call /v1/catalog/suppliers (its paths: [/v1/catalog]; owner: stock)"_s);
    }
    EXPECT_TRUE(http.calls().empty());
}

TEST_F(ModuleApiTest, AWriteIsQueuedWithTheRowsThatItTouches) {
    MirrorProductCategoryRow row;
    row.id = u"c1"_s;
    row.name = u"Ундаа"_s;
    database.put(row);
    const ServerWrite write{
        .method = u"patch"_s,
        .path = u"/catalog/categories/c1"_s,
        .body = Json{{"name", "Ус"}, {"password", "нууц"}},
        .ifMatch = ifMatchValue(7),
        .touched = {
            {u"product_category"_s, u"c1"_s}, {u"product_category"_s, u"c1"_s}, {u"product"_s, u"new"_s}}};
    // The callback deletes the category, yet the old name is expected in beforeRow below, so the
    // touched rows have to be copied before the callback runs.
    const QString id = client.write(write, [&] { database.run("DELETE FROM mirror_product_categories"); });

    const auto record = database.first<OutboxRecordRow>("WHERE operation_id = ?", id);
    ASSERT_TRUE(record);
    EXPECT_EQ(record->groupId, u"product_category:c1"_s);
    // The method is stored in upper case whatever the caller wrote. The If-Match value carries its
    // own quotes, which JSON escapes.
    EXPECT_TRUE(record->payload.startsWith(
        uR"({"staff_id":"s1","method":"PATCH","path":"/catalog/categories/c1","if_match":"\"7\"","body":{)"_s));
    EXPECT_FALSE(record->payload.contains(u"нууц"_s));
    // Three touched rows give two edits: the repeated category counts once, and the product that
    // has no mirror row yet gets an edit without a beforeRow.
    const auto edits = database.all<PendingMirrorEditRow>("ORDER BY id");
    ASSERT_EQ(edits.size(), 2u);
    EXPECT_TRUE(edits[0].beforeRow->contains(u"Ундаа"_s));
    EXPECT_EQ(edits[1].beforeRow, std::nullopt);
    EXPECT_EQ(countPendingOperations(database), 1);
}

TEST_F(ModuleApiTest, AWriteThatFailsLeavesNothing) {
    const ServerWrite good{.method = u"POST"_s, .path = u"/catalog/x"_s, .touched = {{u"product"_s, u"p"_s}}};
    // Each copy is spoiled in one way: a method that doesn't write, a path with /v1, a path with a
    // query, and a touched kind that is unknown.
    ServerWrite bad[] = {good, good, good, good};
    bad[0].method = u"GET"_s;
    bad[1].path = u"/v1/catalog/x"_s;
    bad[2].path = u"/catalog/x?a=1"_s;
    bad[3].touched = {{u"weather"_s, u"w"_s}};
    for (const ServerWrite& write : bad)
        EXPECT_THROW(queueServerWrite(database, secrets, u"s1"_s, write), Failure);
    EXPECT_THROW(client.write(good, [] { throw std::runtime_error("disk full"); }), std::runtime_error);
    staffId.clear();
    EXPECT_THROW(client.write(good), PersonRequired);
    // One sum covers all six attempts above, so a row left in either table by any of them shows
    // here.
    EXPECT_EQ(database.value<qint64>("SELECT (SELECT COUNT(*) FROM outbox_records) + "
                                     "(SELECT COUNT(*) FROM pending_mirror_edits)"),
              0);
}

}  // namespace
}  // namespace zeq
