/*
 * Finds the receipt service's folder, reads from its posapi.ini where it listens, and tells
 * whether it runs, answers and can be reached from the network. inspect gathers this in a State,
 * with sc and netsh for what Windows knows and a trial connection for the rest; summary makes one
 * line of it. The ini is read by splitLines, sectionName and keyValue, of which the last two
 * expect a line already trimmed. An ini that can't be opened or a command that fails leaves its
 * fields at their defaults.
 */
#include "launcher/core/posapi.h"

#include <QDir>
#include <QTcpSocket>

#include "app/core/literals.h"
#include "platform/command.h"

namespace zeq::posapi {

const QString ruleName = u"ZEQ - block inbound PosAPI"_s;

namespace {

/// "        STATE              : 4  RUNNING "
QString serviceState(const QString& output) {
    for (const QString& line : output.split(u'\n')) {
        const auto cut = line.indexOf(u':');
        if (cut < 0 || line.left(cut).trimmed() != u"STATE") continue;
        // After the colon, simplified() leaves "4 RUNNING", also without a carriage return at the
        // end; the second word is the state.
        return line.mid(cut + 1).simplified().section(u' ', 1, 1);
    }
    return {};
}

bool answers(const QString& port) {
    QTcpSocket socket;
    // It tries this PC's own address, whatever host the ini names, and blocks for up to a second.
    socket.connectToHost(u"127.0.0.1"_s, port.toUShort());
    return socket.waitForConnected(1000);
}

}  // namespace

std::vector<Line> splitLines(const QByteArray& bytes) {
    std::vector<Line> lines;
    // "a\r\nb" gives "a" with "\r\n" and "b" with no line end. A line end at the very end adds no
    // empty line after it.
    for (qsizetype at = 0; at < bytes.size();) {
        const auto end = bytes.indexOf('\n', at);
        if (end < 0) {
            lines.push_back({bytes.mid(at), {}});
            break;
        }
        // Without end > at, an empty line would look at the byte before its own start. The flag
        // also counts as 1 in the length below.
        const bool carriage = end > at && bytes[end - 1] == '\r';
        lines.push_back({bytes.mid(at, end - at - carriage), carriage ? "\r\n" : "\n"});
        at = end + 1;
    }
    return lines;
}

std::optional<QByteArray> sectionName(const QByteArray& line) {
    if (line.size() < 2 || !line.startsWith('[') || !line.endsWith(']')) return {};
    // "[ HTTP ]" gives "http", while "[]" gives an empty name, which still ends the section before
    // it.
    return line.sliced(1, line.size() - 2).trimmed().toLower();
}

std::optional<std::pair<QByteArray, QByteArray>> keyValue(const QByteArray& line) {
    // Only the first "=" cuts: "a=b=c" gives "a" and "b=c".
    const auto cut = line.indexOf('=');
    if (cut < 0 || line.startsWith(';') || line.startsWith('#')) return {};
    return std::pair(line.left(cut).trimmed().toLower(), line.mid(cut + 1).trimmed());
}

bool Bind::isLocal() const {
    const QString name = host.toLower();
    return name == u"127.0.0.1" || name == u"localhost" || name == u"::1";
}

Bind readBind(const QByteArray& ini) {
    Bind bind{{}, QString::fromLatin1(defaultPort)};
    QByteArray section;
    for (const Line& line : splitLines(ini)) {
        const QByteArray text = line.text.trimmed();
        if (const auto name = sectionName(text)) {
            section = *name;
            continue;
        }
        // Keys count only below [http]. When one stands there twice, the later value wins.
        const auto assignment = section == "http" ? keyValue(text) : std::nullopt;
        if (!assignment) continue;
        const QString value = QString::fromUtf8(assignment->second);
        // An empty host is taken over because it has a meaning, every address; an empty port
        // leaves the one set before.
        if (assignment->first == "host") bind.host = value;
        if (assignment->first == "port" && !value.isEmpty()) bind.port = value;
    }
    return bind;
}

QStringList defaultDirs() {
    QStringList folders;
    // What ProgramFiles names depends on whether the asking process has 32 or 64 bits, so the
    // other two are asked as well.
    for (const char* variable : {"ProgramFiles(x86)", "ProgramFiles", "ProgramW6432"}) {
        const QString folder = qEnvironmentVariable(variable);
        if (!folder.isEmpty()) folders << folder + u"/PosAPI"_s;
    }
    folders << u"C:/Program Files (x86)/PosAPI"_s << u"C:/Program Files/PosAPI"_s;
    QStringList unique;
    for (const QString& folder : folders) {
        // "C:\Program Files\PosAPI" and "c:/program files/PosAPI/" count as one folder. The first
        // to come keeps its place, which is the order that find searches in.
        const QString clean = QDir::cleanPath(QString(folder).replace(u'\\', u'/'));
        if (!unique.contains(clean, Qt::CaseInsensitive)) unique << clean;
    }
    return unique;
}

QString find(const QStringList& folders) {
    for (const QString& folder : folders) {
        if (QFileInfo(folder + u"/posapi.ini"_s).isFile()) return folder;
    }
    return {};
}

State inspect(const QStringList& folders) {
    State state;
    state.dir = find(folders);
    // Without the ini no command is run and no connection tried.
    if (!state.isInstalled()) return state;
    if (QFile ini(state.dir + u"/posapi.ini"_s); ini.open(QIODevice::ReadOnly))
        state.bind = readBind(ini.readAll());
    if (const auto query = runCommand(u"sc"_s, {u"query"_s, u"PosService"_s}); query.succeeded()) {
        state.service = serviceState(query.output);
    }
    const auto rule = runCommand(
        u"netsh"_s, {u"advfirewall"_s, u"firewall"_s, u"show"_s, u"rule"_s, u"name="_s + ruleName});
    state.blocked = rule.succeeded() && rule.output.contains(ruleName);
    // The port is empty only when the ini couldn't be opened, since readBind starts from the
    // default one.
    state.answering = answers(state.bind.port.isEmpty() ? QString::fromLatin1(defaultPort) : state.bind.port);
    return state;
}

QString State::summary() const {
    if (!isInstalled()) return u"PosAPI: not installed on this PC — eBarimt receipts cannot be filed here"_s;
    // A local address decides first, whatever the firewall does. An empty host isn't local, so
    // without the rule it is reported as open.
    const QString reach = bind.isLocal() ? u"this PC only"_s
                          : blocked      ? u"all interfaces, inbound blocked by the firewall"_s
                                    : u"OPEN TO THE NETWORK — run zeq-setup -posapi-only as Administrator"_s;
    // One arg() call with all the texts fills the places in a single pass, so a "%1" inside a path
    // stays as it is.
    return u"PosAPI: %1; service %2, %3 on %4:%5 (%6)"_s.arg(
        QDir::toNativeSeparators(dir), service.isEmpty() ? u"unknown"_s : service,
        answering ? u"answering"_s : u"not answering"_s, bind.host.isEmpty() ? u"(not set)"_s : bind.host,
        bind.port, reach);
}

}  // namespace zeq::posapi
