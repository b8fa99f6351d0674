#pragma once

#include <map>

#include "app/kit/layout/surface.h"
#include "app/sale/sale.h"
#include "app/tables/send_rounds.h"

namespace zeq {

class KitButton;
class KitStepper;
class KitToggleChip;
class Label;
class RowTile;

/// The lines that the kitchen hasn't got, with their quantities and notes.
class NewLines : public Surface {
    Q_OBJECT
  public:
    NewLines(SaleOrderController& order, std::function<QString(const Product&)> stationOf);
    void refresh();

  private:
    struct Row {
        RowTile* tile;
        KitStepper* steps;
    };
    Row makeRow(const QString& productId);
    void showRow(const Row& row, const UnsentLine& line);
    void showNotes(const OrderLine* selected);
    void less(const QString& productId);
    Task<> editNote();
    void setNote(const QString& note);
    const OrderLine* selected() const;

    SaleOrderController& order_;
    std::function<QString(const Product&)> stationOf_;
    Label* count_;
    Label* hint_;
    class Box* rows_;
    std::map<QString, Row> shown_;
    std::vector<std::pair<KitToggleChip*, QString>> presets_;
    KitButton* note_;
};

}  // namespace zeq
