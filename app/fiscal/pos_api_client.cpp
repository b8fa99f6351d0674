/*
 * Talks to the tax service over HTTP and turns each outcome into an answer or a `PosApiFailure`,
 * whose kind tells whether the request may have taken effect. The requests go through `ask`, and
 * each caller then judges status and body by its own rules. `file` waits for a limited time, while
 * `listen` keeps the request going and hands a belated outcome to the `Late` callback; the two
 * share a `Hearing`. A refusal must stay apart from `noAnswer`, which leaves open whether the
 * receipt is registered.
 */
#include "app/fiscal/pos_api_client.h"

#include "app/checkout/checkout_texts.h"
#include "app/core/literals.h"

namespace zeq {

namespace {

using Kind = PosApiFailureKind;

// An array or a bare value counts as no body, just like text that is no JSON.
std::optional<Json> objectIn(const HttpAnswer& answer) {
    const auto body = parseJson(answer.body);
    return body && body->is_object() ? body : std::nullopt;
}

/// The service's messages have a full stop, or none.
QString asSentence(const QString& text) {
    return text.endsWith(u'.') ? text : text + u'.';
}

/// The service's own word, or the status.
QString messageOf(const std::optional<Json>& body, int status) {
    const Json none;
    const Json& message = body ? Fields(*body, {}, Fields::lenient).member("message") : none;
    if (message.is_null()) return u"HTTP %1"_s.arg(status);
    return message.is_string() ? message.get<QString>() : jsonText(message);
}

bool isOk(int status) {
    return status >= 200 && status < 300;
}
bool isRefusal(int status) {
    return status >= 400 && status < 500;
}

/// A 2xx answer may still say no.
void throwIfError(const HttpAnswer& answer) {
    const auto body = objectIn(answer);
    if (!body || Fields(*body, {}, Fields::lenient).optionalText("status") != u"ERROR"_s) return;
    const QString message = messageOf(body, answer.status);
    // Without a message `messageOf` would give the HTTP status, and "HTTP 200" would read like a
    // success.
    throw PosApiFailure(Kind::rejected, body->contains("message") ? message : u"ERROR"_s);
}

}  // namespace

PosApiFailure::PosApiFailure(PosApiFailureKind kind, const QString& text)
    : Failure(FailureKind::service, u"ask the tax service"_s, text), reason_(kind) {}

QString fiscalFailureText(const PosApiFailure& failure) {
    switch (failure.reason()) {
        case Kind::noAnswer:
            return u"И-баримт програмд илгээсэн баримтын хариу ирсэнгүй. Баримт бүртгэгдсэн эсэхийг %1 хаягаар шалгана уу."_s
                .arg(eReceiptPageAddress());
        case Kind::rejected:
            return u"И-баримт програм баримтыг бүртгэсэнгүй: "_s + asSentence(failure.text());
        case Kind::merchantNotRegistered:
            return u"Дэлгүүрийн ТТД %1 энэ И-баримт програмд бүртгэгдээгүй байна. ebarimt.mn дээр \"Пос "
                   u"холболтын бүртгэл\"-ийг баталгаажуулна уу."_s.arg(failure.text());
        case Kind::notActivated:
            return eReceiptNotActivatedText();
        default:
            return eReceiptNotRunningText();
    }
}

Task<HttpAnswer> PosApiClient::ask(QByteArray method, QString path, QByteArray body, HttpLimits limits) {
    HttpCall call;
    call.method = method;
    call.url = QUrl(address_ + path);
    call.headers.emplace_back("accept", "application/json");
    if (!body.isEmpty()) call.headers.emplace_back("content-type", "application/json; charset=utf-8");
    call.body = body;
    call.newConnection = true;
    const bool isQuestion = method == "GET";
    try {
        co_return co_await http_.send(call, limits);
    } catch (const HttpFailure& failure) {
        // A GET files no receipt, so its failure is `notRunning` even if it arrived. Any other
        // method is `noAnswer` once it may have arrived.
        throw PosApiFailure(isQuestion || !failure.mayHaveArrived() ? Kind::notRunning : Kind::noAnswer);
    }
}

Task<PosApiInfo> PosApiClient::info() {
    const HttpAnswer answer = co_await ask("GET", u"/rest/info"_s);
    const auto body = objectIn(answer);
    // Whatever answers without a registered state ends as `notActivated`; if nothing answers,
    // `ask` has already thrown `notRunning`.
    if (isOk(answer.status) && body) {
        const PosApiInfo info = PosApiInfo::fromJson(*body);
        if (info.isRegistered()) co_return info;
    }
    throw PosApiFailure(Kind::notActivated);
}

// Shared ownership lets it outlive whichever of `file` and `listen` ends first. The alarm sets
// `isLate` only while there is neither answer nor error, so an outcome goes to the waiting caller
// or to `Late`, not to both.
struct PosApiClient::Hearing {
    std::optional<PosApiReceiptAnswer> filed = {};
    std::exception_ptr error = {};
    /// Nobody waits for it any more.
    bool isLate = false;
    Pending<Done> over = {};

    bool isHere() const { return filed || error; }
};

Task<PosApiReceiptAnswer> PosApiClient::file(QByteArray receipt, Late late) {
    const auto heard = std::make_shared<Hearing>();
    listening_.start(listen(std::move(receipt), heard, std::move(late)), u"file a receipt"_s);
    // A service in the same program answers at once.
    if (!heard->isHere()) {
        // The alarm ends the waiting, not the request: by default the caller is released after 20
        // seconds while `listen` goes on.
        Alarm patience;
        patience.set(limits_.head, [heard] {
            if (heard->isHere()) return;
            heard->isLate = true;
            heard->over.give({});
        });
        co_await heard->over;
    }
    // Checked first, because an answer may come between the alarm and this line. `listen` then
    // gives it to `Late`, and returning it here would report it twice.
    if (heard->isLate) throw PosApiFailure(Kind::noAnswer);
    if (heard->error) std::rethrow_exception(heard->error);
    co_return std::move(*heard->filed);
}

Task<> PosApiClient::listen(QByteArray receipt, std::shared_ptr<Hearing> heard, Late late) {
    try {
        heard->filed = co_await fileOnce(std::move(receipt));
    } catch (...) {
        // Kept rather than thrown, so that `file` can rethrow it to its caller.
        heard->error = std::current_exception();
    }
    if (!heard->isLate) co_return heard->over.give({});
    if (heard->filed) co_return late(std::move(*heard->filed));
    try {
        std::rethrow_exception(heard->error);
    } catch (const PosApiFailure& failure) {
        // The caller has already been told `noAnswer`, so a second one would add nothing.
        if (failure.reason() != Kind::noAnswer) late(failure);
    }
}

Task<PosApiReceiptAnswer> PosApiClient::fileOnce(QByteArray receipt) {
    HttpLimits patient = limits_;
    // Only the wait for the answer's head is lengthened; the other limits stay as configured.
    patient.head = 10min;
    const HttpAnswer answer = co_await ask("POST", u"/rest/receipt"_s, receipt, patient);
    if (answer.status == 503) throw PosApiFailure(Kind::notActivated);
    const auto body = objectIn(answer);
    // A 4xx is a refusal. Any other status, such as 500, or 200 with an unreadable body, leaves
    // the receipt's fate open.
    const auto refuse = [&](const QString& message) {
        if (isRefusal(answer.status)) return PosApiFailure(Kind::rejected, message);
        return PosApiFailure(Kind::noAnswer);
    };
    const QString status = u"HTTP %1"_s.arg(answer.status);
    if (!body) throw refuse(status);
    // The answer's own status counts before the HTTP one.
    const PosApiReceiptAnswer filed = PosApiReceiptAnswer::fromJson(*body);
    if (filed.isSuccess()) {
        // A success without a valid id or QR data is unusable, yet the receipt may be registered:
        // calling it `rejected` would suggest that it can simply be filed again.
        if (!isPosApiReceiptId(filed.id) || filed.qrData.trimmed().isEmpty())
            throw PosApiFailure(Kind::noAnswer);
        co_return filed;
    }
    // These two are refusals even under HTTP 200.
    if (filed.status == u"ERROR" || filed.status == u"PAYMENT") {
        throw PosApiFailure(Kind::rejected, filed.message.isEmpty() ? filed.status : filed.message);
    }
    // For any other status the HTTP one decides: 400 gives `rejected`, 200 or 500 `noAnswer`.
    throw refuse(filed.message.isEmpty() ? status : filed.message);
}

Task<> PosApiClient::withdraw(QString receiptId, QString date) {
    Json body;
    body["id"] = receiptId;
    body["date"] = date;
    const HttpAnswer answer = co_await ask("DELETE", u"/rest/receipt"_s, jsonBytes(body));
    if (answer.status == 503) throw PosApiFailure(Kind::notActivated);
    if (isOk(answer.status)) {
        throwIfError(answer);
        co_return;
    }
    // After a 500, say, the receipt may or may not be withdrawn, whereas a 4xx is a plain refusal.
    if (!isRefusal(answer.status)) throw PosApiFailure(Kind::noAnswer);
    throw PosApiFailure(Kind::rejected, messageOf(objectIn(answer), answer.status));
}

Task<> PosApiClient::sendData() {
    const HttpAnswer answer = co_await ask("GET", u"/rest/sendData"_s);
    // Unlike with receipts, any status outside 2xx is `rejected` here, 500 and 503 included.
    if (!isOk(answer.status)) throw PosApiFailure(Kind::rejected, messageOf(objectIn(answer), answer.status));
    throwIfError(answer);
}

}  // namespace zeq
