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
    std::vector<SaleReturnRecord> returnsBehind(const SaleReturnRecord* last, const RowsWanted& wanted);

    /// What came back of the sale whose receipt is searched for by its code or its number.
    std::vector<SaleReturnRecord> returnsOfReceipt(const QString& code);

    const Host& host_;
    /// The code that was searched for last, and its sales.
    QString code_;
    QStringList codeSales_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq
