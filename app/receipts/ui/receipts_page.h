#pragma once

#include "app/kit/tables/record_list_page.h"
#include "app/receipts/receipt_rows.h"

namespace zeq {

/// The sales that this till has kept, with the chosen one beside the list.
class ReceiptsPage : public QWidget {
    Q_OBJECT
  public:
    explicit ReceiptsPage(const Host& host, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<KeptSaleRow> rowsBehind(const KeptSaleRow* last, const RowsWanted& wanted) const;

    const Host& host_;
    RecordListPage* list_;
    Refresh refresh_;
};

/// The same in a window over a selling screen: for the customer who comes back.
Task<> showReceipts(const QWidget* from, const Host& host);

}  // namespace zeq
