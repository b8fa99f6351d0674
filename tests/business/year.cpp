/*
 * Plays the café's days one after another and compares what tills, server and tax service hold
 * with notes kept beside them. The constructor registers the duties that come on top of the
 * evening's work, and liveDay takes one day from the opening to the books of the night. What moves
 * cash, goods or receipts at a till is written down a second time, in Notes for that till or in
 * shelves_, so a change to one side needs the same change to the other. Sales and returns reach
 * the notes through noteSale and noteReturn, whichever way they came about. closeDay, check,
 * shelves_.check and checkReceipts then compare the two sides at night.
 */
#include "tests/business/year.h"

#include <gtest/gtest.h>

#include "app/catalog/catalog_module.h"
#include "app/checkout/checkout.h"
#include "app/checkout/sale_history.h"
#include "app/core/literals.h"
#include "app/counts/stock_count.h"
#include "app/database/database.h"
#include "app/drawer/drawer_module.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/inventory_module.h"
#include "app/inventory/stock.h"
#include "app/receipts/returns.h"
#include "app/sale/order_edits.h"
#include "app/server/staff_access.h"
#include "app/server/till_access.h"
#include "app/tables/tables_module.h"
#include "tests/support/tax_desk.h"

namespace zeq {

// The clock starts at seven on the date that day_ starts with, an hour before the first opening in
// liveDay. Both dates have to be changed together.
Year::Year(quint32 seed) : Evening(seed, startOfDay(QDate(2026, 1, 1)) + 7h) {
    longestPause_ = 60;
    for (const auto& till : business_.tills())
        till->taxService().lotteries = 10'000'000;
    addDuty(8, &Year::weigh);
    addDuty(5, &Year::discount);
    addDuty(6, &Year::returnGoods);
    addDuty(2, &Year::receiveDelivery);
    addDuty(3, &Year::moveStock);
    addDuty(3, &Year::readHistory);
    addDuty(2, &Year::changePrice);
    addDuty(6, &Year::editRecords);
    addDuty(1, &Year::moveCash);
    addDuty(1, &Year::changeShift);
    addDuty(1, &Year::changeStaff);
    addDuty(1, &Year::breakGoods);
    addDuty(5, &Year::countGoods);
    addDuty(2, &Year::killInSale);
    addDuty(1, &Year::fillDisk);
}

// The order of the night matters. Receipts without an answer are settled first, then returns are
// finished, and only then is the drawer closed, because a finished return can still take cash out
// of the notes that closeDay compares. The books are compared after the tills have synchronised.
void Year::liveDay(std::chrono::minutes work) {
    // Once a month somebody forgets to switch the PCs off.
    const Instant opening = startOfDay(day_) + 8h;
    day_.day() == 2 ? business_.sleepUntil(opening) : business_.closeUntil(opening);
    open();
    // The count starts from openingCash again each morning, so a difference of one day isn't
    // carried into the next.
    for (const auto& till : business_.tills())
        notesOf(*till).cash = openingCash;
    // Taken before anybody works: readHistory compares the level before the day's first movement
    // with it.
    for (const QString& product : goods_)
        opening_[product] = shelves_.booked(room_, product);
    pass(work);
    // followLines may have left a fault on either line, and the night's work starts without one.
    for (const auto& till : business_.tills())
        till->line().taxBreaks = till->line().nonsense = 0;
    // Once a week somebody else's program holds the file.
    if (day_.dayOfWeek() == 7) lockDatabase(*business_.tills()[size_t(upTo(2))]);
    end();
    // A count that isn't finished tonight stays open, and countGoods goes on with it the next day.
    if (stocktaking_.isUnderWay() && inHundred(40)) finishCount(*business_.tills()[0]);
    for (const auto& till : business_.tills()) {
        lookUpReceipts(*till);
        finishReturns(*till);
        closeDay(*till);
    }
    business_.synchronise();
    check();
    shelves_.check(business_.book());
    editors_.check();
    for (const auto& till : business_.tills())
        checkReceipts(*till);
    // returnGoods takes back sales of up to six days ago, so seven days have to stay in the books.
    // Whoever shortens this span has to shorten that one too.
    trade_.archive(now() - 7 * 24h);
    day_ = day_.addDays(1);
}

void Year::followLines() {
    Evening::followLines();
    for (const auto& till : business_.tills()) {
        // Who works there was dismissed, or may no longer sell.
        if (permissionRefusal(till->till().host(), Permission::ordersCreate)) changeShift(*till);
        handOutResumed(*till);
        // Both are drawn anew at each call, so a fault lasts until a later call draws zero. About
        // one call in five sets at least one of them: 1 - 0.9 * 0.9 = 0.19.
        till->line().taxBreaks = inHundred(10) ? 30 : 0;
        till->line().nonsense = inHundred(10) ? 30 : 0;
    }
}

// Only a fiscal refusal is tried again, and only once. The second outcome goes back to the caller
// as it is, even if it is another refusal.
SaleOutcome Year::settle(PlayedTill& till, bool onCredit) {
    SaleOutcome outcome = till.sell(onCredit);
    const auto* refusal = std::get_if<SaleRefusal>(&outcome);
    if (!refusal || refusal->kind != SaleFailureKind::fiscal) return outcome;
    note(till, u"gets no receipt"_s, refusal->text);
    till.line().taxBreaks = till.line().nonsense = 0;
    // The first try may have been registered although its answer was lost, so this is settled
    // before the same order is sold again.
    lookUpReceipts(till);
    return till.sell(onCredit);
}

// Writes a sale down for the night: cash payments for the drawer, quantities for the storage that
// the receipt names, and the sale's id for checkReceipts. Other kinds of payment don't change the
// cash.
void Year::noteSale(PlayedTill& till, const LocalReceipt& receipt) {
    Evening::noteSale(till, receipt);
    for (const PaymentTender& tender : receipt.payments)
        if (tender.kind == PaymentKind::cash) notesOf(till).cash += tender.amount;
    for (const SaleLineTotals& line : receipt.totals.lines)
        shelves_.move(receipt.storageId, line.line.product.id, -line.line.quantity);
    Notes& notes = notesOf(till);
    notes.touched.insert(receipt.id);
    notes.lastSales.push_back(receipt);
    // These are the sales that returnGoods chooses from. With the 41st the oldest goes.
    if (notes.lastSales.size() > 40) notes.lastSales.pop_front();
}

void Year::weigh(PlayedTill& till) {
    till->tables().open().leave();
    const Product& apples = till.product(sampleId(u"product-Алим"_s));
    // Quantities are in thousandths, so 1250 is 1.25 of the unit, and the note calls it 1250 g.
    const Thousandths weight(50 + upTo(3000));
    ASSERT_FALSE(editOrder(till.order(), addProductToOrder, apples));
    editOrder(till.order(), setOrderLineQuantity, apples.id, weight);
    // The order was edited here directly and not through order(), so what was ordered is added by
    // hand.
    ordered_[apples.id] += weight.value;
    note(till, u"weighs"_s, u"%1 g"_s.arg(weight.value));
    pay(till);
}

void Year::discount(PlayedTill& till) {
    till->tables().open().leave();
    order(till, goods_);
    // A hundred basis points are one percent: a draw of 2 gives 300, which is 3 %. The discount is
    // between 1 and 10 %.
    const BasisPoints share(100 * (1 + upTo(9)));
    editOrder(till.order(), [share](SaleOrder& sale) { sale.discount = share; });
    note(till, u"gives a discount"_s, u"%1 %"_s.arg(share.value / 100));
    pay(till);
}

// Takes back at most one whole unit of one line of a recent sale. The same line can be drawn again
// later, until nothing of it is left.
void Year::returnGoods(PlayedTill& till) {
    auto& sales = notesOf(till).lastSales;
    // The server's books still have them.
    std::erase_if(sales, [](const LocalReceipt& sale) { return now() - sale.completedAt > 6 * 24h; });
    // An empty list has to end here, since the draw below needs a last index.
    if (sales.empty() || returnsRefusal(till->host())) return;
    const LocalReceipt& sale = sales[size_t(upTo(int(sales.size()) - 1))];
    const auto earlier = till->host().answer(ReturnsOfSaleQuery{{}, sale.id});
    ReturnRequest request{.sale = sale, .reason = u"Гэмтэлтэй"_s, .earlier = int(earlier.size())};
    const int place = upTo(int(sale.totals.lines.size()) - 1);
    const ReturnedPart before = alreadyReturnedForLine(earlier, place);
    const SaleLineTotals& line = sale.totals.lines[size_t(place)];
    // Of 2500 sold with 1000 brought back before, 1500 are left. 1000 of them go back now, and 500
    // remain for another time.
    const Thousandths left = line.line.quantity - before.quantity;
    if (left <= Thousandths()) return;
    const Thousandths part = left > Thousandths(1000) ? Thousandths(1000) : left;
    request.quantities[place] = part;
    // The rest comes back without being restocked, and noteReturn then leaves the shelf as it is.
    if (inHundred(70)) request.restock.insert(place);
    request.refunds =
        allocateRefunds(refundablePayments(sale, earlier), returnLineAmount(line, before, part));
    const ReturnOutcome outcome =
        business_.finish(till->host().carryOut(SaveReturnCommand{{}, std::move(request)}));
    // Noted before the outcome is looked at, so that a refused return has its sale's receipt
    // checked tonight as well.
    notesOf(till).touched.insert(sale.id);
    if (const auto* refusal = std::get_if<ReturnRefusal>(&outcome)) {
        note(till, u"takes nothing back"_s, refusal->text);
        // Other refusals may happen, but the refunds were worked out from this very sale and its
        // earlier returns, so they have to match.
        EXPECT_NE(refusal->problem, RefundProblem::refundsMismatch);
        return;
    }
    noteReturn(till, std::get<SaleReturnRecord>(outcome));
    note(till, u"takes goods back"_s, line.line.product.name);
}

void Year::receiveDelivery(PlayedTill& till) {
    if (permissionRefusal(till->host(), Permission::purchasingWrite)) return;
    GoodsReceipt delivery{.storageId = room_, .receivedAt = now()};
    // One delivery brings each of the shop's goods, between 1 and 49 whole units of it.
    for (const QString& product : goods_)
        delivery.lines.push_back({product, Thousandths(1000 * (1 + upTo(48))), Tugriks(100 + upTo(3000))});
    EXPECT_FALSE(std::holds_alternative<Refusal>(till->inventory().receiveGoods(delivery)));
    for (const StockQuantityLine& line : delivery.lines)
        shelves_.move(room_, line.productId, line.quantity);
    note(till, u"takes in a delivery"_s);
}

// One visit either takes in a transfer or sends one. Till 1 takes in the first of the newest page
// that is on its way. Other tills pass over these and send something.
void Year::moveStock(PlayedTill& till) {
    if (permissionRefusal(till->host(), Permission::inventoryTransfer)) return;
    Transfers& transfers = till->inventory().transfers();
    for (const Transfer& transfer : transfers.page(nullptr, 5)) {
        // One opens the door to them.
        if (!transfer.isOnItsWay() || till.number() != 1) continue;
        std::vector<TransferReceiptLine> arrived;
        for (const TransferLine& line : transfer.lines) {
            arrived.push_back({line.productId, line.inTransit(), {}});
            // dispatch took the goods off the sender's shelf long ago. They count at their
            // destination only from here.
            shelves_.move(transfer.toStorageId, line.productId, line.inTransit());
        }
        EXPECT_FALSE(transfers.receive(transfer.id, arrived, true));
        note(till, u"takes in a transfer"_s);
        return;
    }
    const bool isBack = inHundred(50);
    const QString &from = isBack ? bar_ : room_, &to = isBack ? room_ : bar_, product = anyOf(goods_);
    const Thousandths quantity(1000 * (1 + upTo(5)));
    // There isn't so much.
    if (transfers.dispatch({.fromStorageId = from, .toStorageId = to, .lines = {{product, quantity}}}))
        return;
    // Noted only once the dispatch has gone through. Until somebody takes the transfer in, its
    // goods are on neither shelf.
    shelves_.move(from, product, -quantity);
    note(till, u"sends goods"_s, isBack ? u"back"_s : u"to the bar"_s);
}

// Whatever happens at the other tills: what somebody reads explains the level, from this morning on.
void Year::readHistory(PlayedTill& till) {
    const QString product = anyOf(goods_);
    const auto history = business_.finish(till->inventory().history({product, room_, day_, day_}));
    // Without a line it says that it knows this till's movements only.
    if (history.entries.empty() || !history.isWhole) return;
    const StockHistoryEntry& first = history.entries.back();
    // The entries run from the newest to the oldest, so the last one is the day's first movement.
    // If a sale of 2000 left 10000, the level before it was 10000 - (-2000) = 12000, and that must
    // be this morning's.
    const Thousandths before = first.after - first.movement.delta;
    EXPECT_EQ(before, opening_[product])
        << till.product(product).name.toStdString() << " at till " << till.number();
    note(till, u"reads what moved"_s, till.product(product).name);
}

void Year::changePrice(PlayedTill& till) {
    if (till.number() != 1) return;
    Product product = till.product(anyOf(inHundred(50) ? goods_ : dishes_));
    // Between 1 000 and 21 000, in steps of 100.
    product.price = Tugriks(100 * (10 + upTo(200)));
    till->catalog().products().save(product);
    note(till, u"changes a price"_s, u"%1: %2"_s.arg(product.name).arg(product.price.value));
}

void Year::editRecords(PlayedTill& till) {
    note(till, u"edits"_s, editors_.change(till));
    // Whoever was at the till during the edit, the crew's choice of cashier works on from here.
    signIn(till);
}

void Year::moveCash(PlayedTill& till) {
    // Runs from -10 000 to 10 000. A negative amount takes cash out, and the notes add it with its
    // sign. Zero moves nothing and is passed over.
    const Tugriks amount(1000 * (upTo(20) - 10));
    if (amount.isZero()) return;
    till->drawer().moveCash(amount, DrawerMoveReason::other, u"Задгай мөнгө"_s);
    notesOf(till).cash += amount;
    note(till, u"moves cash"_s, QString::number(amount.value));
}

// signIn has to leave somebody signed in, because the note reads that person's name without asking
// first.
void Year::changeShift(PlayedTill& till) {
    till->lock();
    signIn(till);
    note(till, u"changes its cashier"_s, (*till->access().signedIn())->displayName);
}

void Year::changeStaff(PlayedTill& till) {
    if (till.number() == 1 && inHundred(50)) note(till, crew_.change(till));
}

void Year::breakGoods(PlayedTill& till) {
    const QString product = anyOf(goods_);
    // Only shelves_ hears of the loss and no till does, so shelf and books differ until a count
    // finds it.
    shelves_.lose(room_, product, Thousandths(1000 * (1 + upTo(2))));
    note(till, u"breaks goods unseen"_s);
}

void Year::countGoods(PlayedTill& till) {
    if (permissionRefusal(till->host(), Permission::inventoryAdjust)) return;
    if (!stocktaking_.isUnderWay()) {
        // Only till 1 begins a count, and counts nothing on that visit. Once it is under way,
        // every till whose cashier may adjust the stock can add to it.
        if (till.number() != 1 || !inHundred(20)) return;
        stocktaking_.begin(till);
        note(till, u"begins a count"_s);
        return;
    }
    const QString product = anyOf(goods_);
    if (const auto found = stocktaking_.count(till, product))
        note(till, u"counts"_s, u"%1 of %2"_s.arg(found->value / 1000).arg(till.product(product).name));
}

void Year::finishCount(PlayedTill& till) {
    const bool isFull = inHundred(30);
    stocktaking_.finish(till, isFull ? StockCountMode::full : StockCountMode::partial);
    note(till, isFull ? u"finishes a full count"_s : u"finishes a count"_s);
}

// Makes an order, lets trouble disturb its sale, and then reads from the till's history whether
// the sale was saved. If it was, the order must be gone and the sale is noted from its record. If
// not, the order must be untouched and is paid now. trouble may call sell or break a sale of its
// own.
void Year::sellDespite(PlayedTill& till,
                       const std::function<void(const std::function<void()>& sell)>& trouble) {
    till->tables().open().leave();
    order(till, goods_);
    const auto before = till.order()->lines;
    const int sales = SaleHistory(till.database()).count();
    trouble([&] {
        try {
            till.sell();
        } catch (const std::exception& error) {
            // The message decides nothing: a failure alone doesn't tell whether the sale was
            // saved.
            note(till, u"is told"_s, QString::fromUtf8(error.what()));
        }
    });
    // Made anew, since killInSale restarts the till within trouble.
    SaleHistory history(till.database());
    if (history.count() > sales) {
        EXPECT_TRUE(till.order()->lines.empty());
        noteSale(till, history.page({.length = 1}).front());
        return;
    }
    EXPECT_EQ(till.order()->lines, before) << "an order is lost";
    pay(till);
}

void Year::killInSale(PlayedTill& till) {
    note(till, u"is killed in a sale"_s);
    sellDespite(till, [&](const std::function<void()>&) {
        Flows flows;
        // The till is a parameter and not a capture: a coroutine keeps its parameters, but the
        // captures belong to the lambda, which is gone after this statement.
        flows.start([](PlayedTill& till) -> Task<> { co_await till.selling(); }(till));
        business_.pass(milliseconds(upTo(600)));
        // The sale is cut off wherever it has got to, and before the restart, so that it doesn't
        // go on with a till that has been started anew.
        flows.endAll();
        till.restart();
        crew_.signInAgain(till);
    });
}

void Year::fillDisk(PlayedTill& till) {
    note(till, u"has a full disk"_s);
    // SQLite doesn't set this limit below the pages that the file already has. With 1 the file
    // therefore can't grow, though a write that fits into its free pages still succeeds.
    const auto limit = [&till](const QByteArray& pages) {
        till.database().value<qint64>("PRAGMA max_page_count = " + pages);
    };
    sellDespite(till, [&](const std::function<void()>& sell) {
        limit("1");
        sell();
        // sell passes on no std::exception, so the limit is lifted again before sellDespite reads
        // the history and perhaps pays.
        limit("1073741823");
    });
}

void Year::lockDatabase(PlayedTill& till) {
    note(till, u"can't write: another program holds its file"_s);
    sellDespite(till, [&](const std::function<void()>& sell) {
        Database other(till.databaseFile());
        other.transaction([&] {
            // The update changes no value, but it makes this connection the file's one writer
            // until the transaction ends, and the sale is tried within it.
            other.run("UPDATE fiscal_terminal_settings SET id = id");
            sell();
        });
    });
}

void Year::closeDay(PlayedTill& till) {
    // Who worked there was dismissed a moment ago.
    if (permissionRefusal(till->host(), Permission::shiftsManage)) changeShift(till);
    DayCloseForm& form = till->drawer().closeForm();
    // Given in any case, whether the form shows a gap or not.
    form.reason = CashGapReason::miscount;
    const DrawerDayClose close = till->drawer().closeOf(form);
    EXPECT_EQ(close.expected(), notesOf(till).cash) << "cash in the drawer of till " << till.number();
    const auto refusal = till->drawer().closeDay(close);
    if (refusal) ADD_FAILURE() << refusal->text.toStdString();
}

void Year::lookUpReceipts(PlayedTill& till) {
    // A copy, because the settling below changes which filings are unanswered.
    const std::vector<FiscalFiling> unanswered = *till->host().answer(UnansweredFilingsQuery{});
    for (const FiscalFiling& filing : unanswered) {
        const bool isRegistered = isRegisteredThere(till.database(), filing, till.taxService());
        till->host().write(SettleFilingChange{{}, filing.key, isRegistered});
    }
    // A return may have been waiting for one of these answers, so the unfinished ones are tried
    // again.
    if (!unanswered.empty()) finishEachReturn(till);
    handOutResumed(till);
}

// Who was there last may not have been allowed to.
void Year::finishReturns(PlayedTill& till) {
    // A reference to the living answer and not a copy: the last expectation reads from it what is
    // left after the finishing.
    const auto& unfinished = till->host().answer(UnfinishedReturnsQuery{});
    if (unfinished->empty()) return;
    note(till, u"leaves a return to the owner"_s);
    till->lock();
    till.signIn(sampleId(u"staff-owner"_s), u"1111"_s);
    finishEachReturn(till);
    handOutResumed(till);
    EXPECT_TRUE(unfinished->empty());
}

void Year::finishEachReturn(PlayedTill& till) {
    // Walks over a copy, since a finished return leaves this answer. One that still can't be
    // finished stays in it for a later try.
    for (const auto& [record, stage] : std::vector(*till->host().answer(UnfinishedReturnsQuery{}))) {
        const auto outcome = business_.finish(till->host().carryOut(FinishReturnCommand{{}, record.id}));
        if (const auto* done = std::get_if<SaleReturnRecord>(&outcome)) noteReturn(till, *done);
    }
}

// Returns that went on by themselves: their guests still wait for the money.
void Year::handOutResumed(PlayedTill& till) {
    auto& resumed = till->host().answer(ResumedReturnsState{});
    for (const SaleReturnRecord& record : std::vector(*resumed))
        noteReturn(till, record);
    // Emptied after the noting, so that the next call doesn't go through the same returns again.
    resumed.set({});
}

// A return can arrive here from returnGoods, finishEachReturn or handOutResumed. Its id counts
// once, and the ids are kept over the days, so neither cash nor goods are booked twice. Only
// restocked lines go back to the shelf, and only cash refunds leave the drawer.
void Year::noteReturn(PlayedTill& till, const SaleReturnRecord& record) {
    // After a start the till tells of the last ones once more.
    if (!notesOf(till).returns.insert(record.id).second) return;
    notesOf(till).touched.insert(record.saleId);
    for (const ReturnedLine& line : record.lines)
        if (line.restocked) shelves_.move(room_, line.itemId, line.quantity);
    for (const RefundPayment& refund : record.refunds)
        if (refund.kind == PaymentKind::cash) notesOf(till).cash -= refund.amount;
}

// Every sale has the one receipt that counts, and nothing else stands at the service.
void Year::checkReceipts(PlayedTill& till) {
    SCOPED_TRACE("till " + std::to_string(till.number()));
    auto& [cash, lastSales, returns, touched, receipts] = notesOf(till);
    // Only sales touched since the last check are asked about. The receipts of the others stand in
    // the map from earlier nights and are compared again below.
    for (const QString& sale : std::exchange(touched, {})) {
        const auto filings = till->host().answer(FilingsOfSaleQuery{{}, sale});
        const SaleReceipt receipt = saleReceiptOf(filings);
        if (receipt.standing == SaleReceipt::inForce)
            receipts[sale] = receipt.filing->receiptId;
        else
            receipts.erase(sale);
    }
    // Turned round, so that a receipt of the service can be looked up by its id and struck off.
    // What is left at the end is missing there.
    std::map<QString, QString> counting;
    for (const auto& [sale, receipt] : receipts)
        counting[receipt] = sale;
    for (const Json& receipt : till.taxService().receipts()) {
        // An inactive receipt is skipped without being struck off. If the till still counts on it,
        // the last loop reports it.
        if (receipt.value("inactive", false) || counting.erase(receipt["id"].get<QString>())) continue;
        ADD_FAILURE() << "a receipt that the till doesn't know: " << receipt.dump();
    }
    for (const auto& [receipt, sale] : counting)
        ADD_FAILURE() << "receipt " << receipt.toStdString() << " of sale " << sale.toStdString()
                      << " doesn't stand at the tax service";
}

}  // namespace zeq
