/*
 * Carries out typed orders against the running shop server and tax service. obey splits a line
 * into words, finds the first word in the orders table and calls the member function listed there
 * with the rest; the text it returns is the answer to show. Most orders are one call on shop_ or
 * tax_, while fail builds its fault from a second table, faultWords. The console keeps no state of
 * its own between orders.
 */
#include "tests/shop/console.h"

#include <QFile>

#include "app/core/text.h"
#include "tests/shop/counts.h"

namespace zeq::shop {

namespace {

const QString done = u"done"_s;

// One kind of fault for the order "fail"; make gets the words that follow the fault's name.
struct FaultWord {
    const char* word;
    Fault (*make)(const QStringList& more);
};

// QStringList::value gives an empty string past the end, so a missing word and one that is no
// whole number, such as "12x", both lead to otherwise.
qint64 number(const QStringList& words, int place, qint64 otherwise) {
    bool whole = false;
    qint64 value = words.value(place).toLongLong(&whole);
    return whole ? value : otherwise;
}

// Takes STATUS, CODE and SECONDS: "429 busy 30" gives status 429, the code "busy" and a
// Retry-After of 30. Without words it is a 500 with the code "internal", and the header is left
// out.
HttpReply refusal(const QStringList& more) {
    int status = int(number(more, 0, 500));
    HttpReply reply = HttpReply::of(
        {{"error", {{"code", more.value(1, u"internal"_s)}, {"message", "Asked for."}}}}, status);
    if (more.size() > 2) reply.headers.emplace_back("Retry-After", more[2].toLatin1());
    return reply;
}

// The lambdas capture nothing, which lets them turn into plain function pointers in a constexpr
// table. Numbers left out fall back to the defaults given here.
constexpr FaultWord faultWords[] = {
    {"drop", [](const QStringList&) { return Fault::dropped(); }},
    {"lose", [](const QStringList&) { return Fault::lostAnswer(); }},
    {"cut", [](const QStringList& more) { return Fault::cutAfter(number(more, 0, 100)); }},
    {"late", [](const QStringList& more) { return Fault::late(milliseconds(number(more, 0, 20000))); }},
    {"late-body",
     [](const QStringList& more) { return Fault::lateBody(milliseconds(number(more, 0, 20000))); }},
    {"flood", [](const QStringList& more) { return Fault::oversized(number(more, 0, 100'000'000)); }},
    {"html", [](const QStringList&) { return Fault::html(); }},
    {"status", [](const QStringList& more) { return Fault::answer(refusal(more)); }},
};

}  // namespace

// A new order needs its entry here as well as its member function; help prints the table in this
// order.
const Console::Order Console::orders[] = {
    {"approve", "let everybody in who asked to join", &Console::approve},
    {"reject", "[reason]: send them away", &Console::reject},
    {"wait", "approve nobody by itself from now on", &Console::wait},
    {"revoke", "withdraw every device", &Console::revoke},
    {"end-sessions", "sign everybody out", &Console::endSessions},
    {"resync", "make every till read the feed from its start", &Console::resync},
    {"offline", "cut all connections and refuse new ones", &Console::offline},
    {"online", "be there again", &Console::online},
    {"fail",
     "PATH TIMES drop|lose|cut BYTES|late MS|late-body MS|flood BYTES|html|status STATUS CODE [SECONDS]: of "
     "/v1 or /rest",
     &Console::fail},
    {"heal", "forget the faults asked for", &Console::heal},
    {"judge", "TYPE rejected|deferred CODE [TIMES]: the verdict on the next operations of this type",
     &Console::judge},
    {"requests", "what came, one line each", &Console::requests},
    {"count", "CODE QUANTITY [PHONE]: a phone that helps with a stock count reports it", &Console::count},
    {"office",
     "KIND WORD FIELD=VALUE...: change the first record with this word, as on the office's website; "
     "\"device\" is a till, and @branch-zaisan the id behind a name",
     &Console::office},
    {"vat", "on|off: whether the shop pays VAT, as the tax service has it", &Console::vat},
    {"release", "VERSION FILE [KEY]: offer a release of the till, signed with the key that zeq-pack made",
     &Console::release},
    {"help", "this", &Console::help},
};

// " reject  too late" becomes the name "reject" and the words "too" and "late". Since every space
// splits, no single word can contain one. An empty line gets an empty answer.
QString Console::obey(const QString& line) {
    QStringList words = line.simplified().split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty()) return {};
    QString name = words.takeFirst();
    for (const Order& order : orders)
        if (name == QLatin1StringView(order.name)) return (this->*order.obey)(words);
    return u"unknown; try help"_s;
}

QString Console::help(QStringList) {
    QStringList lines;
    for (const Order& order : orders)
        lines += QLatin1StringView(order.name) + u' ' + QLatin1StringView(order.help);
    return lines.join(u'\n');
}

// The comma runs the call, drops whatever it returns and answers with done; the short orders below
// do the same.
QString Console::approve(QStringList) {
    return shop_.access().decideAll(true), done;
}
// The words are joined again to one reason, with single spaces whatever was typed.
QString Console::reject(QStringList words) {
    return shop_.access().decideAll(false, words.join(u' ')), done;
}
QString Console::wait(QStringList) {
    return shop_.access().approveAfter.reset(), done;
}
QString Console::endSessions(QStringList) {
    return shop_.access().endSessions(), done;
}
QString Console::resync(QStringList) {
    return shop_.cafe().book.forgetHistory(), done;
}
QString Console::offline(QStringList) {
    return shop_.stop(), done;
}
QString Console::online(QStringList) {
    return shop_.start(), done;
}

// Loops over a copy of the device rows, so that a change to the book by revoke cannot upset the
// iteration.
QString Console::revoke(QStringList) {
    for (const auto& [id, device] : Book::Rows(shop_.access().book().rows(u".device"_s)))
        shop_.access().revoke(id);
    return done;
}

// "fail /v1/orders 2 late 500" asks for an answer 500 ms late, two times, on that path. A TIMES
// that is no number counts as 1.
QString Console::fail(QStringList words) {
    if (words.size() < 3) return u"PATH TIMES FAULT"_s;
    for (const FaultWord& entry : faultWords) {
        if (words[2] != QLatin1StringView(entry.word)) continue;
        // The path decides who fails: what starts with /rest belongs to the tax service, anything
        // else to the shop.
        HttpPeer& peer = words[0].startsWith(u"/rest"_s) ? tax_.http() : shop_.http();
        peer.fail(words[0], entry.make(words.mid(3)), int(number(words, 1, 1)));
        return done;
    }
    return u"unknown fault"_s;
}

// Clears both peers, since fail may have put faults into either.
QString Console::heal(QStringList) {
    shop_.http().clearFaults();
    tax_.http().clearFaults();
    return done;
}

QString Console::judge(QStringList words) {
    if (words.size() < 3) return u"TYPE STATUS CODE"_s;
    return shop_.judge(words[0], words[1], words[2], int(number(words, 3, 1))), done;
}

// Lists the shop's requests first and then the tax service's, so the lines are not in order of
// time across the two.
QString Console::requests(QStringList) {
    QStringList lines;
    for (HttpPeer* peer : {&shop_.http(), &tax_.http()})
        for (const HttpRequest& request : peer->requests())
            lines += u"%1 %2 %3 %4"_s.arg(isoText(request.at), request.method, request.path,
                                          QString::fromUtf8(request.body));
    return lines.join(u'\n');
}

// Any word but "off" turns it on for every merchant, and so does no word at all.
QString Console::vat(QStringList words) {
    for (PosApi::Merchant& merchant : tax_.merchants)
        merchant.vatPayer = words.value(0) != u"off";
    return done;
}

// With fewer than two words the package has no name and fails to open, so words[0] is read only
// when it exists. The key file holds base64; without a KEY an empty key is passed on.
QString Console::release(QStringList words) {
    QFile package(words.value(1)), key(words.value(2));
    if (!package.open(QIODevice::ReadOnly)) return package.errorString();
    if (words.size() > 2 && !key.open(QIODevice::ReadOnly)) return key.errorString();
    const QByteArray secretKey = key.isOpen() ? QByteArray::fromBase64(key.readAll()) : QByteArray();
    return shop_.releases().publish(words[0], package.readAll(), secretKey), done;
}

/// "null", "3", "@branch-zaisan" or a text.
static Json valueOf(const QString& text) {
    // Digits alone are valid JSON and become a number; a field that must hold them as text needs
    // them typed in quotes.
    if (text.startsWith(u'@')) return sampleId(text.mid(1));
    return parseJson(text.toUtf8()).value_or(Json(text));
}

// Tills are kept in the access book under ".device", everything else in the cafe's book.
QString Console::office(QStringList words) {
    const bool isTill = words.value(0) == u"device";
    Book& book = isTill ? shop_.access().book() : shop_.cafe().book;
    const QString kind = isTill ? u".device"_s : words.value(0), word = words.value(1);
    for (const auto& [id, record] : Book::Rows(book.rows(kind))) {
        // The word fits if it names the sample id or occurs anywhere in the record's JSON, field
        // names included. The first fit in row order is changed, so a vague word may hit another
        // record than the one meant.
        if (id != sampleId(word) && !QString::fromUtf8(record.dump()).contains(word)) continue;
        Json changed = record;
        for (const QString& field : words.mid(2))
            changed[field.section(u'=', 0, 0).toStdString()] = valueOf(field.section(u'=', 1));
        return book.put(kind, id, changed), done;
    }
    return u"no such record"_s;
}

// The phone's name also identifies the counter, so a second report of a code under the same name
// replaces the first, while another name adds to it.
QString Console::count(QStringList words) {
    const auto quantity = parseDecimalMillionths(words.value(1));
    if (!quantity) return u"CODE QUANTITY"_s;
    const bool any = countByPhone(shop_.cafe(), words.value(2, u"Утас"_s), words[0], *quantity);
    return any ? done : u"no count is open"_s;
}

}  // namespace zeq::shop
