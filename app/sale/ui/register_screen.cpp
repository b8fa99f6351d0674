/*
 * Lays out the search field, the goods and the order, and carries keys and cart actions to the
 * work behind them. A code goes from search_ to entry_, which adds to the order; a tap in browser_
 * takes the same way. arrange() decides from the screen's shape and two device settings which cart
 * parts show, and cart() builds a part when it is first placed, so entries of carts_ can be null.
 * Paying, holding and resuming are coroutines that clean up the search and give it the focus back,
 * so the next code lands there.
 */
#include "app/sale/ui/register_screen.h"

#include <QKeyEvent>

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/core/open_page.h"
#include "app/kit/layout/surface.h"
#include "app/kit/motion/entrance.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/stage.h"
#include "app/kitchen/kitchen_routes.h"
#include "app/kitchen/ui/take_away_note.h"
#include "app/sale/ui/after_sale.h"
#include "app/sale/ui/held_orders.h"
#include "app/sale/ui/item_browser.h"
#include "app/sale/ui/sell_search.h"
#include "app/tables/tables.h"

namespace zeq {

namespace {

// Unscaled units: px() of the current look turns them into pixels at each use.
constexpr double gap = 14;

bool hasTable(const Host& host) {
    return host.answer(CurrentTableQuery{})->has_value();
}

}  // namespace

// The callbacks given to payFlow_, search_ and browser_ name members that are built after them, so
// none may be called during construction. entry_ takes *search_, so search_ must stay declared
// before entry_ in the class.
RegisterScreen::RegisterScreen(Host& host, CartDialogs dialogs, QWidget* parent)
    : QWidget(parent),
      host_(host),
      settings_(host.answer(DeviceSettingsQuery{})),
      dialogs_(std::move(dialogs)),
      payFlow_(this, host,
               {.refocus = [this] { refocus(); },
                .afterSale = [this](const LocalReceipt& sale) { return afterSale(sale); }}),
      search_(new SellSearch(host,
                             {.chosen = [this](const QString& id) { entry_.addById(id); },
                              .unknown = [this](const QString& code) { entry_.lookUp(code); },
                              .toggleItems = [this] { toggleItems(); },
                              .addItem = [this] { openNewItem(); }},
                             this)),
      browser_(new ItemBrowser(
          host, [this](const Product& product) { entry_.add(product); }, this)),
      entry_(this, host, *search_),
      keys_(this),
      refresh_(this, [this] { arrange(); }) {
    setObjectName(u"sell-register"_s);
    // toggleItems() just writes the setting; the new layout comes from this watch.
    refresh_.watch(settings_.registerItemsHidden());
    refresh_.watch(settings_.orderInOneColumn());
    bindKeys();
}

// Every panel gets its own set of these callbacks. They hold the screen's pointer, which lasts
// because the panels are its children.
CartWork RegisterScreen::cartWork() {
    return {.pay = [this] { return pay(); },
            .hold = [this] { return hold(); },
            .showHeld = [this] { return resume(); },
            .cleared = [this] { search_->take(); },
            .open = [this] { toggleItems(); },
            .refocus = [this] { refocus(); },
            .lineStatus =
                [this](const Product& product) {
                    // The two status texts exclude each other: with a table each line tells its
                    // own state and the order none, without a table it is the reverse. The table
                    // is asked for at each call, so a panel that stays open follows a change.
                    return hasTable(host_) ? unprintedText(host_, product) : QString();
                },
            .orderStatus =
                [this](const SaleOrder& order) {
                    return hasTable(host_) ? QString() : uncookedText(host_, order);
                },
            .belowLines = [this] { return new TakeAwayNote(host_); },
            .emptyTip = u"5 ширхэг бол эхлээд 5* гэж бичээд уншуулна."_s,
            .dialogs = dialogs_};
}

// Builds the part on first request and hands out the same one afterwards. The enum's value is the
// index, so carts_ needs a place for every CartPart. A new frame isn't on show until place() gives
// it a box.
RegisterScreen::Cart& RegisterScreen::cart(CartPart part) {
    Cart& cart = carts_[size_t(part)];
    if (cart.frame) return cart;
    cart.panel = new CartPanel(part, host_, cartWork());
    // The hero stands without a card, so frame and panel are the same widget. It is made without a
    // parent, hence setParent().
    if (part == CartPart::hero) {
        cart.frame = cart.panel;
        cart.frame->setParent(this);
    } else {
        cart.frame = new KitCard(KitCardSize::large, {}, this);
        column(cart.frame)->insets(16).add(cart.panel, 1);
    }
    return cart;
}

// If neither part is visible, as with the hero on a tall screen, this builds the whole cart if
// need be and returns its panel although it is hidden. Callers therefore need no null check.
CartPanel* RegisterScreen::shownCart() {
    for (const CartPart part : {CartPart::all, CartPart::side}) {
        const Cart& cart = carts_[size_t(part)];
        if (cart.panel && cart.panel->isVisible()) return cart.panel;
    }
    return cart(CartPart::all).panel;
}

// The coroutines are started through keys_, the plain actions directly. shownCart() is looked up
// at each press, because the layout may have changed since the binding.
void RegisterScreen::bindKeys() {
    bindKey(this, Qt::Key_F4, [this] { keys_.run([this] { return hold(); }); });
    bindKey(this, Qt::Key_F6, [this] { keys_.run([this] { return resume(); }); });
    // Also while an order has the button's room: a customer who brings something back stands there then, too.
    bindKey(this, Qt::Key_F7, [this] {
        if (!hasTable(host_)) shownCart()->showReceipts();
    });
    bindKey(this, Qt::Key_F8, [this] { shownCart()->clear(); });
    bindKey(this, Qt::Key_F9, [this] { shownCart()->sendToKitchen(); });
    bindKey(this, Qt::Key_F12, [this] { keys_.run([this] { return pay(); }); });
    bindKey(this, Qt::CTRL | Qt::Key_F, [this] { search_->focusAnew(); });
}

// After whatever closes has given the focus back to where it was.
void RegisterScreen::refocus() {
    // Queued, so it runs once control is back in the event loop. With search_ as the context, Qt
    // drops the call if the field is gone by then.
    QMetaObject::invokeMethod(
        search_, [this] { search_->focusField(); }, Qt::QueuedConnection);
}

Task<> RegisterScreen::pay() {
    search_->leaveUnknown();
    // The counter gave it a number, and somebody went before it was paid: nobody is called here.
    SaleOrderController& order = host_.answer(CurrentOrderState{});
    if (order->source.mode == SaleMode::counter && !*host_.answer(OrderBeingPaidQuery{})) {
        // Only the source is emptied, the lines stay. The change is made on a copy and goes
        // through set(), so that watchers of the order hear of it.
        SaleOrder uncalled = *order;
        uncalled.source = {};
        order.set(std::move(uncalled));
    }
    co_await payFlow_.confirmZeroTotalThenPay();
}

// The sale is taken by value: a coroutine's frame keeps it across the wait, while the caller's
// reference may be gone.
Task<> RegisterScreen::afterSale(LocalReceipt sale) {
    // Before the wait, so that it concerns what was typed up to this sale and not what comes
    // during the steps after it.
    search_->take();
    co_await goOnAfterSale(this, host_, std::move(sale));
    refocus();
}

Task<> RegisterScreen::hold() {
    if (hasTable(host_)) co_return;
    // It goes with its customer.
    if (!host_.answer(CurrentOrderState{})->lines.empty()) search_->leaveUnknown();
    const QString number = co_await putOrderAside(this, host_);
    // An empty number means that nothing was put aside: the search keeps what it has.
    if (number.isEmpty()) co_return;
    // A count that was typed and not used isn't the next customer's.
    search_->take();
    refocus();
}

Task<> RegisterScreen::resume() {
    if (hasTable(host_)) co_return;
    const bool isTaken = co_await resumeHeldOrder(this, host_);
    // Without an order taken up, the current customer goes on, so just the focus returns.
    if (isTaken) {
        search_->leaveUnknown();
        search_->take();
    }
    refocus();
}

void RegisterScreen::openNewItem() {
    // The code is stored before the page is asked for, so it is there when the page opens.
    // showEvent() looks for the same code when the cashier comes back.
    host_.answer(NewItemCodeState{}).set(search_->unknownCode());
    host_.write(OpenMenuChange{{}, u"catalog.items"_s});
}

bool RegisterScreen::hidesItems() const {
    // A till where this was never set hides the items.
    return settings_.registerItemsHidden()->value_or(true);
}

bool RegisterScreen::splitsOrder() const {
    // Concerns wide screens alone: arrange() asks for a tall one first.
    return hidesItems() && !*settings_.orderInOneColumn();
}

void RegisterScreen::toggleItems() {
    // Negates the effective value, not the stored one: unset counts as hidden, so the first press
    // stores false and the items appear.
    settings_.setRegisterItemsHidden(!hidesItems());
    refocus();
}

void RegisterScreen::place(CartPart part, QRect box) {
    QWidget* frame = cart(part).frame;
    // The box is set before show(), so the frame doesn't appear at its old place first.
    frame->setGeometry(box);
    frame->show();
}

// Runs on each resize and whenever refresh_ asks. It hides the parts that don't belong to the
// layout, then arrangeTall() or arrangeWide() places the others.
void RegisterScreen::arrange() {
    const QRegion before = childrenRegion();
    const bool isHidden = hidesItems();
    const bool isTall = lookOf(this).layout() == ScreenLayout::tall;
    search_->setItemsShown(!isHidden);
    // Must be read before setVisible() below, which changes isHidden(). The entrance plays when
    // the items come back on a visible screen, not on every pass.
    const bool comes = !isHidden && browser_->isHidden() && isVisible();
    browser_->setVisible(!isHidden);
    if (comes) riseIn(browser_, {.milliseconds = 240, .distance = 8});
    // Tall: the whole order if items are hidden, else the hero. Wide: lines and side if the order
    // is split, else the whole order.
    const auto shows = [&](CartPart part) {
        if (isTall) return part == (isHidden ? CartPart::all : CartPart::hero);
        return splitsOrder() ? part == CartPart::lines || part == CartPart::side : part == CartPart::all;
    };
    // Looks into carts_ directly, since cart() would build parts just to hide them.
    for (const CartPart part : {CartPart::all, CartPart::hero, CartPart::lines, CartPart::side}) {
        if (!shows(part) && carts_[size_t(part)].frame) carts_[size_t(part)].frame->hide();
    }
    const int top = search_->sizeHint().height() + lookOf(this).px(gap);
    isTall ? arrangeTall(rect(), top) : arrangeWide(rect(), top);
    // Each new line asks for it, and mostly all stays in its place.
    if (childrenRegion() != before) updateShadowsOn(this);
}

void RegisterScreen::arrangeTall(QRect all, int top) {
    search_->setGeometry(0, 0, all.width(), search_->sizeHint().height());
    const QRect below = all.adjusted(0, top, 0, 0);
    if (hidesItems()) return place(CartPart::all, below);
    // The hero gets the height it asks for, at the bottom, and the browser the rest. At scale 1
    // with a height of 1000, top 60 and hero 200, the browser runs from 60 to 786 and the hero
    // from 800.
    const int hero = cart(CartPart::hero).panel->sizeHint().height();
    const int space = lookOf(this).px(gap);
    browser_->setGeometry(below.adjusted(0, 0, 0, -hero - space));
    place(CartPart::hero, {0, all.height() - hero, all.width(), hero});
    browser_->setCart(cart(CartPart::hero).frame);
}

void RegisterScreen::arrangeWide(QRect all, int top) {
    const Look& look = lookOf(this);
    const bool isHidden = hidesItems();
    if (isHidden && !splitsOrder()) {
        search_->setGeometry(0, 0, all.width(), search_->sizeHint().height());
        return place(CartPart::all, all.adjusted(0, top, 0, 0));
    }
    const double width = look.units(double(all.width()));
    // Large letters would break the names of what is sold: beside the items they stand in it.
    const double most = 600, least = isHidden ? 420 : std::min(most, 200 * (1 + look.textScale));
    // Measured in unscaled units. At width 1200 and text scale 1 the order gets 432 beside items
    // and 480 beside its lines; at width 800 the lower bounds of 400 and 420 hold. Capping the
    // lower bound at 600 keeps it from passing the upper one, which std::clamp requires.
    const int side = look.px(std::clamp(width * (isHidden ? 0.4 : 0.36), least, most));
    const QRect main = all.adjusted(0, 0, -side - look.px(gap), 0);
    // The side column has the full height; the search stands over the main column alone.
    const QRect beside(all.width() - side, 0, side, all.height());
    search_->setGeometry(0, 0, main.width(), search_->sizeHint().height());
    if (isHidden) {
        place(CartPart::lines, main.adjusted(0, top, 0, 0));
        place(CartPart::side, beside);
        return;
    }
    browser_->setGeometry(main.adjusted(0, top, 0, 0));
    place(CartPart::all, beside);
    browser_->setCart(cart(CartPart::all).frame);
}

// Arranges at once, so the children fit the new size within the same event.
void RegisterScreen::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    arrange();
}

// The search grows by what it says of an unknown code.
bool RegisterScreen::event(QEvent* event) {
    const bool result = QWidget::event(event);
    if (event->type() == lookChangeEvent() || event->type() == QEvent::LayoutRequest) refresh_.ask();
    return result;
}

void RegisterScreen::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // Somebody has put it into the catalogue meanwhile, and its customer still waits.
    const QString code = search_->unknownCode();
    // An empty code must not be looked up. The result is null while nothing sold has that code.
    const Product* found =
        code.isEmpty() ? nullptr : soldWithCode(*host_.answer(CatalogProductsQuery{}), code);
    // Hands over a copy, so adding doesn't depend on the catalogue's entry staying where it is.
    if (found) entry_.add(Product(*found));
    refocus();
}

// Whatever has the focus: what is typed is the next code.
void RegisterScreen::keyPressEvent(QKeyEvent* event) {
    // A key that the search doesn't take goes to the base class, which by default leaves it to the
    // parent.
    if (!search_->typeOn(*event)) QWidget::keyPressEvent(event);
}

}  // namespace zeq
