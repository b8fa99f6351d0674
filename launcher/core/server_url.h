#pragma once

#include <QString>

class QUrl;

namespace zeq::release {

/// The address without blanks and slashes at its end. Throws for one that the launcher won't talk to: https
/// only, plain http only to this PC.
QString checkServerUrl(const QString& text);

/// Throws for an address that isn't https or this PC.
void checkTransport(const QUrl& url);

/// "localhost", 127.0.0.1 and ::1; nothing else.
bool isLoopback(const QString& host);

}  // namespace zeq::release
