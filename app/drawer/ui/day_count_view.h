#pragma once

#include "app/drawer/ui/drawer_view.h"

namespace zeq {

class BanknoteCounter;
class DaySummary;
class KitListHero;
class KitMessageBanner;

/// Closes the day: the cash is counted, compared with what should be there, and the day is closed. Two steps
/// on tall layouts.
class DayCountView : public DrawerView {
    Q_OBJECT
  public:
    struct Exits {
        std::function<void()> back;
        std::function<void(const DrawerDayClose&)> closed;
    };
    DayCountView(const DrawerDesk& desk, Exits exits);
    void refresh() override;

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    QWidget* makeHead();
    /// Guests who still have to pay, and the way to them.
    void showUnpaid();
    void showUnpaidVisits();
    void goBack();
    /// What somebody left at the register isn't the next day's first customer's. False: nothing was decided.
    Task<bool> settleLeftOrder();
    Task<> closeDay();

    Exits exits_;
    DayCloseForm& form_;
    bool isSummary_ = false;
    Label* title_;
    Label* counted_;
    KitMessageBanner* unpaid_;
    KitMessageBanner* visits_;
    BanknoteCounter* counter_;
    KitListHero* next_;
    Label* date_;
    DaySummary* summary_;
};

}  // namespace zeq
