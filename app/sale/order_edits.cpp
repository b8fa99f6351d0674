/*
 * Changes an order that isn't paid yet: its lines, weights, stamps, discount, the money given for
 * it and the codes that weren't sold. Edits that can fail return an EditResult, which is empty on
 * success. Quantities are in thousandths, and where one is raised or set, canBePriced() looks at
 * the whole order first and a refused change is taken back. Goods sold by weight pass through
 * Weighing: adding them marks the line, and a weight, a typed quantity or giving up settles it.
 */
#include "app/sale/order_edits.h"

#include <algorithm>
#include <utility>

#include "app/catalog/product_list.h"
#include "app/core/literals.h"
#include "app/sale/order_line.h"
#include "app/sale/pricing.h"

namespace zeq {

namespace {

constexpr Thousandths one{1000};

// The order itself isn't const, so the cast is allowed. The pointer holds until lines are added or
// removed.
OrderLine* findLine(SaleOrder& order, const QString& productId) {
    return const_cast<OrderLine*>(lineOf(order, productId));
}

/// Puts the quantity in, unless the order's money would outgrow its 64 bits.
EditResult changeQuantity(SaleOrder& order, OrderLine& line, Thousandths quantity) {
    // The new line has to be in place for the check, which sums up the whole order; the old one is
    // kept to be put back. Stamps are touched only after the check, so a refusal leaves them
    // alone.
    OrderLine before = std::exchange(line, withQuantity(line, quantity));
    if (!canBePriced(order.lines)) {
        line = std::move(before);
        return OrderEditProblem::invalidQuantity;
    }
    // Nobody knows whose stamp went back to the shelf: they are read anew.
    if (quantity < before.quantity) order.stamps.erase(line.product.id);
    return {};
}

}  // namespace

EditResult addProductToOrder(SaleOrder& order, const Product& product) {
    return addProductsToOrder(order, product, 1);
}

/// As many as come now; others of the same may still lie there.
static void soldAfterAll(SaleOrder& order, const Product& product, int count) {
    const QStringList codes = product.barcodes + QStringList{product.sku, product.name};
    // The count runs on over both lists, those of this customer first. With a count of 2 and the
    // code three times in unsold, two go and one stays.
    for (QStringList* unsold : {&order.unsold, &order.unsoldNext})
        unsold->removeIf([&](const QString& code) { return codes.contains(code) && count-- > 0; });
}

EditResult addProductsToOrder(SaleOrder& order, const Product& product, int count) {
    const bool weighed = product.unit == ItemUnit::kilogram;
    // A kilogram product ignores the count here: a new line gets 1000 as a placeholder, while an
    // existing one keeps its quantity and waits for another weight. A further one is refused until
    // that weight has come.
    const Thousandths more = weighed ? one : Thousandths(1000 * count);
    OrderLine* line = findLine(order, product.id);
    // Its price may have been corrected just now; what guests were served keeps the one that they read.
    if (line && line->sentQuantity.isZero()) line->product = product;
    if (line && weighed) {
        if (line->weighing != Weighing::done) return OrderEditProblem::stillWeighing;
        line->weighing = Weighing::another;
    } else if (line) {
        if (const auto problem = changeQuantity(order, *line, line->quantity + more)) return problem;
    } else {
        order.lines.push_back({.product = product,
                               .quantity = more,
                               .weighing = weighed ? Weighing::first : Weighing::done,
                               .orderedOn = today()});
        if (!canBePriced(order.lines)) {
            order.lines.pop_back();
            return OrderEditProblem::invalidQuantity;
        }
    }
    order.selectedProductId = product.id;
    soldAfterAll(order, product, count);
    return {};
}

// An unknown product or a quantity that isn't above zero changes nothing and is no problem either.
// Any quantity set here counts as weighed, so the line stops waiting.
EditResult setOrderLineQuantity(SaleOrder& order, const QString& productId, Thousandths quantity) {
    OrderLine* line = findLine(order, productId);
    if (!line || quantity <= Thousandths()) return {};
    if (const auto problem = changeQuantity(order, *line, quantity)) return problem;
    line->weighing = Weighing::done;
    return {};
}

EditResult setOrderLineQuantityForProduct(SaleOrder& order, const QString& productId, const QString& text) {
    const OrderLine* line = findLine(order, productId);
    if (!line) return {};
    const auto quantity = parseQuantityThousandths(text, line->product.unit);
    if (!quantity || *quantity <= Thousandths()) return OrderEditProblem::invalidQuantity;
    return setOrderLineQuantity(order, productId, *quantity);
}

Thousandths quantityStep(ItemUnit unit) {
    return unit == ItemUnit::kilogram ? Thousandths(100) : one;
}

EditResult adjustOrderLineQuantity(SaleOrder& order, const QString& productId, int steps) {
    OrderLine* line = findLine(order, productId);
    if (!line) return {};
    const Thousandths step = quantityStep(line->product.unit);
    const Thousandths quantity = line->quantity + Thousandths(step.value * steps);
    // A step that would end below one step is left out without a problem: 250 grams less two steps
    // would be 50, so 250 stays, while one step less gives 150.
    return quantity < step ? EditResult() : changeQuantity(order, *line, quantity);
}

void removeProductFromOrder(SaleOrder& order, const QString& productId) {
    // The id may be the very text of the line that goes.
    const QString id = productId;
    std::erase_if(order.lines, [&](const OrderLine& line) { return line.product.id == id; });
    order.stamps.erase(id);
    if (order.selectedProductId == id) order.selectedProductId.reset();
    if (!order.lines.empty()) return;
    // They were given for these goods, and nobody would see them before the next customer's are in the order.
    order.discount = {};
    order.given.clear();
    order.requests.clear();
}

// Zero, negative and unreadable weights give nothing; the heaviest weight itself still passes.
std::optional<Thousandths> parseWeight(const QString& text) {
    const auto weight = parseQuantityThousandths(text, ItemUnit::kilogram);
    return weight && *weight > Thousandths() && *weight <= heaviestWeight ? weight : std::nullopt;
}

bool isWaitingForWeight(const SaleOrder& order, const QString& productId) {
    return std::ranges::any_of(order.lines, [&](const OrderLine& line) {
        return line.product.id == productId && line.weighing != Weighing::done;
    });
}

// The selected line comes first if it waits, else the last one that does. With A, B and C waiting
// and B selected it is B; with none selected it is C.
const OrderLine* lineToWeigh(const SaleOrder& order) {
    const OrderLine* last = nullptr;
    for (const OrderLine& line : order.lines) {
        if (line.weighing == Weighing::done) continue;
        last = &line;
        if (line.product.id == order.selectedProductId) break;
    }
    return last;
}

EditResult weighOrderLine(SaleOrder& order, const QString& productId, Thousandths weight) {
    const OrderLine* line = findLine(order, productId);
    if (!line || weight <= Thousandths()) return OrderEditProblem::invalidQuantity;
    // Another weight is added to what was weighed: 1200 and 350 make 1550. In the other states the
    // weight replaces the quantity, so the placeholder kilogram of a first weighing isn't charged.
    const Thousandths before = line->weighing == Weighing::another ? line->quantity : Thousandths();
    return setOrderLineQuantity(order, productId, before + weight);
}

void giveUpWeight(SaleOrder& order, const QString& productId) {
    OrderLine* line = findLine(order, productId);
    if (!line) return;
    // The quantity of a line that was never weighed is a mere placeholder, so the line goes; one
    // that waits for another weight keeps what it has.
    if (line->weighing == Weighing::first) return removeProductFromOrder(order, productId);
    line->weighing = Weighing::done;
}

bool applyWeightToOrder(SaleOrder& order, Thousandths weight) {
    const OrderLine* line = lineToWeigh(order);
    // The id is copied because the edit replaces the line that holds it. False means that no line
    // waits or that the weight was refused.
    return line && !weighOrderLine(order, QString(line->product.id), weight);
}

void setOrderLineNote(SaleOrder& order, const QString& productId, const QString& note) {
    if (OrderLine* line = findLine(order, productId)) line->note = limitTo500Chars(note);
}

void takePresentTaxes(SaleOrder& order, const ProductList& products) {
    for (OrderLine& line : order.lines) {
        // The rest of the product, its price too, stays as ordered; a product that the list no
        // longer has keeps its taxes.
        if (const Product* product = products.find(line.product.id))
            line.product.taxCategoryIds = product->taxCategoryIds;
    }
}

void setOrderMember(SaleOrder& order, const std::optional<QString>& memberId) {
    order.customerId = memberId;
}

void setOrderStampCodes(SaleOrder& order, const QString& productId, const QStringList& codes) {
    // An empty entry would make the order differ from one without stamps when the two are
    // compared.
    if (codes.isEmpty()) {
        order.stamps.erase(productId);
    } else {
        order.stamps[productId] = codes;
    }
}

void setMoneyGiven(SaleOrder& order, const std::map<QString, Tugriks>& given) {
    order.given = given;
    // Ways to pay with nothing given leave no entry, and moneyGiven() reads a missing one as zero.
    std::erase_if(order.given, [](const auto& each) { return each.second.isZero(); });
}

Tugriks moneyGiven(const SaleOrder& order, const QString& methodId) {
    const auto given = order.given.find(methodId);
    return given == order.given.end() ? Tugriks() : given->second;
}

void addMoneyRequest(SaleOrder& order, const QString& reference) {
    if (!order.requests.contains(reference)) order.requests << reference;
}

void addMoneyByPhone(SaleOrder& order, const QString& reference, const QString& methodId, Tugriks amount) {
    addMoneyRequest(order, reference);
    // The reference is noted once, while the amount is added at each call. Going through
    // setMoneyGiven() drops a sum that comes to zero.
    std::map<QString, Tugriks> given = order.given;
    given[methodId] += amount;
    setMoneyGiven(order, given);
}

EditResult setDiscountFromText(SaleOrder& order, const QString& text, BasisPoints highest) {
    // An empty text takes the discount away; one that can't be read is a problem. The order keeps
    // its old discount whenever a problem is returned.
    const auto rate = text.trimmed().isEmpty() ? BasisPoints() : parsePercentHundredths(text);
    if (!rate || *rate < BasisPoints()) return OrderEditProblem::invalidDiscount;
    if (*rate > highest) return OrderEditProblem::discountTooHigh;
    order.discount = *rate;
    return {};
}

void noteUnsold(SaleOrder& order, const QString& code) {
    order.unsold << code;
}

void noteUnsoldNext(SaleOrder& order, const QString& code) {
    order.unsoldNext << code;
}

void forgetUnsold(SaleOrder& order, const QStringList& codes) {
    const auto isMeant = [&](const QString& code) { return codes.contains(code); };
    order.unsold.removeIf(isMeant);
    order.unsoldNext.removeIf(isMeant);
}

// What wasn't paid becomes a fresh order, without the old one's customer, discount or money given.
// Of 3000 with 1000 paid, 2000 remain. The codes noted for the next customer become this order's
// own.
SaleOrder restOfOrder(const SaleOrder& order, const SaleTotals& paid) {
    SaleOrder rest{.unsold = order.unsoldNext};
    for (const OrderLine& line : order.lines) {
        Thousandths more = line.quantity;
        for (const SaleLineTotals& each : paid.lines) {
            if (each.line.product.id == line.product.id) more -= each.line.quantity;
        }
        if (more > Thousandths())
            rest.lines.push_back(
                {.product = line.product, .quantity = more, .weighing = line.weighing, .orderedOn = today()});
        else if (line.weighing == Weighing::another)
            rest.lines.push_back(
                {.product = line.product, .weighing = Weighing::first, .orderedOn = today()});
    }
    return rest;
}

// "12,5%" becomes "12.5" and then 12 * 100 + 50 = 1250; the fraction is filled up to two digits,
// so "0.05" gives 5. The sign is read apart from the digits, or "-0.5" would lose it with its
// zero. Six digits at most keep the sum far from overflowing.
std::optional<BasisPoints> parsePercentHundredths(const QString& text) {
    static const QRegularExpression form(u"\\A(-?)([0-9]{1,6})(?:\\.([0-9]{1,2}))?\\z"_s);
    const auto match = form.match(text.trimmed().remove(u'%').replace(u',', u'.'));
    if (!match.hasMatch()) return {};
    const qint64 value =
        match.captured(2).toLongLong() * 100 + match.captured(3).leftJustified(2, u'0').toLongLong();
    return BasisPoints(match.captured(1) == u"-" ? -value : value);
}

bool canBePriced(const std::vector<OrderLine>& lines) {
    qint64 sum = 0;
    for (const OrderLine& line : lines) {
        // The product isn't divided by 1000, so the limit is reached well before the money itself
        // would fill 64 bits: a price of 2500 and a quantity of 2000 count as 5000000. A negative
        // amount is refused too.
        const auto money = multiplyDivide(line.product.price.value, line.quantity.value, 1);
        const auto more = money && *money >= 0 ? checkedAdd(sum, *money) : std::nullopt;
        if (!more) return false;
        sum = *more;
    }
    return true;
}

}  // namespace zeq
