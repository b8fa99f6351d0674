#pragma once

#include "app/bookings/bookings_module.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/sale/pricing.h"

namespace zeq {

class KitButton;
class KitIconButton;
class Label;
class Pill;
class RowTile;
class TonedTile;
class VisitHistory;

/// What a guest gets and takes along, who does it, and what is left to pay.
class VisitScreen : public QWidget {
    Q_OBJECT
  public:
    /// `pay` takes the visit's order as it shows.
    VisitScreen(BookingsModule& bookings, const Host& host, std::function<void(SaleOrder)> pay,
                QWidget* parent = nullptr);

    void setAppointment(const QString& id);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    struct Row {
        RowTile* tile;
        TonedTile* mark;
        KitIconButton* who;
        KitIconButton* remove;
    };
    QWidget* makeList();
    QWidget* makeBill();
    Label* addSum(Box* lines, const QString& key, const QString& label);
    RowTile* makeRow(const QString& lineId);
    void refresh();
    void showHead(const Appointment& appointment);
    void showRow(const VisitItem& item, Tugriks amount, bool mayChange);
    void showSums(const Appointment& appointment, const SaleOrder& order, const SaleTotals& totals);
    void change(const std::function<void(VisitLines&)>& edit);
    Task<> add(ItemKind kind);
    Task<> put(Product product);
    void takeCode(const QString& code);
    bool mayChange() const;
    void again();

    BookingsModule& bookings_;
    const Host& host_;
    const Observable<bool>& paying_;
    std::function<void(SaleOrder)> pay_;
    QString id_;
    Live<std::optional<Appointment>> shown_;

    Box* all_;
    QWidget* bill_;
    KitButton* back_;
    Label* name_;
    Pill* state_;
    Label* when_;
    Box* serviceRows_;
    KeyedRows<RowTile> services_;
    Box* goodsRows_;
    KeyedRows<RowTile> goods_;
    std::map<QString, Row> rows_;
    /// In the open menu of who does a service.
    QStringList offered_;
    KitButton* addService_;
    KitButton* addGoods_;
    VisitHistory* history_;
    /// Whose history shows.
    QString historyOf_;
    Label* servicesSum_;
    Label* goodsSum_;
    Label* depositSum_;
    QWidget* depositRow_;
    Label* due_;
    Label* rest_;
    /// The changes of a visit stay at the till that made them.
    Label* elsewhere_;
    KitButton* payButton_;
    KitButton* again_;
    Alarm tick_;
    Action scanning_;
    Refresh refresh_;
};

}  // namespace zeq
