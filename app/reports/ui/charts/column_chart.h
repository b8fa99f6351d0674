#pragma once

#include "app/reports/ui/charts/chart.h"
#include "app/reports/ui/charts/column_axis.h"

namespace zeq {

/// A period's values as columns, the highest one highlighted.
class ColumnChart : public Chart {
    Q_OBJECT
  public:
    ColumnChart(const QString& key, ChartFormat format);
    void setColumns(std::vector<ColumnChartBar> columns);

    /// None when nothing was sold.
    int partCount() const override { return most_ > 0 ? static_cast<int>(columns_.size()) : 0; }
    Part part(int index) const override;
    int partAt(QPointF place) const override;

  protected:
    double ownHeight() const override { return heightAround() + 180; }
    double lowestHeight() const override { return heightAround() + 60; }
    void paintChart(Canvas& canvas) override;
    QRectF tipBox(int index) const override;

  private:
    /// Of the rows of text above and below the columns.
    double textRow() const;
    double heightAround() const { return 2 * textRow() + 4; }
    QRectF plot() const;
    QRectF column(int index, QRectF plot) const;
    void paintColumn(Canvas& canvas, int index, QRectF plot) const;
    void paintTexts(Canvas& canvas, QRectF plot) const;

    std::vector<ColumnChartBar> columns_;
    qint64 most_ = 0;
    int peak_ = 0;
};

}  // namespace zeq
