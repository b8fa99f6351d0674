#pragma once

#include "app/core/clock.h"
#include "app/kit/input/action.h"
#include "app/kit/input/early_keys.h"
#include "app/printing/sale_receipt_print.h"

class QBoxLayout;

namespace zeq {

class KitIconButton;
class RowTile;

/// What a cashier needs to know of a sale that was just paid.
struct PaidSale {
    ReceiptSheet sheet;
    /// No e-receipt was due, or none could be filed.
    bool hasNoTaxReceipt = false;
    /// Nobody may take its receipt for one.
    bool isTrial = false;
};
PaidSale paidSaleOf(const Host& host, const LocalReceipt& receipt);

/// The paid sale with its receipt and how that prints. Whoever scans or types goes on with the next one.
class PaidSalePanel : public KeyKeeper {
    Q_OBJECT
  public:
    PaidSalePanel(const PaidSale& sale, Host& host, const PaperRoll& roll,
                  std::shared_ptr<SaleReceiptPrint> print, std::function<void()> done);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeHead(const PaidSale& sale);
    void showPrinting();
    void submit();

    std::shared_ptr<SaleReceiptPrint> print_;
    std::function<void()> done_;
    QBoxLayout* halves_;
    RowTile* printing_;
    KitIconButton* again_;
    Refresh refresh_;
};

}  // namespace zeq
