/*
 * Drives a till's screens as a waiter's finger would, tapping controls by their names and reading
 * the till's own data where a choice must be made first. Dishes to order come from the host's
 * shelves, and a dish to take back comes from the open order. The helpers for one order switch
 * from menu to order view themselves, but expect a table to be open already. backToFloor leads out
 * again, to the floor where bookTable starts.
 */
#include "tests/business/finger/waiter.h"

#include "app/core/literals.h"
#include "app/fiscal/filing_checks.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/item_shelves.h"
#include "app/sale/remarks.h"

namespace zeq {

// Each button is tapped if it shows, so a call from the floor itself just waits for the tables.
void backToFloor(Finger& waiter) {
    if (waiter.sees(u"table-show-menu"_s)) waiter.tap(u"table-show-menu"_s);
    for (const QString& back : {u"sell-table-back"_s, u"held-back"_s})
        if (waiter.sees(back)) waiter.tap(back);
    // What found no printer.
    if (waiter.sees(u"kitchen-unsent-skip"_s)) waiter.tap(u"kitchen-unsent-skip"_s);
    waiter.awaits(u"sell-tables"_s);
}

void showOrder(Finger& waiter) {
    if (waiter.sees(u"table-show-order"_s)) waiter.tap(u"table-show-order"_s);
}

// Pairs of category and product id, in shelf order. With withoutStation, products that no kitchen
// station makes count too.
std::vector<std::pair<QString, QString>> dishesByPiece(Finger& waiter, bool withoutStation) {
    const Host& host = waiter.till()->host();
    const ItemShelves shelves = shelvesOf(host);
    const KitchenStations& stations = *host.answer(KitchenStationsQuery{});
    std::vector<std::pair<QString, QString>> dishes;
    for (const ProductCategory& category : shelves.filled()) {
        for (const Product* product : shelves.in(category.id)) {
            const bool isMade = withoutStation || !stations.of(*product).isEmpty();
            const bool isPlain = product->unit == ItemUnit::piece && isMade &&
                                 linesWithStamps(host, {{.product = *product}}).empty();
            if (isPlain) dishes.push_back({category.id, product->id});
        }
    }
    return dishes;
}

// None if no line was sent; nothing has been tapped then.
std::optional<TakenBack> takeBackDish(Finger& waiter, QRandomGenerator& random) {
    const auto& lines = waiter.till().order()->lines;
    const auto sent = std::ranges::find_if(lines, [](const OrderLine& line) { return !line.sends.empty(); });
    if (sent == lines.end()) return {};
    TakenBack taken{.productId = sent->product.id, .sent = sent->sends.front()};
    // Quantities count thousandths: 2000 gives 2 pieces.
    taken.pieces = taken.sent.quantity.value / 1000;
    showOrder(waiter);
    // Searches upwards, so the earliest round that shows the product is taken, to go with the
    // line's first send. Rounds 0 to 50 are looked at before giving up.
    int round = 0;
    while (!waiter.sees(u"table-sent-%1-%2-menu"_s.arg(round).arg(taken.productId)))
        if (++round > 50) waiter.giveUp(u"a dish that was sent"_s);
    const QString menu = u"table-sent-%1-%2"_s.arg(round).arg(taken.productId);
    waiter.tap(menu + u"-menu"_s);
    const QStringList some = remarksOfSome(taken.sent.note, taken.pieces);
    // A single piece draws no random number here and is cancelled whole.
    if (taken.pieces > 1 && random.bounded(2) == 0) {
        taken.pieces = 1;
        // With two remarks this gives -1, 0 or 1; -1 picks a piece without a remark, whose button
        // has no number at its end.
        const int place = int(random.bounded(int(some.size()) + 1)) - 1;
        if (place >= 0) taken.remark = some[place];
        waiter.tap(menu + u"-cancel-one"_s + (place >= 0 ? u"-%1"_s.arg(place) : QString()));
    } else {
        waiter.tap(menu + u"-cancel"_s);
    }
    waiter.tap(u"kitchen-void-reason-0"_s);
    waiter.tap(u"kitchen-void-confirm"_s);
    return taken;
}

void bookTable(Finger& waiter, const QString& tableId) {
    waiter.tap(u"sell-reserve"_s);
    waiter.tap(u"reservation-table"_s);
    waiter.tap(u"reservation-table-"_s + tableId);
    // The next whole hour is offered.
    waiter.tap(u"reservation-time"_s);
    waiter.tap(u"reservation-time-apply"_s);
    waiter.write(u"reservation-guest"_s, u"Dulmaa"_s);
    waiter.tap(u"reservation-phone-keys"_s);
    waiter.enter(u"99112233"_s);
    waiter.tap(u"reservation-party-keys"_s);
    waiter.enter(u"2"_s);
    waiter.tap(u"reservation-save"_s);
    // The booking is done once the save button is gone.
    waiter.awaitsEndOf(u"reservation-save"_s);
}

// The table given is where the line goes; the one it leaves is already open.
void moveLine(Finger& waiter, const QString& productId, const QString& tableId) {
    showOrder(waiter);
    waiter.tap(u"table-more"_s);
    waiter.tap(u"table-more-move-line"_s);
    waiter.tap(u"table-move-line-row-"_s + productId);
    waiter.tap(u"table-move-line-to-row-"_s + tableId);
    // The last line takes the panel along.
    if (waiter.sees(u"table-move-line-close"_s)) waiter.tap(u"table-move-line-close"_s);
}

}  // namespace zeq
