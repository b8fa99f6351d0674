#pragma once

#include <QString>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "app/core/clock.h"
#include "app/core/json.h"

class QTcpServer;
class QTcpSocket;

namespace zeq::shop {

struct HttpRequest {
    QString method;
    QString path;
    std::map<QString, QString> query;
    /// Names in small letters, in the order of arrival.
    std::vector<std::pair<QString, QString>> headers;
    QByteArray body;
    Instant at;

    /// Empty when absent.
    QString header(const QString& name) const;
    /// An empty object when the body is none.
    Json json() const;
};

struct HttpReply {
    int status = 200;
    QByteArray body;
    std::vector<std::pair<QByteArray, QByteArray>> headers;

    static HttpReply of(const Json& json, int status = 200);
};

/// What goes wrong with the next answers. Unless `carriedOut`, the request has no effect, as if it had been
/// lost on its way; otherwise only the answer is lost.
struct Fault {
    enum Kind { close, cut, slow, slowBody, replace };
    Kind kind = close;
    bool carriedOut = false;
    /// cut: so many bytes of the answer, its head included, are sent.
    qint64 bytes = 0;
    milliseconds delay{0};
    HttpReply reply;

    /// Reads the request and closes.
    static Fault dropped() { return {}; }
    static Fault lostAnswer() { return {.carriedOut = true}; }
    static Fault cutAfter(qint64 bytes) { return {.kind = cut, .carriedOut = true, .bytes = bytes}; }
    /// Waits before the first byte, or between head and body.
    static Fault late(milliseconds delay) { return {.kind = slow, .carriedOut = true, .delay = delay}; }
    static Fault lateBody(milliseconds delay) {
        return {.kind = slowBody, .carriedOut = true, .delay = delay};
    }
    /// Another answer in place of the right one: a refusal, a page of HTML, a flood of bytes.
    static Fault answer(HttpReply reply) { return {.kind = replace, .reply = std::move(reply)}; }
    static Fault oversized(qint64 bytes);
    static Fault html();
};

/// HTTP on this PC's loopback address: keeps each request, plays the faults asked for, and leaves the answers
/// to its handler.
class HttpPeer {
  public:
    using Handler = std::function<HttpReply(const HttpRequest&)>;

    explicit HttpPeer(Handler handler);
    ~HttpPeer();

    /// 0: any free port, and the same again after a stop. Throws Failure when the port is taken.
    void start(quint16 port = 0);
    /// Connections are cut and new ones refused.
    void stop();
    bool isRunning() const { return server_ != nullptr; }
    quint16 port() const { return port_; }
    /// "http://127.0.0.1:8080".
    QString url() const;

    /// For the next `times` requests whose path begins with `path`; faults of the same path queue up.
    void fail(const QString& path, Fault fault, int times = 1);
    void clearFaults() { faults_.clear(); }

    const std::vector<HttpRequest>& requests() const { return requests_; }
    std::vector<HttpRequest> requestsTo(const QString& path) const;
    void forgetRequests() { requests_.clear(); }

  private:
    struct Planned {
        QString path;
        Fault fault;
        int times;
    };

    void accept();
    void answer(QTcpSocket* socket, const HttpRequest& request);
    std::optional<Fault> takeFault(const QString& path);

    Handler handler_;
    QTcpServer* server_ = nullptr;
    quint16 port_ = 0;
    /// Keeps the port while it is stopped.
    std::shared_ptr<QTcpSocket> held_;
    std::deque<Planned> faults_;
    std::vector<HttpRequest> requests_;
};

}  // namespace zeq::shop
