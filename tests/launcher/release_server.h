/*
 * Answers HTTP requests on the loopback address from a table of paths, so that downloads can meet
 * missing, broken or endless answers. A request is noted in asked, looked up in answers, shortened
 * to the range it asks for and then sent whole, cut or drop by drop. Everything runs in Qt's event
 * loop, so a test has to keep that loop turning while it waits.
 */
#pragma once

#include <QHash>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>

#include "launcher/core/packing.h"

namespace zeq {

/// Plays the server that publishes releases, with the faults of a bad line.
class ReleaseServer : public QTcpServer {
  public:
    struct Answer {
        QByteArray body;
        QByteArray status = "200 OK";
        /// The line breaks after so many bytes.
        qsizetype cutAfter = -1;
        /// One byte at a time, for ever long.
        bool drips = false;
        /// Can't continue where an earlier answer broke.
        bool alwaysWhole = false;
    };
    QHash<QByteArray, Answer> answers;
    QByteArrayList asked;

    ReleaseServer() {
        // Without a port the system picks a free one, which url() reads back.
        listen(QHostAddress::LocalHost);
        connect(this, &QTcpServer::newConnection, this, [this] {
            // One signal may stand for several waiting connections, so the queue is emptied.
            while (QTcpSocket* socket = nextPendingConnection()) {
                connect(socket, &QTcpSocket::readyRead, socket, [this, socket] { answer(socket); });
                connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
            }
        });
    }

    QString url() const { return QStringLiteral("http://127.0.0.1:%1").arg(serverPort()); }

    void publish(const release::Manifest& manifest, const QByteArray& package) {
        // The manifest's url serves as the key, so it must be a path such as "/1.4.0.zip", not a
        // full address.
        answers["/v1/terminal-release"] = {packing::manifestText(manifest)};
        answers[manifest.url.toUtf8()] = {package};
    }

  private:
    void answer(QTcpSocket* socket) {
        const QByteArray request = socket->readAll();
        // The second word of the request line: "GET /a HTTP/1.1" gives "/a".
        const QByteArray path = request.split(' ').value(1);
        asked << path;
        Answer given = answers.value(path, {"", "404 Not Found"});
        const QByteArray begin = "\r\nRange: bytes=";
        if (const auto at = request.indexOf(begin);
            at >= 0 && !given.alwaysWhole && given.status == "200 OK") {
            // "bytes=5-" leaves "5" before the dash, so the body goes on from its sixth byte.
            given.body = given.body.mid(request.mid(at + begin.size()).split('-')[0].toLongLong());
            given.status = "206 Partial Content";
        }
        // The length is that of the full remaining body even when cutAfter sends less, which is
        // how a client can tell that the line broke.
        socket->write("HTTP/1.1 " + given.status + "\r\nConnection: close\r\nContent-Length: " +
                      QByteArray::number(given.body.size()) + "\r\n\r\n");
        if (given.drips) return drip(socket, given.body);
        socket->write(given.cutAfter < 0 ? given.body : given.body.left(given.cutAfter));
        socket->disconnectFromHost();
    }

    void drip(QTcpSocket* socket, const QByteArray& body) {
        // The timer belongs to the socket and ends with it. Past the last byte it writes nothing,
        // and the connection stays open.
        auto* timer = new QTimer(socket);
        connect(timer, &QTimer::timeout, socket,
                [socket, body, at = 0]() mutable { socket->write(body.mid(at++, 1)); });
        // 50 bytes a second.
        timer->start(20);
    }
};

}  // namespace zeq
