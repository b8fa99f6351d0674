/*
 * Makes single sales and returns at whatever time the clock shows, from random baskets, customers
 * and payments. sell() and sellVisit() differ only in the order and the draft they prepare; both
 * go through keep() to keepFiled(), which prices, pays, files and stores the sale. takeBack()
 * undoes such a sale as a whole and relies on paid() having made a single payment. All draws come
 * from the caller's Chance, so their order is part of the result.
 */
#include "app/preview/past_sales.h"

#include "app/catalog/catalog.h"
#include "app/checkout/filing_rules.h"
#include "app/checkout/keep_sale.h"
#include "app/core/literals.h"
#include "app/database/outbox.h"
#include "app/database/rows/catalog.h"
#include "app/database/rows/staff.h"
#include "app/fiscal/fiscal_module.h"
#include "app/inventory/stock.h"
#include "app/members/loyalty.h"
#include "app/receipts/returns.h"
#include "app/sale/order_edits.h"
#include "app/sale/sale.h"
#include "app/tables/tables_module.h"

namespace zeq {

namespace {

// Leaves out inactive and composite products and those without a row in the database. Sorting by
// sku matters beyond looks: basket() favours what stands first.
std::vector<Product> sellable(Database& database, const ProductList& all) {
    std::vector<Product> products;
    for (const Product& product : all) {
        if (!product.active || product.kind == ItemKind::composite) continue;
        // Excise stamps are scanned one by one, and nobody did.
        const auto row = database.find<MirrorProductRow>(product.id);
        if (row && !row->exciseStampRequired) products.push_back(product);
    }
    std::ranges::sort(products, {}, &Product::sku);
    return products;
}

[[noreturn]] void fail(const QString& text) {
    throw Failure(FailureKind::state, u"live through a preview's past"_s, text);
}

}  // namespace

// value() throws if the device has no storage to sell from. The products, the sellers and the
// number of tables are read once, so later changes to them aren't seen.
PastSales::PastSales(const LivingTill& till, Chance& chance)
    : till_(till),
      chance_(chance),
      place_(saleStorageOfDevice(till.host).value()),
      products_(sellable(till.database, *till.host.answer(CatalogProductsQuery{}))),
      tables_(int(till.tables.branchTables().size())) {
    for (const auto& row : till.database.all<MirrorStaffRow>("ORDER BY display_name"))
        sellers_.emplace_back(row.id, row.displayName);
}

SaleOrder PastSales::basket() {
    SaleOrder order;
    const int lines = 1 + chance_.below(4);
    for (int i = 0; i < lines; ++i) {
        // The square of a chance: the first products are sold ten times as often as the last ones.
        constexpr int steps = 1000;
        // With 100 products, a place of 500 gives index 25, so half of the draws fall on the first
        // quarter. The highest place, 999, gives 99, so the index stays below the size, provided
        // there is at least one product. The 64-bit product keeps a long list from overflowing.
        const int place = chance_.below(steps);
        const Product& product =
            products_[size_t(qint64(place) * place * qint64(products_.size()) / (steps * steps))];
        // A product drawn twice is skipped, so a basket may have fewer lines than were drawn, but
        // the first draw always stays.
        if (lineOf(order, product.id)) continue;
        const bool isWeighed = product.unit != ItemUnit::piece;
        // In thousandths: 0.3 to 1.4 units of what is weighed, otherwise one piece, or two in a
        // quarter of the cases.
        const int quantity = isWeighed ? 100 * (3 + chance_.below(12)) : chance_.percent(25) ? 2000 : 1000;
        order.lines.push_back({.product = product, .quantity = Thousandths(quantity)});
    }
    return order;
}

// A product that no station takes isn't a dish. The result is empty where no station takes
// anything, and the caller has to expect that.
std::vector<Product> PastSales::dishes(const KitchenStations& stations) const {
    std::vector<Product> dishes = products_;
    std::erase_if(dishes, [&](const Product& product) { return stations.of(product).isEmpty(); });
    return dishes;
}

LocalReceipt PastSales::sell() {
    SaleOrder order = basket();
    LocalReceipt draft;
    // With no tables the draw is skipped, as below() can't take a limit of zero; the same holds
    // for members further down.
    if (tables_ > 0 && chance_.percent(35)) draft.tableName = QString::number(1 + chance_.below(tables_));
    const Members& members = *till_.host.answer(MembersQuery{});
    if (members.size() > 0 && chance_.percent(25)) {
        const MemberProfile& member = members[size_t(chance_.below(int(members.size())))];
        draft.customerId = member.id;
    }
    return keep(std::move(order), std::move(draft));
}

LocalReceipt PastSales::sellVisit(const Product& service, const MemberProfile& member,
                                  const QString& appointmentId) {
    SaleOrder order{.source = {SaleMode::booking, appointmentId}, .lines = {{.product = service}}};
    LocalReceipt draft{.appointmentId = appointmentId, .customerId = member.id};
    return keep(std::move(order), std::move(draft));
}

std::vector<PaymentTender> PastSales::paid(Tugriks due) {
    const std::vector<PaymentMethod>& methods = *till_.host.answer(PaymentMethodsQuery{});
    // Of a hundred, 40 pay in cash, 40 by card, 12 by the third kind and 8 by transfer.
    const int share = chance_.below(100);
    const PaymentKind kind = share < 40   ? PaymentKind::cash
                             : share < 80 ? PaymentKind::card
                             : share < 92 ? PaymentKind::qpay
                                          : PaymentKind::transfer;
    // The result of the search is used unchecked, so the business has to offer all four kinds.
    const PaymentMethod& method = *std::ranges::find(methods, kind, &PaymentMethod::kind);
    PaymentTender tender{
        .methodId = method.id, .methodName = method.name, .kind = method.kind, .amount = due};
    // A QR payment is first requested and then checked, and the request's reference ties the
    // tender to it.
    if (isQrPayment(kind)) {
        const PaymentRequest request = till_.host.write(TakePaymentChange{{}, method, due});
        till_.host.write(CheckPaymentRequestChange{{}, request.reference, true});
        tender.attemptId = request.reference;
    }
    return {tender};
}

LocalReceipt PastSales::keep(SaleOrder order, LocalReceipt draft) {
    // Nothing of it waits: the preview's own tax service answers at once.
    Flows flows;
    // keepFiled() writes into draft by reference, so it has to be finished before this function
    // returns. The number stays empty until the sale is stored, which makes it the sign that the
    // flow got to its end.
    flows.start(keepFiled(std::move(order), draft), u"sell in a preview's past"_s);
    if (draft.number.isEmpty()) fail(u"a sale wasn't kept"_s);
    return draft;
}

Task<> PastSales::keepFiled(SaleOrder order, LocalReceipt& receipt) {
    const auto& [seller, name] = sellers_[size_t(chance_.below(int(sellers_.size())))];
    // Read once, so that the id and the completion carry the same time.
    const Instant time = now();
    receipt.id = newUuidV7(time);
    receipt.completedAt = time;
    receipt.branchId = place_.branchId;
    receipt.storageId = place_.storageId;
    receipt.actor = name;
    receipt.staffId = seller;
    // The order of these steps counts: the payment and the points need the due amount, and filing
    // needs the receipt with its payments.
    receipt.totals = priceOrder(order, priceRules(till_.host));
    receipt.payments = paid(receipt.totals.due);
    const auto member =
        receipt.customerId ? till_.host.answer(MembersQuery{})->find(*receipt.customerId) : std::nullopt;
    const auto program = till_.host.answer(LoyaltyProgramQuery{});
    if (member && member->pointsEnabled && program && program->active)
        receipt.pointsEarned = loyaltyPointsFor(*program, receipt.totals.due);

    SaleFilingState filing;
    const FiscalTerminalSettings rules = filingRules(till_.host);
    // Filing comes before the transaction, so that no transaction is open while the answer is
    // awaited and the sale is stored together with its filing. A sale that the rules skip is kept
    // with an empty filing state.
    if (rules.tillFiles() && !filingSkipReason(receipt, rules)) {
        auto answer = co_await till_.host.carryOut(FileSaleCommand{{}, saleToFile(receipt, {}, {})});
        if (const auto* refusal = std::get_if<Refusal>(&answer)) fail(refusal->text);
        filing.filing = std::get<SaleFiling>(std::move(answer));
        filing.record = filedReceiptRecord(*filing.filing);
    }
    receipt =
        till_.database.transaction([&] { return keepSale(till_.database, till_.host, receipt, filing); });
}

void PastSales::takeBack(const LocalReceipt& sale) {
    ReturnRequest request{.sale = sale, .reason = u"Гэмтэлтэй"_s};
    // Quantities are keyed by the line's position, and each line goes back in full.
    for (size_t i = 0; i < sale.totals.lines.size(); ++i)
        request.quantities[int(i)] = sale.totals.lines[i].line.quantity;
    const auto lines = returnedLinesOf(request, {});
    const auto* taken = std::get_if<std::vector<ReturnedLine>>(&lines);
    if (!taken) fail(u"a sale can't be taken back"_s);
    SaleReturns returns(till_.database);
    const Instant time = now();
    // paid() makes one tender for the whole amount, so refunding the first one refunds the sale.
    const PaymentTender& payment = sale.payments.front();
    SaleReturnRecord record{.id = newUuidV7(time),
                            .number = returns.nextNumber(),
                            .saleId = sale.id,
                            .saleNumber = sale.number,
                            .completedAt = time,
                            .reason = request.reason,
                            .actor = sale.actor,
                            .creditOrderId = newUuidV7(time),
                            .lines = *taken,
                            .refunds = {{.methodId = payment.methodId,
                                         .methodName = payment.methodName,
                                         .kind = payment.kind,
                                         .amount = payment.amount,
                                         .status = RefundPaymentStatus::handed,
                                         .operationId = newUuidV7(time)}}};
    // The receipt is withdrawn before the return is saved, so that the record is stored with its
    // reversal already marked as deleted.
    if (filingRules(till_.host).tillFiles()) {
        withdrawReceipt(sale, record);
        record.reversal = ReturnFilingState::deleted;
    }
    returns.save(record, ReturnPostingStage::done);
}

// The sale needs a filing, as the first one is taken unchecked. The deletion is begun and accepted
// under the return's id, with the withdrawal between the two.
void PastSales::withdrawReceipt(const LocalReceipt& sale, const SaleReturnRecord& record) {
    const FiscalFiling filing = till_.fiscal.filings().ofSale(sale.id).front();
    Filings& filings = till_.fiscal.filings();
    filings.beginDeletion({record.id, sale.id, filing.receiptId, sale.totals.due}, now());
    Flows flows;
    flows.start(till_.fiscal.service().withdraw(filing.receiptId, filing.filedAt), u"withdraw a receipt"_s);
    filings.accept(record.id, filing.receiptId, toUtc8DateTimeText(now()), now());
}

}  // namespace zeq
