#include "launcher/core/http.h"

#include <QNetworkAccessManager>
#include <QNetworkReply>

#include "app/core/literals.h"
#include "launcher/core/failure.h"

namespace zeq {

namespace {

constexpr int whole = 200, continued = 206;

int statusOf(const QNetworkReply& reply) {
    return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

bool hasBody(const QNetworkReply& reply) {
    return statusOf(reply) == whole || statusOf(reply) == continued;
}

/// The status line of an answer without the body; throws when none came.
QString outcomeOf(const QNetworkReply& reply) {
    const int status = statusOf(reply);
    if (status != 0 && !hasBody(reply)) {
        return u"%1 "_s.arg(status) + reply.attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString();
    }
    if (reply.error() != QNetworkReply::NoError) throw LauncherFailure(reply.errorString());
    return {};
}

LauncherFailure tooSlow(HttpLimit limit) {
    const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(limit.time).count();
    return LauncherFailure(
        (limit.ofSilence ? u"the server was silent for %1 s"_s : u"no whole answer within %1 s"_s)
            .arg(seconds));
}

}  // namespace

Task<QString> httpGet(const QNetworkRequest& request, HttpLimit limit, const TakeBody& take) {
    const Pending<Done> over;
    QNetworkAccessManager network;
    const std::unique_ptr<QNetworkReply> reply(network.get(request));
    reply->setReadBufferSize(1 << 20);
    Alarm alarm;
    const auto wait = [&alarm, over, limit] {
        alarm.set(limit.time, [over, limit] { over.fail(std::make_exception_ptr(tooSlow(limit))); });
    };
    const auto read = [&take, answer = reply.get()] {
        if (hasBody(*answer) && answer->bytesAvailable() > 0)
            take(answer->readAll(), statusOf(*answer) == continued);
    };
    QObject::connect(reply.get(), &QIODevice::readyRead, reply.get(),
                     [over, read, wait, limit, ended = false]() mutable {
                         if (ended) return;
                         if (limit.ofSilence) wait();
                         try {
                             read();
                         } catch (...) {
                             ended = true;
                             over.fail(std::current_exception());
                         }
                     });
    QObject::connect(reply.get(), &QNetworkReply::finished, reply.get(), [over] { over.give({}); });
    wait();
    co_await over;
    read();
    co_return outcomeOf(*reply);
}

}  // namespace zeq
