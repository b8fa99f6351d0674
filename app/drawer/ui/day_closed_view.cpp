/*
 * Shows the paper of a closed day beside its sums and prints it at once. print() moves state_ from
 * printing to one of three outcomes and calls refresh() before and after the wait; refresh() turns
 * the state into the status text, the look of the buttons and their order. When nothing could be
 * printed, printing again becomes the next step, but the person can leave either way once the
 * attempt is over.
 */
#include "app/drawer/ui/day_closed_view.h"

#include "app/core/text.h"
#include "app/kit/brand/brand_marks.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/pill.h"
#include "app/kit/marks/status_mark.h"
#include "app/kit/overlays/notices.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

DayClosedView::DayClosedView(const DrawerDesk& desk, DrawerDayClose close, std::function<void()> done)
    : DrawerView(u"drawer-closed"_s, desk),
      close_(std::move(close)),
      done_(std::move(done)),
      status_(kitBadge({}, Tone::plain, u"drawer-print-status"_s)),
      again_(new KitButton(u"drawer-print-again"_s, u"Дахин хэвлэх"_s, KitButtonTone::secondary)),
      leave_(new KitButton(u"drawer-done"_s, u"Гарах"_s)) {
    again_->setIcon(KitIconName::print);
    again_->whenPressed([this] { return print(); });
    leave_->whenPressed([this] {
        // Copied first, so that it can still be called if done_() takes this view away.
        const auto signOut = this->desk().signOut;
        done_();
        if (signOut) signOut();
    });
    QWidget* paper = makePaper();
    QWidget* status = makeStatus();
    setPlaces({.left = {{paper, 1}}, .right = {{status, 1}}, .tall = {{paper, 1}, {status}}});
    // Comes last, because refresh() inside print() needs the buttons that makeStatus() builds.
    flows_.start(print(), u"print the closed day"_s);
}

QWidget* DayClosedView::makePaper() {
    auto* view = new PaperView(u"drawer-paper"_s, PaperFit::actual, {320, 400});
    // The same close_ goes to the printer, so the screen and the print start from the same
    // figures.
    view->setPaper(dayClosePaper(desk().drawer.printOf(close_), {}));
    auto* scroll = new ScrollBox(view);
    scroll->takeRest();
    return scroll;
}

QWidget* DayClosedView::makeStatus() {
    // The sums are filled in once, as close_ doesn't change after the constructor; refresh()
    // leaves them alone.
    auto* collected = figureLabel(u"drawer-collected"_s);
    collected->setText(formatMoney(close_.collected()));
    auto* kept = figureLabel(u"drawer-kept"_s);
    kept->setText(formatMoney(close_.keep));
    auto* title = new Label(u"Өдөр хаагдлаа"_s, {.size = 24, .weight = TextWeight::heavy, .lineHeight = 1.3},
                            {.alignment = Qt::AlignCenter});
    buttons_ = column();
    buttons_->gap(12).add(again_).add(leave_);
    auto* all = column();
    all->gap(14)
        .stretch()
        .add(new SuccessSeal(u"drawer-seal"_s, 64), 0, Qt::AlignHCenter)
        .add(title)
        .add(status_, 0, Qt::AlignHCenter)
        .space(6)
        .add(valueRow(u"Хураасан"_s, collected))
        .add(valueRow(u"Кассанд үлдээсэн"_s, kept))
        .stretch()
        .add(buttons_);
    return holder(all);
}

QString DayClosedView::textOf(PrintState state) {
    switch (state) {
        case PrintState::printing:
            return u"Хэвлэж байна"_s;
        case PrintState::printed:
            return u"Хэвлэлээ"_s;
        case PrintState::failed:
            return u"Хэвлэж чадсангүй"_s;
        case PrintState::noPrinter:
            break;
    }
    // noPrinter breaks out of the switch to get its text here.
    return u"Касс принтер алга"_s;
}

void DayClosedView::refresh() {
    using enum PrintState;
    const bool isPrinting = state_ == printing;
    const bool wantsPrint = state_ == failed || state_ == noPrinter;
    const Tone tone = isPrinting ? Tone::plain : wantsPrint ? Tone::care : Tone::good;
    status_->setText(textOf(state_), tone);
    again_->setBusy(isPrinting);
    leave_->setEnabled(!isPrinting);
    // No button moves away under a finger before the outcome is known. The next step stands last.
    if (isPrinting) return;
    // again_ was added before leave_: from top to bottom leave_ stands last, from bottom to top
    // again_ does.
    buttons_->setDirection(wantsPrint ? QBoxLayout::BottomToTop : QBoxLayout::TopToBottom);
    again_->setTone(wantsPrint ? KitButtonTone::primary : KitButtonTone::secondary);
    leave_->setTone(wantsPrint ? KitButtonTone::secondary : KitButtonTone::primary);
}

Task<> DayClosedView::print() {
    state_ = PrintState::printing;
    refresh();
    const PrintAnswer problem = co_await desk().drawer.print(close_);
    // No problem means printed; a missing printer keeps a state of its own, and any other problem
    // counts as failed.
    state_ = !problem                             ? PrintState::printed
             : problem == PrintProblem::noPrinter ? PrintState::noPrinter
                                                  : PrintState::failed;
    refresh();
    // Only the failed state reads *problem, and it is set only when there is one.
    showNotice(this, state_ == PrintState::failed ? notPrintedText(*problem) : textOf(state_),
               {.isError = problem.has_value()});
}

}  // namespace zeq
