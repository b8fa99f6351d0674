#pragma once

#include <QProcess>
#include <memory>

namespace zeq::install {
class Layout;
}

namespace zeq::launch {

/// Tells the terminal its server, unless there is none.
QStringList terminalArgs(const QString& apiUrl);

/// How a start stands. The terminal tells it itself; silent: not yet.
enum class Start {
    silent,
    /// The shop's data are brought to the release's form, which may take long.
    preparing,
    prepared,
    opened,
    /// It says on the screen why not; another release would say the same.
    refused,
    /// The shop's data comes from a newer release.
    newerData,
    failed,
    ended
};

/// The terminal of an installed release. It outlives this object and the launcher.
class Terminal {
  public:
    /// Throws when it doesn't start.
    Terminal(const install::Layout& root, const QString& version, const QString& apiUrl);
    ~Terminal();

    Start state() const;
    /// False: there was no room for its word, so that nobody can tell whether it has opened.
    bool canTell() const { return canTell_; }
    bool isRunning() const { return process_->state() != QProcess::NotRunning; }
    /// For one that never opened.
    void end();

  private:
    QString reportPath_;
    bool canTell_;
    std::unique_ptr<QProcess> process_;
};

}  // namespace zeq::launch
