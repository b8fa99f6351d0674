/*
 * Turns a section of a report into a widget, together with a function that later fills the same
 * widget from newer values. `std::visit` picks the overload of `PartMaker` for the section's type;
 * that builds the control and wraps its filling function with `part()`, which takes the type out
 * of the variant again. `makeReportPart()` calls the function once, so first and later values go
 * the same way. What an overload reads outside that function, such as keys, the kind of chart or
 * whether there is a button, stays as it was when the part was made.
 */
#include "app/core/literals.h"
#include "app/kit/cards/figure_strip.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/reports/ui/charts/column_chart.h"
#include "app/reports/ui/charts/donut_chart.h"
#include "app/reports/ui/charts/report_chart_card.h"
#include "app/reports/ui/charts/top_bars_chart.h"
#include "app/reports/ui/report_metrics.h"
#include "app/reports/ui/report_table.h"
#include "app/reports/ui/report_view.h"

namespace zeq {

namespace {

/// Makes the control of a section, with the function that gives it other values.
class PartMaker {
  public:
    // Keeps a reference to the presses, which is enough while the visit runs. A function that
    // outlives the maker must copy what it needs, as the headline does with `printDay`.
    PartMaker(const ReportPresses& presses, bool fills) : presses_(presses), fills_(fills) {}

    // Without keys there is nothing to tell which row was pressed, so no press is handed over.
    // This is decided by the first table.
    ReportPart operator()(const ReportTable& table) const {
        DataTableView* view = reportTable(table, table.keys.empty() ? nullptr : presses_.row);
        return part<ReportTable>(
            view, [view](const ReportTable& next) { fillReportTable(view, next); }, true);
    }
    ReportPart operator()(const ReportMetrics& metrics) const {
        // Compactness is fixed here; later metrics change only the figures.
        auto* group = new ReportMetricGroup(metrics.isCompact);
        return part<ReportMetrics>(group,
                                   [group](const ReportMetrics& next) { group->setMetrics(next.metrics); });
    }
    ReportPart operator()(const ReportStrip& strip) const {
        auto* figures = new FigureStrip(strip.key);
        return part<ReportStrip>(figures,
                                 [figures](const ReportStrip& next) { figures->setFigures(next.figures); });
    }
    ReportPart operator()(const ReportChart& chart) const {
        // What the chart writes may depend on its other values, such as their total.
        const auto format = std::make_shared<ChartFormat>(chart.format);
        // The chart keeps this function for good, while the format behind the shared pointer is
        // replaced with each new set of values.
        const ChartFormat write = [format](qint64 value) { return (*format)(value); };
        switch (chart.kind) {
            case ReportChart::Kind::bars: {
                auto* bars = new TopBarsChart(chart.key, write);
                return chartPart(chart, bars, format, [bars](const ReportChart& next) {
                    bars->setItems(next.values, next.whole);
                });
            }
            case ReportChart::Kind::ring: {
                auto* ring = new DonutChart(chart.key, write);
                return chartPart(chart, ring, format,
                                 [ring](const ReportChart& next) { ring->setSlices(next.values); });
            }
            case ReportChart::Kind::columns:
                break;
        }
        // Columns are made after the switch, so every path through the function returns a part.
        auto* columns = new ColumnChart(chart.key, write);
        return chartPart(chart, columns, format,
                         [columns](const ReportChart& next) { columns->setColumns(next.columns); });
    }
    // The print button exists only if the first headline names a day. Later headlines can change
    // the day or take it away, but not add a button.
    ReportPart operator()(const ReportHeadline& headline) const {
        auto* hero = new KitListHero(headline.key, headline.title);
        PanelPrimaryAction* print = nullptr;
        if (headline.printsDay) {
            print = new PanelPrimaryAction(u"day-close-print"_s, u"Дахин хэвлэх"_s, KitIconName::print);
            hero->setAction(print);
        }
        // The press is copied into the function, because `presses_` belongs to the maker and the
        // function is called again long after.
        return part<ReportHeadline>(
            hero, [hero, print, call = presses_.printDay](const ReportHeadline& next) {
                hero->setTitle(next.title);
                hero->setFigure({.value = next.value, .key = next.key + u"-value"_s});
                hero->setFacts(next.lines);
                if (!print) return;
                const QString day = next.printsDay.value_or(QString());
                // Set anew each time, since the day is caught by value. With an empty day the
                // button gets an empty `Work`, so the day shown before can't be printed by
                // mistake.
                print->whenPressed(day.isEmpty() ? Work() : Work([call, day] { return call(day); }));
            });
    }
    ReportPart operator()(const ReportTitle& title) const {
        auto* label = new Label(title.text, {.size = 18, .weight = TextWeight::heavy});
        return part<ReportTitle>(label, [label](const ReportTitle& next) { label->setText(next.text); });
    }
    ReportPart operator()(const ReportNote& note) const {
        auto* label = paragraph(note.text, {.size = 16, .colour = &AppColors::mutedText});
        label->setObjectName(u"report-tab-disabled"_s);
        return part<ReportNote>(label, [label](const ReportNote& next) { label->setText(next.text); });
    }
    // Defined further down, behind `showLines()`, which it calls.
    ReportPart operator()(const ReportStatement& statement) const;

  private:
    // `Section` has to be named by the caller, as nothing in the arguments tells it. A part
    // accepts only sections of its own type: `std::get` throws `std::bad_variant_access` for
    // another.
    template <class Section, class Show>
    static ReportPart part(QWidget* widget, Show show, bool grows = false) {
        return {widget, [show](const ReportSection& next) { show(std::get<Section>(next)); }, grows};
    }
    template <class Show>
    ReportPart chartPart(const ReportChart& chart, Chart* control, const std::shared_ptr<ChartFormat>& format,
                         Show show) const {
        // The format is replaced before the values are shown, or the chart could write new values
        // with the format of the old ones. `format` is the same pointer the chart's own writing
        // function holds.
        const auto give = [format, show](const ReportChart& next) {
            *format = next.format;
            show(next);
        };
        // A few bars would leave most of the usual height empty.
        const Chart::Height height = fills_                                  ? Chart::Height::filled
                                     : chart.kind == ReportChart::Kind::bars ? Chart::Height::own
                                                                             : Chart::Height::usual;
        // Filling goes before the kind of chart: bars too take the whole height when `fills_` is
        // set, and the part then grows as well.
        return part<ReportChart>(new ReportChartCard(chart.title, control, height), give, fills_);
    }

    const ReportPresses& presses_;
    bool fills_;
};

// Lines with a tone get their value as a badge, the others get none. Badges are set in a second
// pass because `setTrailing()` names its row by label, and the rows come with `setFacts()`.
void showLines(FactList* list, const std::vector<ReportStatement::Line>& lines) {
    std::vector<FactRow> facts;
    for (const auto& line : lines)
        facts.push_back({line.label, line.value});
    list->setFacts(facts);
    for (const auto& line : lines)
        list->setTrailing(line.label, line.tone != Tone::none ? kitBadge(line.value, line.tone) : nullptr);
}

// Builds the controls empty and leaves the texts to the function returned, apart from the key,
// which is set once.
ReportPart PartMaker::operator()(const ReportStatement& statement) const {
    // Beside the badge large texts have little room.
    auto* title = new Label({}, {.size = 18, .weight = TextWeight::heavy}, {.fit = TextFit::shrink});
    auto* subtitle = new Label({}, {.size = 13, .colour = &AppColors::mutedText}, {.lines = 2});
    auto* badge = kitBadge({}, Tone::plain, u"day-close-gap"_s);
    auto* more = new Label({}, {.size = 16, .weight = TextWeight::bold});
    auto *lines = new FactList(u"day-close"_s), *moreLines = new FactList(u"day-close"_s);
    auto* head = row();
    head->gap(12).add(title, 1).add(badge);
    auto* all = new QWidget;
    all->setObjectName(statement.key);
    column(all)->add(head).add(subtitle).space(8).add(lines).space(16).add(more).space(8).add(moreLines);
    // Copies only pointers to the controls. They live inside `all`, so the function must not be
    // called once that widget is gone.
    return part<ReportStatement>(all, [=](const ReportStatement& next) {
        title->setText(next.title);
        subtitle->setText(next.subtitle);
        badge->setText(next.badge.text, next.badge.tone);
        // Without a text the badge is hidden, so no empty pill stands beside the title.
        setShown(badge, !next.badge.text.isEmpty());
        showLines(lines, next.lines);
        more->setText(next.linesTitle);
        showLines(moreLines, next.moreLines);
    });
}

}  // namespace

// The section is shown before the part is returned, so the caller gets a filled widget and needs
// `show` only for later values.
ReportPart makeReportPart(const ReportSection& section, const ReportPresses& presses, bool fills) {
    ReportPart part = std::visit(PartMaker(presses, fills), section);
    part.show(section);
    return part;
}

}  // namespace zeq
