#include "app/core/search_text.h"

namespace zeq {

QString normalizedText(const QString& text) {
    return text.trimmed().toLower();
}

}  // namespace zeq
