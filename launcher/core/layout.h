#pragma once

#include <QFileInfo>
#include <QStringList>

namespace zeq::install {

/// launcher.json
struct Config {
    QString serverBaseUrl;
    /// The key that releases must be signed with, base64; empty: none.
    QString releasePublicKey;
};

/// state.json: the release that is started, and the one to fall back to.
struct State {
    QString current;
    QString previous;
};

/// update-request.json: the release that the shop agreed to.
struct UpdateRequest {
    QString version;
    /// As it stands in the file; empty: it tells none.
    QString requestedAt;
};

/// Gets the whole file there or leaves the old one, through power cuts, too. Throws.
void writeFileAtomic(const QString& path, const QByteArray& bytes);

/// What "reg" is asked in order to show the version in Windows' list of programs; empty: not with such a
/// version.
QStringList displayVersionCommand(const QString& version);

/// The entry in that list.
extern const QString uninstallKey;
/// Sets one value of it.
QStringList registryCommand(const QString& name, const QString& type, const QString& data);

/// The install root: one folder for each PC with the launcher, the releases and what is known of them.
class Layout {
  public:
    explicit Layout(const QString& root);
    /// The root above a program in its launcher folder.
    static Layout fromExecutable(const QString& program);

    const QString& root() const { return root_; }
    QString launcherDir() const { return root_ + QStringLiteral("/launcher"); }
    QString appsDir() const { return root_ + QStringLiteral("/app"); }
    QString stateDir() const { return root_ + QStringLiteral("/state"); }
    QString cacheDir() const { return root_ + QStringLiteral("/cache"); }
    QString logsDir() const { return root_ + QStringLiteral("/logs"); }
    QString configPath() const { return launcherDir() + QStringLiteral("/launcher.json"); }
    QString launcherExe() const { return launcherDir() + QStringLiteral("/zeq-launcher.exe"); }
    QString uninstallExe() const { return launcherDir() + QStringLiteral("/zeq-uninstall.exe"); }
    QString shortcutRecordPath() const { return launcherDir() + QStringLiteral("/shortcut.txt"); }
    QString statePath() const { return stateDir() + QStringLiteral("/state.json"); }
    QString updateRequestPath() const { return stateDir() + QStringLiteral("/update-request.json"); }
    /// Held while the folders of releases change.
    QString lockPath() const { return stateDir() + QStringLiteral("/update.lock"); }
    /// Held by the launcher that opens a till, until it has opened.
    QString startLockPath() const { return stateDir() + QStringLiteral("/start.lock"); }
    /// Held while a package comes in.
    QString loadLockPath() const { return stateDir() + QStringLiteral("/load.lock"); }
    /// Where the terminal tells how its start went.
    QString startReportPath() const { return stateDir() + QStringLiteral("/start-report.txt"); }
    QString logPath() const { return logsDir() + QStringLiteral("/launcher.log"); }
    QString versionDir(const QString& version) const { return appsDir() + u'/' + version; }
    QString appExe(const QString& version) const {
        return versionDir(version) + QStringLiteral("/zeq_terminal.exe");
    }
    QString packagePath(const QString& version) const {
        return cacheDir() + u'/' + version + QStringLiteral(".zip");
    }
    /// What the server told of a package that waits to be put in place.
    QString manifestPath(const QString& version) const {
        return cacheDir() + u'/' + version + QStringLiteral(".json");
    }

    /// Throws; the folders made so far stay.
    void ensureDirs() const;
    /// A missing file is an empty one; throws for one that can't be read.
    Config readConfig() const;
    void writeConfig(const Config& config) const;
    /// Empty when nothing readable is there.
    State readState() const;
    void writeState(const State& state) const;
    /// Its version is empty when there is no request.
    UpdateRequest readUpdateRequest() const;
    void clearUpdateRequest() const;
    QStringList installedVersions() const;

    /// Unpacks a release and makes it the current one. The release that stands in its place is only gone once
    /// the new one is whole.
    void swap(const QString& version, const QString& package) const;
    /// Makes the previous release the current one again, and tells it.
    QString rollback() const;
    /// Removes what is neither the current release nor the previous one, nor comes in for the next start.
    void prune() const;
    /// The current release when its program is there, else empty.
    QString installedVersion() const;
    bool isWhole(const QString& version) const;
    /// Whether this copy of the release has ever opened a till here.
    bool hasOpened(const QString& version) const { return QFileInfo::exists(openedMark(version)); }
    void noteOpened(const QString& version) const;
    /// Puts a release back that a power cut caught while it was being replaced.
    void mendInterruptedSwap() const;
    /// Takes the newest whole release when the record of the current one is gone or damaged.
    void mendState() const;

  private:
    /// In the release's own folder, with which it goes.
    QString openedMark(const QString& version) const {
        return versionDir(version) + QStringLiteral("/.opened");
    }

    QString root_;
};

}  // namespace zeq::install
