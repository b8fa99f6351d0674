#include <windows.h>

#include "platform/desktop.h"

namespace zeq {

std::optional<bool> isDesktopDark() {
    DWORD isLight = 1, size = sizeof isLight;
    const auto result =
        RegGetValueW(HKEY_CURRENT_USER, L"Software\\Microsoft\\Windows\\CurrentVersion\\Themes\\Personalize",
                     L"AppsUseLightTheme", RRF_RT_REG_DWORD, nullptr, &isLight, &size);
    if (result != ERROR_SUCCESS) return {};
    return isLight == 0;
}

}  // namespace zeq
