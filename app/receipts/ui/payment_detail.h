#pragma once

#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/rows/side_list.h"
#include "app/receipts/payment_list.h"

namespace zeq {

Tone toneOf(PaymentStanding standing);

/// One payment: how it stands, and what a cashier does about it.
class PaymentDetail : public QWidget {
    Q_OBJECT
  public:
    explicit PaymentDetail(const Host& host, QWidget* parent = nullptr);
    void setPayment(const PaymentListRow& payment);

  private:
    Task<> check();

    const Host& host_;
    PaymentListRow payment_;
    KitListHero* amount_;
    PanelPrimaryAction* check_;
    RowTile* head_;
    KitMessageBanner* notice_;
    KitSideList* attempt_;
};

}  // namespace zeq
