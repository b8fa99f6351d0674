#include "app/reports/ui/charts/report_chart_card.h"

#include "app/kit/marks/label.h"

namespace zeq {

ReportChartCard::ReportChartCard(const QString& title, Chart* chart, bool fills)
    : Surface(&SurfaceTheme::card, 22, &SurfaceTheme::shadowRaised) {
    setAccessibleName(title);
    chart->setAccessibleName(title);
    chart->setHeight(fills ? Chart::Height::filled : Chart::Height::usual);
    auto* all = column(this);
    all->insets(24).gap(16);
    all->add(new Label(title, {.size = 18, .weight = TextWeight::heavy})).add(chart, fills ? 1 : 0);
    if (!fills) all->stretch();
}

}  // namespace zeq
