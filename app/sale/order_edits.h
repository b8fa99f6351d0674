#pragma once

#include "app/sale/order.h"

namespace zeq {

class ProductList;
struct SaleTotals;

enum class OrderEditProblem { invalidQuantity, invalidDiscount, discountTooHigh, stillWeighing };
/// None: the order was changed. Otherwise it stays as it was.
using EditResult = std::optional<OrderEditProblem>;

/// One more of the product, or a line of its own. A product sold by weight waits for it, again each time;
/// none comes on top before that.
EditResult addProductToOrder(SaleOrder& order, const Product& product);
/// The same for many pieces at once.
EditResult addProductsToOrder(SaleOrder& order, const Product& product, int count);
/// Nothing happens without a line of the product, or for a quantity that isn't above 0.
EditResult setOrderLineQuantity(SaleOrder& order, const QString& productId, Thousandths quantity);
/// The same for what a person typed.
EditResult setOrderLineQuantityForProduct(SaleOrder& order, const QString& productId, const QString& text);
/// What "+" and "−" change: a piece, a litre, 100 g.
Thousandths quantityStep(ItemUnit unit);
/// So many steps more or fewer. Never below one.
EditResult adjustOrderLineQuantity(SaleOrder& order, const QString& productId, int steps);
/// Every line of the product, its stamps and the marks that name it.
void removeProductFromOrder(SaleOrder& order, const QString& productId);
/// More than a counter's scale bears.
inline constexpr Thousandths heaviestWeight{30'000};
/// As a person typed it. None: it's no weight, or too much for one.
std::optional<Thousandths> parseWeight(const QString& text);
bool isWaitingForWeight(const SaleOrder& order, const QString& productId);
/// The line that the next weight belongs to: the chosen one if it waits, else the last that does. Null: none.
const OrderLine* lineToWeigh(const SaleOrder& order);
/// The weight of what came last; it adds to what was weighed before.
EditResult weighOrderLine(SaleOrder& order, const QString& productId, Thousandths weight);
/// What was never weighed goes; what was weighed before stays.
void giveUpWeight(SaleOrder& order, const QString& productId);
/// What the scale says goes to the line that waits for it. False: none did.
bool applyWeightToOrder(SaleOrder& order, Thousandths weight);
void setOrderLineNote(SaleOrder& order, const QString& productId, const QString& note);
/// What was ordered keeps its price, but is taxed as it is now: a wrong tax may have been put right since.
void takePresentTaxes(SaleOrder& order, const ProductList& products);
void setOrderMember(SaleOrder& order, const std::optional<QString>& memberId);
void setOrderStampCodes(SaleOrder& order, const QString& productId, const QStringList& codes);
/// By way to pay; what is 0 wasn't given.
void setMoneyGiven(SaleOrder& order, const std::map<QString, Tugriks>& given);
Tugriks moneyGiven(const SaleOrder& order, const QString& methodId);
/// Money is asked for by phone.
void addMoneyRequest(SaleOrder& order, const QString& reference);
/// What was asked for by phone has come; below 0: has gone back.
void addMoneyByPhone(SaleOrder& order, const QString& reference, const QString& methodId, Tugriks amount);
/// A percentage as a person typed it; nothing typed is no discount.
EditResult setDiscountFromText(SaleOrder& order, const QString& text, BasisPoints highest);

/// Nobody could sell it: it is named until it is sold after all, read, or over with its order. Each piece
/// counts.
void noteUnsold(SaleOrder& order, const QString& code);
/// The same for the next customer's.
void noteUnsoldNext(SaleOrder& order, const QString& code);
void forgetUnsold(SaleOrder& order, const QStringList& codes);

/// What came into the order since this was priced and paid: the next one begins with it.
SaleOrder restOfOrder(const SaleOrder& order, const SaleTotals& paid);

std::optional<BasisPoints> parsePercentHundredths(const QString& text);

/// Whether no line costs less than nothing and all their money fits 64 bits.
bool canBePriced(const std::vector<OrderLine>& lines);

}  // namespace zeq
