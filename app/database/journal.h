#pragma once

#include <QString>
#include <vector>

#include "app/database/database.h"

namespace zeq {

/// An operation that the server hasn't confirmed. More than 0 attempts: it has been offered already.
struct PendingOperation {
    qint64 attempts = 0;
    QString operationId;
    bool operator==(const PendingOperation&) const = default;
};

/// Tells which rows of a journal (stock movements, credit entries) have still to be added to the server's
/// figures: those whose operation is pending, and those that never got one.
class Journal {
  public:
    /// `operationColumn` holds the id of the operation that carries a row.
    Journal(Database& database, QByteArray table, QByteArray operationColumn);

    std::vector<PendingOperation> pendingOperations();

  private:
    void scanNewRows(const QString& registration);

    Database& database_;
    QByteArray table_;
    QByteArray column_;
    // Journals only grow, and a row gets its operation in the same commit: each row is looked at once. The
    // place up to which all have theirs is kept, so that a start doesn't go through years.
    QString registration_;
    qint64 scannedTo_ = 0, markedTo_ = 0;
    std::vector<QString> neverQueued_;
};

}  // namespace zeq
