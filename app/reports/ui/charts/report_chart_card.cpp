/*
 * Stacks a title above a chart and gives both the card and the chart that title as their
 * accessible name.
 */
#include "app/reports/ui/charts/report_chart_card.h"

#include "app/kit/marks/label.h"

namespace zeq {

ReportChartCard::ReportChartCard(const QString& title, Chart* chart, Chart::Height height)
    : Surface(&SurfaceTheme::card, 22, &SurfaceTheme::shadowRaised) {
    setAccessibleName(title);
    chart->setAccessibleName(title);
    chart->setHeight(height);
    const bool fills = height == Chart::Height::filled;
    auto* all = column(this);
    all->insets(24).gap(16);
    all->add(new Label(title, {.size = 18, .weight = TextWeight::heavy}, {.lines = 2}))
        .add(chart, fills ? 1 : 0);
    // The room left over goes below the chart, which stays close under its title.
    if (!fills) all->stretch();
}

}  // namespace zeq
