#pragma once

#include "app/core/json.h"
#include "launcher/core/failure.h"

namespace zeq {

/// Refuses a time that isn't RFC 3339 text with a zone.
void checkTime(const Fields& fields, const char* key);
QString textOrEmpty(const Fields& fields, const char* key);

/// Reads one object; what is wrong with it is thrown as a LauncherFailure.
template <class T>
T readObject(const QByteArray& text, T (*read)(const Fields&)) {
    const auto json = parseJson(text);
    if (!json) throw LauncherFailure(QStringLiteral("it is not JSON"));
    try {
        return read(Fields(*json, {}));
    } catch (const FeedFormatException& wrong) {
        throw LauncherFailure(wrong.path().isEmpty()
                                  ? QStringLiteral("it is not a JSON object")
                                  : QStringLiteral("%1 has a wrong form").arg(quoted(wrong.path())));
    }
}

}  // namespace zeq
