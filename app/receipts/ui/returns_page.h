#pragma once

#include "app/kit/tables/record_list_page.h"
#include "app/receipts/returns.h"

namespace zeq {

/// The finished returns of this till, with the chosen one beside the list, and the way to a new one.
class ReturnsPage : public QWidget {
    Q_OBJECT
  public:
    explicit ReturnsPage(const Host& host, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<SaleReturnRecord> returnsBehind(const SaleReturnRecord* last, const RowsWanted& wanted) const;

    const Host& host_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq
