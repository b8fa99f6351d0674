#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/kitchen/kitchen.h"
#include "app/tables/send_rounds.h"
#include "app/tables/tables_module.h"

namespace zeq {

class Box;
class KitButton;
class KitMessageBanner;
class KitStepper;
class KitchenProblems;
class Label;
class NewLines;

/// The order of the current table: what the kitchen has, round by round, what it hasn't got yet, and the way
/// to the bill.
class TableTicket : public QWidget {
    Q_OBJECT
  public:
    struct Calls {
        std::function<void()> pay;
        std::function<void()> refocus;
    };
    TableTicket(TablesModule& tables, Host& host, Calls calls, QWidget* parent = nullptr);

    /// For F9.
    void sendToKitchen();
    /// To the lines that were added last.
    void showLatest();

  private:
    QWidget* makeHead();
    QWidget* makeFoot();
    void refresh();
    void showHead(const QString& tableId);
    void showRounds();
    void showFoot(const QString& tableId);
    QString stationCounts() const;
    bool isBusy() const { return *paying_ || host_.answer(KitchenDispatchQuery{})->busy; }
    QString stationOf(const Product& product) const;
    SaleOrderController& order() const { return host_.answer(CurrentOrderState{}); }
    Task<> send();
    Task<> moveSent(QString productId);
    Task<> takeBack(SendRound::Entry entry, std::optional<Instant> at, Thousandths quantity, QString remark);
    /// Why the order can't be ended without its money; empty: it can.
    QString whyItStays(const QString& tableId) const;
    /// What another till did with its guests.
    void showElsewhere(const QString& tableId, bool mayAct);
    /// Opens one of the panels that change tables, then gives the focus back.
    Task<> thenRefocus(Task<> panel);

    TablesModule& tables_;
    Host& host_;
    const Observable<bool>& paying_;
    Calls calls_;
    Label* title_;
    KitStepper* guests_;
    Label* seated_;
    KitButton* more_;
    KitButton* move_;
    KitMessageBanner* elsewhere_;
    class ScrollBox* scroll_;
    QWidget* rounds_;
    std::vector<SendRound> shown_;
    /// Before the last change.
    SaleOrder before_;
    QString refusal_;
    NewLines* new_;
    KitchenProblems* problems_;
    Label* total_;
    Label* discount_;
    Label* service_;
    KitButton* send_;
    KitButton* bill_;
    KitButton* pay_;
    Action action_;
    Alarm minute_;
    Refresh refresh_;
};

}  // namespace zeq
