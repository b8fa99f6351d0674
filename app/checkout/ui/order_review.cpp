/*
 * Builds the card that shows what is being paid for: a row for each line of the sale, and below
 * them the steps that lead to the total. totalTexts() turns the totals into plain texts without
 * any widget, and the block of totals adds the deposit and the points. Only the points follow the
 * payment as it changes; everything else is set once, when the card is built.
 */
#include "app/checkout/ui/order_review.h"

#include "app/checkout/ui/payment_parts.h"
#include "app/core/text.h"
#include "app/fiscal/pos_api_values.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/rows/totals_line.h"
#include "app/sale/sale.h"
#include "app/sale/sale_texts.h"

namespace zeq {

std::vector<TotalText> totalTexts(const SaleTotals& sale, BasisPoints discount) {
    std::vector<TotalText> texts{{u"sell-total-items"_s, u"Бараа"_s, formatMoney(sale.itemsTotal)}};
    for (const AppliedDiscount& rule : sale.rules)
        texts.push_back({u"sell-total-rule-"_s + rule.ruleId, rule.name, formatMoney(-rule.amount)});
    // The rate serves only for the label; the amount is the one already worked out in the totals.
    // 1 000 basis points are written as 10%.
    if (sale.discountTotal > Tugriks()) {
        texts.push_back({u"sell-total-discount"_s, u"Хөнгөлөлт "_s + formatPercent(discount) + u'%',
                         formatMoney(-sale.discountTotal)});
    }
    for (const SaleTaxTotal& tax : sale.taxes) {
        // A tax with a rate of zero would only add a line without an amount.
        if (tax.tax.rate < BasisPoints(1)) continue;
        // An included tax is already within the prices, so it is told without a sign; one that
        // comes on top gets a plus.
        texts.push_back({u"sell-total-tax-"_s + tax.tax.id,
                         tax.included ? u"Үүнд "_s + tax.tax.name : tax.tax.name,
                         tax.included ? formatMoney(tax.amount) : u'+' + formatMoney(tax.amount)});
    }
    return texts;
}

static QWidget* totalsBlock(const PaymentDesk& desk) {
    auto* ground = new Surface(&SurfaceTheme::accentWash, 14);
    auto* lines = column(ground);
    lines->insets(12, 8).gap(2);
    std::vector<TotalText> texts = totalTexts(desk.sale, desk.host.answer(CurrentOrderState{})->discount);
    if (desk.paidBefore > Tugriks())
        texts.push_back({u"sell-total-deposit"_s, u"Урьдчилгаа"_s, formatMoney(-desk.paidBefore)});
    for (const TotalText& text : texts) {
        auto* line = new TotalsLine(text.key);
        line->set(text.label, text.value);
        lines->add(line);
    }
    auto* points = new TotalsLine(u"payment-points"_s);
    lines->add(points);
    // A reference into the desk's model, which the lambda keeps: the model has to outlive this
    // block.
    const auto& summary = desk.model.summary();
    const auto showPoints = [points, &summary] {
        points->set(u"Оноогоор"_s, formatMoney(-summary->pointsDiscount));
        // The line stays in the layout and is only hidden, since points can be turned on and off
        // during the payment.
        setShown(points, !summary->pointsDiscount.isZero());
    };
    summary.watch(points, showPoints);
    showPoints();
    return ground;
}

QWidget* orderReview(const PaymentDesk& desk) {
    auto* lines = column();
    for (const SaleLineTotals& line : desk.sale.lines) {
        const QString quantity =
            formatThousandths(line.line.quantity) + u' ' + labelOf(line.line.product.unit);
        const RowContent content{
            .title = line.line.product.name, .subtitle = quantity, .value = formatMoney(line.payable)};
        lines->add(new RowTile({}, rowStyles::side, content));
    }
    // Keeps a few rows together at the top instead of spreading them over the height.
    lines->stretch();
    auto* card = new KitCard(KitCardSize::small, u"payment-order-review"_s);
    auto* all = column(card);
    all->insets(16).gap(10);
    all->add(cardTitle(u"Захиалга"_s, {}, kitBadge(rowCountText(qint64(desk.sale.lines.size())))));
    // Only the goods scroll; the totals stay in sight however long the sale is.
    all->add(new ScrollBox(holder(lines)), 1).add(totalsBlock(desk));
    return card;
}

}  // namespace zeq
