#include <windows.h>

#include <QAbstractNativeEventFilter>
#include <QCoreApplication>

#include "platform/desktop.h"

namespace zeq {

namespace {

DWORD setting(const wchar_t* folder, const wchar_t* name, DWORD usual) {
    DWORD value = usual, size = sizeof value;
    const LSTATUS result =
        RegGetValueW(HKEY_CURRENT_USER, folder, name, RRF_RT_REG_DWORD, nullptr, &value, &size);
    return result == ERROR_SUCCESS ? value : usual;
}

DesktopLook readLook() {
    BOOL moves = TRUE, isReadOut = FALSE;
    SystemParametersInfoW(SPI_GETCLIENTAREAANIMATION, 0, &moves, 0);
    // Whoever asks what stands in a window needn't be one: Windows' own touch keyboard does so, too.
    SystemParametersInfoW(SPI_GETSCREENREADER, 0, &isReadOut, 0);
    const DWORD isLight = setting(L"Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize",
                                  L"AppsUseLightTheme", 1);
    const DWORD percent = setting(L"Software\\Microsoft\\Accessibility", L"TextScaleFactor", 100);
    return {.isDark = isLight == 0,
            .wantsLessMotion = !moves,
            .textScale = percent / 100.0,
            .hasScreenReader = isReadOut != FALSE};
}

}  // namespace

// Qt leaves the frames light unless it is told so. And it hears of a touch at once, of Windows' own presses
// of that finger only when Windows is sure that the touch is no long one. A list that scrolls has moved by
// then, and what travels along below the finger would be pressed: Qt makes the presses itself.
void prepareDesktop() {
    if (!qEnvironmentVariableIsSet("QT_QPA_PLATFORM"))
        qputenv("QT_QPA_PLATFORM", "windows:darkmode=2:nomousefromtouch");
}

/// Windows tells every window when a setting changed.
class Desktop::Follower : public QAbstractNativeEventFilter {
  public:
    explicit Follower(Observable<DesktopLook>& look) : look_(look) {
        QCoreApplication::instance()->installNativeEventFilter(this);
        look_.set(readLook());
    }
    bool nativeEventFilter(const QByteArray&, void* message, qintptr*) override {
        if (static_cast<MSG*>(message)->message == WM_SETTINGCHANGE) look_.set(readLook());
        return false;
    }

  private:
    Observable<DesktopLook>& look_;
};

Desktop::Desktop() : follower_(std::make_unique<Follower>(look_)) {}

Desktop::~Desktop() = default;

}  // namespace zeq
