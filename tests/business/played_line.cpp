#include "tests/business/played_line.h"

#include <QUrlQuery>

#include "app/core/literals.h"

namespace zeq {

namespace {

shop::HttpRequest requestOf(const HttpCall& call) {
    shop::HttpRequest request{.method = QString::fromLatin1(call.method),
                              .path = call.url.path(QUrl::FullyDecoded),
                              .body = call.body,
                              .at = now()};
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
    co_await pause(milliseconds(random_.bounded(5, 200)));
}

Task<HttpAnswer> PlayedLine::send(HttpCall call, HttpLimits limits) {
    const shop::HttpRequest request = requestOf(call);
    if (call.url.port() == QUrl(taxServiceUrl()).port()) {
        co_await travel();
        co_return answerOf(taxService_.answer(request));
    }
    if (state == down) throw HttpFailure(u"socket"_s, u"no line"_s, false);
    const bool isBroken = random_.bounded(100) < breaks, arrives = random_.bounded(2) == 0;
    if (!isBroken || arrives) co_await travel();
    if (state == hanging) {
        co_await pause(limits.head);
        throw HttpFailure(u"timeout"_s, {});
    }
    if (isBroken && !arrives) throw HttpFailure(u"socket"_s, u"the line broke"_s);
    shop::HttpReply reply = server_.answer(request);
    co_await travel();
    if (isBroken || state != up) throw HttpFailure(u"socket"_s, u"the line broke"_s);
    co_return answerOf(std::move(reply));
}

}  // namespace zeq
