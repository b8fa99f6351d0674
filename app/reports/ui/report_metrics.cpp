/*
 * Shows the headline figures of a report as cards, with the lesser figures as lines below the main
 * one. The group cuts the flat list of metrics into runs and hands one to each card; the card
 * keeps the first for itself and gives the rest to its lines. Widgets are reused by position:
 * surplus ones are deleted from the end, missing ones are added, and then all get their values.
 * Object names are therefore set along with the values, not when a widget is made.
 */
#include "app/reports/ui/report_metrics.h"

#include "app/core/dots.h"
#include "app/core/literals.h"
#include "app/kit/layout/tile_grid.h"
#include "app/kit/marks/label.h"

namespace zeq {

namespace {

QString keyOf(const ReportMetric& metric) {
    return u"statement-"_s + metric.id;
}

/// The pointer rests on the card, not on its texts.
Label* text(const TextRole& role, TextPlace place = {}) {
    auto* label = new Label({}, role, place);
    label->setAttribute(Qt::WA_TransparentForMouseEvents);
    return label;
}

const TextRole smallText{.size = 13, .colour = &AppColors::mutedText};

}  // namespace

ReportMetricLine::ReportMetricLine()
    : Surface(QColor(), 0),
      label_(text(smallText, {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 2})),
      value_(
          text({.size = 13, .colour = &AppColors::mutedText, .tabular = true}, {.fit = TextFit::overflow})) {
    // The label takes the spare width and may wrap to a second line; the value takes no share of
    // it.
    row(this)->gap(8).add(label_, 1, Qt::AlignTop).add(value_, 0, Qt::AlignTop);
}

void ReportMetricLine::setMetric(const ReportMetric& metric) {
    setObjectName(keyOf(metric));
    value_->setObjectName(keyOf(metric) + u"-value"_s);
    label_->setText(withDots({metric.label, metric.detail}));
    value_->setText(metric.value);
    setAccessibleName(label_->text());
    setToolTip(metric.explanation);
    // Without a text of its own, the card's shows.
    setAttribute(Qt::WA_TransparentForMouseEvents, metric.explanation.isEmpty());
}

ReportMetricCard::ReportMetricCard(bool compact)
    : Surface(&SurfaceTheme::card, 16),
      label_(
          text({.colour = &AppColors::mutedText}, {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 2})),
      value_(text({.size = compact ? 16 : 24,
                   .weight = TextWeight::bold,
                   .colour = &AppColors::accentText,
                   .tabular = true},
                  {.fit = TextFit::shrink})),
      detail_(text(smallText)),
      below_(column()) {
    below_->gap(6);
    // The stretch lies above the value, so in a card taller than its contents the spare height
    // goes there and the value stays low, next to its detail and lines.
    column(this)
        ->insets(14, compact ? 8 : 12)
        .add(label_)
        .space(compact ? 2 : 6)
        .stretch()
        .add(value_)
        .add(detail_)
        .add(below_);
}

// Needs at least one metric: `front()` has no meaning for an empty list, and the count below would
// wrap around. `ReportMetricGroup` makes no empty groups.
void ReportMetricCard::setMetrics(const std::vector<ReportMetric>& metrics) {
    const ReportMetric& main = metrics.front();
    setObjectName(keyOf(main));
    value_->setObjectName(keyOf(main) + u"-value"_s);
    label_->setText(main.label);
    value_->setText(main.value);
    detail_->setText(main.detail);
    setShown(detail_, !main.detail.isEmpty());
    setAccessibleName(main.label + u' ' + main.value);
    // Trimming removes the line break that is left over when the explanation or the detail is
    // empty.
    setToolTip((main.explanation + u'\n' + main.detail).trimmed());
    // Gives a function of the theme and not a finished colour, so the mix is worked out from
    // whichever theme it is called with. `from` chooses the surface colour to start with.
    const auto towardsAccent = [](QColor SurfaceTheme::*from, double share) {
        return [from, share](const AppTheme& theme) {
            return mixed(theme.surface.*from, theme.surface.accent, share);
        };
    };
    setColour(towardsAccent(&SurfaceTheme::card, main.highlighted ? 0.08 : 0));
    setOutline(towardsAccent(&SurfaceTheme::outline, main.highlighted ? 0.35 : 0));

    // The main figure has no line: four metrics make three lines.
    const size_t count = metrics.size() - 1;
    while (lines_.size() > count) {
        // Deleting the widget also takes it out of its parent and layout; the pointer must leave
        // the vector with it.
        delete lines_.back();
        lines_.pop_back();
    }
    while (lines_.size() < count) {
        lines_.push_back(new ReportMetricLine);
        below_->add(lines_.back());
    }
    below_->insets(0, count ? 6 : 0, 0, 0);
    for (size_t i = 0; i < count; ++i)
        lines_[i]->setMetric(metrics[i + 1]);
}

ReportMetricGroup::ReportMetricGroup(bool compact, QWidget* parent) : QWidget(parent), compact_(compact) {
    // Becomes the layout of this widget, which `setMetrics()` reaches through `layout()`.
    new TileGrid({.leastHeight = compact ? 0.0 : 124.0}, this);
}

// Levels 0, 1, 1, 0, 1 make two cards, one of three figures and one of two. The first figure opens
// a group whatever its level, so `groups.back()` exists. An empty list removes the cards.
void ReportMetricGroup::setMetrics(const std::vector<ReportMetric>& metrics) {
    std::vector<std::vector<ReportMetric>> groups;
    for (const ReportMetric& metric : metrics) {
        if (metric.level == 0 || groups.empty()) groups.emplace_back();
        groups.back().push_back(metric);
    }
    while (cards_.size() > groups.size()) {
        delete cards_.back();
        cards_.pop_back();
    }
    while (cards_.size() < groups.size()) {
        cards_.push_back(new ReportMetricCard(compact_));
        layout()->addWidget(cards_.back());
    }
    for (size_t i = 0; i < groups.size(); ++i)
        cards_[i]->setMetrics(groups[i]);
}

}  // namespace zeq
