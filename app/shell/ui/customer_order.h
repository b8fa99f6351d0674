#pragma once

#include <QWidget>
#include <vector>

#include "app/shell/customer_snapshot.h"

namespace zeq {

class Box;
class KitCard;
class KitListHero;
class Label;
class Pill;
class RowTile;
class TonedTile;
class TotalsLine;

/// The customer's order while it grows and while it is paid: the latest line on top.
class CustomerOrder : public QWidget {
    Q_OBJECT
  public:
    CustomerOrder();
    void showSnapshot(const CustomerSnapshot& snapshot);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeLines();
    QWidget* makeFigures();
    void showLines(const CustomerSnapshot& snapshot);
    void showFigures(const CustomerSnapshot& snapshot);

    QWidget* waiting_;
    Label* title_;
    Pill* count_;
    Box* rows_;
    /// By the order's lines: the last one stands on top.
    std::vector<RowTile*> tiles_;
    KitCard* member_;
    TonedTile* memberMark_;
    Label* memberName_;
    KitCard* figures_;
    Box* totals_;
    std::vector<TotalsLine*> totalsLines_;
    KitListHero* due_;
    Box* halves_;
};

}  // namespace zeq
