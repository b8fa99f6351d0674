/*
 * Runs the API client, and the HTTP client under it, against a raw TCP server inside the test, so
 * that both the bytes sent and the bytes answered are known exactly. A test sets up one Line with
 * an answer, starts a call, lets waitFor run the task to its end and then looks at the result or
 * at the requests the server recorded. Tests of transport limits call the Line's HttpClient
 * directly and get HttpFailure, while those through ApiClient get ApiFailure. Addresses, dates and
 * error bodies are checked by plain calls without a server.
 */
#include "app/server/api_client.h"

#include <gtest/gtest.h>

#include <QThread>

#include "app/core/literals.h"
#include "app/core/module_routes.h"
#include "app/server/api_address.h"
#include "tests/support/flow.h"
#include "tests/support/raw_server.h"

namespace zeq {
namespace {

// The text is captured by value because the answer is written later, once per request, when the
// argument is long gone. The lambda leaves the connection open, so the text itself has to say
// where its body ends.
RawServer::Answer says(QByteArray text) {
    return [text](const QByteArray&, QTcpSocket& line) { line.write(text); };
}

// Member order matters: the client is built last from the server's address, the credential and
// http, and is destroyed before them. The credential lambda holds this, so a Line must stay where
// it was built.
struct Line {
    explicit Line(RawServer::Answer answer, QString path = {})
        : server(std::move(answer)),
          client(
              server.address() + path, [this] { return credential; }, http) {}

    RawServer server;
    HttpClient http;
    // Read through the lambda when the client asks for it, so a test can change or clear it after
    // the Line is built.
    QString credential = u"device-secret"_s;
    ApiClient client;
};

// Turns the expected exception into a value whose members can be compared. A call that succeeds
// throws a runtime_error, so a test can't pass by accident, and exceptions of other types go
// through to the test framework.
ApiFailure failureOf(Task<Json> call) {
    try {
        waitFor(std::move(call));
    } catch (const ApiFailure& failure) {
        return failure;
    }
    throw std::runtime_error("the call went well");
}

// Plain http is accepted here for localhost and [::1] but not for an address in the local network.
// "localhost:8080" is refused as not absolute because a URL parser takes "localhost" for the
// scheme and finds no host. A fragment is refused, while a query, a trailing slash and outer
// spaces are merely removed, as the last row shows.
TEST(ApiAddress, OnlyHttpsLeavesThisComputer) {
    struct {
        QString text;
        // Empty means that the text is accepted. Rows with a problem leave the address out.
        std::optional<ApiUrlProblem> problem;
        QString address;
    } cases[] = {
        {u"  "_s, ApiUrlProblem::missingValue},
        {u"api.example.mn"_s, ApiUrlProblem::notAbsolute},
        {u"localhost:8080"_s, ApiUrlProblem::notAbsolute},
        {u"https://"_s, ApiUrlProblem::notAbsolute},
        {u"https://api.example.mn/#part"_s, ApiUrlProblem::notAbsolute},
        {u"http://192.168.1.5/api"_s, ApiUrlProblem::notHttps},
        {u"ftp://localhost"_s, ApiUrlProblem::notHttps},
        {u"http://localhost:8080"_s, {}, u"http://localhost:8080"_s},
        {u"http://[::1]:81/"_s, {}, u"http://[::1]:81"_s},
        {u" https://api.example.mn/api/?a=1 "_s, {}, u"https://api.example.mn/api"_s},
    };
    for (const auto& [text, problem, address] : cases) {
        EXPECT_EQ(checkApiBaseUrl(text), problem) << text.toStdString();
        // A refused text gives no URL, and value_or makes that an empty one, which equals the
        // address left out of the row.
        EXPECT_EQ(normalizeApiBaseUrl(text).value_or(QUrl()).toString(), address);
    }
}

// The base path "/api/" and the path "/v1/x/" must meet in one slash. The request also asks for
// things that mustn't win: its own Accept header and a token beside asDevice, where the device's
// credential is the one to be sent.
TEST(ApiClient, SendsAddressHeadersAndBody) {
    Line line(says(RawServer::answerText(200, "{\"a\":1}", "ETag: \"7\"\r\n")), u"/api/"_s);
    ApiRequest request{.method = "POST",
                       .path = u"/v1/x/"_s + pathSegment(u"a/b ү"_s),
                       .body = Json{{"name", "Сүү"}},
                       .query = {{u"cursor"_s, u"a+b/="_s}, {u"none"_s, {}}},
                       .headers = {{"Accept", "text/html"}, {"X-Extra", "1"}},
                       .asDevice = true,
                       .token = u"other"_s};
    const ApiResponse response = waitFor(line.client.request(request));
    EXPECT_EQ(response.json, Json({{"a", 1}}));
    EXPECT_EQ(response.etag, u"\"7\""_s);
    // An assertion, since the next line reads the first element.
    ASSERT_EQ(line.server.requests().size(), 1u);
    const QByteArray sent = line.server.requests()[0];
    // The slash inside the segment becomes %2F, so it can't split the path, and "ү" becomes its
    // two UTF-8 bytes D2 AF. In the query "+" must be %2B, or a server could read it as a space.
    // The parameter without a value is left out altogether.
    EXPECT_TRUE(sent.startsWith("POST /api/v1/x/a%2Fb%20%D2%AF?cursor=a%2Bb%2F%3D HTTP/1.1\r\n"))
        << sent.data();
    // Each part starts with a line break, so a header has to match from the start of its line. The
    // last one spans the empty line, which shows that the JSON follows the headers at once and
    // goes out as UTF-8.
    for (const char* part :
         {"\r\nAccept: application/json\r\n", "\r\nX-Extra: 1\r\n",
          "\r\nAuthorization: Bearer device-secret\r\n", "\r\nX-ZEQ-App-Version: 0.2.11\r\n",
          "\r\nContent-Type: application/json; charset=utf-8\r\n", "\r\n\r\n{\"name\":\"Сүү\"}"}) {
        EXPECT_TRUE(sent.contains(part)) << part << "\n" << sent.data();
    }
    EXPECT_FALSE(sent.contains("text/html") || sent.contains("other"));
}

TEST(ApiClient, LeavesNothingToChanceBeforeItSends) {
    Line line(says(RawServer::answerText(200, "{}")));
    line.credential.clear();
    // With no credential the call fails by itself instead of going out without an Authorization
    // header.
    EXPECT_EQ(failureOf(line.client.getAsDevice(u"/v1/x"_s)).code, u"auth.missing_credential"_s);
    // %2E%2E is ".." in disguise: a server that decodes it would step out of the path the caller
    // meant.
    EXPECT_THROW(waitFor(line.client.get(u"/v1/x/%2E%2E/y"_s, {})), Failure);
    // An address that fails the check doesn't stop the client from being built; the failure comes
    // with the first call.
    ApiClient nowhere(
        u"http://192.168.1.5"_s, [] { return QString(); }, line.http);
    EXPECT_EQ(failureOf(nowhere.get(u"/v1/x"_s, {})).kind, ApiFailureKind::notConfigured);
    // This speaks for the first two calls, since the third client has another address.
    EXPECT_TRUE(line.server.requests().empty());
}

// A row with a status is an answer that arrived whole, even if it is useless; a row without one is
// a broken line, reported as offline. A body cut short counts as offline even after a 200 or 500
// was read: of the 7 bytes of {"a":1} only 4 arrive before the connection closes.
TEST(ApiClient, TellsAnswersThatCantBeUsedApart) {
    struct {
        QByteArray answer;
        ApiFailureKind kind;
        QString code;
        std::optional<int> status;
    } cases[] = {
        {RawServer::answerText(200, "[1]"), ApiFailureKind::server, u"unreadable_response"_s, 200},
        {RawServer::answerText(200, "{\"a\":\"\xff\"}"), ApiFailureKind::server, u"unreadable_response"_s,
         200},
        {RawServer::answerText(302, "", "Location: /elsewhere\r\n"), ApiFailureKind::server, {}, 302},
        {RawServer::answerText(401, "{\"error\":{\"code\":\"auth.credential_revoked\"}}"),
         ApiFailureKind::revoked, u"auth.credential_revoked"_s, 401},
        {RawServer::answerText(401, "", "WWW-Authenticate: Basic realm=\"x\"\r\n"),
         ApiFailureKind::unauthorized,
         {},
         401},
        {RawServer::answerText(502, "<html>"), ApiFailureKind::server, {}, 502},
        {RawServer::answerText(200, "{\"a\":1}").chopped(3), ApiFailureKind::offline, u"socket"_s, {}},
        {RawServer::answerText(500, "{\"a\":1}").chopped(3), ApiFailureKind::offline, u"socket"_s, {}},
        {"HTTP/1.1 20", ApiFailureKind::offline, u"socket"_s, {}},
        {"", ApiFailureKind::offline, u"socket"_s, {}},
        {"good morning\r\n\r\n", ApiFailureKind::offline, u"socket"_s, {}},
    };
    for (const auto& [answer, kind, code, status] : cases) {
        // The init-capture gives the lambda a plain reference to the row, which outlives the Line
        // of this round.
        Line line([&answer = answer](const QByteArray&, QTcpSocket& line) {
            line.write(answer);
            // Qt sends what is still buffered before it closes, so the client gets the whole text
            // first.
            line.disconnectFromHost();
        });
        for (const bool posts : {true, false}) {
            // POST and GET share one server, so requests are counted from here.
            const auto before = line.server.requests().size();
            const ApiFailure failure =
                failureOf(posts ? line.client.post(u"/v1/x"_s, {{"a", 1}}) : line.client.get(u"/v1/x"_s, {}));
            EXPECT_EQ(failure.kind, kind) << answer.data() << failure.what();
            EXPECT_EQ(failure.code, code) << answer.data() << failure.what();
            EXPECT_EQ(failure.status, status) << answer.data();
            // A write must reach the server exactly once even if its answer is lost, because the
            // server may already have acted on it. Nothing is said about how often a GET is sent.
            if (posts) {
                EXPECT_EQ(line.server.requests().size(), before + 1) << answer.data();
            }
        }
    }
}

// The same rule for a write that carries no body: the server hangs up without a word, and the
// DELETE still isn't repeated.
TEST(ApiClient, SendsAWriteWithoutBodyOnlyOnce) {
    Line line([](const QByteArray&, QTcpSocket& line) { line.disconnectFromHost(); });
    ApiRequest request{.method = "DELETE", .path = u"/v1/x"_s};
    EXPECT_THROW(waitFor(line.client.request(request)), ApiFailure);
    EXPECT_EQ(line.server.requests().size(), 1u);
}

// The counterpart of failureOf for the HTTP layer. Success gives a word of its own, so a failed
// comparison shows what happened.
QString codeOf(Task<HttpAnswer> call) {
    try {
        waitFor(std::move(call));
    } catch (const HttpFailure& failure) {
        return failure.code();
    }
    return u"answered"_s;
}

// Each call sets one limit to 20 ms and the other to an hour, so only the short one can have ended
// it. The slow server sends a byte about every millisecond and would need some 9 seconds for its
// 9000, so a limit on silence alone would not stop it.
TEST(HttpClient, LimitsTheHeadAndTheBodyHoweverSteadilyItComes) {
    QTimer drip;
    Line silent([](const QByteArray&, QTcpSocket&) {});
    Line slow([&](const QByteArray&, QTcpSocket& line) {
        line.write("HTTP/1.1 200 OK\r\nContent-Length: 9000\r\n\r\n");
        // The socket is the context of the connection, so the timer stops calling the lambda once
        // the socket behind the reference is destroyed.
        drip.callOnTimeout(&line, [&line] { line.write(" "); });
        drip.start(1);
    });
    const HttpCall toSilent{"GET", QUrl(silent.server.address()), {}, {}};
    const HttpCall toSlow{"GET", QUrl(slow.server.address()), {}, {}};
    EXPECT_EQ(codeOf(silent.http.send(toSilent, {.head = 20ms, .body = 1h})), u"timeout"_s);
    EXPECT_EQ(codeOf(slow.http.send(toSlow, {.head = 1h, .body = 20ms})), u"timeout"_s);
}

TEST(HttpClient, TrustsAConnectionOnlyWhileItIsInUse) {
    // The line's rest is a true one, whatever the till takes the time for.
    const ManualClock clock(now());
    // The peer's port tells connections apart: the same port twice means that the connection was
    // used again.
    std::vector<quint16> ports;
    Line line([&](const QByteArray&, QTcpSocket& socket) {
        ports.push_back(socket.peerPort());
        socket.write(RawServer::answerText(200, "{}"));
    });
    const HttpCall request{"GET", QUrl(line.server.address()), {}, {}};
    // The second request follows at once and reuses the connection; the third comes after 2.1 real
    // seconds and must open a new one. The sleep also stops this thread's event loop, so the
    // client can't tidy up during the rest.
    for (const unsigned long rest : {0, 0, 2100}) {
        QThread::msleep(rest);
        waitFor(line.http.send(request));
    }
    EXPECT_EQ(ports.at(0), ports.at(1));
    EXPECT_NE(ports.at(1), ports.at(2));
}

// Calls that are ended midway must not take the kept ones with them, whether those were started
// before or after. Each round ends n % 13 calls after n % 17 turns of the event loop: round 20
// ends 7 calls after 3 turns. As 13 and 17 share no factor, the 60 rounds are 60 different pairs.
TEST(HttpClient, LosesNothingWhenOthersAreCalledOff) {
    Line line(says(RawServer::answerText(200, QByteArray(20'000, ' '))));
    const HttpCall request{"POST", QUrl(line.server.address()), {}, "{}"};
    // Drops the answer to fit what Flows starts. The call is a parameter, so it lives in the
    // coroutine's own frame and not in the lambda.
    const auto ignore = [](Task<HttpAnswer> call) -> Task<> { co_await std::move(call); };
    for (int n = 0; n < 60; ++n) {
        Flows others, before, after;
        // More than go to one server at a time.
        for (int each = 0; each < 12; ++each) {
            before.start(ignore(line.http.send(request)));
            // Started in turn with the kept calls, so those to be ended stand between them.
            if (each < n % 13) others.start(ignore(line.http.send(request)));
        }
        // Answers are there that nobody has read yet.
        for (int step = 0; step < n % 17; ++step)
            QCoreApplication::processEvents();
        others.endAll();
        for (int other = 0; other < 4; ++other)
            after.start(ignore(line.http.send(request)));
        // A lost call would never finish, so the wait is bounded and the checks below name the
        // round.
        const QDeadlineTimer end(5s);
        until([&] { return end.hasExpired() || !(before.anyRunning() || after.anyRunning()); });
        EXPECT_FALSE(before.anyRunning()) << n;
        EXPECT_FALSE(after.anyRunning()) << n;
    }
}

// Without a Content-Length the body lasts until the connection closes, so the client can't know
// its size beforehand. It has to count while reading and give up past 100,000 of the 300,000
// bytes.
TEST(HttpClient, RefusesAnAnswerWithoutEnd) {
    Line line(says("HTTP/1.1 200 OK\r\n\r\n" + QByteArray(300'000, ' ')));
    const HttpCall request{"GET", QUrl(line.server.address()), {}, {}};
    EXPECT_EQ(codeOf(line.http.send(request, {.bytes = 100'000})), u"oversized"_s);
}

TEST(ApiClient, KeepsTheClockSkewAndCountsUnknownActors) {
    ManualClock clock(*parseIso(u"2026-01-01T00:01:00Z"_s));
    // Captured by reference below, so assigning to it changes what the server says next.
    QByteArray answer = RawServer::answerText(200, "", "Date: Thu, 01 Jan 2026 00:00:00 GMT\r\n");
    Line line([&](const QByteArray&, QTcpSocket& line) { line.write(answer); });
    // An empty body with a 200 reads as an empty object, not as an unreadable response.
    EXPECT_EQ(waitFor(line.client.get(u"/v1/x"_s, {})), Json::object());
    // The till's clock minus the server's: 00:01:00 less 00:00:00 is 60 s, positive when the till
    // is ahead.
    EXPECT_EQ(*line.client.clockSkew(), 60s);
    answer = RawServer::answerText(500, "{\"error\":{\"code\":\"sync.actor_unknown\"}}", "Date: soon\r\n");
    failureOf(line.client.get(u"/v1/x"_s, {}));
    // "soon" is no date, so the skew from the earlier answer stays.
    EXPECT_EQ(*line.client.clockSkew(), 60s);
    EXPECT_EQ(*line.client.unknownActors(), 1);
}

TEST(HttpDate, TakesTheThreeForms) {
    const Instant moment = *parseIso(u"1994-11-06T08:49:37Z"_s);
    for (const char* text :
         {"Sun, 06 Nov 1994 08:49:37 GMT", "Sunday, 06-Nov-94 08:49:37 GMT", "Sun Nov  6 08:49:37 1994"})
        EXPECT_EQ(parseHttpDate(text), moment) << text;
    // The two digits of the year need a century: 94 above became 1994, and 27 becomes 2027.
    EXPECT_EQ(parseHttpDate("Sunday, 03-Jan-27 08:49:37 GMT"), parseIso(u"2027-01-03T08:49:37Z"_s));
    // 31 February is refused and not rolled over into March.
    for (const char* text : {"", "soon", "Sun, 31 Feb 1994 08:49:37 GMT", "1994-11-06"})
        EXPECT_EQ(parseHttpDate(text), std::nullopt) << text;
}

TEST(ApiFailure, KeepsWhatTheServerSays) {
    const auto failure = [](int status, QByteArray body, QByteArray retryAfter = {}) {
        return apiErrorFromResponse({status, {{"Retry-After", retryAfter}}, body});
    };
    const ApiFailure full =
        failure(429, R"({"error":{"code":"a.b","message":"m","request_id":"r","retryable":true,
                 "fields":["x",{"field":"f"},{"code":5}]}})",
                " 30 ");
    EXPECT_EQ(full.kind, ApiFailureKind::rateLimited);
    EXPECT_EQ(full.requestId, u"r"_s);
    // Of the three entries the bare string is dropped, the second keeps its name, and the third
    // stays as an empty error because its code is a number.
    EXPECT_EQ(full.fields, (std::vector<FieldError>{{u"f"_s, {}, {}}, {}}));
    EXPECT_EQ(full.retryAfter, 30s);
    EXPECT_TRUE(full.retryable);
    EXPECT_STREQ(full.what(), "ApiFailure(rateLimited, status: 429, code: a.b, request: r)");
    // Here Retry-After is a date and not a number of seconds, and no wait is set.
    EXPECT_FALSE(failure(429, "", "Sun, 06 Nov 1994 08:49:37 GMT").retryAfter);
    // A 503 can be retried even if the body denies it. For the 500 below, the text "true" doesn't
    // count as the boolean.
    EXPECT_TRUE(failure(503, R"({"error":{"retryable":false}})").retryable);
    EXPECT_FALSE(failure(500, R"({"error":{"retryable":"true"}})").retryable);
}

TEST(ApiFailure, NamesTheMemberThatIsMissing) {
    const Json answer{{"text", ""}, {"time", 5}};
    for (const auto& read : std::vector<std::function<void()>>{
             [&] { requireJsonString(answer, "text"); }, [&] { requireJsonObject(answer, "text"); },
             [&] { requireJsonDateTime(answer, "time"); }}) {
        try {
            read();
            // FAIL records the failure and returns from the test, so the handler below doesn't see
            // it.
            FAIL();
        } catch (const ApiFailure& failure) {
            EXPECT_EQ(failure.kind, ApiFailureKind::server);
            // Both "text" and "time" begin with t, so one prefix serves the three reads.
            EXPECT_TRUE(failure.message.startsWith(u"Missing or malformed \"t"));
        }
    }
}

}  // namespace
}  // namespace zeq
