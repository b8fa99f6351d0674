/*
 * Keeps the flags as 1 and 0 in an ini file of this user.
 */
#include <QSettings>

#include "platform/user_flag.h"

namespace zeq {

namespace {

QSettings settings() {
    return QSettings(QSettings::IniFormat, QSettings::UserScope, QStringLiteral("ZEQ"),
                     QStringLiteral("Terminal"));
}

}  // namespace

std::optional<bool> readUserFlag(const QString& name) {
    // A missing entry or a text such as "yes" is no number and gives none; any number but 0 is a
    // yes.
    bool isNumber = false;
    const int value = settings().value(name).toInt(&isNumber);
    return isNumber ? std::optional(value != 0) : std::nullopt;
}

bool writeUserFlag(const QString& name, bool value) {
    QSettings file = settings();
    file.setValue(name, value ? 1 : 0);
    // setValue changes only the memory; whether the file could be written shows after this.
    file.sync();
    return file.status() == QSettings::NoError;
}

}  // namespace zeq
