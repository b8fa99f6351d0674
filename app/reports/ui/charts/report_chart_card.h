#pragma once

#include "app/kit/layout/surface.h"
#include "app/reports/ui/charts/chart.h"

namespace zeq {

/// One chart with its title.
class ReportChartCard : public Surface {
    Q_OBJECT
  public:
    ReportChartCard(const QString& title, Chart* chart, Chart::Height height);
};

}  // namespace zeq
