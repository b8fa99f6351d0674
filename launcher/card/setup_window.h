#pragma once

#include "launcher/card/card_window.h"
#include "launcher/core/failure.h"
#include "launcher/core/installer.h"

namespace zeq::setup {

enum class Stage { choosing, installing, done, failed };

/// `tick` is the switch: a shortcut on the desktop before the install, opening the till after it.
cardwin::View setupView(Stage stage, int percent, const QString& version, bool tick);
/// Says what to do about it, and offers another try where one can help.
cardwin::View failureView(Cause cause);

/// The installer's card: it asks, installs, and can open the till at the end.
class SetupWindow {
  public:
    SetupWindow(Options options, QString ownProgram, Report report);

    /// Ends with the program's exit code once the person is through.
    Task<int> run();
    const cardwin::Window& window() const { return window_; }

  private:
    Task<> install();
    void openLauncher() const;
    void show(Stage stage, int percent = 0);
    void fail(const Failure& failure);

    Options options_;
    QString ownProgram_;
    Report report_;
    QString version_;
    Stage stage_ = Stage::choosing;
    int percent_ = 0;
    bool tick_;
    cardwin::Window window_;
};

}  // namespace zeq::setup
