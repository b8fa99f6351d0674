#pragma once

#include <map>

#include "app/checkout/local_receipt.h"
#include "app/checkout/sale_return.h"
#include "app/reports/tax_summary.h"
#include "app/reports/till_sums.h"

namespace zeq {

/// Goods that came into a storage or left it, for one reason.
struct StockFlow {
    QString storageId;
    /// As stored: "order".
    QString source;
    bool isInbound = false;

    QString part() const;
    static StockFlow ofPart(const QString& part);
};

/// Taxes stand in the sums as one key for each line of the summary.
TaxSummary taxSummaryOf(const std::vector<TillSum>& sums);

/// Collects what records add to the sums of their business, and writes it at once.
class SumWriter {
  public:
    explicit SumWriter(Database& database) : database_(database) {}

    void addSale(const QString& registration, const LocalReceipt& sale, bool isFiled);
    /// `sale`: the one that the goods were sold in; null: this till doesn't have it.
    void addReturn(const QString& registration, const SaleReturnRecord& record, const LocalReceipt* sale);
    void addMovement(const QString& registration, const QString& itemId, const StockFlow& flow,
                     Thousandths quantity, Instant at);
    void write();

  private:
    void begin(const QString& registration, Instant at);
    /// To the day, its third of the month, its month and, for members, to all days.
    void add(SumTopic topic, const TillSum& sum);
    void addTo(SumTopic topic, qint64 span, const TillSum& sum);
    void addDiscounts(const LocalReceipt& sale);
    void addTaxes(const TaxSummary& taxes);

    Database& database_;
    QString registration_;
    Instant at_;
    /// By business, topic, span, key and part.
    std::map<std::tuple<QString, SumTopic, qint64, QString, QString>, TillSum> sums_;
};

/// "20260301"
qint64 spanOf(QDate day);
/// A third of a month has a sum of its own: "20260341" from the 1st to the 10th, "20260343" from the 21st on.
struct MonthThird {
    QDate first, last;
    qint64 span;
};
MonthThird monthThirdOf(QDate day);

}  // namespace zeq
