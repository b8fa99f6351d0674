/*
 * Chooses which view of the business day stands on the page and swaps it. The step comes from
 * wish_, which the views' callbacks set around counting and closing, or else from whether a day is
 * open. Changes of the watched state, staff, printer and totals meet in refresh(), which makes a
 * new view for a new step and otherwise refreshes the present one.
 */
#include "app/drawer/ui/drawer_page.h"

#include "app/drawer/ui/day_closed_view.h"
#include "app/drawer/ui/day_count_view.h"
#include "app/drawer/ui/day_open_view.h"
#include "app/drawer/ui/day_view.h"

namespace zeq {

DrawerPage::DrawerPage(const DrawerDesk& desk, QWidget* parent)
    : QWidget(parent), desk_(desk), place_(column(this)), refresh_(this, [this] { refresh(); }) {
    refresh_.watch(desk.drawer.state());
    refresh_.watch(desk.host.answer(SignedInStaffQuery{}));
    refresh_.watch(desk.host.answer(ReceiptPrinterQuery{}));
}

void DrawerPage::showEvent(QShowEvent* event) {
    totals_ = desk_.drawer.totals().watch([this] { refresh_.ask(); });
    refresh();
    QWidget::showEvent(event);
}

void DrawerPage::hideEvent(QHideEvent* event) {
    totals_ = Watch();
    // Whoever comes back to a closed day wants the next one.
    if (wish_ == Step::closed) wish_ = Step::none;
    QWidget::hideEvent(event);
}

void DrawerPage::goTo(Step step) {
    wish_ = step;
    refresh_.ask();
}

void DrawerPage::refresh() {
    // A hidden page skips the work, and showEvent() catches up on it.
    if (!isVisible()) return;
    const bool isOpen = desk_.drawer.state()->openDay.has_value();
    // This is never none, while step_ starts as none, so the first refresh makes a view before
    // view_ is used.
    const Step step = wish_ != Step::none ? wish_ : isOpen ? Step::day : Step::open;
    if (step != step_)
        show(step);
    else
        view_->refresh();
    // Set anew by each refresh, as the views show today's date.
    midnight_.set(startOfDay(today().addDays(1)) - now(), [this] { refresh_.ask(); });
}

void DrawerPage::show(Step step) {
    if (view_) {
        view_->hide();
        // Deleted later, since a handler of this view may still be running.
        view_->deleteLater();
    }
    step_ = step;
    view_ = makeView(step);
    place_->add(view_, 1);
    view_->refresh();
}

DrawerView* DrawerPage::makeView(Step step) {
    switch (step) {
        case Step::day:
            return new DrawerDayView(desk_, [this] { goTo(Step::count); });
        case Step::count:
            return new DayCountView(desk_, {.back = [this] { goTo(Step::none); },
                                            .closed =
                                                [this](const DrawerDayClose& close) {
                                                    // Kept before goTo(), as makeView() hands closed_ to
                                                    // the next view.
                                                    closed_ = close;
                                                    goTo(Step::closed);
                                                }});
        case Step::closed:
            return new DayClosedView(desk_, closed_, [this] { goTo(Step::none); });
        default:
            return new DayOpenView(desk_);
    }
}

}  // namespace zeq
