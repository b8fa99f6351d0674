/*
 * Decides whether a typed server address may be used and brings it into one form.
 * normalizeApiBaseUrl asks checkApiBaseUrl first, so both judge the same trimmed text.
 */
#include "app/server/api_address.h"

#include "app/core/literals.h"

namespace zeq {

std::optional<ApiUrlProblem> checkApiBaseUrl(const QString& text) {
    const QString trimmed = text.trimmed();
    if (trimmed.isEmpty()) return ApiUrlProblem::missingValue;
    const QUrl url(trimmed, QUrl::StrictMode);
    if (!url.isValid() || url.scheme().isEmpty() || url.hasFragment() || url.host().isEmpty()) {
        return ApiUrlProblem::notAbsolute;
    }
    const bool isThisComputer =
        url.host() == u"localhost" || url.host() == u"127.0.0.1" || url.host() == u"::1";
    if (url.scheme() == u"https" || (url.scheme() == u"http" && isThisComputer)) return {};
    return ApiUrlProblem::notHttps;
}

std::optional<QUrl> normalizeApiBaseUrl(const QString& text) {
    if (checkApiBaseUrl(text)) return {};
    QUrl url(text.trimmed(), QUrl::StrictMode);
    QString path = url.path(QUrl::FullyEncoded);
    // "/api/" becomes "/api" and "/" becomes empty, so that a request's path, which begins with a
    // slash, can be appended as it is.
    if (path.endsWith(u'/')) path.chop(1);
    url.setPath(path, QUrl::StrictMode);
    url.setQuery(QString());
    return url;
}

}  // namespace zeq
