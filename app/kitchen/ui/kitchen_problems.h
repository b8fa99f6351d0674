#pragma once

#include "app/checkout/pay_checks.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/kitchen/kitchen.h"

namespace zeq {

/// The kitchen's tickets that weren't printed, of one table or of the counter, with a way to print them
/// again; above the floor, what stations still have to hear of any table, and of what the counter sold.
/// Hidden while there are none.
class KitchenProblems : public QWidget {
    Q_OBJECT
  public:
    /// `source`: a table's id, "counter" or "tables".
    KitchenProblems(const Host& host, const QString& source, QWidget* parent = nullptr);
    void setSource(const QString& source);

  private:
    Task<> putAside(QString key);
    void refresh();
    /// One station's tickets that failed alike: after an hour without a printer they are many.
    using Group = std::vector<KitchenDispatchEntry>;
    bool concerns(const KitchenDispatchEntry& entry) const;
    bool lacksPrinter(const KitchenDispatchEntry& entry) const;
    /// As long as the station has none here.
    void leadToPrinters(class KitMessageBanner* banner, const KitchenDispatchEntry& entry) const;
    QString textOf(const Group& group) const;
    QWidget* makeRow(const QString& key);
    std::vector<int> numbersOf(const QString& key) const;

    const Host& host_;
    QString source_;
    std::map<QString, Group> groups_;
    KeyedRows<QWidget> rows_;
    /// A table's lines that stayed unsent go out once more.
    class KitButton* again_;
    /// What stock lacked for them: whoever ordered them has heard it. And the failure that this was.
    std::vector<StockShortage> accepted_;
    int failure_ = 0;
    Refresh refresh_;
};

/// Tells in the window's notices what reached the kitchen.
void announceKitchenTickets(QWidget* window, const Host& host);

}  // namespace zeq
