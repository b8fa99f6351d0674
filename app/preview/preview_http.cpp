#include "app/preview/preview_http.h"

#include <QUrlQuery>

#include "app/core/literals.h"
#include "app/sample/lookups.h"
#include "app/sample/members_of.h"

namespace zeq {

namespace {

using namespace sample;

/// None: only a server would know. `address`: with its path under "/v1".
std::optional<Json> lookUpAt(const QString& method, const QUrl& address, const Json& body) {
    const QString path = address.path();
    // Who signed in by PIN reads through the till.
    if (path == u"/sync/read") return lookUpAt(u"GET"_s, QUrl(textOf(body, "path")), {});
    std::map<QString, QString> query;
    for (const auto& [key, value] : QUrlQuery(address).queryItems(QUrl::FullyDecoded))
        query[key] = value;
    return lookUp(method, path, query, body);
}

}  // namespace

Task<HttpAnswer> PreviewHttp::send(HttpCall request, HttpLimits) {
    const QString path = request.url.path(), method = QString::fromLatin1(request.method);
    if (path.startsWith(u"/rest/")) {
        const auto answer = taxes_.answer(method, path, request.body);
        co_return HttpAnswer{answer.status, {}, answer.body};
    }
    const QString version = u"/v1"_s;
    if (path.startsWith(version)) {
        QUrl address = request.url;
        address.setPath(path.mid(version.size()));
        try {
            const auto found = lookUpAt(method, address, parseJson(request.body).value_or(Json()));
            if (found) co_return HttpAnswer{200, {}, jsonBytes(*found)};
        } catch (const Refused& refused) {
            co_return HttpAnswer{refused.status, {}, jsonBytes(errorOf(refused))};
        }
    }
    throw HttpFailure(u"socket"_s, u"a preview has no network"_s, false);
}

}  // namespace zeq
