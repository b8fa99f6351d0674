#include "app/database/read_beside.h"

#include <QUrl>

#include "app/core/literals.h"

namespace zeq {

QString fileBeside(Database& database) {
    const QString path = database.value<QString>("SELECT file FROM pragma_database_list WHERE name = 'main'")
                             .value_or(QString());
    return path.isEmpty() ? path : QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded) + u"?mode=ro"_s;
}

}  // namespace zeq
