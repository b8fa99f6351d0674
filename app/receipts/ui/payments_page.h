#pragma once

#include "app/kit/tables/record_list_page.h"
#include "app/receipts/payment_list.h"

namespace zeq {

/// All money that came or went at this till, so that nobody takes it twice.
class PaymentsPage : public QWidget {
    Q_OBJECT
  public:
    explicit PaymentsPage(const Host& host, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<PaymentListRow> rowsBehind(const PaymentListRow* last, const RowsWanted& wanted) const;

    const Host& host_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq
