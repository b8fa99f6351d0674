#include "app/server/http.h"

#include <QDateTime>
#include <QElapsedTimer>
#include <QIODevice>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <algorithm>
#include <cstring>

#include "app/core/literals.h"

namespace zeq {

namespace {

/// A body that can't be read twice. With any other, QNetworkAccessManager sends the request a second time,
/// silently, when the server reads it and closes without an answer.
class OneWayBody : public QIODevice {
  public:
    explicit OneWayBody(QByteArray content) : content_(std::move(content)) { open(ReadOnly | Unbuffered); }
    bool isSequential() const override { return true; }
    bool reset() override { return false; }
    qint64 size() const override { return content_.size(); }
    qint64 bytesAvailable() const override { return content_.size() - at_; }
    bool atEnd() const override { return bytesAvailable() == 0; }

  protected:
    qint64 readData(char* to, qint64 most) override {
        const qint64 size = std::min(most, bytesAvailable());
        if (size == 0) return most == 0 ? 0 : -1;
        std::memcpy(to, content_.constData() + at_, size_t(size));
        at_ += size;
        return size;
    }
    qint64 writeData(const char*, qint64) override { return -1; }

  private:
    QByteArray content_;
    qint64 at_ = 0;
};

QString codeOf(QNetworkReply::NetworkError error) {
    if (error == QNetworkReply::SslHandshakeFailedError) return u"tls"_s;
    const bool connection = error < QNetworkReply::ContentAccessDenied;
    // A body that can't be sent again: the server closed the connection before it answered.
    return connection || error == QNetworkReply::ContentReSendError ? u"socket"_s : u"client"_s;
}

/// One request on its way. It is called off when it goes.
class Exchange {
  public:
    Exchange(QNetworkAccessManager& manager, const HttpCall& request, const HttpLimits& limits)
        : limits_(limits), body_(request.body), reply_(send(manager, request)) {
        QObject::connect(reply_, &QNetworkReply::metaDataChanged, reply_, [this] { headCame(); });
        QObject::connect(reply_, &QNetworkReply::readyRead, reply_, [this] { checkSize(); });
        QObject::connect(reply_, &QNetworkReply::finished, reply_, [this] { over.give({}); });
        limit_.set(limits_.head, [this] { callOff(u"timeout"_s); });
    }
    ~Exchange() {
        if (!reply_) return;
        reply_->disconnect();
        reply_->abort();
        delete reply_;
    }
    Exchange(const Exchange&) = delete;

    HttpAnswer answer() {
        if (!failure_.isEmpty()) throw HttpFailure(failure_, {});
        if (!reply_) throw HttpFailure(u"client"_s, u"the client has gone"_s);
        checkSize();
        if (!failure_.isEmpty()) throw HttpFailure(failure_, {});
        HttpAnswer answer{status(), {}, reply_->readAll()};
        const auto error = reply_->error();
        // From 400 on Qt reports the status itself as an error; the answer is whole all the same.
        const bool isStatus = answer.status >= 400 && error > QNetworkReply::ProxyAuthenticationRequiredError;
        if (answer.status == 0 || (error != QNetworkReply::NoError && !isStatus)) {
            const bool wasRefused =
                error == QNetworkReply::ConnectionRefusedError || error == QNetworkReply::HostNotFoundError;
            throw HttpFailure(codeOf(error), reply_->errorString(), !wasRefused);
        }
        for (const auto& [name, value] : reply_->rawHeaderPairs())
            answer.headers.emplace_back(name, value);
        // With such a status Qt may keep silent about an answer that was cut.
        if (isStatus && answer.header("content-encoding").isEmpty() &&
            answer.body.size() < answer.header("content-length").toLongLong()) {
            throw HttpFailure(u"socket"_s, u"the answer was cut"_s);
        }
        return answer;
    }

    Pending<Done> over;

  private:
    QNetworkReply* send(QNetworkAccessManager& manager, const HttpCall& request) {
        QNetworkRequest prepared(request.url);
        for (const auto& [name, value] : request.headers)
            prepared.setRawHeader(name, value);
        // Nothing that a server says may send credentials elsewhere or keep state between requests.
        prepared.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                              QNetworkRequest::ManualRedirectPolicy);
        prepared.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
        prepared.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
        prepared.setAttribute(QNetworkRequest::AuthenticationReuseAttribute, QNetworkRequest::Manual);
        prepared.setAttribute(QNetworkRequest::Http2AllowedAttribute, false);
        if (request.method == "GET") return manager.get(prepared);
        prepared.setAttribute(QNetworkRequest::DoNotBufferUploadDataAttribute, true);
        prepared.setHeader(QNetworkRequest::ContentLengthHeader, request.body.size());
        return manager.sendCustomRequest(prepared, request.method, &body_);
    }

    int status() const { return reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt(); }

    void headCame() {
        if (headCame_ || status() == 0) return;
        headCame_ = true;
        limit_.set(limits_.body, [this] { callOff(u"timeout"_s); });
    }

    void checkSize() {
        if (reply_->bytesAvailable() > limits_.bytes) callOff(u"oversized"_s);
    }

    void callOff(const QString& failure) {
        if (failure_.isEmpty()) failure_ = failure;
        over.give({});
    }

    HttpLimits limits_;
    OneWayBody body_;
    QPointer<QNetworkReply> reply_;
    Alarm limit_;
    QString failure_;
    bool headCame_ = false;
};

}  // namespace

QByteArray HttpAnswer::header(const QByteArray& name) const {
    for (const auto& [key, value] : headers) {
        if (key.compare(name, Qt::CaseInsensitive) == 0) return value;
    }
    return {};
}

HttpFailure::HttpFailure(QString code, QString text, bool mayHaveArrived)
    : Failure(FailureKind::network, {}, text.isEmpty() ? code : code + u": "_s + text),
      code_(std::move(code)),
      mayHaveArrived_(mayHaveArrived) {}

struct HttpClient::Connections {
    /// For one request at a time: where one is called off or fails, QNetworkAccessManager may lose those
    /// beside it and behind it, which never end.
    struct Line {
        explicit Line(QString to) : server(std::move(to)) {}

        QString server;
        QNetworkAccessManager manager;
        /// Since its last answer, whatever has been done to the till's clock.
        QElapsedTimer rest;
    };
    /// Nobody uses them now.
    std::vector<std::unique_ptr<Line>> resting;
};

Task<HttpAnswer> HttpClient::send(HttpCall request, HttpLimits limits) {
    if (!connections_) connections_ = std::make_shared<Connections>();
    const auto connections = connections_;
    auto& resting = connections->resting;
    // Servers and routers end what rests, often without a word: that is found out too late.
    std::erase_if(resting, [](const auto& line) { return line->rest.hasExpired(2000); });
    const QString server = request.url.scheme() + u"://"_s + request.url.authority();
    const auto known = std::ranges::find(resting, server, [](const auto& line) { return line->server; });
    std::unique_ptr<Connections::Line> line;
    if (known == resting.end() || request.newConnection) {
        line = std::make_unique<Connections::Line>(server);
    } else {
        line = std::move(*known);
        resting.erase(known);
    }
    HttpAnswer answer;
    {
        Exchange exchange(line->manager, request, limits);
        co_await exchange.over;
        answer = exchange.answer();
    }
    line->rest.start();
    resting.push_back(std::move(line));
    co_return answer;
}

std::optional<Instant> parseHttpDate(const QByteArray& text) {
    // Qt reads dates in one header only.
    QNetworkRequest reader;
    reader.setRawHeader("Last-Modified", text.trimmed());
    QDateTime date = reader.header(QNetworkRequest::LastModifiedHeader).toDateTime();
    // Old servers write years of two digits, which Qt takes for the last century's.
    if (text.contains('-') && date.date().year() < today().year() - 49) date = date.addYears(100);
    return date.isValid() ? std::optional(Instant(std::chrono::milliseconds(date.toMSecsSinceEpoch())))
                          : std::nullopt;
}

}  // namespace zeq
