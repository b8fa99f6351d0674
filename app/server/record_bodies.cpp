/*
 * Finds, for the path of a write, the function that gives the record's body, from local rows or
 * from the server. Modules register path patterns; the lookups split a path at its slashes, take
 * the first pattern that fits and pass on the id found in it.
 */
#include "app/server/record_bodies.h"

#include <QUrl>
#include <algorithm>

namespace zeq {

void RecordBodies::tell(const QString& path, FromRows fromRows) {
    put({path.split(u'/'), std::move(fromRows), {}});
}

void RecordBodies::tell(const QString& path, FromServer fromServer) {
    put({path.split(u'/'), {}, std::move(fromServer)});
}

// A path has one source: telling it again replaces the earlier one, even one of the other kind.
void RecordBodies::put(Entry entry) {
    std::erase_if(entries_, [&](const Entry& known) { return known.path == entry.path; });
    entries_.push_back(std::move(entry));
}

const RecordBodies::Entry* RecordBodies::find(const QString& path, QString* id) const {
    const QStringList parts = path.split(u'/');
    for (const Entry& entry : entries_) {
        const auto fits = [&](const QString& part, const QString& own) { return own == u"*" || own == part; };
        if (!std::ranges::equal(parts, entry.path, fits)) continue;
        // Only the first "*" gives the id; without one it stays empty.
        const qsizetype place = entry.path.indexOf(u"*");
        if (place >= 0) *id = QUrl::fromPercentEncoding(parts[place].toUtf8());
        return &entry;
    }
    return nullptr;
}

std::optional<RecordBody> RecordBodies::fromRows(const QString& path) const {
    QString id;
    const Entry* entry = find(path, &id);
    return entry && entry->fromRows ? entry->fromRows(id) : std::nullopt;
}

std::optional<Task<std::optional<RecordBody>>> RecordBodies::fromServer(const QString& path) const {
    QString id;
    const Entry* entry = find(path, &id);
    if (!entry || !entry->fromServer) return {};
    return entry->fromServer(std::move(id));
}

RecordBodies::Source RecordBodies::sourceFor(const QString& path) const {
    QString id;
    const Entry* entry = find(path, &id);
    if (!entry) return Source::none;
    return entry->fromRows ? Source::rows : Source::server;
}

}  // namespace zeq
