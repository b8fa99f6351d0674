/*
 * Keeps PosService off the network, by its own bind or else by a firewall rule. Securing reads
 * posapi.ini, keeps a copy, writes the local host and restarts the service, in that order. Where
 * the file can't be read, copied or rewritten, or the service may still use its old bind, it turns
 * to firewall(). The outcome is one action text, with notes on the steps; securePosApi() turns
 * both into report lines.
 */
#include "launcher/core/secure_posapi.h"

#include <QDir>
#include <algorithm>

#include "app/core/literals.h"
#include "launcher/core/failure.h"
#include "launcher/core/layout.h"
#include "launcher/core/posapi.h"
#include "platform/command.h"

namespace zeq::posapi {

namespace {

// These texts are shown to the reader and also compared to tell the outcomes apart, so each must
// stay different from the others.
const QString notInstalled = u"not installed"_s;
const QString alreadyLocal = u"already local"_s;
const QString bound = u"bound to 127.0.0.1"_s;
const QString boundLater = u"bound to 127.0.0.1, takes effect when PosService restarts"_s;
const QString ruleAdded = u"firewall rule added"_s;
const QString leftOpen = u"left open"_s;
const QString stopped = u"PosService STOPPED"_s;

/// One attempt at closing the service, with its notes.
class Securing {
  public:
    explicit Securing(const QString& folder)
        : ini_(folder + u"/posapi.ini"_s), name_(QDir::toNativeSeparators(ini_)) {}

    Secured carryOut() {
        const QString action = close();
        return {action, notes_};
    }

  private:
    QString close() {
        QFile file(ini_);
        if (!file.open(QIODevice::ReadOnly)) {
            note(u"cannot read %1: %2"_s.arg(name_, file.errorString()));
            // The port in the file is unknown here, so the rule is made for the default one.
            return firewall();
        }
        original_ = file.readAll();
        file.close();
        const Bind before = readBind(original_);
        // Taken before bindLocally() can throw, so that the firewall rule blocks the port the file
        // names.
        port_ = before.port;
        const QString backup = ini_ + u".zeq-backup"_s;
        try {
            const auto local = bindLocally(original_);
            // Already bound to this PC: the service isn't restarted and no firewall rule is
            // touched.
            if (!local) return alreadyLocal;
            // Without a copy the file isn't written at all; "||" stops before write().
            if (!keepCopy(backup) || !write(*local)) return firewall();
        } catch (const Failure& failure) {
            note(u"%1: %2; not rewritten"_s.arg(name_, failure.text()));
            return firewall();
        }
        note(u"%1: [http] host %2 -> \"127.0.0.1\" (original kept as %3)"_s.arg(
            name_, quoted(before.host), QFileInfo(backup).fileName()));
        return restart();
    }

    /// The copy of the first time stays: it is the file as it was before this program came.
    bool keepCopy(const QString& backup) {
        // This may be older than original_, which holds the file as this run found it.
        // startWithOriginal() puts back original_, not this copy.
        if (QFileInfo::exists(backup)) return true;
        try {
            install::writeFileAtomic(backup, original_);
            return true;
        } catch (const Failure& failure) {
            note(u"cannot keep a copy of %1: %2; not rewritten"_s.arg(name_, failure.text()));
            return false;
        }
    }

    bool write(const QByteArray& bytes) {
        try {
            install::writeFileAtomic(ini_, bytes);
            return true;
        } catch (const Failure& failure) {
            note(u"cannot write %1: %2"_s.arg(name_, failure.text()));
            return false;
        }
    }

    QString restart() {
        const auto stop = service(u"stop"_s);
        // The file is already rewritten and stays so, but a service that couldn't be stopped may
        // still listen on its old address, hence the firewall.
        if (!stop.succeeded()) {
            note(u"PosService restart: stop: "_s + told(stop));
            const QString action = firewall();
            // Even without a rule the next start uses the new file, so this is told as boundLater
            // and not as leftOpen.
            if (action == leftOpen) return boundLater;
            note(u"the new bind takes effect when PosService next starts"_s);
            return action;
        }
        const auto start = service(u"start"_s);
        if (start.succeeded()) return bound;
        note(u"PosService restart: start: "_s + told(start));
        // The service was running before the stop, so it mustn't stay down because of the new
        // file.
        return startWithOriginal();
    }

    QString startWithOriginal() {
        try {
            install::writeFileAtomic(ini_, original_);
            note(name_ + u": original put back"_s);
        } catch (const Failure& failure) {
            note(u"cannot put the original %1 back: %2"_s.arg(name_, failure.text()));
        }
        // Tried even if the original couldn't be put back.
        const auto start = service(u"start"_s);
        if (start.succeeded()) {
            note(u"PosService started again with its original bind"_s);
            // It listens on its original address again, so the port has to be blocked instead.
            return firewall();
        }
        note(u"PosService start again: "_s + told(start));
        note(
            u"PosService is STOPPED: no sale can be filed until it runs — start it in Services "
            u"(services.msc) or "
            u"reinstall PosAPI"_s);
        // The rule is still made, for when somebody starts the service by hand, but its outcome
        // gives way to the graver one.
        firewall();
        return stopped;
    }

    QString firewall() {
        const QString name = u"name="_s + ruleName;
        // netsh would add a second rule of the same name, and an old one may block another port.
        // The result is ignored, as on a first run there is nothing to delete.
        runCommand(u"netsh"_s, {u"advfirewall"_s, u"firewall"_s, u"delete"_s, u"rule"_s, name});
        const auto added =
            runCommand(u"netsh"_s, {u"advfirewall"_s, u"firewall"_s, u"add"_s, u"rule"_s, name, u"dir=in"_s,
                                    u"action=block"_s, u"protocol=TCP"_s, u"localport="_s + port_});
        if (!added.succeeded()) {
            note(u"firewall rule: "_s + told(added));
            return leftOpen;
        }
        note(u"inbound TCP %1 blocked by the firewall rule %2"_s.arg(port_, quoted(ruleName)));
        return ruleAdded;
    }

    static CommandResult service(const QString& verb) {
        return runCommand(u"net"_s, {verb, u"PosService"_s});
    }
    static QString told(const CommandResult& result) {
        // Trimmed because either part may be empty, which would leave a blank at one end.
        return (result.failure + u' ' + result.firstLine()).trimmed();
    }
    void note(const QString& text) { notes_ << text; }

    QString ini_;
    // The same path with Windows' separators, for messages; ini_ is the one used to open and
    // write.
    QString name_;
    QString port_ = QString::fromLatin1(defaultPort);
    QByteArray original_;
    QStringList notes_;
};

}  // namespace

std::optional<QByteArray> bindLocally(const QByteArray& ini) {
    if (readBind(ini).isLocal()) return {};
    std::vector<Line> lines = splitLines(ini);
    int header = -1, host = -1, headers = 0;
    QByteArray section;
    for (int i = 0; i < int(lines.size()); ++i) {
        const QByteArray text = lines[i].text.trimmed();
        if (const auto name = sectionName(text)) {
            section = *name;
            // Keys below another header don't count as [http]'s, so a host there is left alone.
            if (section != "http") continue;
            header = i;
            ++headers;
        } else if (const auto assignment = keyValue(text);
                   section == "http" && assignment && assignment->first == "host") {
            // If the section has several host lines, the last one is rewritten.
            host = i;
        }
    }
    // With none there is no place for the host, and with two it isn't clear which one the service
    // reads.
    if (headers != 1) throw LauncherFailure(u"posapi.ini has no single [http] section"_s);

    if (host >= 0) {
        const QByteArray& text = lines[host].text;
        const auto indent =
            std::find_if(text.begin(), text.end(), [](char c) { return c != ' ' && c != '\t'; });
        lines[host].text = text.left(indent - text.begin()) + "host=127.0.0.1";
    } else {
        // The new line ends as the file's lines do: one "\r\n" anywhere decides for it.
        const QByteArray eol = ini.contains("\r\n") ? "\r\n" : "\n";
        if (lines[header].eol.isEmpty()) lines[header].eol = eol;
        lines.insert(lines.begin() + header + 1, {"host=127.0.0.1", eol});
    }
    QByteArray result;
    for (const Line& line : lines)
        result += line.text + line.eol;
    return result;
}

Secured secure(const QString& folder) {
    if (folder.isEmpty()) return {notInstalled, {}};
    return Securing(folder).carryOut();
}

void securePosApi(const QString& folder, const setup::Report& report) {
    // An empty place after the search comes back from secure() as notInstalled.
    const QString place = folder.isEmpty() ? find(defaultDirs()) : folder;
    const Secured secured = secure(place);
    const QString name = u"  PosAPI (%1): "_s.arg(QDir::toNativeSeparators(place));
    if (secured.action == notInstalled) {
        return report(u"  PosAPI: not installed yet — install it, then run zeq-setup -posapi-only"_s);
    }
    if (secured.action == stopped) {
        report(name + u"POSSERVICE IS STOPPED — no sale can be filed until it is started"_s);
    } else if (secured.action == leftOpen) {
        report(name + u"STILL OPEN TO THE NETWORK — run this installer as Administrator"_s);
    } else {
        // The remaining actions read well as they are, such as "already local" or "firewall rule
        // added".
        report(name + secured.action);
    }
    for (const QString& note : secured.notes)
        report(u"        "_s + note);
}

}  // namespace zeq::posapi
