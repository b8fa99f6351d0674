#pragma once

#include "app/fiscal/fiscal_module.h"
#include "app/receipts/returns.h"

namespace zeq {

/// Tells whoever works at the till which returns went on by themselves, what money is to be handed out, and
/// which new receipts a customer may not have got. It lives as long as the screen.
class ReturnNotices : public QObject {
    Q_OBJECT
  public:
    ReturnNotices(const Host& host, QWidget* screen);

  private:
    void tell();
    void tellReturn(const SaleReturnRecord& record);

    const Host& host_;
    Observable<std::vector<SaleReturnRecord>>& resumed_;
    Observable<std::vector<UntoldCorrection>>& corrections_;
    QWidget* screen_;
    Refresh refresh_;
};

}  // namespace zeq
