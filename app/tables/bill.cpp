/*
 * Turns a sale's totals into the figures and labels of a bill on paper, and makes the short texts
 * about a table. The discount and the tax aren't copied from the totals but worked out from the
 * lines.
 */
#include "app/tables/bill.h"

#include <algorithm>

#include "app/core/day_text.h"
#include "app/core/dots.h"
#include "app/core/since_text.h"
#include "app/core/text.h"
#include "app/tables/floor_facts.h"

namespace zeq {

namespace {

QString lineLabel(const OrderLine& line) {
    // Pieces go without a unit, as in "2× " and the name; other units stand between the number and
    // the sign.
    QString quantity = formatThousandths(line.quantity);
    if (line.product.unit != ItemUnit::piece) quantity += u' ' + labelOf(line.product.unit);
    return quantity + u"× "_s + line.product.name;
}

}  // namespace

QString serviceChargeLabel(BasisPoints rate) {
    return u"Үйлчилгээ "_s + formatPercent(rate) + u'%';
}

BillPaperData billPaperData(const BillHead& head, const SaleTotals& totals, BasisPoints discount) {
    BillPaperData bill{.branchName = head.branchName,
                       .branchAddress = head.branchAddress,
                       .tableName = head.tableName,
                       .printTime = clockText(head.printedAt),
                       .guests = head.guests,
                       .waiter = head.waiter,
                       .due = totals.due};
    Tugriks taken, charged;
    for (const SaleLineTotals& line : totals.lines) {
        // The service charge comes as a line of its own. It is kept out of the items and their
        // sum, or it would be counted twice.
        if (line.line.serviceCharge > BasisPoints()) {
            charged = line.amount;
            bill.serviceCharge = {serviceChargeLabel(line.line.serviceCharge), line.amount};
            continue;
        }
        bill.lines.push_back({lineLabel(line.line), line.amount});
        bill.itemsTotal += line.amount;
        taken += line.ruleDiscount + line.discount;
    }
    if (taken > Tugriks()) {
        // The percentage is named only when it explains the whole sum: once a rule took something
        // off as well, the label stays general.
        const bool isPlain = discount > BasisPoints() && totals.ruleDiscountTotal.isZero();
        bill.discount = {isPlain ? u"Хөнгөлөлт "_s + formatPercent(discount) + u'%' : u"Хөнгөлөлт"_s, taken};
    }
    // Tax is what remains of the amount due. Items 20000, discount 2000, service 1800 and due
    // 21780 leave 21780 + 2000 - 20000 - 1800 = 1980. It never goes below zero.
    bill.tax = std::max(totals.due + taken - bill.itemsTotal - charged, Tugriks());
    return bill;
}

QString openedSinceText(Instant openedAt) {
    return sinceClock(openedAt);
}

QString billMetaText(std::optional<int> guests, const QString& waiter, std::optional<Instant> openedAt) {
    // No guests and an unknown number are treated alike: the part is left out.
    return withDots({guests.value_or(0) > 0 ? guestsLabel(*guests) : QString(), waiter,
                     openedAt ? openedSinceText(*openedAt) : QString()});
}

}  // namespace zeq
