#pragma once

#include "app/admin/branch.h"
#include "app/kit/control.h"
#include "app/sale/ui/cart_panel.h"

namespace zeq {

class KitButton;
class KitMessageBanner;
class KitSegmentedChoice;

/// Which way of selling shows, or why nothing can be sold.
struct SellView {
    enum Kind { noBranch, noMode, dayClosed, sells };
    Kind kind = noBranch;
    /// That the branch works in and the till has pages for.
    std::vector<SaleMode> modes;
    SaleMode mode = SaleMode::registerSale;
    /// What the branch works in and the till can't do.
    QString missing;
    bool mayOpenDay = false;
    /// While the day is closed: somebody at the counter still waits for his order.
    bool isCalled = false;
    bool operator==(const SellView&) const = default;
};
SellView sellViewOf(const Host& host);
/// The page of a way of selling: "sell.table". The register is the sale screens' own.
QString sellPageId(SaleMode mode);

/// The section "sell": the register, or the tables, the counter or the bookings, as the branch works and the
/// cashier chose.
class SellPage : public QWidget {
    Q_OBJECT
  public:
    SellPage(Host& host, CartDialogs dialogs, QWidget* parent = nullptr);
    ~SellPage() override;

  protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    void refresh();
    /// Tells what whoever was at the till before doesn't know any more: the sale that was kept or wasn't, and
    /// what was scanned meanwhile.
    Task<> takeOver();
    /// A sale that couldn't be kept was given up: what was scanned meanwhile is sold now.
    void takeNextOrder();
    /// The counter and the bookings have orders of their own: a table's goes back to its table first.
    Task<> chooseMode(SaleMode mode);
    /// A code that nobody knows stands in a search that goes away.
    void leaveUnknown();
    void showNumbers();
    Task<> tellInterruptedPayment();
    void tellOfSaleBeforeStart();
    void showModes(const SellView& view);
    void showContent(QWidget* content);
    QWidget* contentFor(const SellView& view);
    QWidget* pageOf(SaleMode mode);
    QWidget* makeDayNotice();

    Host& host_;
    CartDialogs dialogs_;
    SellView view_;
    KitSegmentedChoice* modes_;
    KitMessageBanner* banner_;
    QWidget* dayNotice_;
    Control* openDay_;
    KitButton* numbers_;
    std::map<SaleMode, QWidget*> pages_;
    QWidget* content_ = nullptr;
    Action telling_;
    Action choosing_;
    Refresh refresh_;
};

}  // namespace zeq
