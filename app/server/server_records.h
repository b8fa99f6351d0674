#pragma once

#include "app/core/barred.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/server/module_api.h"

namespace zeq {

/// A record's mirror row while the till changes it. Its version is already the next one.
template <class Row>
struct RecordEdit {
    Row row;
    /// None: a new record.
    std::optional<qint64> storedVersion;
    bool isNew() const { return !storedVersion; }
};

namespace detail {

ServerWrite saveRequest(const TouchedRecord& record, const QString& collection,
                        std::optional<qint64> storedVersion, const Json& body);
ServerWrite changeRequest(const QString& method, const TouchedRecord& record, const QString& path,
                          qint64 storedVersion, std::optional<Json> body);

}  // namespace detail

/// The records of one kind that the till may change: at once in their mirror, and on the server with the
/// operation queued in the same commit.
template <class Row>
class ServerRecords {
  public:
    using BodyOf = Json (*)(const Row& row);

    /// `kind` as mirrors name it ("tag"), and the server's path of all of them ("/catalog/tags"). `bodyOf`
    /// makes what a row's PUT carries: by it both changes stay when two people change one record.
    ServerRecords(Database& database, ModuleApiClient api, QString kind, QString collection,
                  BodyOf bodyOf = nullptr)
        : database_(database),
          api_(std::move(api)),
          kind_(std::move(kind)),
          collection_(std::move(collection)) {
        if (bodyOf) tellPart({}, bodyOf);
    }
    /// Of a part whose body says more than what somebody changed.
    void tellPart(const QString& part, BodyOf bodyOf) {
        api_.bodies().tell(collection_ + u"/*"_s + part, [&database = database_, bodyOf](const QString& id) {
            const auto row = database.template find<Row>(id);
            return row ? std::optional(RecordBody{bodyOf(*row)}) : std::nullopt;
        });
    }

    /// Empty: a new record, which gets its id here. Throws for one that isn't mirrored.
    RecordEdit<Row> edit(const QString& id) const {
        std::optional<Row> stored;
        if (!id.isEmpty()) stored = database_.find<Row>(id);
        if (!id.isEmpty() && !stored) throw Barred(kind_ + u' ' + id, recordGoneText);
        RecordEdit<Row> edit;
        if (stored) {
            edit = {*stored, stored->version};
        } else {
            edit.row.id = newUuidV7();
            edit.row.serverUpdatedAt = now();
        }
        ++edit.row.version;
        return edit;
    }

    TouchedRecord record(const RecordEdit<Row>& edit) const { return {kind_, edit.row.id}; }
    /// A new record is POSTed with its id, a known one PUT over the version that the till has.
    ServerWrite saveRequest(const RecordEdit<Row>& edit, const Json& body) const {
        return detail::saveRequest(record(edit), collection_, edit.storedVersion, body);
    }
    void save(const RecordEdit<Row>& edit, const Json& body) const {
        api_.write(saveRequest(edit, body), [&] { database_.put(edit.row); });
    }
    /// Changes a part that has a path of its own: "/active".
    void savePart(const RecordEdit<Row>& edit, const QString& part, const Json& body) const {
        api_.write(
            detail::changeRequest(u"PUT"_s, record(edit), pathOf(edit) + part, *edit.storedVersion, body),
            [&] { database_.put(edit.row); });
    }
    ServerWrite removeRequest(const RecordEdit<Row>& edit) const {
        return detail::changeRequest(u"DELETE"_s, record(edit), pathOf(edit), *edit.storedVersion, {});
    }
    void remove(const RecordEdit<Row>& edit) const {
        api_.write(removeRequest(edit), [&] { database_.remove<Row>(edit.row.id); });
    }

  private:
    QString pathOf(const RecordEdit<Row>& edit) const {
        return collection_ + u'/' + pathSegment(edit.row.id);
    }

    Database& database_;
    ModuleApiClient api_;
    QString kind_;
    QString collection_;
};

/// A column's value for a text that may be empty.
std::optional<QString> textOrNone(const QString& text);

}  // namespace zeq
