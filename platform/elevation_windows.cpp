/*
 * Asks Windows about the rights of this process and the owner of a file, and starts programs
 * through the shell's "runas". Both questions are answered with no when Windows doesn't tell,
 * while a start that fails throws.
 */
#include <windows.h>

#include <aclapi.h>
#include <shellapi.h>

#include <QDir>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "platform/elevation.h"

namespace zeq {

bool isElevated() {
    HANDLE token = nullptr;
    if (!OpenProcessToken(GetCurrentProcess(), TOKEN_QUERY, &token)) return false;
    TOKEN_ELEVATION elevation{};
    DWORD size = 0;
    const bool known = GetTokenInformation(token, TokenElevation, &elevation, sizeof elevation, &size);
    CloseHandle(token);
    // An administrator's program that was started without elevation gets false here.
    return known && elevation.TokenIsElevated;
}

bool belongsToAdministrators(const QString& path) {
    // The call wants a name it could write to, hence a string of its own.
    std::wstring name = QDir::toNativeSeparators(path).toStdWString();
    PSID owner = nullptr;
    PSECURITY_DESCRIPTOR description = nullptr;
    if (GetNamedSecurityInfoW(name.data(), SE_FILE_OBJECT, OWNER_SECURITY_INFORMATION, &owner, nullptr,
                              nullptr, nullptr, &description) != ERROR_SUCCESS)
        return false;
    // The owner points into the description, so it has to be compared before that is freed.
    const bool result =
        IsWellKnownSid(owner, WinBuiltinAdministratorsSid) || IsWellKnownSid(owner, WinLocalSystemSid);
    LocalFree(description);
    return result;
}

void runElevated(const QString& program, const QStringList& arguments) {
    const std::wstring path = QDir::toNativeSeparators(program).toStdWString();
    // The shell takes all arguments as one string: {"a b", "c"} arrives as "a b" "c", with the
    // quotes.
    const std::wstring line = quoteArgs(arguments).toStdWString();
    // Above 32 means success; the number is no real handle.
    const auto code =
        INT_PTR(ShellExecuteW(nullptr, L"runas", path.c_str(), line.c_str(), nullptr, SW_SHOWNORMAL));
    if (code > 32) return;
    // A person who declines Windows' question ends up here as well.
    throw Failure(FailureKind::device, {},
                  u"could not start %1 as Administrator (code %2): %3"_s.arg(
                      program, QString::number(code), qt_error_string(int(GetLastError()))));
}

}  // namespace zeq
