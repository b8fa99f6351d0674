/*
 * Turns the figures of an item into the lines from cost to till price, and paints them one below
 * the other. priceSteps() decides which lines there are and in what order; the control only draws
 * what it was given. Signs stand on the left, labels are indented and amounts are aligned on the
 * right.
 */
#include "app/catalog/ui/price_ladder.h"

#include "app/catalog/item_draft.h"
#include "app/core/text.h"

namespace zeq {

PriceLadder::PriceLadder(const QString& key) : Control(key) {
    setFocusPolicy(Qt::NoFocus);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Fixed);
}

void PriceLadder::setSteps(std::vector<Step> steps) {
    change(steps_, std::move(steps));
}

QString PriceLadder::accessibleValue() const {
    QStringList texts;
    // A screen reader hears labels with amounts; the signs are left out.
    for (const Step& step : steps_)
        texts << step.label + u' ' + step.amount;
    return texts.join(u", "_s);
}

QSizeF PriceLadder::wishedSize() const {
    return {280, double(steps_.size()) * stepHeight()};
}

void PriceLadder::paint(Canvas& canvas, QRectF box) {
    const SurfaceTheme& theme = canvas.surface();
    double top = 0;
    for (const Step& step : steps_) {
        const QRectF line(4, top, box.width() - 8, stepHeight());
        const TextStyle style{.size = 14,
                              .weight = step.isResult ? TextWeight::heavy : TextWeight::strong,
                              .colour = step.isResult ? theme.ink : theme.inkMuted,
                              .tabular = true};
        // The amount is measured first and the label gets what remains, so a long tax name can't
        // run into the figures.
        const double amount = std::ceil(canvas.width(step.amount, style)) + 1;
        canvas.text(line, step.sign, style);
        canvas.text(line.adjusted(24, 0, -amount - 8, 0), step.label, style);
        canvas.text(line, step.amount, style, {.alignment = Qt::AlignRight | Qt::AlignVCenter});
        top += stepHeight();
    }
}

QString taxAmountText(Hundredths amount) {
    // Rounds half up: 10050 hundredths become 101, 10049 become 100.
    return formatMoney(Tugriks((amount.value + 50) / 100));
}

std::vector<PriceLadder::Step> priceSteps(const ItemFigures& figures, const ItemTaxes& taxes) {
    const auto price = parseWholeAmount(figures.price);
    const auto cost = parseWholeAmount(figures.cost);
    // Without a price the breakdown is made for zero, just to learn which taxes there are; their
    // lines then show a dash for the amount.
    const TaxBreakdown breakdown = taxes.breakdown(price.value_or(Tugriks()));
    const auto taxSteps = [&](const std::vector<Hundredths>& amounts, const QString& sign,
                              const QString& prefix) {
        std::vector<PriceLadder::Step> steps;
        for (size_t i = 0; i < amounts.size(); ++i) {
            // Amounts and taxes are matched by place. That holds because ItemTaxes collects its
            // rates in the order of its taxes.
            const TaxCategory& tax = *taxes.taxes()[i];
            steps.push_back({u"item-ladder-tax-"_s + tax.id, sign, prefix + tax.name,
                             price ? taxAmountText(amounts[i]) : u"—"_s});
        }
        return steps;
    };
    std::vector<PriceLadder::Step> steps;
    if (cost) steps.push_back({u"item-ladder-cost"_s, {}, u"Өртөг"_s, formatMoney(*cost)});
    if (cost && price) {
        // Without the taxes that follow, so that the steps add up.
        Hundredths onTop;
        for (const Hundredths tax : breakdown.added)
            onTop += tax;
        // Cost 800, price 1000 and 10 % added make 1100 at the till: 1100 − 800 − 100 leaves a
        // profit of 200, and 800 + 200 + 100 is 1100 again.
        const Tugriks profit = breakdown.total - *cost - Tugriks((onTop.value + 50) / 100);
        steps.push_back({u"item-ladder-margin"_s, u"+"_s, u"Ашиг "_s + figures.margin.trimmed() + u'%',
                         formatMoney(profit)});
    }
    // Added taxes lead up to the till price and stand before it. Included ones are a part of it
    // and follow, without a sign. ItemTaxes fills one of the two lists at most.
    std::ranges::move(taxSteps(breakdown.added, u"+"_s, {}), std::back_inserter(steps));
    steps.push_back({u"item-customer-price"_s, u"="_s, u"Кассын үнэ"_s,
                     price ? formatMoney(breakdown.total) : u"—"_s, true});
    std::ranges::move(taxSteps(breakdown.included, {}, u"Үүнээс "_s), std::back_inserter(steps));
    return steps;
}

}  // namespace zeq
