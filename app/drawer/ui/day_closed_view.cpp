#include "app/drawer/ui/day_closed_view.h"

#include "app/core/text.h"
#include "app/kit/kit_button.h"
#include "app/kit/notices.h"
#include "app/kit/pill.h"
#include "app/kit/scroll_box.h"
#include "app/kit/status_mark.h"
#include "app/kit/surface.h"
#include "app/printing/paper_painter.h"
#include "app/printing/ui/paper_view.h"

namespace zeq {

DayClosedView::DayClosedView(const DrawerDesk& desk, DrawerDayClose close, std::function<void()> done)
    : DrawerView(u"drawer-closed"_s, desk),
      close_(std::move(close)),
      done_(std::move(done)),
      status_(kitBadge({}, NoticeTone::plain, u"drawer-print-status"_s)),
      again_(new KitButton(u"drawer-print-again"_s, u"Дахин хэвлэх"_s)),
      leave_(new KitButton(u"drawer-done"_s, u"Гарах"_s)) {
    again_->setIcon(KitIconName::print);
    QWidget* paper = makePaper();
    QWidget* status = makeStatus();
    setPlaces({.left = {{paper, 1}}, .right = {{status, 1}}, .tall = {{paper, 1}, {status}}});
    refresh();
    flows_.start(print(), u"print the closed day"_s);
}

QWidget* DayClosedView::makePaper() {
    const Paper paper = dayClosePaper(desk().drawer.printOf(close_), {});
    const QSizeF size = QSizeF(paperSize(paper)) / paper.dotsPerUnit;
    auto* view = new PaperView(u"drawer-paper"_s, PaperFit::whole, size);
    view->setPaper(paper);
    auto* scroll = new ScrollBox(view);
    scroll->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    return scroll;
}

QWidget* DayClosedView::makeStatus() {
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
        .add(new StatusMark(StatusMarkKind::ok, KitIconName::check), 0, Qt::AlignHCenter)
        .add(title)
        .add(status_, 0, Qt::AlignHCenter)
        .space(6)
        .add(valueRow(u"Хураасан"_s, collected))
        .add(valueRow(u"Кассанд үлдээсэн"_s, kept))
        .stretch()
        .add(buttons_);
    return holder(all);
}

void DayClosedView::refresh() {
    using enum PrintState;
    const bool isPrinting = state_ == printing;
    const bool wantsPrint = state_ == failed || state_ == noPrinter;
    if (isPrinting) status_->setText(u"Хэвлэж байна"_s, NoticeTone::plain);
    if (state_ == printed) status_->setText(u"Хэвлэлээ"_s, NoticeTone::good);
    if (state_ == failed) status_->setText(u"Хэвлэж чадсангүй"_s, NoticeTone::care);
    if (state_ == noPrinter) status_->setText(u"Касс принтер алга"_s, NoticeTone::care);
    // The next step stands last.
    buttons_->setDirection(wantsPrint ? QBoxLayout::BottomToTop : QBoxLayout::TopToBottom);
    again_->setTone(wantsPrint ? KitButtonTone::primary : KitButtonTone::secondary);
    leave_->setTone(wantsPrint ? KitButtonTone::secondary : KitButtonTone::primary);
    again_->whenPressed(isPrinting ? Work() : Work([this] { return print(); }));
    leave_->whenPressed(isPrinting ? Work() : Work([this] {
        const auto signOut = desk().signOut;
        done_();
        if (signOut) signOut();
    }));
}

Task<> DayClosedView::print() {
    state_ = PrintState::printing;
    refresh();
    const auto printed = co_await desk().drawer.print(close_);
    state_ = !printed ? PrintState::noPrinter : *printed ? PrintState::printed : PrintState::failed;
    refresh();
    if (!printed) showNotice(this, u"Касс принтер алга"_s, {.isError = true});
    if (printed == false) showNotice(this, u"Хэвлэж чадсангүй"_s, {.isError = true});
}

}  // namespace zeq
