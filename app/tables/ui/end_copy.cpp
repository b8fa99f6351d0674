/*
 * Closes this till's copy of the current table's order without a sale, once the cashier confirms
 * that the guests paid elsewhere or left. It then voids the lines and, after that, frees the
 * table; a refusal changes nothing.
 */
#include "app/tables/ui/end_copy.h"

#include "app/core/text.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/sale.h"

namespace zeq {

Task<> endCurrentCopy(QWidget* from, TablesModule& tables, const Host& host, bool haveLeft) {
    const QString id = tables.open().current()->value().id;
    const auto ended = tables.open().endedElsewhere(id);
    const bool isPaid = ended && ended->isPaid() && tables.open().state()->isHeldHere(id);
    const bool isSettled = haveLeft || isPaid;
    // isSettled has to be worked out before this line. If the caller gives false and only
    // ended->haveLeft is true, the question and the reason speak of leaving, yet free still gets
    // false.
    haveLeft = haveLeft || (ended && ended->haveLeft);
    Question question{.title = haveLeft ? u"Зочид төлөлгүй явсан уу?"_s : u"Зочид өөр касс дээр төлсөн үү?"_s,
                      .confirm = haveLeft ? u"Явсан, хаах"_s : u"Төлсөн, хаах"_s,
                      .message = tables.open().billsOfCurrent() +
                                 u"\nЭнд борлуулалт бүртгэхгүй, гал тогоонд цуцлалт хэвлэхгүй."_s,
                      .key = u"table-paid-elsewhere"_s};
    if (!co_await ask(from, std::move(question))) co_return;
    VoidTableLinesCommand all{.reason = haveLeft ? u"Зочид төлөлгүй явсан"_s : u"Өөр касс дээр төлсөн"_s,
                              .isServed = true};
    for (const OrderLine& line : host.answer(CurrentOrderState{})->lines)
        all.newQuantities[line.product.id] = {};
    co_await host.carryOut(std::move(all));
    tables.open().free(id, isSettled);
}

}  // namespace zeq
