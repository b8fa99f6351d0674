#include "app/kitchen/ui/counter/counter_screen.h"

#include "app/checkout/ui/sale_cover.h"
#include "app/checkout/ui/take_goods.h"
#include "app/core/literals.h"
#include "app/core/switched.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/kitchen/ui/counter/calling_board.h"
#include "app/kitchen/ui/counter/quick_notes.h"
#include "app/kitchen/ui/counter/ticket_head.h"
#include "app/kitchen/ui/kitchen_problems.h"
#include "app/sale/ui/after_sale.h"
#include "app/sale/ui/dish_menu.h"

namespace zeq {

namespace {

constexpr double gap = 12;

int heightOf(const QWidget* widget, int width) {
    return widget->hasHeightForWidth() ? widget->heightForWidth(width) : widget->sizeHint().height();
}

void setSource(SaleOrder& order, const OrderSource& source, const bool& takeAway) {
    order.source = source;
    order.takeAway = takeAway;
}

void showBoard(const Host& host) {
    CounterMemory state = *host.answer(CounterScreenState{});
    state.boardShown = true;
    host.answer(CounterScreenState{}).set(state);
}

}  // namespace

CounterScreen::CounterScreen(Host& host, CartDialogs dialogs, QWidget* parent)
    : QWidget(parent),
      host_(host),
      payFlow_(this, host,
               {.refocus = [this] { refocus(); },
                .afterSale = [this](const LocalReceipt& receipt) { return finish(receipt); }}),
      payText_([this] { return payText(); }, numbering_, host.answer(NextOrderNumberQuery{})),
      numbers_(new KitButton(u"counter-numbers"_s, u"Дугаарууд"_s, KitButtonTone::tonal)),
      categories_(new DishCategoryList(u"counter"_s, host, numbers_, this)),
      menu_(new DishMenu(
          u"counter"_s, host,
          [this](const Product& product) {
              taking_.run([this, product] { return takeGoods(this, host_, product); });
          },
          this)),
      head_(new TicketHead(host, this)),
      order_(new KitCard(KitCardSize::large, {}, this)),
      total_(holder(&column()
                         ->gap(8)
                         .add(new KitchenProblems(host, u"counter"_s))
                         .add(new CartPanel(CartPart::hero, host, cartWork(dialogs))))),
      back_(new KitButton(u"counter-show-menu"_s, u"← Цэс"_s, KitButtonTone::secondary, this)),
      keys_(this),
      taking_(this),
      refresh_(this, [this] { arrange(); }) {
    setObjectName(u"counter-order"_s);
    total_->setParent(this);
    auto* cart = new CartPanel(CartPart::all, host, cartWork(std::move(dialogs)));
    column(order_)->insets(16).gap(8).add(cart, 1).add(afterwards());
    bindKey(this, Qt::Key_F8, [cart] { cart->clear(); });
    numbers_->setSmallText(true);
    numbers_->whenPressed([&host] { showBoard(host); });
    const auto& active = host.answer(ActiveOrderNumbersQuery{});
    const auto count = [this, &active] {
        numbers_->setLabel({u"Дугаарууд · "_s + QString::number(active->size())});
    };
    active.watch(numbers_, count);
    count();
    categories_->whenChosen([this](const QString& id) {
        categories_->setCategory(id);
        menu_->setCategory(id);
    });
    const auto toMenu = [this] {
        showsOrder_ = false;
        arrange();
    };
    back_->whenPressed(toMenu);
    bindKey(this, Qt::Key_F12, [this] { keys_.run([this] { return pay(); }); });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { refocus(); });
}

QWidget* CounterScreen::afterwards() {
    auto* line = paragraph(u"Төлсний дараа: үйлчлүүлэгчид дугаартай баримт, гал тогоо, барт тасалбар."_s,
                           {.size = 12, .colour = &SurfaceTheme::inkMuted});
    line->setObjectName(u"counter-afterwards"_s);
    afterwards_ = line;
    return line;
}

// The parts of the order read what its button says to their end.
CounterScreen::~CounterScreen() {
    delete order_;
    delete total_;
}

CartWork CounterScreen::cartWork(CartDialogs dialogs) {
    return {.pay = [this] { return pay(); },
            .open =
                [this] {
                    showsOrder_ = true;
                    arrange();
                },
            .refocus = [this] { refocus(); },
            .payText = &payText_,
            .belowLines =
                [this] {
                    auto* parts = column();
                    notes_ = new QuickNotes(host_.answer(CurrentOrderState{}));
                    parts->gap(10).add(notes_).add(new KitchenProblems(host_, u"counter"_s));
                    return holder(parts);
                },
            .dialogs = std::move(dialogs)};
}

QString CounterScreen::payText() const {
    return *numbering_ ? u"Дугаар өгч байна"_s
                       : u"Төлөх · №"_s + host_.answer(NextOrderNumberQuery{})->label();
}

// After whatever closes has given the focus back to where it was.
void CounterScreen::refocus() {
    QMetaObject::invokeMethod(
        menu_, [this] { menu_->search()->input()->setFocus(); }, Qt::QueuedConnection);
}

Task<> CounterScreen::pay() {
    auto& order = host_.answer(CurrentOrderState{});
    if (*host_.answer(OrderBeingPaidQuery{}) || order->lines.empty()) co_return;
    // A table's order is paid as what it is, or the table stays open under a paid order.
    if (order->source.mode == SaleMode::table) {
        co_await payFlow_.payCurrentOrder();
        co_return;
    }
    const OrderSource called{SaleMode::counter, host_.answer(NextOrderNumberQuery{})->label()};
    editOrder(order, setSource, called, host_.answer(CounterScreenState{})->takeAway);
    co_await payFlow_.payCurrentOrder();
    // It wasn't paid: another way of selling may take it over.
    if (order->source == called) editOrder(order, setSource, OrderSource(), false);
}

Task<LocalReceipt> CounterScreen::number(LocalReceipt receipt) {
    const Switched numbers(numbering_, true);
    const SaleCover cover(this, host_, u"Дугаар өгч байна…"_s);
    NumberCounterSaleCommand command{{}, receipt};
    try {
        co_return co_await host_.carryOut(std::move(command));
    } catch (const Failure&) {
        // The guest has paid all the same, and waits for the change.
        reportFailure(std::current_exception(), u"number a sale"_s);
        co_return receipt;
    }
}

Task<> CounterScreen::finish(LocalReceipt receipt) {
    showsOrder_ = false;
    receipt = co_await number(std::move(receipt));
    arrange();
    co_await goOnAfterSale(this, host_, std::move(receipt));
    refocus();
}

void CounterScreen::arrange() {
    const Look& look = lookOf(this);
    const double width = look.units(double(this->width()));
    const bool isTall = look.layout() == ScreenLayout::tall || width < 720;
    const bool showsMenu = !isTall || !showsOrder_;
    categories_->setVisible(showsMenu);
    menu_->setVisible(showsMenu);
    order_->setVisible(!isTall || showsOrder_);
    total_->setVisible(isTall && !showsOrder_);
    back_->setVisible(isTall && showsOrder_);
    isTall ? arrangeTall() : arrangeWide(width);
    // Each line has its own way to a note.
    const bool isRoomy = look.units(double(height())) >= 640 * look.textScale;
    for (QWidget* part : {notes_, afterwards_})
        setShown(part, isRoomy);
    updateShadowsOn(this);
}

void CounterScreen::arrangeWide(double width) {
    const Look& look = lookOf(this);
    const int space = look.px(gap);
    const int rail = look.px(width >= 1000 ? 150 : 120);
    const int ticket = look.px(width >= 1000 ? 400 : std::max(320.0, 0.38 * width));
    const int head = heightOf(head_, ticket);
    const int side = this->width() - ticket;
    categories_->setGeometry(0, 0, rail, height());
    menu_->setGeometry(rail + space, 0, side - rail - 2 * space, height());
    head_->setGeometry(side, 0, ticket, head);
    order_->setGeometry(side, head + space, ticket, height() - head - space);
}

void CounterScreen::arrangeTall() {
    const Look& look = lookOf(this);
    const int space = look.px(gap);
    const int head = heightOf(head_, width());
    if (showsOrder_) {
        const int top = back_->sizeHint().height() + space;
        back_->setGeometry(0, 0, back_->sizeHint().width(), top - space);
        head_->setGeometry(0, top, width(), head);
        order_->setGeometry(0, top + head + space, width(), height() - top - head - space);
        return;
    }
    const int total = heightOf(total_, width());
    const int bottom = height() - head - total - 2 * space;
    const int rail = look.px(150);
    categories_->setGeometry(0, 0, rail, bottom);
    menu_->setGeometry(rail + space, 0, width() - rail - space, bottom);
    head_->setGeometry(0, bottom + space, width(), head);
    total_->setGeometry(0, height() - total, width(), total);
}

void CounterScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

void CounterScreen::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    refocus();
}

bool CounterScreen::event(QEvent* event) {
    const bool result = QWidget::event(event);
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) refresh_.ask();
    return result;
}

CounterPage::CounterPage(Host& host, const CartDialogs& dialogs, QWidget* parent) : QWidget(parent) {
    auto* screen = new CounterScreen(host, dialogs);
    auto* board = new CallingBoard(host);
    column(this)->add(screen, 1).add(board, 1);
    const auto& state = host.answer(CounterScreenState{});
    const auto show = [screen, board, &state] {
        setShown(screen, !state->boardShown);
        setShown(board, state->boardShown);
    };
    state.watch(this, show);
    show();
}

}  // namespace zeq
