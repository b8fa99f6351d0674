#pragma once

#include "app/receipts/returns.h"

namespace zeq {

/// Tells whoever works at the till which returns went on by themselves, and what money is to be handed out.
/// It lives as long as the screen.
class ReturnNotices : public QObject {
    Q_OBJECT
  public:
    ReturnNotices(const Host& host, QWidget* screen);

  private:
    void tell();

    Observable<std::vector<SaleReturnRecord>>& resumed_;
    QWidget* screen_;
    Refresh refresh_;
};

}  // namespace zeq
