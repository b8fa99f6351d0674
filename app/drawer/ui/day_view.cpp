/*
 * Shows the running business day: who opened it and when, its opening cash, the cash moves and the
 * count of receipts, with buttons to move cash, open the drawer and go on to the close. refresh()
 * writes the state into the controls and leaves the list to refreshMoves(), which rebuilds rows
 * from the first changed move on. moveCash() doesn't touch the controls itself: it hands the move
 * to the drawer module, whose state DrawerPage watches in order to refresh the view.
 */
#include "app/drawer/ui/day_view.h"

#include "app/core/date_range.h"
#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/drawer/ui/cash_move_dialog.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/overlays/notices.h"
#include "app/printing/printing.h"
#include "app/server/staff_access.h"

namespace zeq {

namespace {

QColor incomeInk(const AppTheme& theme) {
    return theme.colours.successText;
}

// A fact is read and not pressed, so it takes no keyboard focus.
RowTile* factRow(const QString& key, KitIconName icon) {
    auto* tile = new RowTile(key, rowStyles::timeline, {.mark = {.icon = icon, .size = 40}});
    tile->setFocusPolicy(Qt::NoFocus);
    return tile;
}

// `place` is the index in the list and goes into the object names, such as drawer-move-0 and
// drawer-move-0-amount, so a row fits only the place it was made for.
RowTile* moveRow(int place, const DrawerDay& day, const DrawerCashMove& move) {
    RowStyle style = rowStyles::timeline;
    // A note is never cut.
    style.titleLines = 6;
    // The sign picks the look: −5 000 gets a minus, the pink tone and "− 5 000 ₮", and 5 000 a
    // plus, the green tone and "+ 5 000 ₮". Zero keeps the wallet and has an empty amount.
    const Tugriks cash = move.cash();
    const bool isOut = cash < Tugriks();
    // What the terminal or the bank has, and a deposit that is kept, move no cash: the note has the sum.
    RowMark mark{.icon = KitIconName::wallet, .size = 40};
    if (!cash.isZero()) {
        mark.icon = isOut ? KitIconName::minus : KitIconName::plus;
        mark.tone = isOut ? &SurfaceTheme::tonePink : &SurfaceTheme::toneGreen;
    }
    const QString key = u"drawer-move-%1"_s.arg(place);
    auto* tile = new RowTile(
        key, style,
        {.title = moveText(move), .subtitle = withDots({moveTime(day, move), move.by}), .mark = mark});
    tile->setFocusPolicy(Qt::NoFocus);
    auto* amount = figureLabel(key + u"-amount"_s, 16, isOut ? expenseInk : incomeInk);
    amount->setText(cash.isZero() ? QString() : signedMoney(cash));
    tile->addTrailing(amount);
    return tile;
}

}  // namespace

DrawerDayView::DrawerDayView(const DrawerDesk& desk, Work close)
    : DrawerView(u"drawer-today"_s, desk),
      oldDay_(new KitMessageBanner(u"drawer-old-day"_s)),
      title_(sectionTitle({}, u"drawer-day-title"_s)),
      opened_(factRow(u"drawer-opened"_s, KitIconName::today)),
      opening_(factRow(u"drawer-opening"_s, KitIconName::cash)),
      putIn_(new KitIconButton(u"drawer-put-in"_s, KitIconName::plus, u"Мөнгө оруулах"_s)),
      takeOut_(new KitIconButton(u"drawer-take-out"_s, KitIconName::minus, u"Мөнгө гаргах"_s)),
      kick_(new KitIconButton(u"drawer-kick"_s, KitIconName::cashDrawer, u"Касс нээх"_s,
                              KitIconButtonStyle::raised, 48)),
      sales_(new KitListHero(u"drawer-sales"_s, u"Борлуулалт"_s)),
      closeDay_(new PanelPrimaryAction(u"drawer-close-day"_s, u"Өдөр хаах"_s, KitIconName::lock)),
      movesCard_(makeMoves()) {
    sales_->setAction(closeDay_);
    putIn_->whenPressed([this] { return moveCash(false); });
    takeOut_->whenPressed([this] { return moveCash(true); });
    kick_->whenPressed([this] { return openDrawer(); });
    closeDay_->whenPressed(std::move(close));
    // The tall column leaves out title_, which then stays behind in the hidden right panel.
    setPlaces({.left = {{movesCard_, 1}},
               .right = {{oldDay_}, {title_}, {opened_}, {opening_}, {nullptr, 1}, {kick_}, {sales_}},
               .tall = {{oldDay_}, {opened_}, {opening_}, {movesCard_, 1}, {kick_}, {sales_}}});
}

QWidget* DrawerDayView::makeMoves() {
    moveRows_ = column();
    moveRows_->gap(4);
    auto* none = column();
    none->stretch()
        .add(new Label(u"Одоогоор байхгүй"_s, {.size = 15, .colour = &SurfaceTheme::inkMuted},
                       {.alignment = Qt::AlignCenter}))
        .stretch();
    // This and the scroll box share one place in the card; refreshMoves() shows one of them at a
    // time.
    noMoves_ = holder(none);
    auto* rows = column();
    rows->add(moveRows_).stretch();
    auto* scroll = new ScrollBox(holder(rows));
    // refreshMoves() finds the box by this name, so the two have to change together.
    scroll->setObjectName(u"drawer-moves"_s);
    scroll->setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
    auto* buttons = row();
    buttons->gap(12).add(putIn_, 1).add(takeOut_, 1);
    auto* card = new KitCard;
    column(card)
        ->insets(18)
        .gap(12)
        .add(sectionTitle(u"Мөнгө оруулсан, гаргасан"_s))
        .add(noMoves_, 1)
        .add(scroll, 1)
        .add(buttons);
    return card;
}

void DrawerDayView::refresh() {
    const DrawerState& state = *desk().drawer.state();
    // DrawerView also calls this on a change of look, without asking whether a day is open.
    // Without one the controls keep what they had.
    if (!state.openDay) return;
    const DrawerDay& day = *state.openDay;
    const QString leftOpen = leftOpenText(day);
    oldDay_->setText(leftOpen, Tone::care);
    // With a warning text and a known opening time the title names the business day of the
    // opening. Otherwise it has today's date, even if the warning stands but the time is missing.
    title_->setText(leftOpen.isEmpty() || !day.openedAt
                        ? dayWithWeekday(today())
                        : formatSlashDate(businessDay(*day.openedAt)) + u"-ны өдөр"_s);

    // The content is read, changed and put back, so the mark given by factRow() stays.
    RowContent opened = opened_->content();
    opened.title = withDots({u"Нээсэн"_s, day.openedBy});
    opened.value = day.openedAt ? clockSeenFrom(today(), *day.openedAt) : u"—"_s;
    opened_->setContent(opened);
    RowContent opening = opening_->content();
    opening.title = u"Эхний бэлэн · Өглөө"_s;
    opening.value = formatMoney(day.openingCash);
    opening_->setContent(opening);

    const DrawerDayTotals& totals = *desk().drawer.totals();
    sales_->setFigure({.value = u"%1 баримт"_s.arg(totals.saleCount), .key = u"drawer-receipts"_s});
    sales_->setSubtitle(u"Цэвэр борлуулалт "_s + formatMoney(totals.netSales()));
    refreshMoves(state.moves);

    // The same right governs moving cash, opening the drawer and closing the day; the close only
    // words its refusal differently.
    const QString refusal =
        desk().drawer.mayCloseDay() ? QString() : missingRightText(Permission::shiftsManage);
    putIn_->setBlocked(refusal);
    takeOut_->setBlocked(refusal);
    closeDay_->setBlocked(refusal.isEmpty() ? QString() : u"Өдөр хаах эрхгүй"_s);
    const bool hasPrinter = desk().host.answer(ReceiptPrinterQuery{})->has_value();
    // A missing right is named before a missing printer. With both present refusal is empty and
    // the button is free.
    kick_->setBlocked(!refusal.isEmpty() || hasPrinter ? refusal : u"Касс принтер алга"_s);
}

// A deposit goes again when the server refuses its booking.
void DrawerDayView::refreshMoves(const std::vector<DrawerCashMove>& moves) {
    // Rows before the first difference keep their widgets. If A, B, C are shown and the list is
    // now A, C, kept is 1: B and C are deleted, and C is built again as drawer-move-1. kept has to
    // be worked out before shownMoves_ is overwritten, as firstOther points into it. A list that
    // only grew deletes nothing.
    const auto firstOther = std::ranges::mismatch(shownMoves_, moves).in1;
    const auto kept = size_t(firstOther - shownMoves_.begin());
    for (; moves_.size() > kept; moves_.pop_back())
        delete moves_.back();
    shownMoves_ = moves;
    while (moves_.size() < moves.size()) {
        const auto place = moves_.size();
        // openDay is set here, because refresh() returns before calling this when there is none.
        moves_.push_back(moveRow(int(place), *desk().drawer.state()->openDay, moves[place]));
        moveRows_->add(moves_.back());
    }
    setShown(noMoves_, moves.empty());
    setShown(findChild<QWidget*>(u"drawer-moves"_s), !moves.empty());
}

// Success gives an empty answer and no notice. A problem is worded as one of the receipt printer,
// without which kick_ is blocked.
Task<> DrawerDayView::openDrawer() {
    const PrintAnswer problem = co_await desk().host.carryOut(OpenCashDrawerCommand());
    if (problem)
        showNotice(this, u"Касс нээгдсэнгүй: "_s + printProblemText(*problem, PrinterRole::receipt),
                   {.isError = true});
}

Task<> DrawerDayView::moveCash(bool takesOut) {
    const auto move = co_await askCashMove(this, takesOut);
    // A dialog left without a move changes nothing.
    if (move) desk().drawer.moveCash(move->amount, move->reason, move->note);
}

}  // namespace zeq
