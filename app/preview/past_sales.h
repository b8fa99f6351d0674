#pragma once

#include "app/checkout/checkout.h"
#include "app/checkout/sale_return.h"
#include "app/kitchen/kitchen.h"
#include "app/members/member.h"
#include "app/preview/past.h"
#include "app/preview/past_days.h"

namespace zeq {

/// Sells what the sample business sells, at the clock's time.
class PastSales {
  public:
    PastSales(const LivingTill& till, Chance& chance);

    /// What somebody buys.
    SaleOrder basket();
    /// What a kitchen makes.
    std::vector<Product> dishes(const KitchenStations& stations) const;
    /// A customer at the till.
    LocalReceipt sell();
    /// Who came to an appointment pays its service.
    LocalReceipt sellVisit(const Product& service, const MemberProfile& member, const QString& appointmentId);
    /// All of the sale, for cash.
    void takeBack(const LocalReceipt& sale);

  private:
    LocalReceipt keep(SaleOrder order, LocalReceipt draft);
    Task<> keepFiled(SaleOrder order, LocalReceipt& receipt);
    std::vector<PaymentTender> paid(Tugriks due);
    void withdrawReceipt(const LocalReceipt& sale, const SaleReturnRecord& record);

    const LivingTill& till_;
    Chance& chance_;
    SalePlace place_;
    /// In the order of the sample's own list: what a shop sells most stands first.
    std::vector<Product> products_;
    std::vector<std::pair<QString, QString>> sellers_;
    int tables_;
};

}  // namespace zeq
