#pragma once

#include "app/checkout/fiscal_receipt.h"
#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// The e-receipt of every sale that this till keeps, with the chosen one beside the list.
class EReceiptPage : public QWidget {
    Q_OBJECT
  public:
    explicit EReceiptPage(const Host& host, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<FiscalReceipt> receipts(const FiscalReceipt* last, const RowsWanted& wanted);

    const Host& host_;
    /// What was searched for last, and the sales whose receipts bear it.
    QString sought_;
    QStringList soughtSales_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq
