#pragma once

#include "app/checkout/returned_amount.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"

namespace zeq {

/// A sold line in the return editor: how much of it comes back, what that is worth, and whether it goes back
/// into stock.
class ReturnLineRow : public KitCard {
    Q_OBJECT
  public:
    /// `restocks`: the goods are counted at all.
    ReturnLineRow(int place, const SaleLineTotals& sold, const ReturnedPart& earlier, bool restocks,
                  QWidget* parent = nullptr);

    bool isServiceCharge() const { return sold_.line.serviceCharge > BasisPoints(); }
    Thousandths left() const { return sold_.line.quantity - earlier_.quantity; }
    /// None: it isn't a quantity.
    std::optional<Thousandths> quantity() const;
    void setQuantity(Thousandths quantity);
    /// 0 while the quantity can't be taken back.
    Tugriks amount() const;
    bool isRestocked() const { return restocks_ && isRestocked_; }
    /// As the reason has it, until somebody decides otherwise.
    void proposeRestock(bool isGood);
    /// Null: nothing is left.
    KitTextField* field() const { return field_; }

  signals:
    void changed();

  private:
    void showAmount();
    /// A part of the service charge can come back, though it is one piece.
    ItemUnit unit() const;

    SaleLineTotals sold_;
    ReturnedPart earlier_;
    bool restocks_;
    bool isRestocked_ = true;
    bool isRestockByHand_ = false;
    KitToggle* restock_ = nullptr;
    KitTextField* field_ = nullptr;
    Label* amount_ = nullptr;
};

}  // namespace zeq
