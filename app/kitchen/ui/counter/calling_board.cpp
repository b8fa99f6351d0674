/*
 * Shows the active order numbers in two columns, moves a number on when it is tapped and offers to
 * cancel it when it is held. refresh() reads the numbers and the kitchen's dispatch entries from
 * the host, splits and sorts them, and show() spreads each column over a scrolling grid and a row
 * for the oldest. A press changes no list here: it writes to the host, and the watched queries
 * lead back to refresh().
 */
#include "app/kitchen/ui/counter/calling_board.h"

#include "app/core/literals.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/stage.h"
#include "app/kitchen/ui/counter/number_grid.h"
#include "app/kitchen/ui/kitchen_problems.h"

namespace zeq {

// makeColumn() runs before action_ and refresh_ are constructed, so the callbacks it makes may
// keep `this` but must not use those members until later.
CallingBoard::CallingBoard(const Host& host, QWidget* parent)
    : QWidget(parent),
      host_(host),
      preparing_(makeColumn(u"counter-preparing"_s)),
      ready_(makeColumn(u"counter-ready"_s)),
      action_(this),
      refresh_(this, [this] { refresh(); }) {
    setObjectName(u"counter-board"_s);
    auto* back = new KitButton(u"counter-back"_s, u"← Захиалга авах"_s, KitButtonTone::secondary);
    // The state is copied and set back whole, so that its other fields, such as takeAway, keep
    // their values.
    const auto leave = [&host] {
        CounterMemory state = *host.answer(CounterScreenState{});
        state.boardShown = false;
        host.answer(CounterScreenState{}).set(state);
    };
    back->whenPressed(leave);
    bindKey(this, Qt::Key_Escape, leave);
    const QString hint =
        u"Дарахад дараагийн төлөвт шилжинэ. Бэлэн дугаар үйлчлүүлэгчийн дэлгэц дээр гарна."_s;
    auto* top = row();
    top->gap(16).add(back).add(new Label(hint, {.colour = &SurfaceTheme::inkMuted},
                                         {.alignment = Qt::AlignRight | Qt::AlignVCenter, .lines = 0}),
                               1);
    auto* columns = row();
    columns->gap(12)
        .add(cardOf(u"counter-preparing"_s, u"Бэлтгэж байна"_s, preparing_), 1)
        .add(cardOf(u"counter-ready"_s, u"Бэлэн · дуудах"_s, ready_), 1);
    column(this)->gap(12).add(top).add(new KitchenProblems(host, u"counter"_s)).add(columns, 1);
    refresh_.watch(host.answer(ActiveOrderNumbersQuery{}));
    refresh_.watch(host.answer(KitchenDispatchQuery{}));
    refresh();
}

NumberGrid* CallingBoard::makeGrid(const QString& key) {
    // One handler serves both columns because the number's own state decides the step: ready
    // becomes handed, anything else becomes ready.
    const auto moveOn = [this](const OrderNumber& number) {
        const bool isReady = number.state == OrderNumberState::ready;
        host_.write(SetOrderNumberStateChange{
            {}, number.id, isReady ? OrderNumberState::handed : OrderNumberState::ready});
    };
    auto* grid = new NumberGrid(key, moveOn);
    // The number is copied at the moment of the hold. Its place in the grid may belong to another
    // order by the time the question is answered.
    grid->whenPartHeld([this, grid](int place) {
        action_.run([this, number = grid->number(place)] { return cancel(number); });
    });
    return grid;
}

CallingBoard::Column CallingBoard::makeColumn(const QString& key) {
    NumberGrid *grid = makeGrid(key + u"-grid"_s), *oldest = makeGrid(key + u"-oldest"_s);
    auto* below = column();
    below->gap(4)
        .insets(0, 0, ScrollBox::gutter, 0)
        .add(new Label(u"Удаан хүлээсэн"_s,
                       {.size = 13, .weight = TextWeight::bold, .colour = &SurfaceTheme::inkMuted}))
        .add(oldest);
    // These values follow the order of Column's fields. The last one, the place, is still bare:
    // cardOf() lays the others out in it.
    return {grid,
            new Pill(PillLook::badge, {}, Tone::plain, key + u"-count"_s),
            new ScrollBox(grid),
            paragraph(u"Дугаар алга"_s, {.size = 16, .colour = &SurfaceTheme::inkMuted}, Qt::AlignHCenter),
            holder(below),
            oldest,
            new QWidget};
}

QWidget* CallingBoard::cardOf(const QString& key, const QString& title, const Column& column) {
    auto* head = row();
    head->gap(10)
        .add(new Label(title, {.size = 20, .weight = TextWeight::heavy}, {.fit = TextFit::shrink}), 1)
        .add(column.count, 0, Qt::AlignVCenter);
    // The parameter hides the layout function of the same name, hence the zeq:: here. The scroll
    // area and the empty text both stretch, but show() leaves only one of them visible.
    zeq::column(column.place)->gap(10).add(column.scroll, 1).add(column.empty, 1).add(column.oldest);
    // How many tiles fit depends on this size, so the split between the grid and the oldest row
    // has to be worked out again.
    whenReshaped(column.place, [this] { refresh_.ask(); });
    auto* card = new KitCard(KitCardSize::large, key);
    zeq::column(card)->insets(12).gap(10).add(head).add(column.place, 1);
    return card;
}

// A refresh while hidden doesn't set minute_, so showing the board has to start that chain again.
void CallingBoard::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    refresh();
}

void CallingBoard::refresh() {
    std::vector<OrderNumber> preparing, ready;
    for (const OrderNumber& number : *host_.answer(ActiveOrderNumbersQuery{})) {
        const bool isReady = number.state == OrderNumberState::ready;
        (isReady ? ready : preparing).push_back(number);
        // Ids are gathered only while an order is being prepared. One that is already ready when
        // the board first sees it therefore never pulses.
        if (!isReady) seenPreparing_.insert(number.id);
    }
    // Descending times put whoever has waited longest at the end, which is where show() takes the
    // oldest row from.
    std::ranges::stable_sort(preparing, std::greater(), &OrderNumber::createdAt);
    std::ranges::stable_sort(ready, std::greater(), &OrderNumber::readySince);
    // Dispatch entries know the ticket, not the order's id. Without its first character "№А47"
    // becomes "А47", which the grid compares with the number's label.
    QStringList unprinted;
    for (const KitchenDispatchEntry& entry : host_.answer(KitchenDispatchQuery{})->entries) {
        // "№А47"
        if (entry.source == u"counter" && entry.isProblem()) unprinted << entry.ticket.mid(1);
    }
    for (NumberGrid* grid : {preparing_.grid, preparing_.oldestGrid})
        grid->setUnprinted(unprinted);
    show(preparing_, std::move(preparing));
    show(ready_, std::move(ready));
    // Waiting times are worked out while painting, so without this they would stand still until an
    // order changed.
    if (isVisible()) minute_.set(15s, [this] { refresh_.ask(); });
}

void CallingBoard::show(const Column& column, std::vector<OrderNumber> numbers) {
    column.count->setText(QString::number(numbers.size()), Tone::plain);
    setShown(column.scroll, !numbers.empty());
    setShown(column.empty, numbers.empty());
    // The room is counted in units, not pixels. A place of 420 by 500 gives 3 columns and 4 rows,
    // so 12 numbers fit; with 13, the last 3 go to the oldest row and 10 stay in the grid. Since
    // there is at least one row here, more numbers than tiles also means more than one row's
    // worth, so stepping back by the columns stays within the list.
    const NumberRoom room = NumberRoom::of(lookOf(this).units(QSizeF(column.place->size())));
    std::vector<OrderNumber> oldest;
    // A place that was never shown has no size yet.
    if (room.rows > 0 && numbers.size() > room.tiles()) {
        const auto first = numbers.end() - room.columns;
        oldest.assign(first, numbers.end());
        numbers.erase(first, numbers.end());
    }
    setShown(column.oldest, !oldest.empty());
    // The address tells the columns apart, so callers must pass the member itself: a copy of
    // ready_ would never pulse.
    const std::set<QString> fresh = &column == &ready_ ? seenPreparing_ : std::set<QString>();
    column.grid->setNumbers(std::move(numbers), fresh);
    column.oldestGrid->setNumbers(std::move(oldest), fresh);
}

// The number is taken by value because the coroutine waits for an answer while refreshes may
// replace the grids' lists. Confirming only sets the number's state; no money is moved here, as
// the message says.
Task<> CallingBoard::cancel(OrderNumber number) {
    Question question{.title = u"№"_s + number.label() + u" цуцлах уу?"_s,
                      .confirm = u"Цуцлах"_s,
                      .message = number.summary + u"\nМөнгийг буцаахгүй: баримтаар нь буцаана."_s,
                      .cancel = u"Буцах"_s,
                      .danger = true,
                      .key = u"counter-cancel-dialog"_s,
                      .cancelKey = u"counter-cancel-keep"_s,
                      .confirmButtonKey = u"counter-cancel-confirm"_s};
    if (co_await ask(this, std::move(question)))
        host_.write(SetOrderNumberStateChange{{}, number.id, OrderNumberState::cancelled});
}

}  // namespace zeq
