#pragma once

#include "app/reports/ui/charts/chart.h"

namespace zeq {

/// The positive values, largest first: five at most, the fifth being the sum of all others when there are
/// more.
std::vector<ChartValue> rankedBars(std::vector<ChartValue> items);

/// How a total splits into its largest parts: horizontal bars with their labels and values.
class TopBarsChart : public Chart {
    Q_OBJECT
  public:
    TopBarsChart(const QString& key, ChartFormat format);
    /// `whole`: what they are shares of; none: the largest fills the width.
    void setItems(std::vector<ChartValue> items, std::optional<qint64> whole = {});

    int partCount() const override { return static_cast<int>(bars_.size()); }
    Part part(int index) const override;

  protected:
    double ownHeight() const override { return partCount() * rowHeight(); }
    void paintChart(Canvas& canvas) override;

  private:
    double rowHeight() const;

    std::vector<ChartValue> bars_;
    std::optional<qint64> whole_;
};

}  // namespace zeq
