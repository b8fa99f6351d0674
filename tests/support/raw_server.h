/*
 * Plays an HTTP server on the local machine for tests. Each connection's bytes are gathered until
 * a request is whole; it is then recorded and handed to the test's function, which writes to the
 * socket whatever it likes, for instance a text from answerText.
 */
#pragma once

#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <functional>
#include <vector>

namespace zeq {

/// A server on this computer that answers with bytes as they are: good answers, cut ones, none at all.
class RawServer : public QTcpServer {
  public:
    /// Gets a whole request and the line that it came on.
    using Answer = std::function<void(const QByteArray& request, QTcpSocket& line)>;

    // listen gets no port, so the system picks a free one; address tells it.
    explicit RawServer(Answer answer) : answer_(std::move(answer)) {
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            while (QTcpSocket* line = nextPendingConnection())
                connect(line, &QTcpSocket::readyRead, this, [this, line] { take(*line); });
        });
    }

    QString address() const { return QStringLiteral("http://127.0.0.1:%1").arg(serverPort()); }
    const std::vector<QByteArray>& requests() const { return requests_; }

    // Each of the extra headers must end with \r\n itself.
    static QByteArray answerText(int status, const QByteArray& body, const QByteArray& headers = {}) {
        return "HTTP/1.1 " + QByteArray::number(status) +
               " Status\r\nContent-Length: " + QByteArray::number(body.size()) + "\r\n" + headers + "\r\n" +
               body;
    }

  private:
    void take(QTcpSocket& line) {
        // Only looks: an incomplete request stays in the socket, and the next readyRead sees it
        // from its beginning.
        const QByteArray request = line.peek(line.bytesAvailable());
        const qsizetype head = request.indexOf("\r\n\r\n");
        if (head < 0) return;
        // 16 is the length of "content-length: ". Without that header the body counts as empty.
        const qsizetype length = request.toLower().indexOf("content-length: ");
        const qsizetype body =
            length < 0 ? 0
                       : request.mid(length + 16, request.indexOf('\r', length) - length - 16).toLongLong();
        if (request.size() < head + 4 + body) return;
        line.readAll();
        requests_.push_back(request);
        answer_(request, line);
    }

    Answer answer_;
    std::vector<QByteArray> requests_;
};

}  // namespace zeq
