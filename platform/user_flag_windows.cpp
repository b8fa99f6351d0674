/*
 * Keeps the flags as 32-bit numbers in this user's part of the registry, where 0 is no and any
 * other number yes.
 */
#include <windows.h>

#include "platform/user_flag.h"

namespace zeq {

namespace {

constexpr const wchar_t* folder = L"Software\\ZEQ\\Terminal";

// Points into `text`, so it holds only while that lives unchanged.
const wchar_t* wide(const QString& text) {
    return reinterpret_cast<const wchar_t*>(text.utf16());
}

}  // namespace

std::optional<bool> readUserFlag(const QString& name) {
    DWORD value = 0, size = sizeof value;
    // The type is part of the question: a text of that name is an error, hence none.
    const LSTATUS result =
        RegGetValueW(HKEY_CURRENT_USER, folder, wide(name), RRF_RT_REG_DWORD, nullptr, &value, &size);
    return result == ERROR_SUCCESS ? std::optional(value != 0) : std::nullopt;
}

bool writeUserFlag(const QString& name, bool value) {
    const DWORD number = value ? 1 : 0;
    // Creates the folder too if it isn't there yet.
    return RegSetKeyValueW(HKEY_CURRENT_USER, folder, wide(name), REG_DWORD, &number, sizeof number) ==
           ERROR_SUCCESS;
}

}  // namespace zeq
