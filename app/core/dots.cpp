/*
 * Joins texts with a middle dot, dropping empty ones first.
 */
#include "app/core/dots.h"

#include "app/core/literals.h"

namespace zeq {

QString withDots(QStringList texts) {
    texts.removeAll(QString());
    return texts.join(u" · "_s);
}

}  // namespace zeq
