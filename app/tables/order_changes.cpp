/*
 * Turns what was done to an order into short texts that other tills can read, and lays such
 * changes over an order again. `dishesBetween` finds the differences between two sets of lines,
 * `tellOrderChange` packs them into summaries of table numbers, `orderChangeFrom` unpacks one, and
 * `withChange` applies it. A summary has three words: table, state and dishes. Semicolons part the
 * dishes and colons their fields, so neither these signs nor a space may occur inside a field.
 */
#include "app/tables/order_changes.h"

#include <QUuid>
#include <algorithm>

#include "app/core/text.h"
#include "app/sale/remarks.h"
#include "app/tables/order_moves.h"

namespace zeq {

namespace {

constexpr qsizetype longestSummary = 200;
constexpr int longestText = 60;
/// In the place of a dish's id.
const QString chargeMark = u"%"_s, movedMark = u">"_s;
constexpr QChar noBreak = QChar::Nbsp;

/// A summary has no room for whole ids.
QString shortId(const QString& id) {
    // Only an id in the plain form that `wholeId` gives back is shortened, from 36 characters to
    // 22. Everything else, the marks too, goes as it is.
    const QUuid uuid(id);
    if (uuid.toString(QUuid::WithoutBraces) != id) return id;
    return QString::fromLatin1(
        uuid.toRfc4122().toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals));
}

QString wholeId(const QString& text) {
    const QByteArray bytes = QByteArray::fromBase64(text.toLatin1(), QByteArray::Base64UrlEncoding);
    const bool isShort = text.size() == 22 && bytes.size() == 16;
    return isShort ? QUuid::fromRfc4122(bytes).toString(QUuid::WithoutBraces) : text;
}

QString textOf(const ChangedDish& dish) {
    QStringList parts{shortId(dish.productId), QString::number(dish.quantity.value)};
    // The sent amount is left out when it equals the quantity: 2000 of 2000 is `id:2000`, and 2000
    // with none sent is `id:2000:0`. A text needs it in any case, since fields are known by their
    // place.
    if (dish.sent != dish.quantity || !dish.text.isEmpty()) parts << QString::number(dish.sent.value);
    if (!dish.text.isEmpty())
        parts << firstCharacters(dish.text, longestText)
                     .replace(u' ', noBreak)
                     .replace(u':', u'·')
                     .replace(u';', u',');
    return parts.join(u':');
}

ChangedDish dishFrom(const QString& text) {
    const QStringList parts = text.split(u':');
    ChangedDish dish{.productId = wholeId(parts[0]), .quantity = Thousandths(parts.value(1).toLongLong())};
    dish.sent = parts.size() > 2 ? Thousandths(parts[2].toLongLong()) : dish.quantity;
    dish.text = parts.value(3).replace(noBreak, u' ');
    return dish;
}

Thousandths atLeastNone(Thousandths quantity) {
    return std::max(quantity, Thousandths());
}

OrderLine withKitchen(OrderLine line, Thousandths sent, Instant at, const QString& station) {
    const OrderLine before = line;
    // The line never counts more as sent than it holds: with 2 on it, 1 sent and 2 more, it says
    // 2. The entry in `sends` keeps the full amount.
    line.sentQuantity = std::min(line.sentQuantity + sent, line.quantity);
    line.sends.push_back({at, sent, station, {}});
    return withNoteAfter(before, std::move(line));
}

/// Of what the kitchen has goes so much, and the rest of what the others have.
OrderLine withLess(const OrderLine& line, Thousandths quantity, Thousandths sent) {
    OrderLine left = voidFromLine(line, sent);
    // What voiding took off counts towards the quantity. If 2 go, 1 of them sent, and voiding
    // takes off 1, one more comes from the rest: a line of 5 ends at 3.
    const Thousandths others = quantity - (line.quantity - left.quantity);
    if (others > Thousandths()) left = withQuantity(left, atLeastNone(left.quantity - others));
    return left;
}

}  // namespace

void tellOrderChange(Database& database, const QString& branchId, const OrderChange& change) {
    const QString head = change.tableId + u' ' + change.stateId + u' ';
    QStringList told;
    // Each summary repeats the head, so it can be read without the others. The dash keeps the
    // third word there when no dish changed.
    const auto tell = [&] {
        openTableNumber(database, branchId, change.at, head + (told.isEmpty() ? u"-"_s : told.join(u';')),
                        change.isPaid);
        told.clear();
    };
    std::vector<ChangedDish> dishes = change.dishes;
    // The charge travels as a dish: the discount in place of the quantity, the waiver as 0 or 1 in
    // place of the sent amount. A discount of 1000 with a waived service charge becomes
    // `%:1000:1`.
    if (change.charge)
        dishes.push_back({chargeMark,
                          Thousandths(change.charge->discount.value),
                          Thousandths(change.charge->isServiceWaived),
                          {}});
    if (change.haveMoved) dishes.push_back({movedMark, {}, {}, {}});
    for (const ChangedDish& dish : dishes) {
        const QString text = textOf(dish);
        // The 1 is for the semicolon. With a head of 74, 105 told and 25 to come it would be 205,
        // so the 105 go out first. A single dish that is too long still goes, alone.
        if (!told.isEmpty() && head.size() + told.join(u';').size() + 1 + text.size() > longestSummary)
            tell();
        told << text;
    }
    tell();
}

std::optional<OrderChange> orderChangeFrom(const TableNumber& number) {
    const QStringList words = number.summary.split(u' ');
    if (words.size() != 3) return {};
    OrderChange change{.id = number.id,
                       .tableId = words[0],
                       .stateId = words[1],
                       .deviceId = number.deviceId,
                       .at = number.createdAt,
                       .isPaid = number.isAway};
    if (words[2] == u"-") return change;
    for (const QString& text : words[2].split(u';')) {
        ChangedDish dish = dishFrom(text);
        if (dish.productId == chargeMark)
            change.charge = {BasisPoints(dish.quantity.value), !dish.sent.isZero()};
        else if (dish.productId == movedMark)
            change.haveMoved = true;
        else
            change.dishes.push_back(std::move(dish));
    }
    return change;
}

std::vector<ChangedDish> dishesBetween(const std::vector<OrderLine>& before,
                                       const std::vector<OrderLine>& after) {
    const auto find = [](const std::vector<OrderLine>& lines, const QString& id) {
        return std::ranges::find(lines, id, [](const OrderLine& line) { return line.product.id; });
    };
    std::vector<ChangedDish> dishes;
    for (const OrderLine& now : after) {
        const auto was = find(before, now.product.id);
        const OrderLine none{.quantity = {}};
        const OrderLine& known = was == before.end() ? none : *was;
        ChangedDish dish{
            now.product.id, now.quantity - known.quantity, now.sentQuantity - known.sentQuantity, {}};
        if (dish.quantity.isZero() && dish.sent.isZero()) continue;
        if (dish.sent > Thousandths())
            dish.text = now.sends.empty() ? QString() : now.sends.back().station;
        else if (dish.quantity > Thousandths())
            dish.text = now.note;
        dishes.push_back(std::move(dish));
    }
    // Lines that are gone come as negatives: 2 with 1 sent gives -2 and -1.
    for (const OrderLine& line : before)
        if (find(after, line.product.id) == after.end())
            dishes.push_back({line.product.id, -line.quantity, -line.sentQuantity, {}});
    return dishes;
}

OrderCharge chargeOf(const SaleOrder& order) {
    return {order.discount, order.serviceChargeWaived};
}

SaleOrder withChange(SaleOrder order, const OrderChange& change, const ProductList& products) {
    // The charge is replaced, but the dishes are added up, so a change mustn't be applied twice.
    if (change.charge) {
        order.discount = change.charge->discount;
        order.serviceChargeWaived = change.charge->isServiceWaived;
    }
    return withDishes(std::move(order), change.dishes, change.at, products);
}

std::vector<ChangedDish> withoutThese(const std::vector<OrderLine>& lines) {
    std::vector<ChangedDish> dishes;
    for (const OrderLine& line : lines)
        dishes.push_back({line.product.id, -line.quantity, -line.quantity, {}});
    return dishes;
}

SaleOrder withDishes(SaleOrder order, const std::vector<ChangedDish>& dishes, Instant at,
                     const ProductList& products) {
    for (const ChangedDish& dish : dishes) {
        auto line = std::ranges::find(order.lines, dish.productId,
                                      [](const OrderLine& line) { return line.product.id; });
        Thousandths more = dish.quantity, sent = dish.sent;
        // Reductions come first. For one dish more but one sent fewer, where voiding takes 1 off,
        // `more` grows from 1 to 2: the voided one comes back unsent, and the line still gains
        // one.
        if (line != order.lines.end() && (more < Thousandths() || sent < Thousandths())) {
            const Thousandths before = line->quantity;
            *line = withLess(*line, atLeastNone(-more), atLeastNone(-sent));
            more += before - line->quantity;
            sent = atLeastNone(sent);
        }
        if (more > Thousandths()) {
            const Product* product =
                line == order.lines.end() ? products.find(dish.productId) : &line->product;
            // A product that the list doesn't know can't become a line, so its dish is left out.
            if (!product) continue;
            // Added dishes take the sent amount first: with 1 added and 3 sent, 1 is cooked here
            // and 2 go to the dishes that were on the line already.
            const Thousandths cooked = std::clamp(sent, Thousandths(), more);
            OrderLine added{.product = *product,
                            .quantity = more,
                            .note = sent > Thousandths() ? QString() : dish.text,
                            .sentQuantity = cooked,
                            .orderedOn = businessDay(at)};
            if (!cooked.isZero()) added.sends = {{at, cooked, dish.text, {}}};
            if (line == order.lines.end()) {
                // `line` mustn't be used after this, because the vector may move its lines.
                order.lines.push_back(std::move(added));
                continue;
            }
            *line = combineOrderLines(std::move(*line), added);
            sent -= cooked;
        }
        if (line == order.lines.end()) continue;
        if (sent > Thousandths()) *line = withKitchen(*line, sent, at, dish.text);
        if (line->quantity <= Thousandths()) order.lines.erase(line);
    }
    return order;
}

}  // namespace zeq
