/*
 * Runs programs of the system and picks a MAC address or a gateway out of what they print. Each
 * run goes through commandOutput(), which puts a time limit on outputOf(); the text then goes to
 * the parsing functions, which start nothing themselves. To tell the network, the gateway is read
 * from the routes first, since the search for its MAC address needs it. A failed step yields an
 * empty text, which the next one passes on.
 */
#include "app/core/machine_facts.h"

#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

#include "app/core/literals.h"

namespace zeq {

namespace {

// The whole address is group 1, which macIn() and gatewayMacIn() read: a pattern put before it
// must not capture anything.
const QString macForm = u"([0-9A-Fa-f]{2}(?:-[0-9A-Fa-f]{2}){5})"_s;

QString macText(QString dashed) {
    return dashed.replace(u'-', u':').toUpper();
}

QStringList words(const QString& text) {
    return text.split(u' ');
}

Task<QString> outputOf(QString program, QStringList arguments) {
    Pending<QString> output;
    // Destroyed when the limit runs out, too: then the program is ended first.
    struct Process : QProcess {
        ~Process() override {
            // First of all, so that the end brought about by kill() no longer calls the handlers
            // below.
            disconnect();
            kill();
            waitForFinished(100);
        }
    } process;
    QObject::connect(&process, &QProcess::finished, &process, [&process, output] {
        output.give(QString::fromLocal8Bit(process.readAllStandardOutput()));
    });
    // A program that can't be started never emits `finished`; without this the wait would last
    // until the limit.
    QObject::connect(&process, &QProcess::errorOccurred, &process, [output] { output.give({}); });
    // Given a bare name, Windows would first look beside this program.
    process.start(QStandardPaths::findExecutable(program), arguments, QIODevice::ReadOnly);
    co_return co_await output;
}

}  // namespace

Task<QString> commandOutput(QString program, QStringList arguments, milliseconds limit) {
    co_return co_await withLimit(outputOf(std::move(program), std::move(arguments)), limit, QString());
}

QString macIn(const QString& text) {
    static const QRegularExpression form(macForm);
    return macText(form.match(text).captured(1));
}

QString gatewayIn(const QString& routes) {
    static const QRegularExpression form(
        u"^\\s*0\\.0\\.0\\.0\\s+0\\.0\\.0\\.0\\s+(\\d{1,3}(?:\\.\\d{1,3}){3})\\s+"
        u"\\d{1,3}(?:\\.\\d{1,3}){3}\\s+(\\d+)\\s*$"_s,
        QRegularExpression::MultilineOption);
    QString gateway;
    // Any metric beats the start value, and of equal ones the first line stays: 25, 10, 10 gives
    // the second line's gateway.
    qint64 smallest = std::numeric_limits<qint64>::max();
    auto lines = form.globalMatch(QString(routes).remove(u'\r'));
    while (lines.hasNext()) {
        const auto line = lines.next();
        const qint64 metric = line.captured(2).toLongLong();
        if (metric >= smallest) continue;
        smallest = metric;
        gateway = line.captured(1);
    }
    return gateway;
}

QString gatewayMacIn(const QString& neighbours, const QString& gateway) {
    const QRegularExpression form(u"^\\s*"_s + QRegularExpression::escape(gateway) + u"\\s+"_s + macForm,
                                  QRegularExpression::MultilineOption);
    return macText(form.match(neighbours).captured(1));
}

Task<QString> readMacAddress() {
    // The program takes its time, and the address stays while the till runs.
    static QString known;
    // An empty answer isn't kept, so the next call runs the program again.
    if (known.isEmpty()) known = macIn(co_await commandOutput(u"getmac"_s, words(u"/fo csv /nh"_s)));
    co_return known;
}

Task<QString> probeNetworkPlace() {
    // Each payment asks, and a till isn't carried about while it runs.
    static QString known;
    if (!known.isEmpty()) co_return known;
    const QString gateway = gatewayIn(co_await commandOutput(u"route"_s, words(u"print -4 0.0.0.0"_s)));
    if (gateway.isEmpty()) co_return QString();
    const QString mac = gatewayMacIn(co_await commandOutput(u"arp"_s, words(u"-a "_s + gateway)), gateway);
    // Only a MAC address is remembered: after falling back to the gateway's own address, the next
    // call probes anew.
    known = mac;
    co_return mac.isEmpty() ? gateway : mac;
}

}  // namespace zeq
