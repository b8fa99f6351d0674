#include "launcher/core/http.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

#include "app/core/literals.h"
#include "launcher/core/failure.h"

namespace zeq {

namespace {

int statusOf(const QNetworkReply& reply) {
    return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

/// The status line of an answer that isn't 200; throws when none came.
QString outcomeOf(const QNetworkReply& reply) {
    const int status = statusOf(reply);
    if (status != 0 && status != 200) {
        return u"%1 "_s.arg(status) + reply.attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString();
    }
    if (reply.error() != QNetworkReply::NoError) throw LauncherFailure(reply.errorString());
    return {};
}

}  // namespace

Task<QString> httpGet(const QNetworkRequest& request, milliseconds limit, const TakeBody& take) {
    const Pending<Done> over;
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    reply->setReadBufferSize(1 << 20);
    const auto read = [&take, answer = reply.get()] {
        if (statusOf(*answer) == 200 && answer->bytesAvailable() > 0) take(answer->readAll());
    };
    QObject::connect(reply.get(), &QIODevice::readyRead, reply.get(), [over, read, ended = false]() mutable {
        if (ended) return;
        try {
            read();
        } catch (...) {
            ended = true;
            over.fail(std::current_exception());
        }
    });
    QObject::connect(reply.get(), &QNetworkReply::finished, reply.get(), [over] { over.give({}); });
    Alarm alarm;
    alarm.set(limit, [over, limit] {
        const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(limit).count();
        over.fail(std::make_exception_ptr(LauncherFailure(u"no whole answer within %1 s"_s.arg(seconds))));
    });
    co_await over;
    read();
    co_return outcomeOf(*reply);
}

}  // namespace zeq
