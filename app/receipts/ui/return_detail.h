#pragma once

#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/qr_code_box.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/rows/side_list.h"
#include "app/receipts/returns.h"

namespace zeq {

/// One return: what came back, how the money went, and what became of the sale's e-receipt.
class ReturnDetail : public QWidget {
    Q_OBJECT
  public:
    explicit ReturnDetail(const Host& host, QWidget* parent = nullptr);
    void setReturn(const SaleReturnRecord& record);

  private:
    void refresh();
    /// "Карт" or "QPay · Хүлээгдэж буй".
    QString refundLabel(const RefundPayment& refund) const;

    const Host& host_;
    SaleReturnRecord record_;
    KitListHero* amount_;
    RowTile* head_;
    FactList* facts_;
    KitSideList* lines_;
    QrCodeBox* code_;
    Refresh refresh_;
};

}  // namespace zeq
