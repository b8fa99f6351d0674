/*
 * Serves HTTP/1.1 on the loopback address through Qt's event loop. The bytes of a connection
 * gather in a buffer of its own until a whole request can be cut off the front. The peer then
 * records it, looks for a planned fault, asks the handler unless the fault swallows the request,
 * and sends the reply the way the fault demands. Faults that wait do so on an alarm tied to the
 * life of the socket. After a stop the port stays bound, so the next start listens where clients
 * already look for it.
 */
#include "tests/shop/http_peer.h"

#include <QLocale>
#include <QTcpServer>
#include <QTcpSocket>
#include <QUrl>
#include <QUrlQuery>

#include "app/core/literals.h"

namespace zeq::shop {

namespace {

/// Takes a whole request off the front of `input`; none: more bytes must come first.
std::optional<HttpRequest> takeRequest(QByteArray& input) {
    // Nothing is taken from the input until head and body are both whole, so the head is parsed
    // anew with each arrival of bytes.
    qsizetype headEnd = input.indexOf("\r\n\r\n");
    if (headEnd < 0) return {};
    // Splitting at the line feed leaves a carriage return at the end of each line. For header
    // values trimmed() takes it off; on the request line it clings to the version, which isn't
    // read.
    QList<QByteArray> lines = input.left(headEnd).split('\n');
    QList<QByteArray> first = lines.takeFirst().split(' ');
    QUrl url = QUrl::fromEncoded(first.value(1));
    HttpRequest request{
        .method = QString::fromLatin1(first[0]), .path = url.path(QUrl::FullyDecoded), .at = now()};
    for (const auto& [key, value] : QUrlQuery(url).queryItems(QUrl::FullyDecoded))
        request.query[key] = value;
    for (const QByteArray& line : lines) {
        qsizetype colon = line.indexOf(':');
        request.headers.emplace_back(QString::fromLatin1(line.left(colon)).toLower(),
                                     QString::fromUtf8(line.mid(colon + 1).trimmed()));
    }
    // Without this header the text is empty and the number 0, so the request ends at its blank
    // line. With 100 bytes before the blank line and a length of 20, 124 bytes must be there, 4 of
    // them the line ends between head and body.
    qsizetype length = request.header(u"content-length"_s).toLongLong();
    if (input.size() < headEnd + 4 + length) return {};
    request.body = input.mid(headEnd + 4, length);
    // What follows may be the start of the next request on this connection and has to stay.
    input.remove(0, headEnd + 4 + length);
    return request;
}

QByteArray httpDate(Instant moment) {
    auto time = QDateTime::fromMSecsSinceEpoch(moment.time_since_epoch().count(), Qt::UTC);
    return QLocale::c().toString(time, u"ddd, dd MMM yyyy hh:mm:ss 'GMT'"_s).toLatin1();
}

QByteArray headOf(const HttpReply& reply) {
    QByteArray head = "HTTP/1.1 " + QByteArray::number(reply.status) + " Answer\r\nDate: " + httpDate(now()) +
                      "\r\nContent-Length: " + QByteArray::number(reply.body.size()) + "\r\n";
    for (const auto& [name, value] : reply.headers)
        head += name + ": " + value + "\r\n";
    return head + "\r\n";
}

/// Waits on the till's clock, so that a test that sets it decides which side gives up first. Step by step: on
/// a busy machine the till and the test, which share its thread, come as far meanwhile as on an idle one.
void later(QTcpSocket* socket, milliseconds delay, std::function<void()> call) {
    struct Wait {
        QTcpSocket* socket;
        milliseconds left;
        std::function<void()> call;
        Alarm alarm;

        void goOn() {
            // A delay of 50 ms runs as steps of 20, 20 and 10.
            const milliseconds step = std::min<milliseconds>(left, 20ms);
            alarm.set(step, [this, step] {
                left -= step;
                if (left > 0ms) return goOn();
                if (socket->isOpen()) call();
            });
        }
    };
    // The alarm's call holds a bare pointer to the Wait, so something must own it: the connection
    // to destroyed() below does, as long as the socket lives. It also cancels the alarm when the
    // socket goes, so the call can't reach a dead one.
    auto wait = std::make_shared<Wait>(socket, delay, std::move(call));
    wait->goOn();
    QObject::connect(socket, &QObject::destroyed, [wait] { wait->alarm.cancel(); });
}

void send(QTcpSocket* socket, const HttpReply& reply, const std::optional<Fault>& fault) {
    // The handler may have stopped the peer while it answered, which aborts this socket.
    if (!socket->isOpen()) return;
    QByteArray head = headOf(reply);
    // The reply of a replace fault was already put in by answer(), so it goes out like a normal
    // one.
    if (!fault || fault->kind == Fault::replace) {
        socket->write(head + reply.body);
        return;
    }
    switch (fault->kind) {
        case Fault::cut:
            // disconnectFromHost() lets written bytes go out before it closes, so the client does
            // get this part.
            socket->write((head + reply.body).left(fault->bytes));
            [[fallthrough]];
        case Fault::close:
            socket->disconnectFromHost();
            break;
        case Fault::slowBody:
            // The head already tells the length, so the client knows that a body is still to come.
            socket->write(head);
            later(socket, fault->delay, [socket, body = reply.body] { socket->write(body); });
            break;
        default:
            later(socket, fault->delay, [socket, all = head + reply.body] { socket->write(all); });
    }
}

}  // namespace

QString HttpRequest::header(const QString& name) const {
    // takeRequest stored the names in small letters, so only the wanted name is converted. Of a
    // repeated header the first one counts.
    for (const auto& [key, value] : headers)
        if (key == name.toLower()) return value;
    return {};
}

Json HttpRequest::json() const {
    auto value = parseJson(body);
    return value && value->is_object() ? *value : Json::object();
}

HttpReply HttpReply::of(const Json& json, int status) {
    return {status, jsonBytes(json), {{"Content-Type", "application/json; charset=utf-8"}}};
}

Fault Fault::oversized(qint64 bytes) {
    // The flood is well-formed JSON: 1000 bytes asked for make a body of 1016, since the frame
    // around them takes 16.
    return answer(
        {200, "{\"changes\":[\"" + QByteArray(bytes, 'x') + "\"]}", {{"Content-Type", "application/json"}}});
}

Fault Fault::html() {
    return answer({200, "<html><body>Wi-Fi: please sign in</body></html>", {{"Content-Type", "text/html"}}});
}

HttpPeer::HttpPeer(Handler handler) : handler_(std::move(handler)) {}

HttpPeer::~HttpPeer() {
    stop();
}

void HttpPeer::start(quint16 port) {
    if (server_) return;
    auto server = std::make_unique<QTcpServer>();
    // A port asked for comes first, then the one of the last run; 0 lets the system choose. When
    // this throws, the members are unchanged and a held port stays held.
    if (!server->listen(QHostAddress::LocalHost, port ? port : port_))
        throw Failure(FailureKind::network, u"listen"_s, server->errorString());
    QObject::connect(server.get(), &QTcpServer::newConnection, server.get(), [this] { accept(); });
    port_ = server->serverPort();
    server_ = server.release();
    // Let go only once the server listens, so that the port isn't free in between.
    held_.reset();
}

void HttpPeer::stop() {
    if (!server_) return;
    server_->close();
    // Free, it would soon be another test's, or a till would meet itself there.
    held_ = std::make_shared<QTcpSocket>();
    held_->bind(QHostAddress::LocalHost, port_, QTcpSocket::ShareAddress);
    // Accepted sockets are children of their server, which is how they are found here. abort()
    // drops unsent bytes.
    for (QTcpSocket* socket : server_->findChildren<QTcpSocket*>())
        socket->abort();
    // Not at once: a test may stop it from within a request.
    std::exchange(server_, nullptr)->deleteLater();
}

void HttpPeer::accept() {
    while (QTcpSocket* socket = server_->nextPendingConnection()) {
        QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
        QObject::connect(socket, &QTcpSocket::readyRead, socket,
                         [this, socket, input = QByteArray()]() mutable {
                             input += socket->readAll();
                             // Several requests may arrive in one go; they are answered in their
                             // order.
                             while (auto request = takeRequest(input))
                                 answer(socket, *request);
                         });
    }
}

void HttpPeer::answer(QTcpSocket* socket, const HttpRequest& request) {
    // Recorded before the fault is looked up, so that requests() also shows those that got no
    // answer.
    requests_.push_back(request);
    std::optional<Fault> fault = takeFault(request.path);
    HttpReply reply;
    if (!fault || fault->carriedOut) reply = handler_(request);
    if (fault && fault->kind == Fault::replace) reply = fault->reply;
    send(socket, reply, fault);
}

QString HttpPeer::url() const {
    return u"http://127.0.0.1:%1"_s.arg(port_);
}

void HttpPeer::fail(const QString& path, Fault fault, int times) {
    faults_.push_back({path, std::move(fault), times});
}

std::vector<HttpRequest> HttpPeer::requestsTo(const QString& path) const {
    std::vector<HttpRequest> result;
    // The whole path must be equal here, while planned faults go by how it begins.
    std::copy_if(requests_.begin(), requests_.end(), std::back_inserter(result),
                 [&](const HttpRequest& request) { return request.path == path; });
    return result;
}

std::optional<Fault> HttpPeer::takeFault(const QString& path) {
    auto planned = std::find_if(faults_.begin(), faults_.end(),
                                [&](const Planned& entry) { return path.startsWith(entry.path); });
    if (planned == faults_.end()) return {};
    // Copied first, because erase() destroys the entry. With times 2, the first request leaves 1
    // and the second removes the plan.
    Fault fault = planned->fault;
    if (--planned->times <= 0) faults_.erase(planned);
    return fault;
}

}  // namespace zeq::shop
