/*
 * Lends a windowed program the console of its parent and writes through the standard handles of
 * the process. Each write looks its handle up anew, so attachParentConsole has to run before the
 * first text that should appear there.
 */
#include <windows.h>

#include "platform/console.h"

namespace zeq {

namespace {

bool isUsable(HANDLE stream) {
    // GetStdHandle gives null where there is no stream, and INVALID_HANDLE_VALUE when it fails.
    return stream && stream != INVALID_HANDLE_VALUE;
}

void write(DWORD which, const QString& text) {
    const HANDLE stream = GetStdHandle(which);
    if (!isUsable(stream)) return;
    DWORD written = 0;
    DWORD mode = 0;
    // A console takes UTF-16 whatever its code page is; files and pipes get UTF-8.
    if (GetConsoleMode(stream, &mode)) {
        WriteConsoleW(stream, text.utf16(), DWORD(text.size()), &written, nullptr);
        return;
    }
    const QByteArray bytes = text.toUtf8();
    WriteFile(stream, bytes.constData(), DWORD(bytes.size()), &written, nullptr);
}

}  // namespace

void attachParentConsole() {
    // An output that is already connected, to a file for example, is kept, and no console is
    // attached.
    if (isUsable(GetStdHandle(STD_OUTPUT_HANDLE)) || !AttachConsole(ATTACH_PARENT_PROCESS)) return;
    const HANDLE console =
        CreateFileW(L"CONOUT$", GENERIC_READ | GENERIC_WRITE, FILE_SHARE_READ | FILE_SHARE_WRITE, nullptr,
                    OPEN_EXISTING, 0, nullptr);
    if (!isUsable(console)) return;
    SetStdHandle(STD_OUTPUT_HANDLE, console);
    // Errors that the caller sends to a file of their own stay there.
    if (!isUsable(GetStdHandle(STD_ERROR_HANDLE))) SetStdHandle(STD_ERROR_HANDLE, console);
}

bool hasConsole() {
    return GetConsoleWindow() || GetFileType(GetStdHandle(STD_ERROR_HANDLE)) == FILE_TYPE_PIPE;
}

void writeOutput(const QString& text) {
    write(STD_OUTPUT_HANDLE, text);
}

void writeError(const QString& text) {
    write(STD_ERROR_HANDLE, text);
}

}  // namespace zeq
