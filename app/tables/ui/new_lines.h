#pragma once

#include <map>

#include "app/kit/input/action.h"
#include "app/sale/sale.h"
#include "app/tables/send_rounds.h"
#include "app/tables/ui/order_lines.h"

namespace zeq {

class KitStepper;
class Label;
class RemarkChips;
class RowTile;

/// The lines that the kitchen hasn't got, with their quantities and notes.
class NewLines : public UnsentFrame {
    Q_OBJECT
  public:
    NewLines(SaleOrderController& order, std::function<QString(const Product&)> stationOf);
    /// `isPrinting`: the lines are on their way to the kitchen. More can be ordered, and nothing taken back.
    void refresh(bool isPrinting);

  private:
    RowTile* makeRow(const QString& productId);
    void showSteps();
    void less(const QString& productId);
    Task<> enter(QString productId);
    const OrderLine* selected() const;

    SaleOrderController& order_;
    std::function<QString(const Product&)> stationOf_;
    Label* count_;
    Label* hint_;
    class Box* rows_;
    std::map<QString, RowTile*> shown_;
    /// For the chosen line, as the remarks are. In the lines a finger that chose one would take it away.
    KitStepper* steps_;
    RemarkChips* remarks_;
    Action asking_{this};
    bool isPrinting_ = false;
};

}  // namespace zeq
