#pragma once

#include "app/reports/ui/charts/chart.h"

namespace zeq {

/// A few parts of a whole as a ring, with a legend. The ring shows the positive values; the total in its
/// middle is net.
class DonutChart : public Chart {
    Q_OBJECT
  public:
    DonutChart(const QString& key, ChartFormat format);
    void setSlices(std::vector<ChartValue> slices);

    /// None when there is no total.
    int partCount() const override { return total_ > 0 ? static_cast<int>(slices_.size()) : 0; }
    Part part(int index) const override;

  protected:
    double ownHeight() const override;
    void paintChart(Canvas& canvas) override;

  private:
    double rowHeight() const;
    QRectF ring() const;
    /// The value and its share of the total.
    QString figures(const ChartValue& slice) const;

    std::vector<ChartValue> slices_;
    qint64 total_ = 0;
};

}  // namespace zeq
