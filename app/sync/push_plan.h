#pragma once

#include <QHash>
#include <QSet>
#include <QString>
#include <optional>
#include <vector>

#include "app/core/json.h"
#include "app/database/database.h"

namespace zeq {

/// Whether an operation tells of a sale: the server can take it only after the sale's "order.create".
bool isPartOfSale(const QString& operationType);

/// The id of the record that an "api.call" creates.
std::optional<QString> createdRecord(const Json& payload);

/// Whether it changes a record that the server has. What somebody else changes of it later is no part of
/// that, and is laid over the record as the server has it then.
bool isChangeByItself(const QString& operationType, const Json& payload);

/// What a server may fail at as a whole: "payment.capture", "PUT /catalog/products/*".
QString kindOfOperation(const QString& operationType, const Json& payload);

/// The reason code of a pending operation at which the server fails. Everything else goes past it, and from
/// time to time it is tried again by itself.
extern const QString serverFailsAt;
/// The reason code of one that waits until its record has been read from the server.
extern const QString awaitsRecord;

/// What is sent by itself, and only when nothing else can go: operations at which the server has failed.
struct LoneOperations {
    /// Kinds at which it fails one by one: their others would only keep a batch from arriving.
    QSet<QString> kinds;
    /// `newest`: of these kinds the last, if it was never tried by itself. `sales`: only what belongs to one,
    /// and was never tried either.
    enum { none, newest, sales, all } allowed = all;
};

/// Chooses what the next batch carries: the queue in its order, up to the first operation that has to hear an
/// answer before it can go. An operation that waits is passed only by what it doesn't depend on and what
/// doesn't change what it says.
class PushPlan {
  public:
    PushPlan(Database& database, QString registration, size_t limit, LoneOperations lone = {});

    /// Looks at the next part of the queue, which may be long. False: the choice is made.
    bool placeSome();
    /// Places in the queue, in their order.
    const std::vector<qint64>& chosen() const { return chosen_; }
    /// Whether it is one at which the server fails.
    bool isRetry() const { return isRetry_; }

  private:
    /// `putOff`: behind something that the server put off, `forDecision`: that it refused. Either may take
    /// long, so it holds up only what builds on it.
    enum class Wait { none, forAnswer, putOff, forDecision };
    struct Operation;

    /// False: nothing behind the operation may go before it.
    bool place(const Operation& operation);
    void choose(const Operation& operation);
    void chooseAlone(const Operation& operation);
    /// Of those whose time has come again, the one that has waited longest.
    std::optional<qint64> nextRetry() const;
    static QString debtorOf(const Operation& operation);
    static bool endsCount(const Operation& operation);
    void holdBooks(const Operation& operation, Wait behind);
    Wait waitForBooks(const Operation& operation) const;
    bool addsToNewRecord(const Json& call) const;
    Wait waitForRecords(const Json& value) const;
    Wait waitForMentions(const QString& record, const QString& operationTypes) const;

    Database& database_;
    QString registration_;
    size_t limit_;
    LoneOperations lone_;
    qint64 placed_ = 0;
    std::vector<qint64> chosen_;
    /// Those at which the server fails.
    struct Retry {
        qint64 seq;
        Instant triedAt;
        QString kind;
    };
    std::vector<Retry> retries_;
    QHash<QString, Instant> latestTries_;
    bool isRetry_ = false;
    /// Those that the server has put off before. They take what room the others leave.
    std::vector<qint64> putOff_;
    /// Why the next operation of a group has to wait.
    QHash<QString, Wait> groups_;
    /// By id, records that the server hasn't taken yet, and why what names them has to wait.
    QHash<QString, Wait> newRecords_;
    /// Places in the queue of what the server has put off, and of what waits behind it.
    QSet<qint64> heldUp_;
    /// Members whose debt something changes that was put off: what is repaid or written off comes behind it.
    QHash<QString, Wait> debts_;
    /// Goods that were sold are put off.
    bool soldGoodsWait_ = false;
    /// A record is deleted, and may be taken off others.
    bool deletes_ = false;
    /// Something waits that names records: they have to stay as they are.
    bool recordsAreNamed_ = false;
};

}  // namespace zeq
