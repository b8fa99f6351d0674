/*
 * Runs the screen of a report: tabs, periods, search and filters above the bodies of the tabs,
 * which are made when first opened and then only hidden or shown. User changes lead to `ask()`,
 * which brings the tools in line with what is chosen and tells the board what to show. The board's
 * content comes back through `showContent()`, to the tab it was asked for. Period and branch are
 * observables held outside the screen, so changes to them arrive through `refresh_`, wherever they
 * were made.
 */
#include "app/reports/ui/report_screen.h"

#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/drawer/drawer.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/stage.h"
#include "app/printing/printing.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

// Stands for the "all" option in a field. It is kept among the choices like another value, but
// `ask()` leaves it out of the request.
const QString anyValue = u"*"_s;
/// A little longer than the server's answers count as fresh.
constexpr auto reportsAgeIn = 32s;

// The branch is looked up by this id, so staff members have their own; with nobody signed in the
// id is empty.
QString readerOf(const Host& host) {
    const auto& person = *host.answer(SignedInStaffQuery{});
    return person ? person->staffId : QString();
}

}  // namespace

ReportScreen::ReportScreen(ReportsModule& reports, const ReportDefinition& report, QWidget* parent)
    : QWidget(parent),
      reports_(reports),
      report_(report),
      period_(reports.period(report.id)),
      branch_(reports.branch(readerOf(reports.host()))),
      tabBar_(new KitSegmentedChoice(u"report-tabs"_s)),
      periods_(new KitSegmentedChoice(u"report-periods"_s)),
      range_(new DateRangeField(u"report-range"_s, u"Эхлэх, дуусах өдрөө сонгоно уу"_s)),
      notice_(new KitMessageBanner(u"report-sign-in"_s)),
      tools_(new Wrap(12)),
      bodies_(column()),
      board_(reports, this),
      refresh_(this, [this] { ask(); }) {
    // Must come before `makeTools()`, which builds the tab bar from `tabs_`. Only pointers to the
    // definitions are kept, so these have to outlive the screen.
    for (const ReportTabDefinition& tab : report.tabs)
        tabs_.push_back({&tab});
    column(this)->gap(16).add(makeTools()).add(notice_).add(bodies_, 1);
    board_.content().watch(this, [this] { showContent(); });
    refresh_.watch(period_);
    refresh_.watch(branch_);
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] {
        if (tab().search) tab().search->focusAnew();
    });
    // Comes last, as it uses the tools, the bodies and the board. It needs a report with at least
    // one tab.
    openTab(0);
}

QWidget* ReportScreen::makeTools() {
    std::vector<ChoiceOption> options;
    for (const Tab& tab : tabs_)
        options.push_back({u"report-tab-"_s + tab.definition->slug, tab.definition->title});
    tabBar_->setOptions(options);
    tabBar_->whenChosen([this](int place) { openTab(place); });
    // A single tab leaves nothing to choose.
    setShown(tabBar_, tabs_.size() > 1);

    options.clear();
    for (const auto& each : namesOf<ReportPeriod>())
        options.push_back(
            {u"report-period-"_s + QString::fromUtf16(each.wire), QString::fromUtf16(each.label)});
    periods_->setOptions(options);
    // The place in the bar is taken as the enum's value, and `ask()` casts back the same way. This
    // holds only while `namesOf` lists the periods in the order of their values, from 0.
    periods_->whenChosen([this](int place) { period_.set({.preset = ReportPeriod(place)}); });
    range_->whenChanged([this](const DateRange& days) { period_.set({.preset = {}, .range = days}); });
    tools_->add(tabBar_).add(periods_).add(range_);
    return holder(tools_);
}

// The old tab is hidden before `open_` changes, because `tab()` goes by `open_`. A negative
// `open_` means that no tab has been opened yet.
void ReportScreen::openTab(int place) {
    if (open_ >= 0) showTools(tab(), false);
    open_ = place;
    tabBar_->setSelected(place);
    // Body and filters are made once, so a tab that is opened again keeps its search text and
    // choices.
    if (!tab().body) {
        makeBody(tab());
        makeFilters(tab());
    }
    showTools(tab(), true);
    // Another feature's page has days of its own.
    setShown(periods_, tab().view);
    setShown(range_, tab().view);
    ask();
}

void ReportScreen::showTools(Tab& tab, bool shown) {
    setShown(tab.body, shown);
    if (tab.search) setShown(tab.search, shown);
    for (OptionField* filter : tab.filters)
        setShown(filter, shown);
}

// `view` is set only for tabs the report fills itself. Another feature's page, or the note that it
// is missing, leaves it null, which hides the periods and makes `showContent()` pass the tab over.
void ReportScreen::makeBody(Tab& tab) {
    const ReportTabDefinition& definition = *tab.definition;
    if (!definition.pageId.isEmpty()) {
        const ModulePage* page = reports_.host().page(definition.pageId);
        tab.body = page ? page->make(nullptr)
                        : new KitEmptyState(u"report-page-missing"_s, {.title = u"Энэ хэсэг алга"_s});
    } else {
        // A pressed row is treated like a filter: its key becomes the choice named "close", and
        // the tab is asked for again with it.
        tab.body = tab.view =
            new ReportView(u"report-%1-%2"_s.arg(report_.id, definition.slug),
                           {.row = [this](const QString& key) { choose({.key = u"close"_s}, key); },
                            .printDay = [this](QString day) { return printDay(std::move(day)); }});
    }
    bodies_->add(tab.body, 1);
}

// The fields are made without options; `refreshFilters()` fills them at the next `ask()`. It pairs
// fields and filters by place, so the order of `tab.filters` must follow `filtersOf()`.
void ReportScreen::makeFilters(Tab& tab) {
    const ReportTabDefinition& definition = *tab.definition;
    if (!definition.searchHint.isEmpty()) {
        tab.search = new KitSearchField(u"report-search"_s, definition.searchHint);
        connect(tab.search, &KitTextField::textEdited, this,
                [this] { typing_.set(300ms, [this] { ask(); }); });
        tab.search->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
        tools_->add(tab.search);
    }
    for (const ReportFilter& filter : filtersOf(reports_, definition)) {
        auto* field = new OptionField(u"report-filter-%1-field"_s.arg(filter.key), {});
        field->setToolTip(filter.label);
        field->setAccessibleName(filter.label);
        // The filter is copied, as the list it comes from is gone after the loop.
        field->whenChosen([this, filter](const QString& value) { choose(filter, value); });
        tools_->add(field);
        tab.filters.push_back(field);
    }
}

void ReportScreen::refreshFilters(Tab& tab) {
    const auto filters = filtersOf(reports_, *tab.definition);
    // Its right was taken meanwhile: the field of the branches stands first.
    if (filters.size() < tab.filters.size()) {
        // Removing the first field puts the rest in step again: with fields for branch and cashier
        // and only the cashier's filter left, the cashier's field moves to place 0.
        delete tab.filters.front();
        tab.filters.erase(tab.filters.begin());
    }
    // The first other branch may have come since: the next opening has its field.
    if (filters.size() != tab.filters.size()) return;
    for (size_t i = 0; i < filters.size(); ++i) {
        const ReportFilter& filter = filters[i];
        std::vector<PickerOption> options = filter.options;
        // Put first, so it is also what a tab starts with when nothing has been chosen.
        if (!filter.allLabel.isEmpty())
            options.insert(options.begin(), {.value = anyValue, .label = filter.allLabel});
        // The shared branch goes over the tab's own choice, so a branch chosen in one tab holds in
        // the others.
        if (filter.isShared && !branch_->isEmpty()) tab.choices[filter.key] = *branch_;
        // Where something is always chosen, the first is until somebody chooses.
        if (!tab.choices.contains(filter.key) && !options.empty())
            tab.choices[filter.key] = options.front().value;
        tab.filters[i]->setOptions(std::move(options));
        tab.filters[i]->setSelected(tab.choices.value(filter.key));
    }
}

void ReportScreen::choose(const ReportFilter& filter, const QString& value) {
    tab().choices[filter.key] = value;
    // Must be set before `ask()`, or `refreshFilters()` would put the former branch back. "All" is
    // stored as "*", which isn't empty, so it carries over to other tabs too.
    if (filter.isShared) branch_.set(value);
    ask();
}

void ReportScreen::ask() {
    // The search text is read below, so a request still waiting for the typing to end would only
    // repeat this one.
    typing_.cancel();
    const ReportPeriodChoice& period = *period_;
    const DateRange days = period.days(today());
    // Days picked by hand have no preset, and -1 marks none of the periods.
    periods_->setSelected(period.preset ? int(*period.preset) : -1);
    range_->setRange(days);
    range_->setBounds({QDate(today().year() - 5, 1, 1), today()});
    // Has to run before the choices are read, since it fills in the first option where nothing was
    // chosen.
    refreshFilters(tab());
    ReportTab choice{
        .days = days,
    };
    if (tab().search) choice.search = normalizedText(tab().search->text());
    for (auto entry = tab().choices.begin(); entry != tab().choices.end(); ++entry) {
        if (entry.value() != anyValue) choice.choices.insert(entry.key(), entry.value());
    }
    // What follows sets the next refresh: 32 seconds on, or less when the day ends sooner. At
    // 23:59:50 it is ten seconds.
    board_.show(*tab().definition, std::move(choice));
    // Other tills sell, the line comes back, and today ends.
    again_.set(std::min<milliseconds>(reportsAgeIn, startOfDay(today().addDays(1)) - now()),
               [this] { refresh_.ask(); });
}

// Content is matched to its tab by the address of the definition, not by which tab is open. An
// answer that arrives after a change of tabs thus fills the hidden view it belongs to.
void ReportScreen::showContent() {
    const auto content = *board_.content();
    const auto shown =
        std::ranges::find_if(tabs_, [&](const Tab& tab) { return tab.definition == content->tab; });
    if (shown == tabs_.end() || !shown->view) return;
    shown->view->setContent(*content);
    shown->view->setWaiting(content->isWaiting);
    notice_->setText(content->notice, Tone::plain);
}

// The answer holds a value only when printing failed, so an empty one means success. `dayId` is
// taken by value and moved into the command, which lives in the coroutine while it waits.
Task<> ReportScreen::printDay(QString dayId) {
    PrintDrawerDayCommand print{.dayId = std::move(dayId)};
    const PrintAnswer problem = co_await reports_.host().carryOut(print);
    showNotice(this, problem ? notPrintedText(*problem) : u"Хэвлэлээ"_s, {.isError = problem.has_value()});
}

}  // namespace zeq
