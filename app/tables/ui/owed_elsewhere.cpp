/*
 * Settles with the cashier whether the current table's order is still to be paid here.
 * confirmStillOwed() first tries to catch up with the other tills, then asks if one of them ended
 * the order or if this till still can't know. endCurrentCopy() voids the lines of the local order
 * and frees its table, after a yes.
 */
#include "app/tables/ui/owed_elsewhere.h"

#include "app/core/dots.h"
#include "app/core/text.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kitchen/kitchen.h"
#include "app/sale/sale.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

/// "Ширээ 5 · 43 610 ₮"
QString currentBill(const TablesModule& tables, const Host& host) {
    // Reads the current table without a check, so there has to be one when this is called. The
    // amount is what is due after the price rules.
    const Tugriks due = priceOrder(*host.answer(CurrentOrderState{}), priceRules(host)).due;
    return withDots({u"Ширээ "_s + tables.open().current()->value().name, formatMoney(due)});
}

}  // namespace

Task<bool> confirmStillOwed(QWidget* from, TablesModule& tables, const Host& host) {
    const OpenTables& open = tables.open();
    if (!open.current().value()) co_return true;
    const QString id = open.current()->value().id;
    // Pulls only if the till has missed something, and waits four seconds at most, so that a dead
    // connection doesn't hold up the cashier for long.
    if (open.deafSince(id)) co_await withLimit(host.carryOut(SyncPullCommand()), 4s, SyncPullResult());
    // The wait gives others time to change the current table. An answer for the old one would then
    // be wrong, so it counts as not confirmed.
    if (!open.current().value() || open.current()->value().id != id) co_return false;
    if (const auto ended = open.endedElsewhere(id)) {
        const QString word = withDots({ended->text(open.state()->deviceId), clockText(ended->at),
                                       ended->total.isZero() ? QString() : formatMoney(ended->total)});
        Question question{.title = u"Зочид дахин төлөх үү?"_s,
                          .confirm = u"Дахин төлүүлэх"_s,
                          .message = word + u"\n"_s + currentBill(tables, host),
                          .danger = true,
                          .key = u"table-owed-question"_s};
        co_return co_await ask(from, std::move(question));
    }
    // Asked anew after the pull, which may have closed the gap. Without a gap, and with no word of
    // an end elsewhere, nobody is asked.
    const auto since = open.deafSince(id);
    if (!since) co_return true;
    Question question{.title = u"Зочид өөр касс дээр төлөөгүй юу?"_s,
                      .confirm = u"Төлөөгүй"_s,
                      .message = currentBill(tables, host) +
                                 u"\nЭнэ касс %1-оос хойш холболтгүй: унтарсан хойно нь өөр касс мөнгийг нь "
                                 "авсан эсэх мэдэгдэхгүй."_s.arg(clockText(*since)),
                      .key = u"table-owed-question"_s};
    co_return co_await ask(from, std::move(question));
}

Task<> endCurrentCopy(QWidget* from, TablesModule& tables, const Host& host) {
    // Needs a current table. Its id is copied here because free() wants it after the awaits below.
    const QString id = tables.open().current()->value().id;
    const auto ended = tables.open().endedElsewhere(id);
    const bool haveLeft = ended && ended->haveLeft;
    Question question{.title = haveLeft ? u"Зочид төлөлгүй явсан уу?"_s : u"Зочид өөр касс дээр төлсөн үү?"_s,
                      .confirm = haveLeft ? u"Явсан, хаах"_s : u"Төлсөн, хаах"_s,
                      .message = currentBill(tables, host) +
                                 u"\nЭнд борлуулалт бүртгэхгүй, гал тогоонд цуцлалт хэвлэхгүй."_s,
                      .key = u"table-paid-elsewhere"_s};
    if (!co_await ask(from, std::move(question))) co_return;
    VoidTableLinesCommand all{.reason = haveLeft ? u"Зочид төлөлгүй явсан"_s : u"Өөр касс дээр төлсөн"_s,
                              .isServed = true};
    // An empty quantity is zero, so every line of the order is voided in full.
    for (const OrderLine& line : host.answer(CurrentOrderState{})->lines)
        all.newQuantities[line.product.id] = {};
    co_await host.carryOut(std::move(all));
    tables.open().free(id);
}

}  // namespace zeq
