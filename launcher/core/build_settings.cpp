#include "launcher/core/build_settings.h"

#include "app/core/literals.h"

namespace zeq {

QString builtVersion() {
    return QStringLiteral(ZEQ_VERSION);
}

QString builtReleaseKey() {
    return QStringLiteral(ZEQ_RELEASE_KEY).trimmed();
}

QString builtServerUrl() {
    return QStringLiteral(ZEQ_API_URL).trimmed();
}

}  // namespace zeq
