#include "launcher/core/file_name.h"

#include "app/core/text.h"

namespace zeq::install {

bool isPlainName(const QString& name) {
    static const QRegularExpression forbidden(u"[\\x00-\\x1f\\x7f<>:\"/\\\\|?*]|[. ]\\z"_s);
    static const QRegularExpression device(
        u"(CON|PRN|AUX|NUL|CONIN\\$|CONOUT\\$|(COM|LPT)[0-9¹²³])\\s*(\\..*)?"_s,
        QRegularExpression::CaseInsensitiveOption);
    return !name.isEmpty() && !forbidden.match(name).hasMatch() && !matchesWhole(device, name);
}

}  // namespace zeq::install
