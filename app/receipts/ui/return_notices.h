#pragma once

#include "app/receipts/returns.h"

namespace zeq {

/// Tells whoever works at the till which returns went on by themselves, what money is to be handed out, and
/// which corrected receipts nobody has got. It lives as long as the screen.
class ReturnNotices : public QObject {
    Q_OBJECT
  public:
    ReturnNotices(const Host& host, QWidget* screen);

  private:
    void tell();

    Observable<std::vector<SaleReturnRecord>>& resumed_;
    Observable<QStringList>& corrections_;
    QWidget* screen_;
    Refresh refresh_;
};

}  // namespace zeq
