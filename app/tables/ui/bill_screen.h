/*
 * Declares the widget for one table's bill. The make methods build it once, in the constructor;
 * from then on refresh_ calls refresh when a watched state changes, and refresh rewrites the
 * labels and the buttons' work. order() asks the host each time instead of keeping a reference.
 */
#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/tables/bill_paper.h"
#include "app/tables/tables_module.h"

namespace zeq {

class KitchenProblems;
class Box;
class KitButton;
class KitToggleChip;
class Label;
class PaperView;
class Pill;

/// The current table's bill: its paper, its figures, and what can be done about it.
class BillScreen : public QWidget {
    Q_OBJECT
  public:
    BillScreen(TablesModule& tables, Host& host, std::function<void()> pay, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makePaper();
    QWidget* makePanel();
    QWidget* makeFigures();
    void refresh();
    void showFigures(const SaleOrder& order, const PriceRules& rules, bool mayAct);
    BillPaperData bill(const SaleTotals& totals) const;
    Task<> print();
    Task<> enterDiscount();
    void arrange();
    SaleOrderController& order() const { return host_.answer(CurrentOrderState{}); }

    TablesModule& tables_;
    Host& host_;
    // Belongs to the host, which has to outlive this widget.
    const Observable<bool>& paying_;
    std::function<void()> pay_;
    Observable<bool> printing_;
    // The bill as last priced; refresh renews it, and print does so once more.
    BillPaperData data_;
    PaperView* paper_;
    Label* title_;
    Pill* requested_;
    Label* meta_;
    Label* lines_;
    Label* subtotal_;
    Label* serviceLabel_;
    Label* serviceReason_;
    Label* serviceAmount_;
    KitToggleChip* service_;
    Label* discountLabel_;
    Label* discountReason_;
    KitToggleChip* discount_;
    Label* due_;
    KitButton* print_;
    KitchenProblems* problems_;
    KitButton* payButton_;
    KitButton* merge_;
    KitButton* moveLine_;
    KitButton* back_;
    Box* all_;
    // Declared last, so that it is destroyed before the members it uses, such as printing_.
    Refresh refresh_;
};

}  // namespace zeq
