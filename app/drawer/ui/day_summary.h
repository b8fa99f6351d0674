#pragma once

#include "app/drawer/day_close_form.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"

namespace zeq {

class BalanceCard;
class KitAmountTile;
class KitListHero;
class KitTextField;
class KitToggleChip;
class PanelPrimaryAction;

/// What the day brought, how the counted cash stands to it, and the step that closes the day.
class DaySummary : public QWidget {
    Q_OBJECT
  public:
    /// It writes reasons and the amount that stays into the form, and tells of it.
    DaySummary(DayCloseForm& form, std::function<void()> changed, Work close);
    /// `ways`: the ways to pay that it names.
    void show(const DrawerDayClose& close, const std::vector<SalesPart>& ways);

  private:
    QWidget* makeFigures();
    QWidget* makeReasons();
    void showFigures(const DrawerDayTotals& totals);
    void showBalance(const DrawerDayClose& close);
    Task<> editKeep();

    DayCloseForm& form_;
    std::function<void()> changed_;
    Tugriks keepShown_;
    Label* netSales_;
    /// Of the kinds of payment.
    std::vector<Label*> figures_;
    Label* refundsTitle_;
    Label* refunds_;
    bool hasRefunds_ = false;
    std::vector<KitToggleChip*> reasons_;
    KitTextField* reasonText_;
    BalanceCard* balance_;
    KitListHero* collected_;
    KitAmountTile* keep_;
    PanelPrimaryAction* close_;
};

}  // namespace zeq
