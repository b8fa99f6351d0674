/*
 * Writes each message as one redacted line with its UTC time, to the log file and to the error
 * stream.
 */
#include "launcher/core/launcher_log.h"

#include <QDateTime>

#include "app/core/clock.h"
#include "app/core/literals.h"
#include "app/core/redaction.h"
#include "platform/console.h"

namespace zeq::launch {

Log::Log(const QString& path) : file_(path) {
    file_.open(QIODevice::Append | QIODevice::Unbuffered);
}

void Log::write(const QString& message) {
    const auto time = QDateTime::fromMSecsSinceEpoch(now().time_since_epoch().count(), Qt::UTC);
    const QString line = time.toString(u"yyyy/MM/dd HH:mm:ss "_s) + redacted(message) + u'\n';
    // A log file that can't be opened doesn't stop the launcher; the line still reaches the error
    // stream.
    if (file_.isOpen()) file_.write(line.toUtf8());
    writeError(line);
}

}  // namespace zeq::launch
