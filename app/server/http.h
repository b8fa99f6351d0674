#pragma once

#include <QByteArray>
#include <QUrl>
#include <optional>
#include <utility>
#include <vector>

#include "app/core/error.h"
#include "app/core/task.h"

namespace zeq {

using HttpHeaders = std::vector<std::pair<QByteArray, QByteArray>>;

struct HttpCall {
    QByteArray method = "GET";
    QUrl url;
    /// A later one replaces an earlier one of the same name.
    HttpHeaders headers;
    QByteArray body;
    /// Not one that was kept open from an earlier request: that may have died meanwhile, and nobody could
    /// tell whether the request arrived.
    bool newConnection = false;
};

struct HttpAnswer {
    int status = 0;
    HttpHeaders headers;
    QByteArray body;

    /// Empty: none. Names compare without regard to case.
    QByteArray header(const QByteArray& name) const;
};

struct HttpLimits {
    /// Until status and headers are there.
    milliseconds head = 15s;
    /// From then on, for the whole body, however steadily it comes.
    milliseconds body = 15s;
    qint64 bytes = 64 * 1024 * 1024;
};

/// No whole answer came. `code`: "timeout", "socket", "tls", "oversized", or "client" for anything else.
class HttpFailure : public Failure {
  public:
    HttpFailure(QString code, QString text, bool mayHaveArrived = true);
    const QString& code() const { return code_; }
    /// False only when no connection came about: then the request did nothing at the other side.
    bool mayHaveArrived() const { return mayHaveArrived_; }

  private:
    QString code_;
    bool mayHaveArrived_;
};

/// Sends requests, each exactly once. Any status is an answer, redirects too. Tests put their own in its
/// place.
class HttpClient {
  public:
    virtual ~HttpClient() = default;
    virtual Task<HttpAnswer> send(HttpCall request, HttpLimits limits = {});

  private:
    /// They are kept open for later requests, as long as all goes well on them.
    struct Connections;
    std::shared_ptr<Connections> connections_;
};

/// The three forms that HTTP allows: "Sun, 06 Nov 1994 08:49:37 GMT" and two older ones.
std::optional<Instant> parseHttpDate(const QByteArray& text);

}  // namespace zeq
