#include <QDir>
#include <QFileSystemWatcher>
#include <QSettings>
#include <QStandardPaths>

#include "platform/desktop.h"

namespace zeq {

namespace {

constexpr double usualDpi = 96 * 1024;

QString settingsFile() {
    return QStandardPaths::writableLocation(QStandardPaths::GenericConfigLocation) +
           QStringLiteral("/gtk-3.0/settings.ini");
}

DesktopLook readLook() {
    QSettings file(settingsFile(), QSettings::IniFormat);
    file.beginGroup(QStringLiteral("Settings"));
    const double dpi = file.value(QStringLiteral("gtk-xft-dpi")).toDouble();
    return {.isDark = file.value(QStringLiteral("gtk-application-prefer-dark-theme")).toBool(),
            .wantsLessMotion = !file.value(QStringLiteral("gtk-enable-animations"), true).toBool(),
            .textScale = dpi > 0 ? dpi / usualDpi : 1};
}

}  // namespace

// Linux' desktops need no word.
void prepareDesktop() {}

/// The desktops keep one file for the programs of others. It is replaced when it changes, so that its folder
/// has to be watched.
class Desktop::Follower : public QFileSystemWatcher {
  public:
    explicit Follower(Observable<DesktopLook>& look) {
        const auto follow = [this, &look] {
            look.set(readLook());
            addPath(settingsFile());
        };
        connect(this, &QFileSystemWatcher::fileChanged, this, follow);
        connect(this, &QFileSystemWatcher::directoryChanged, this, follow);
        addPath(QFileInfo(settingsFile()).path());
        follow();
    }
};

Desktop::Desktop() : follower_(std::make_unique<Follower>(look_)) {}

Desktop::~Desktop() = default;

}  // namespace zeq
