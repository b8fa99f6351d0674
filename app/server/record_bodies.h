#pragma once

#include <QString>
#include <functional>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/core/task.h"

namespace zeq {

/// The body that would write a record as it stands.
struct RecordBody {
    Json body;
    /// None: the version of the first record that the write touches.
    std::optional<QString> ifMatch = {};
};

/// How records become the bodies of the writes that change them. Each feature tells it for its own paths, and
/// by it a write that somebody else has overtaken is laid over what the server has now.
class RecordBodies {
  public:
    /// From this till's copies.
    using FromRows = std::function<std::optional<RecordBody>(const QString& id)>;
    /// Of records that the till has no copies of. None: the server can't be asked now.
    using FromServer = std::function<Task<std::optional<RecordBody>>(QString id)>;

    /// `path` has a star in place of the id: "/catalog/products/*". Told twice, the later one counts.
    void tell(const QString& path, FromRows fromRows);
    void tell(const QString& path, FromServer fromServer);

    /// Both are none for a path of which nobody has told this.
    std::optional<RecordBody> fromRows(const QString& path) const;
    std::optional<Task<std::optional<RecordBody>>> fromServer(const QString& path) const;
    enum class Source { none, rows, server };
    Source sourceFor(const QString& path) const;

  private:
    struct Entry {
        QStringList path;
        FromRows fromRows;
        FromServer fromServer;
    };

    void put(Entry entry);
    const Entry* find(const QString& path, QString* id) const;

    std::vector<Entry> entries_;
};

}  // namespace zeq
