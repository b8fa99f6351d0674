#include "app/database/read_beside.h"

#include <QUrl>

#include "app/core/literals.h"

namespace zeq {

QString fileBeside(Database& database) {
    const QString path = database.value<QString>("SELECT file FROM pragma_database_list WHERE name = 'main'")
                             .value_or(QString());
    return path.isEmpty() ? path : QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded) + u"?mode=ro"_s;
}

// Its end isn't left to a destructor: a flow that is destroyed may outlive this.
Task<> ReadingAhead::run(Task<> reading) {
    isUnderWay_ = true;
    std::exception_ptr error;
    try {
        co_await std::move(reading);
    } catch (...) {
        error = std::current_exception();
    }
    isUnderWay_ = false;
    if (error) std::rethrow_exception(error);
}

}  // namespace zeq
