/*
 * Breaks each sale, return and stock movement into small sums, gathers them in memory and adds
 * them to the local_sums table. A public add method first calls begin, which sets the registration
 * and the moment that every add after it relies on. From there add spreads a sum over its spans,
 * and addTo merges it with what the map already holds under the same place. Nothing reaches the
 * database until write, which adds the map to the stored rows and then empties it. The parts and
 * keys chosen here are also what taxSummaryOf and StockFlow::ofPart read back.
 */
#include "app/reports/sum_writer.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

const QString ofReturns = u"return"_s;

struct TaxKey {
    const char16_t* key;
    TaxLine TaxSummary::*line;
};
constexpr TaxKey taxKeys[] = {
    {u"vat", &TaxSummary::vat}, {u"city", &TaxSummary::cityTax}, {u"untaxed", &TaxSummary::untaxed}};
const QString taxedKey = u"taxed"_s;

}  // namespace

// Days end in 01 to 31, which leaves 00 free for the month and 41 to 43 for its thirds, so all of
// them can share one column without meeting.
qint64 spanOf(QDate day) {
    return day.year() * 10'000 + day.month() * 100 + day.day();
}

MonthThird monthThirdOf(QDate day) {
    // The 10th gives 0 and the 11th gives 1. The 31st would give 3, so the limit puts it in the
    // last third, which runs from the 21st to the end of the month.
    const int third = std::min((day.day() - 1) / 10, 2);
    const QDate first(day.year(), day.month(), 10 * third + 1);
    const QDate last = third == 2 ? QDate(day.year(), day.month(), day.daysInMonth()) : first.addDays(9);
    // Whole division drops the day: 20260315 becomes 20260300, and the second third makes it
    // 20260342.
    return {first, last, spanOf(day) / 100 * 100 + 41 + third};
}

QString StockFlow::part() const {
    // The order matters to ofPart. The source must have no space in it; the storage stands last,
    // so it may.
    return QStringList{isInbound ? u"in"_s : u"out"_s, source, storageId}.join(u' ');
}

StockFlow StockFlow::ofPart(const QString& part) {
    // "in order s1" gives storage "s1", source "order" and inbound. The storage is everything
    // after the second space.
    return {part.section(u' ', 2), part.section(u' ', 1, 1), part.startsWith(u"in ")};
}

TaxSummary taxSummaryOf(const std::vector<TillSum>& sums) {
    TaxSummary summary;
    for (const TillSum& sum : sums) {
        // This key isn't in taxKeys, as it has a base and no tax, so the loop below finds nothing
        // for it.
        if (sum.key == taxedKey) summary.taxedBase += sum.gross;
        for (const TaxKey& each : taxKeys) {
            if (sum.key != QStringView(each.key)) continue;
            // Sales and returns use the same two fields of a sum; only the part tells which half
            // of the tax line they belong to.
            summary.*each.line += sum.part == ofReturns
                                      ? TaxLine{.returnsBase = sum.gross, .returnsTax = sum.amount}
                                      : TaxLine{.base = sum.gross, .tax = sum.amount};
        }
    }
    return summary;
}

void SumWriter::begin(const QString& registration, Instant at) {
    registration_ = registration;
    at_ = at;
}

void SumWriter::addTo(SumTopic topic, qint64 span, const TillSum& sum) {
    const auto [entry, isNew] = sums_.try_emplace({registration_, topic, span, sum.key, sum.part}, sum);
    // A new entry already holds the sum, so adding it again would count it twice.
    if (!isNew) entry->second += sum;
}

void SumWriter::add(SumTopic topic, const TillSum& given) {
    TillSum sum = given;
    // One record has one moment, so both ends start there; the MIN and MAX in write widen them
    // against the stored row.
    sum.firstAt = sum.lastAt = at_;
    const QDate day = businessDay(at_);
    addTo(topic, spanOf(day), sum);
    // Cashiers and sales without a receipt are only told day by day.
    if (topic != SumTopic::cashiers && topic != SumTopic::unfiled) {
        addTo(topic, monthThirdOf(day).span, sum);
        addTo(topic, spanOf(day) / 100 * 100, sum);
    }
    // The sum for all days has a topic of its own and span 0, a number that no day, third or month
    // can have.
    if (topic == SumTopic::members) addTo(SumTopic::visits, 0, sum);
}

void SumWriter::addSale(const QString& registration, const LocalReceipt& sale, bool isFiled) {
    begin(registration, sale.completedAt);
    const Hundredths due = hundredths(sale.totals.due);
    add(SumTopic::cashiers,
        {.key = sale.actor,
         .receipts = 1,
         .gross = hundredths(sale.totals.itemsTotal),
         .discount = hundredths(sale.totals.discountTotal + sale.totals.ruleDiscountTotal),
         .amount = due});
    // Minute 875 of the day gives the key "14".
    add(SumTopic::hours, {.key = QString::number(minuteOfDay(at_) / 60), .receipts = 1, .amount = due});
    for (const SaleLineTotals& line : sale.totals.lines) {
        const Product& product = line.line.product;
        // The unit is part of the place, so a product sold in two units gets two sums and their
        // quantities are never mixed.
        add(SumTopic::products, {.key = product.id,
                                 .part = wireText(product.unit),
                                 .name = product.name,
                                 .code = product.sku,
                                 .groupId = product.categoryId.value_or(QString()),
                                 .lines = 1,
                                 .quantity = line.line.quantity,
                                 .amount = hundredths(line.payable)});
    }
    addDiscounts(sale);
    if (sale.customerId) add(SumTopic::members, {.key = *sale.customerId, .receipts = 1, .amount = due});
    for (const PaymentTender& payment : sale.payments) {
        // A tender of zero or less still adds its amount but isn't counted as a payment.
        add(SumTopic::payments, {.key = payment.methodName,
                                 .lines = payment.amount > Tugriks() ? 1 : 0,
                                 .amount = hundredths(payment.amount)});
    }
    const TaxSummary taxes = taxesOfSale(sale);
    addTaxes(taxes);
    const Hundredths tax = taxes.vat.tax + taxes.cityTax.tax;
    // The key is the sale itself, so its tax keeps a row apart from other sales. A sale without
    // tax leaves no row.
    if (!isFiled && !tax.isZero()) add(SumTopic::unfiled, {.key = sale.id, .amount = tax});
}

void SumWriter::addDiscounts(const LocalReceipt& sale) {
    // A receipt counts once for each discount, however many lines have it.
    std::map<std::pair<QString, QString>, TillSum> discounts;
    const auto note = [&discounts](const QString& rule, const QString& name, Tugriks amount, bool isTaxed) {
        if (amount <= Tugriks()) return;
        // Each discount is noted twice: in full under the empty part, and under its taxed or
        // untaxed part. A receipt with both kinds of goods counts once in each of the two, so
        // receipts must be read from the empty part; adding all parts would double the amounts.
        for (const QString& part : {QString(), isTaxed ? u"taxed"_s : u"untaxed"_s}) {
            TillSum& sum = discounts[{rule, part}];
            // The new value is built from the old one before it replaces it. Two lines with 500
            // and 300 off give 1 receipt, 2 lines and 800.
            sum = {.key = rule,
                   .part = part,
                   .name = name,
                   .receipts = 1,
                   .lines = sum.lines + 1,
                   .amount = sum.amount + hundredths(amount)};
        }
    };
    for (const SaleLineTotals& line : sale.totals.lines) {
        const bool isTaxed = !line.line.product.taxCategoryIds.isEmpty();
        for (const AppliedDiscount& rule : line.rules)
            note(rule.ruleId, rule.name, rule.amount, isTaxed);
        // The line's own discount has no rule to name it, so it goes under an empty key.
        note({}, {}, line.discount, isTaxed);
    }
    // Each discount goes to add only when all lines are noted, since every call to add counts the
    // receipt again.
    for (const auto& [key, sum] : discounts)
        add(SumTopic::discounts, sum);
}

void SumWriter::addTaxes(const TaxSummary& taxes) {
    for (const TaxKey& each : taxKeys) {
        const TaxLine& line = taxes.*each.line;
        const QString key = QString::fromUtf16(each.key);
        // Either figure is enough for a row, because untaxed goods have a base and no tax. Zero
        // halves leave no row.
        if (!line.base.isZero() || !line.tax.isZero())
            add(SumTopic::taxes, {.key = key, .gross = line.base, .amount = line.tax});
        if (!line.returnsBase.isZero() || !line.returnsTax.isZero())
            add(SumTopic::taxes,
                {.key = key, .part = ofReturns, .gross = line.returnsBase, .amount = line.returnsTax});
    }
    if (!taxes.taxedBase.isZero()) add(SumTopic::taxes, {.key = taxedKey, .gross = taxes.taxedBase});
}

void SumWriter::addReturn(const QString& registration, const SaleReturnRecord& record,
                          const LocalReceipt* sale) {
    // A return counts on the day it was made, so the sums of the day of the sale stay as they
    // were.
    begin(registration, record.completedAt);
    add(SumTopic::cashiers, {.key = record.actor, .part = ofReturns, .amount = hundredths(record.amount())});
    for (const RefundPayment& refund : record.refunds) {
        // Refunds with any other status count.
        if (refund.status == RefundPaymentStatus::declined) continue;
        add(SumTopic::payments, {.key = refund.methodName,
                                 .part = ofReturns,
                                 .lines = refund.amount > Tugriks() ? 1 : 0,
                                 .amount = hundredths(refund.amount)});
    }
    // The taxes are worked out from the sale; without it the return still counts for the cashier
    // and the payments, but not for the taxes.
    if (sale) addTaxes(taxesOfReturn(record, *sale));
}

void SumWriter::addMovement(const QString& registration, const QString& itemId, const StockFlow& flow,
                            Thousandths quantity, Instant at) {
    begin(registration, at);
    // The direction is told by the part and not by a sign, so goods in and goods out stay in
    // separate rows.
    add(SumTopic::stock, {.key = itemId, .part = flow.part(), .quantity = quantity});
}

void SumWriter::write() {
    for (const auto& [place, sum] : sums_) {
        const auto& [registration, topic, span, key, part] = place;
        // In the update a bare column is the stored value and excluded the new one: 3 stored
        // receipts and 2 new ones make 5. Counts and amounts are added, while name, code and group
        // take the latest value.
        database_.run(
            "INSERT INTO local_sums (registration, topic, span, key, part, name, code, group_id, receipts, "
            "lines, quantity, gross, discount, amount, first_at, last_at) "
            "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) "
            "ON CONFLICT (registration, topic, span, key, part) DO UPDATE SET name = excluded.name, "
            "code = excluded.code, group_id = excluded.group_id, receipts = receipts + excluded.receipts, "
            "lines = lines + excluded.lines, quantity = quantity + excluded.quantity, "
            "gross = gross + excluded.gross, discount = discount + excluded.discount, "
            "amount = amount + excluded.amount, first_at = MIN(first_at, excluded.first_at), "
            "last_at = MAX(last_at, excluded.last_at)",
            registration, wireText(topic), span, key, part, sum.name, sum.code, sum.groupId, sum.receipts,
            sum.lines, sum.quantity, sum.gross, sum.discount, sum.amount, sum.firstAt, sum.lastAt);
    }
    // The statement adds to stored rows, so a second write with the same sums would count them
    // twice.
    sums_.clear();
}

}  // namespace zeq
