/*
 * Writes order lines as JSON for others and reads such JSON back. Writing brings each value into
 * bounds: texts are cut, empty names become a dash, and negative prices become 0. Reading is
 * lenient and gives up single lines rather than the list. The way there and back is therefore not
 * exact.
 */
#include "app/tables/table_order_json.h"

#include <algorithm>

#include "app/core/text.h"
#include "app/sale/remarks.h"

namespace zeq {

namespace {

// Counted after sends of zero are skipped, so those take no place. The first hundred stay, later
// ones are dropped.
constexpr size_t mostSends = 100;

// Blank text counts as empty, but other text keeps its outer spaces. `lineFrom` turns a station's
// dash back into an empty text; a name keeps it.
QString orDash(const QString& text, int longest) {
    return text.trimmed().isEmpty() ? u"—"_s : firstCharacters(text, longest);
}

bool isUuid(const QString& text) {
    static const QRegularExpression form(
        u"[0-9a-fA-F]{8}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{4}-[0-9a-fA-F]{12}"_s);
    return matchesWhole(form, text);
}

Json sendsJson(const std::vector<KitchenSend>& sends) {
    Json list = Json::array();
    for (const KitchenSend& send : sends) {
        if (send.quantity.isZero()) continue;
        if (list.size() == mostSends) break;
        list.push_back({{"at", isoText(send.at)},
                        {"quantity", formatThousandths(send.quantity)},
                        {"station", orDash(send.station, 40)}});
    }
    return list;
}

Thousandths quantityOf(const Fields& fields, const char* key) {
    return toThousandths(fields.optionalQuantity(key).value_or(Millionths()));
}

OrderLine lineFrom(const Fields& fields) {
    OrderLine line;
    // Ids that are no UUID travel in "key" only, cut to 64 characters, with "product_id" null.
    line.product.id = fields.optionalText("product_id").value_or(fields.text("key"));
    line.product.name = fields.text("name");
    line.product.price = Tugriks(fields.integer("unit_price"));
    line.quantity = toThousandths(fields.quantity("quantity"));
    line.note = fields.optionalText("note").value_or(QString());
    line.sentQuantity = quantityOf(fields, "sent_quantity");
    for (const Fields& send : fields.optionalObjects("sends")) {
        // A send without a time is skipped. The JSON has no note for a single send, so each gets
        // the line's, which must be read before this loop.
        if (const auto at = send.optionalTime("at")) {
            const QString station = send.optionalText("station").value_or(QString());
            line.sends.push_back(
                {*at, quantityOf(send, "quantity"), station == u"—" ? QString() : station, line.note});
        }
    }
    // The first send gives the business day; a line that was never sent has none.
    if (!line.sends.empty()) line.orderedOn = businessDay(line.sends.front().at);
    return line;
}

}  // namespace

Json tableOrderLinesJson(const std::vector<OrderLine>& lines) {
    Json list = Json::array();
    for (const OrderLine& line : lines) {
        if (line.quantity <= Thousandths() || line.serviceCharge > BasisPoints()) continue;
        // Of 2 ordered and 3 sent, 2 count as sent; below zero counts as none. The check above
        // keeps the upper bound positive, as `clamp` needs.
        const Thousandths sent = std::clamp(line.sentQuantity, Thousandths(), line.quantity);
        const QString& id = line.product.id;
        list.push_back({{"key", firstCharacters(id, 64)},
                        {"product_id", isUuid(id) ? Json(id) : Json()},
                        {"name", orDash(line.product.name, 200)},
                        {"quantity", formatThousandths(line.quantity)},
                        {"unit_price", std::max<qint64>(line.product.price.value, 0)},
                        {"note", wholeNote(line)},
                        {"sent_quantity", formatThousandths(sent)},
                        {"sends", sendsJson(line.sends)}});
    }
    return list;
}

std::vector<OrderLine> tableOrderLinesFromJson(const QString& text) {
    std::vector<OrderLine> lines;
    const Json list = storedJson(text);
    if (!list.is_array()) return lines;
    for (const Json& entry : list) {
        if (!entry.is_object()) continue;
        // Inside the loop, so that an unreadable line costs only itself. Nothing is added before
        // `lineFrom` has returned.
        try {
            lines.push_back(lineFrom(Fields(entry, u"lines"_s, Fields::lenient)));
        } catch (const FeedFormatException&) {
            // Another till's version may write what this one can't read.
        }
    }
    return lines;
}

}  // namespace zeq
