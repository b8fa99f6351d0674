#pragma once

#include "app/counts/stock_count_sheet.h"
#include "app/kit/marks/progress.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/side_list.h"

namespace zeq {

class Label;

/// How far a count has come, or how it ended.
class CountProgressCard : public KitCard {
    Q_OBJECT
  public:
    explicit CountProgressCard(QWidget* parent = nullptr);
    void setCount(const StockCount& count, const StockCountSummary& summary);

  private:
    TonedTile* mark_;
    Label* title_;
    Label* period_;
    Label* progress_;
    QWidget* open_;
    PercentBar* bar_;
};

/// What was counted, what is missing and what is too much.
std::vector<FactRow> countFigures(const StockCountSummary& summary);

/// Who counts, and what they counted that belongs to no product.
class CountCountersCard : public KitCard {
    Q_OBJECT
  public:
    /// `invite`: null when the count is over.
    explicit CountCountersCard(QWidget* invite, QWidget* parent = nullptr);
    void setSheet(const StockCount& count, const StockCountSheet* sheet);

  private:
    KitSideList* devices_;
    RowTile* unknown_;
};

std::vector<SideListItem> countingDeviceRows(const StockCount& count, const StockCountSheet* sheet);

/// "Агуулах · 2026/05/01".
QString countPlaceAndDay(const StockCount& count);

}  // namespace zeq
