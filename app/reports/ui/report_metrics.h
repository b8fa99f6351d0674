#pragma once

#include "app/kit/layout/surface.h"
#include "app/reports/report_values.h"

namespace zeq {

class Label;

/// A figure below the main one of its card.
class ReportMetricLine : public Surface {
    Q_OBJECT
  public:
    ReportMetricLine();
    void setMetric(const ReportMetric& metric);

  private:
    Label* label_;
    Label* value_;
};

/// A headline figure with those that belong to it.
class ReportMetricCard : public Surface {
    Q_OBJECT
  public:
    explicit ReportMetricCard(bool compact);
    /// The first is the main one.
    void setMetrics(const std::vector<ReportMetric>& metrics);

  private:
    Label* label_;
    Label* value_;
    Label* detail_;
    Box* below_;
    std::vector<ReportMetricLine*> lines_;
};

/// The headline figures of a report as cards. Keys are "statement-" and the figure's id, those of values end
/// in "-value".
class ReportMetricGroup : public QWidget {
    Q_OBJECT
  public:
    explicit ReportMetricGroup(bool compact = false, QWidget* parent = nullptr);
    /// Cards that stand are written anew.
    void setMetrics(const std::vector<ReportMetric>& metrics);

  private:
    bool compact_;
    std::vector<ReportMetricCard*> cards_;
};

}  // namespace zeq
