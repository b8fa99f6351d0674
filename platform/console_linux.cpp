/*
 * Writes UTF-8 to the two standard streams and judges by the error stream whether somebody reads
 * along.
 */
#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

#include "platform/console.h"

namespace zeq {

namespace {

void write(FILE* stream, const QString& text) {
    const QByteArray bytes = text.toUtf8();
    std::fwrite(bytes.constData(), 1, size_t(bytes.size()), stream);
    // Into a pipe or a file, stdout gathers whole blocks: unflushed, the text would come late.
    std::fflush(stream);
}

}  // namespace

void attachParentConsole() {}

bool hasConsole() {
    // A terminal or a pipe counts as a reader, a plain file doesn't.
    struct stat stream;
    return isatty(STDERR_FILENO) || (fstat(STDERR_FILENO, &stream) == 0 && S_ISFIFO(stream.st_mode));
}

void writeOutput(const QString& text) {
    write(stdout, text);
}

void writeError(const QString& text) {
    write(stderr, text);
}

}  // namespace zeq
