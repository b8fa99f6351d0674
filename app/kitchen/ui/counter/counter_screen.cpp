/*
 * Takes an order at the counter, has it paid and numbered, and swaps places with the board of
 * numbers. pay() marks the current order as a counter sale and hands it to payFlow_, which calls
 * finish() after the sale; that gets the number and then goes on with the receipt. The order and
 * the take-away choice live in the host's states, so both cart panels, the keys and the held
 * orders work on the same data. CounterPage keeps both screens alive and shows the one that the
 * shared state names.
 */
#include "app/kitchen/ui/counter/counter_screen.h"

#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/core/switched.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/kitchen/ui/counter/calling_board.h"
#include "app/kitchen/ui/counter/ticket_head.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/sale/ui/after_sale.h"
#include "app/sale/ui/dish_menu.h"
#include "app/sale/ui/held_orders.h"
#include "app/sale/ui/menu_and_order.h"
#include "app/sale/ui/remark_chips.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

const QStringList remarks{u"Сүүгүй"_s, u"Халуун"_s, u"Том"_s, u"Элсэн чихэргүй"_s};

// Given to editOrder by pay() and hold(), so that the source and the take-away mark are changed in
// one edit.
void setSource(SaleOrder& order, const OrderSource& source, const bool& takeAway) {
    order.source = source;
    order.takeAway = takeAway;
}

// Only the shared state changes here. CounterPage watches it and does the swap.
void showBoard(const Host& host) {
    CounterMemory state = *host.answer(CounterScreenState{});
    state.boardShown = true;
    host.answer(CounterScreenState{}).set(state);
}

}  // namespace

// numbering_ has to be declared before payText_, which is built from it, and numbers_ before
// categories_, which receives the button.
CounterScreen::CounterScreen(Host& host, CartDialogs dialogs, QWidget* parent)
    : QWidget(parent),
      host_(host),
      payFlow_(this, host,
               {.refocus = [this] { refocus(); },
                .afterSale = [this](const LocalReceipt& receipt) { return finish(receipt); }}),
      payText_([this] { return payText(); }, numbering_, host.answer(NextOrderNumberQuery{})),
      numbers_(new KitButton(u"counter-numbers"_s, u"Дугаарууд"_s, KitButtonTone::tonal)),
      categories_(new DishCategoryList(u"counter"_s, host, numbers_)),
      menu_(new DishMenu(u"counter"_s, host,
                         [this](const Product& product, int count) {
                             taking_.run(
                                 [this, product, count] { return takeGoods(this, host_, product, count); });
                         })),
      keys_(this),
      taking_(this) {
    setObjectName(u"counter-order"_s);
    // The dialogs are copied for this panel because makeSum() below takes the original.
    auto* cart = new CartPanel(CartPart::all, host, cartWork(dialogs));
    // makeOrder() also sets afterwards_, so this must come before the handlers below, which hide
    // that text.
    all_ = new MenuAndOrder(u"counter"_s, {categories_, menu_, makeOrder(cart), makeSum(std::move(dialogs))},
                            {400, 0.38});
    column(this)->add(all_, 1);
    bindKey(this, Qt::Key_F7, [cart] { cart->showReceipts(); });
    bindKey(this, Qt::Key_F8, [cart] { cart->clear(); });
    numbers_->setSmallText(true);
    numbers_->whenPressed([&host] { showBoard(host); });
    const auto& active = host.answer(ActiveOrderNumbersQuery{});
    // The hint is only ever hidden, here and in makeRoom, and nothing shows it again. One active
    // number is enough, even if the count later falls back to zero.
    const auto count = [this, &active] {
        numbers_->setLabel({u"Дугаарууд · "_s + QString::number(active->size())});
        if (!active->empty()) setShown(afterwards_, false);
    };
    active.watch(numbers_, count);
    // Called once by hand so that the label is right before the first change arrives.
    count();
    // The order's lines need its room.
    auto& order = host.answer(CurrentOrderState{});
    const auto makeRoom = [this, &order] {
        if (!order->lines.empty()) setShown(afterwards_, false);
    };
    order.watch(afterwards_, makeRoom);
    makeRoom();
    categories_->whenChosen([this](const QString& id) {
        categories_->setCategory(id);
        menu_->setCategory(id);
    });
    bindKey(this, Qt::Key_F4, [this] { keys_.run([this] { return hold(); }); });
    bindKey(this, Qt::Key_F6, [this] { keys_.run([this] { return resume(); }); });
    bindKey(this, Qt::Key_F12, [this] { keys_.run([this] { return pay(); }); });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { menu_->search()->focusAnew(); });
}

QWidget* CounterScreen::makeOrder(CartPanel* cart) {
    afterwards_ = paragraph(u"Төлсний дараа: үйлчлүүлэгчид дугаартай баримт, гал тогоо, барт тасалбар."_s,
                            {.size = 12, .colour = &SurfaceTheme::inkMuted});
    afterwards_->setObjectName(u"counter-afterwards"_s);
    auto* card = new KitCard(KitCardSize::large, u"counter-ticket"_s);
    column(card)->insets(16, 12).gap(8).add(new TicketHead(host_)).add(cart, 1).add(afterwards_);
    return card;
}

// A second panel over the same order, with the same work behind its buttons, so paying or holding
// from here runs the same coroutines as from the full cart.
QWidget* CounterScreen::makeSum(CartDialogs dialogs) {
    auto* all = column();
    all->gap(8).add(new KitchenProblems(host_, u"counter"_s)).add(new TicketHead(host_));
    all->add(new CartPanel(CartPart::hero, host_, cartWork(std::move(dialogs))));
    return holder(all);
}

// The parts of the order read what its button says to their end.
CounterScreen::~CounterScreen() {
    // Left to QWidget's own destructor, all_ would be deleted only after members such as payText_
    // had gone. Deleting it here takes it out of the children, so it isn't deleted twice.
    delete all_;
}

// Each panel gets its own set of callbacks, but all of them point into this screen, payText_
// included. The panels must therefore not outlive it.
CartWork CounterScreen::cartWork(CartDialogs dialogs) {
    return {.pay = [this] { return pay(); },
            .hold = [this] { return hold(); },
            .showHeld = [this] { return resume(); },
            .open = [this] { all_->showOrder(true); },
            .refocus = [this] { refocus(); },
            .payText = &payText_,
            // Dishes that are made somewhere name their station in the menu.
            .lineStatus = [this](const Product& product) { return unprintedText(host_, product); },
            .belowLine =
                [this](const QString& productId) {
                    auto& order = host_.answer(CurrentOrderState{});
                    // The line is looked up by product at each use instead of being kept, since
                    // the order's lines can change while the chips are shown. The id is copied
                    // because the chips outlive this call.
                    const auto line = [&order, productId] { return lineOf(*order, productId); };
                    // A chosen chip would be lost on the chosen line's violet.
                    auto* ground = new Surface(&SurfaceTheme::card, 14);
                    column(ground)->insets(6).add(new RemarkChips(u"counter"_s, remarks, order, line, false));
                    return ground;
                },
            .belowLines = [this] { return new KitchenProblems(host_, u"counter"_s); },
            .emptyHint = u"Цэснээс дарж нэмнэ."_s,
            .emptyIcon = KitIconName::catalog,
            .dialogs = std::move(dialogs)};
}

// With the label А47 next, the button reads "Төлөх · №А47". payText_ follows only the sources
// listed in the constructor, so anything more that is read here must be added there.
QString CounterScreen::payText() const {
    return *numbering_ ? u"Дугаар өгч байна"_s
                       : u"Төлөх · №"_s + host_.answer(NextOrderNumberQuery{})->label();
}

// After whatever closes has given the focus back to where it was.
void CounterScreen::refocus() {
    // The menu is the context object, so Qt drops the queued call if the menu is destroyed first.
    QMetaObject::invokeMethod(
        menu_, [this] { menu_->search()->input()->setFocus(); }, Qt::QueuedConnection);
}

Task<> CounterScreen::pay() {
    auto& order = host_.answer(CurrentOrderState{});
    // A second F12 during a payment ends here, before the order's source could be overwritten.
    if (*host_.answer(OrderBeingPaidQuery{}) || order->lines.empty()) co_return;
    menu_->search()->leaveUnknown();
    // A table's order is paid as what it is, or the table stays open under a paid order.
    if (order->source.mode == SaleMode::table) {
        co_await payFlow_.payCurrentOrder();
        co_return;
    }
    // This is the next number as it is known before paying. It is kept in a variable because the
    // check after the payment recognises the order by it; number() runs only once the sale is
    // done.
    const OrderSource called{SaleMode::counter, host_.answer(NextOrderNumberQuery{})->label()};
    editOrder(order, setSource, called, host_.answer(CounterScreenState{})->takeAway);
    co_await payFlow_.payCurrentOrder();
    // It wasn't paid: another way of selling may take it over.
    if (order->source == called) editOrder(order, setSource, OrderSource(), false);
}

Task<> CounterScreen::hold() {
    auto& order = host_.answer(CurrentOrderState{});
    if (*host_.answer(CurrentTableQuery{}) || order->lines.empty()) co_return;
    menu_->search()->leaveUnknown();
    CounterMemory screen = *host_.answer(CounterScreenState{});
    // The held order carries the take-away mark with it, and resume() reads it back from there.
    editOrder(order, setSource, OrderSource(), screen.takeAway);
    const QString number = co_await putOrderAside(this, host_);
    // Without a number nothing was put aside, so the take-away choice and the menu stay as they
    // are for the same customer.
    if (number.isEmpty()) co_return;
    // The next customer starts without the choice of the one whose order was put aside.
    screen.takeAway = false;
    host_.answer(CounterScreenState{}).set(screen);
    menu_->beginAnew();
    refocus();
}

Task<> CounterScreen::resume() {
    if (*host_.answer(CurrentTableQuery{})) co_return;
    const bool isTaken = co_await resumeHeldOrder(this, host_);
    if (isTaken) {
        CounterMemory screen = *host_.answer(CounterScreenState{});
        // The reverse of hold(): a take-away order was put aside and the choice reset to false,
        // and now it becomes true again. Otherwise pay() would stamp the screen's false on the
        // order.
        screen.takeAway = host_.answer(CurrentOrderState{})->takeAway;
        host_.answer(CounterScreenState{}).set(screen);
        menu_->beginAnew();
    }
    refocus();
}

// A coroutine of its own so that the switch lasts exactly as long as the numbering. Within
// finish() it would stay on through goOnAfterSale() too, and the pay button would keep its busy
// text.
Task<LocalReceipt> CounterScreen::number(LocalReceipt receipt) {
    const Switched numbers(numbering_, true);
    co_return co_await numberSale(this, host_, std::move(receipt));
}

// The order of steps matters: the menu is reset before the first wait, goOnAfterSale() needs the
// receipt that number() returns, and the focus goes back last, after whatever that step opened.
Task<> CounterScreen::finish(LocalReceipt receipt) {
    all_->showOrder(false);
    // What was looked for isn't the next customer's.
    menu_->beginAnew();
    receipt = co_await number(std::move(receipt));
    co_await goOnAfterSale(this, host_, std::move(receipt));
    refocus();
}

// This also covers the return from the board, which hides this screen without destroying it.
void CounterScreen::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    refocus();
}

// Both screens are built once and only shown or hidden, so a half-typed search or a chosen
// category outlasts a look at the board.
CounterPage::CounterPage(Host& host, const CartDialogs& dialogs, QWidget* parent) : QWidget(parent) {
    auto* screen = new CounterScreen(host, dialogs);
    auto* board = new CallingBoard(host);
    column(this)->add(screen, 1).add(board, 1);
    // At one till they sell, at the other they call.
    const auto& state = host.answer(CounterScreenState{});
    const auto show = [screen, board, &state] {
        setShown(screen, !state->boardShown);
        setShown(board, state->boardShown);
    };
    // Either side may flip the state, showBoard() or the board's back button, and this one handler
    // answers both. The call after it sets the first view.
    state.watch(this, show);
    show();
}

}  // namespace zeq
