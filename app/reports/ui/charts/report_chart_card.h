#pragma once

#include "app/kit/layout/surface.h"
#include "app/reports/ui/charts/chart.h"

namespace zeq {

/// One chart with its title. A filling card gives the chart all the height that it gets itself.
class ReportChartCard : public Surface {
    Q_OBJECT
  public:
    ReportChartCard(const QString& title, Chart* chart, bool fills = false);
};

}  // namespace zeq
