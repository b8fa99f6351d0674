/*
 * Carries a till's HTTP calls to the server or the tax service as plain function calls, with waits
 * on the played clock and failures drawn from the line's own seed. A call can end before the
 * service has heard it or only on the way back; in the second case the work is done, though the
 * till gets an error.
 */
#include "tests/business/played_line.h"

#include <QUrlQuery>

#include "app/core/literals.h"
#include "app/core/wrong_clock.h"

namespace zeq {

namespace {

shop::HttpRequest requestOf(const HttpCall& call) {
    // The time is the server's at sending: if the tills are 5 minutes ahead, 12:05 becomes 12:00.
    shop::HttpRequest request{.method = QString::fromLatin1(call.method),
                              .path = call.url.path(QUrl::FullyDecoded),
                              .body = call.body,
                              .at = now() - PlayedLine::clocksAhead};
    for (const auto& [key, value] : QUrlQuery(call.url).queryItems(QUrl::FullyDecoded))
        request.query[key] = value;
    for (const auto& [name, value] : call.headers)
        request.headers.emplace_back(QString::fromLatin1(name).toLower(), QString::fromUtf8(value));
    return request;
}

HttpAnswer answerOf(shop::HttpReply reply) {
    return {reply.status, std::move(reply.headers), std::move(reply.body)};
}

}  // namespace

Task<> PlayedLine::travel() {
    // 5 to 199 ms each way; with a slowness of 10, 50 to 1990 ms.
    co_await pause(slowness * milliseconds(random_.bounded(5, 200)));
}

Task<HttpAnswer> PlayedLine::send(HttpCall call, HttpLimits limits) {
    const shop::HttpRequest request = requestOf(call);
    // The tax service runs on the same PC.
    const bool isTax = call.url.port() == QUrl(taxServiceUrl()).port();
    if (!isTax && state == down) throw HttpFailure(u"socket"_s, u"no line"_s, false);
    if (const auto barred = firewall ? firewall(call) : std::nullopt) {
        co_await (barred->status ? pause(50ms) : pause(limits.head));
        if (!barred->status) throw HttpFailure(u"timeout"_s, {});
        co_return *barred;
    }
    // With 10 breaks in a hundred, about 5 never arrive and 5 lose only the answer.
    const bool isBroken = inHundred(isTax ? taxBreaks : breaks), arrives = random_.bounded(2) == 0;
    if (!isBroken || arrives) co_await travel();
    if (!isTax && state == hanging) {
        co_await pause(limits.head);
        throw HttpFailure(u"timeout"_s, {});
    }
    if (isBroken && !arrives) throw HttpFailure(u"socket"_s, u"the line broke"_s);
    const bool fails = !isTax && inHundred(serverFails);
    shop::HttpReply reply;
    if (!fails || random_.bounded(2) == 0) {
        // The server must see its own time. Nothing is awaited until the clock is turned back, so
        // no till's task goes on meanwhile.
        if (!isTax) turnClock(-clocksAhead);
        reply = isTax ? taxService_.answer(request) : server_.answer(request);
        if (!isTax) turnClock(clocksAhead);
    }
    if (fails) reply = {.status = 500 + int(random_.bounded(5))};
    if (inHundred(nonsense)) reply = shop::Fault::html().reply;
    co_await travel();
    // Asked again, as the line may have changed during the waits.
    if (isBroken || (!isTax && state != up)) throw HttpFailure(u"socket"_s, u"the line broke"_s);
    co_return answerOf(std::move(reply));
}

}  // namespace zeq
