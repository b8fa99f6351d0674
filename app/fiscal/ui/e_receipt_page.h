#pragma once

#include "app/core/observable.h"
#include "app/fiscal/ui/e_receipt_detail.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/tables/data_table_view.h"
#include "app/kit/tables/list_toolbar.h"

namespace zeq {

/// The e-receipt of every sale that this till keeps, with the chosen one beside the list.
class EReceiptPage : public QWidget {
    Q_OBJECT
  public:
    explicit EReceiptPage(const Host& host, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent*) override { showSelected(); }

  private:
    /// In portions, newest first: the page answers meanwhile.
    Task<> loadSales();
    void refreshRows();
    void search();
    void showResult();
    void showSelected();
    Task<> open(QString id);
    const FiscalReceipt* rowOf(const QString& id) const;

    const Host& host_;
    /// Without what their filings tell.
    std::vector<FiscalReceipt> sales_;
    int read_ = 0;
    bool isLoading_ = false;
    RowList rows_;
    std::shared_ptr<ListFilterState> filters_;
    KitSearchField* search_;
    FilterSummary* summary_;
    DataTableView* table_;
    QWidget *empty_, *side_;
    EReceiptDetail* detail_;
    QString selected_;
    Refresh refresh_;
    Action action_;
    Flows flows_;
};

}  // namespace zeq
