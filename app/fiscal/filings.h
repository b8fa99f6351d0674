#pragma once

#include <set>

#include "app/checkout/e_receipt.h"
#include "app/core/names.h"
#include "app/database/rows/fiscal.h"
#include "app/fiscal/filed_receipt.h"
#include "app/fiscal/merchant.h"

namespace zeq {

enum class FilingState {
    sending,
    accepted,
    refused,
    unknown,
    /// It had no answer, and somebody has seen that the service carried it out. A receipt was annulled there.
    checked,
};
enum class FilingKind { sale, amendment, deletion };
template <>
std::span<const Name<FilingState>> namesOf<FilingState>();
template <>
std::span<const Name<FilingKind>> namesOf<FilingKind>();

struct FiscalFiling {
    /// The sale's id for its own filing; corrections have keys of their own.
    QString key;
    QString originSaleId;
    FilingKind kind = FilingKind::sale;
    FilingState state = FilingState::sending;
    QString receiptId;
    QString filedAt;
    Instant createdAt;
    FiscalFilingRow row;
    bool operator==(const FiscalFiling&) const = default;
};

/// By somebody at the list of e-receipts. The others follow a return, and bear its id.
inline bool isCorrection(const FiscalFiling& filing) {
    return !filing.originSaleId.isEmpty() && filing.key.startsWith(filing.originSaleId + u'~');
}

/// Registered for an organisation, and nothing here knows of it. The service deletes no such receipt, but the
/// next one can take its place. A return's own waits for its return.
bool isLeftThere(const FiscalFiling& filing);

/// What is filed, before the service has answered.
struct NewFiling {
    QString key;
    QString originSaleId = {};
    FilingKind kind = FilingKind::sale;
    const PosApiReceipt& receipt;
    std::optional<ReceiptBuyer> buyer = {};
    /// Kept for its goods: whoever deletes them afterwards must not keep their receipts from being replaced.
    CatalogFiscalCodes codes = {};
};

/// A receipt that is about to be deleted at the service.
struct NewDeletion {
    QString key;
    QString originSaleId;
    QString receiptId;
    /// What the goods came to that make it void.
    Tugriks amount;
};

/// The table of filings. One that an earlier run of the program was still sending counts as unknown: its
/// answer never came.
class Filings {
  public:
    explicit Filings(Database& database) : database_(database) {}

    /// Opens a filing and gives its bill's suffix, which counts within the day in Ulaanbaatar.
    QString begin(const NewFiling& filing, Instant now);
    /// Writes down that a receipt is being deleted.
    void beginDeletion(const NewDeletion& deletion, Instant now);
    /// The service has registered it. What it shows is kept with its acceptance.
    void answered(FiledReceipt filed);
    void accept(const QString& key, const QString& receiptId, const QString& date, Instant now);
    void refuse(const QString& key, const QString& reason, Instant now);
    void loseSight(const QString& key, const QString& reason, Instant now);
    /// The service has it, and what had to follow here failed: somebody has to look, with its id at hand.
    void leaveBehind(const QString& key, const QString& receiptId, const QString& date, const QString& reason,
                     Instant now);
    /// It was annulled at the service, where nobody needs it.
    void annul(const QString& key, const QString& reason, Instant now);
    /// Its return has ended without it: it is the sale's own from now on. Gives its new key.
    QString partFromReturn(const FiscalFiling& filing);
    /// Somebody has looked at the service's own page for what it never answered.
    void settleSeen(const QString& key, bool isRegistered, Instant now);

    std::optional<FiscalFiling> find(const QString& key) const;
    // Newest first, of this business.
    /// The sale's own filing and its corrections.
    std::vector<FiscalFiling> ofSale(const QString& saleId) const;
    /// Those whose answer never came. They stay few: each waits for somebody to look.
    std::vector<FiscalFiling> unanswered() const;

    /// Of the sales whose receipts have this in their number; none: they are too many to name.
    std::optional<QStringList> salesWithReceipt(const QString& part) const;
    /// Of the sales with something else among their filings than accepted receipts.
    QStringList salesWithTrouble() const;
    /// By somebody at the list of e-receipts.
    QStringList salesCorrectedSince(Instant since) const;

  private:
    /// Gives the suffix.
    QString open(FiscalFilingRow row, Instant now);
    void settleWith(const QString& key, FilingState state, const QString& receiptId, const QString& date,
                    const std::optional<QString>& error, Instant now);
    void settle(const QString& key, FilingState state, const std::optional<QString>& error, Instant now);
    std::vector<FiscalFiling> filingsOf(std::vector<FiscalFilingRow> rows) const;

    Database& database_;
    std::set<QString> sending_;
    std::map<QString, FiledReceipt> answered_;
};

/// How many sales have receipts that may stand at the service: nobody knows. Those that are left there are
/// known.
int unansweredSales(const std::vector<FiscalFiling>& unanswered);

/// Which e-receipt counts for a sale.
struct SaleReceipt {
    enum Standing {
        /// The service has never registered one.
        none,
        inForce,
        /// The goods came back, or the tax office has annulled it.
        deleted,
        /// It gave way to another one, which somebody annulled at the service: the sale needs a new one.
        annulled,
        /// It gave way to `left`.
        replacedUnkept,
    };
    Standing standing = none;
    /// The one that counts, or did last.
    const FiscalFiling* filing = nullptr;
    /// Stands there for an organisation, and the server doesn't know it: the next one takes its place.
    const FiscalFiling* left = nullptr;
    /// It may have changed all this, and the service hasn't answered yet, or never did.
    const FiscalFiling* unanswered = nullptr;

    /// What stands at the service, or did last: the next receipt names it.
    const FiscalFiling* atService() const { return left ? left : filing; }
    /// The next receipt takes its place.
    bool canBeReplaced() const {
        return standing == inForce || standing == annulled || standing == replacedUnkept;
    }
};
/// `filings`: all of one sale, newest first. The answer points to them.
SaleReceipt saleReceiptOf(const std::vector<FiscalFiling>& filings);

enum class ReversalMethod { amended, deleted };
/// What the server is told of a corrected or deleted receipt.
Json reversalPayload(const QString& orderId, ReversalMethod method, const QString& receiptId,
                     const QString& replacementId, const QString& date, Tugriks amount,
                     const QString& reason);

/// How a refund is shared out over a receipt's payments: what was refunded before is off, the last give way
/// first.
std::vector<PaymentTender> splitRefundOverPayments(const std::vector<PaymentTender>& payments,
                                                   std::map<QString, Tugriks> refunded, Tugriks total);

}  // namespace zeq
