#pragma once

#include <QFile>
#include <functional>
#include <map>
#include <vector>

#include "app/core/json.h"

namespace zeq::shop {

/// The records of one business by kind and id, and the order in which they changed. Kinds that begin with "."
/// are the server's own; the tills see the others in their feed.
class Book {
  public:
    using Rows = std::map<QString, Json>;
    struct Change {
        QString kind;
        QString id;
    };
    struct Page {
        Json changes = Json::array();
        qint64 next = 0;
        bool more = false;
    };
    using Listener = std::function<void(const QString& kind, const QString& id, const Json& record)>;

    void setListener(Listener listener) { listener_ = std::move(listener); }

    const Json* find(const QString& kind, const QString& id) const;
    const Rows& rows(const QString& kind) const;
    /// As it stood at that moment, or at first where there was none yet. Of staff and roles only.
    const Json* findAt(const QString& kind, const QString& id, Instant moment) const;
    /// Counts the record's version up and dates it.
    void put(const QString& kind, const QString& id, Json record);
    /// A change that follows from another record's: the version stays, so that whoever edits it isn't
    /// refused.
    void amend(const QString& kind, const QString& id, Json record);
    void remove(const QString& kind, const QString& id);
    /// From the listener's notes: as it was written. Null: removed.
    void restore(const QString& kind, const QString& id, Json record);

    /// What is written from here on counts only once it is kept.
    void begin();
    void keep();
    void undo();

    /// What changed after `since`, each record once and as it stands now. 0: everything that there is.
    Page changesSince(qint64 since, int limit) const;
    /// Places in the feed hold within one epoch: with a new one every till starts over.
    int epoch() const { return epoch_; }
    void forgetHistory() { ++epoch_; }
    qint64 last() const { return qint64(changes_.size()); }

  private:
    struct Written {
        QString kind;
        QString id;
        Json before;
        qint64 newest;
    };

    void write(const QString& kind, const QString& id, Json record);
    void remember(const QString& kind, const QString& id, const Json& record);

    std::map<QString, Rows> kinds_;
    std::vector<Change> changes_;
    std::map<std::pair<QString, QString>, qint64> newest_;
    int epoch_ = 1;
    /// Each state with the moment from which it counted.
    std::map<std::pair<QString, QString>, std::vector<std::pair<Instant, Json>>> former_;
    std::optional<std::vector<Written>> attempt_;
    Listener listener_;
};

}  // namespace zeq::shop
