#include "app/preview/preview_http.h"

#include "app/core/literals.h"

namespace zeq {

Task<HttpAnswer> PreviewHttp::send(HttpCall request, HttpLimits) {
    const QString path = request.url.path();
    if (!path.startsWith(u"/rest/")) throw HttpFailure(u"socket"_s, u"a preview has no network"_s, false);
    const auto answer = taxes_.answer(QString::fromLatin1(request.method), path, request.body);
    co_return HttpAnswer{answer.status, {}, answer.body};
}

}  // namespace zeq
