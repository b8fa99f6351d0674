#pragma once

#include <QHash>
#include <QString>
#include <QStringList>
#include <optional>
#include <vector>

#include "app/database/database.h"

namespace zeq {

/// An operation that the server hasn't confirmed. More than 0 attempts: it has been offered already.
struct PendingOperation {
    qint64 attempts = 0;
    QString operationId;
    bool operator==(const PendingOperation&) const = default;
};

/// The SQL condition for operations that were answered after the last pull that came through whole.
extern const QByteArray answeredSincePull;

/// Tells which rows of a journal (stock movements, credit entries) have still to be added to the server's
/// figures: those whose operation is pending, and those that never got one.
class Journal {
  public:
    /// `operationColumn` holds the id of the operation that carries a row.
    Journal(Database& database, QByteArray table, QByteArray operationColumn);
    /// For a connection that only reads.
    void keepNoMark() { keepsMark_ = false; }

    /// Looks through the rows that nobody has looked at on a thread beside the window: a till that was
    /// updated may have a million of them.
    Task<> readAhead();
    std::vector<PendingOperation> pendingOperations();
    /// Rows that the server has taken and no pull has brought yet, in queue order: these columns of the
    /// journal (t) and of its operation (o).
    Rows takenRows(const QByteArray& columns);
    /// Rows that were offered to the server and have no answer.
    Rows offeredRows(const QByteArray& columns);

  private:
    /// Journals only grow, and a row gets its operation in the same commit: each row is looked at once.
    struct Scan {
        QString registration;
        qint64 to = 0;
        std::vector<QString> neverQueued;
    };
    void scanNewRows(const QString& registration);
    QString markOf(const QString& registration) const;
    Scan markedScan(const QString& registration) const;
    void keepMark();

    Database& database_;
    QByteArray table_;
    QByteArray column_;
    /// What is kept of it, so that a start doesn't go through years.
    Scan scan_, marked_;
    bool keepsMark_ = true;
};

/// While a pull comes page by page: which entries of this till are in the figures that it has brought. Nobody
/// sends and pulls at the same time, so a page has all that was taken before. What was offered and not
/// answered may be in them or not.
class ToldEntries {
  public:
    explicit ToldEntries(Database& database) : database_(database) {}

    /// A page has brought what a storage holds of an item, or what a member owes.
    void stockCame(const QString& itemId, const QString& storageId) { came({itemId, storageId}); }
    void debtCame(const QString& memberId) { came({memberId, QString()}); }
    /// The pull has come through whole: all that was taken is in its figures.
    static void forget(Database& database);
    /// The server has spoken about the operation. `areTold`: it took it before the figures that came since,
    /// and tells no others.
    static void endDoubt(Database& database, const QString& operationId, bool areTold);
    /// Whether the server's figure may have the entry, though nobody has heard so.
    static bool mayHave(Database& database, const QString& operationId, const QString& entryId);

  private:
    struct Entry {
        QString operationId;
        QString id;
        bool isAnswered;
    };
    void readEntries();
    void came(const std::pair<QString, QString>& figure);

    Database& database_;
    /// By what they change; read with the first figure.
    std::optional<QHash<std::pair<QString, QString>, std::vector<Entry>>> entries_;
};

}  // namespace zeq
