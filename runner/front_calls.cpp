#include "runner/front_calls.h"

#include <QCryptographicHash>
#include <QLocalSocket>

#include "platform/foreground.h"

namespace zeq {

namespace {

constexpr int longestAnswer = 2000;

/// Short, for a socket's path has its limits.
QString nameOf(const QString& folder) {
    return u"zeq-"_s +
           QString::fromLatin1(
               QCryptographicHash::hash(folder.toUtf8(), QCryptographicHash::Sha256).toHex().left(24));
}

}  // namespace

FrontCalls::FrontCalls(const QString& folder, std::function<void()> comeToFront) {
    server_.setSocketOptions(QLocalServer::UserAccessOption);
    // Left there by a till that was killed.
    QLocalServer::removeServer(nameOf(folder));
    server_.listen(nameOf(folder));
    QObject::connect(&server_, &QLocalServer::newConnection, &server_, [this, comeToFront] {
        while (QLocalSocket* caller = server_.nextPendingConnection()) {
            comeToFront();
            QObject::connect(caller, &QLocalSocket::disconnected, caller, &QObject::deleteLater);
            caller->write("here");
            caller->disconnectFromServer();
        }
    });
}

bool FrontCalls::call(const QString& folder) {
    // Only who was opened by a person may do so, and may let another program do it.
    allowForeground(0);
    QLocalSocket till;
    till.connectToServer(nameOf(folder));
    return till.waitForConnected(longestAnswer) && till.waitForReadyRead(longestAnswer);
}

}  // namespace zeq
