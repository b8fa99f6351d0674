/*
 * Turns a transfer into the till's own row or the mirrored server row and back, and decides what
 * an arrival does to a line. The two rows differ in form: the local document has quantities as
 * whole thousandths and lists each arrival, while the mirrored lines have quantities as text and
 * only the sums received. A status that can't be read stops the local path with an exception, but
 * becomes a draft on the mirrored one. A key or spelling changed in a writer must change in its
 * reader too.
 */
#include "app/inventory/transfer.h"

#include "app/core/json.h"
#include "app/core/text.h"
#include "app/inventory/entry_lines.h"

namespace zeq {

template <>
std::span<const Name<TransferStatus>> namesOf<TransferStatus>() {
    using enum TransferStatus;
    // The middle text is what local rows store. If it changes, rows written before no longer give
    // a status, and reading them throws.
    static constexpr Name<TransferStatus> names[] = {
        {draft, u"draft", u"Ноорог"},
        {dispatched, u"dispatched", u"Илгээсэн"},
        {partiallyReceived, u"partiallyReceived", u"Хэсэгчлэн ирсэн"},
        {received, u"received", u"Хүлээн авсан"},
        {cancelled, u"cancelled", u"Цуцалсан"},
    };
    return names;
}

namespace {

// The one status spelled otherwise in mirrored rows: `partiallyReceived` in local ones.
// `serverText` and `statusFromServer` both have to make the exchange.
const QString partlyReceived = u"partially_received"_s;

QString serverText(TransferStatus status) {
    return status == TransferStatus::partiallyReceived ? partlyReceived : wireText(status);
}

TransferStatus statusFromServer(const QString& text) {
    if (text == partlyReceived) return TransferStatus::partiallyReceived;
    // An unknown status becomes a draft, so the transfer doesn't count as on its way.
    return fromWire<TransferStatus>(text).value_or(TransferStatus::draft);
}

/// The stored list under a name, so that `Fields` reads it.
Json wrapped(const QString& text) {
    // `[...]` becomes `{"lines": [...]}`. Text that doesn't parse throws instead of passing for a
    // transfer without lines.
    auto list = parseJson(text.toUtf8());
    if (!list) throw FeedFormatException(u"lines"_s);
    return {{"lines", std::move(*list)}};
}

Thousandths quantityIn(const Fields& line, const char* key) {
    // A quantity that is left out counts as zero.
    return toThousandths(line.optionalQuantity(key).value_or(Millionths()));
}

}  // namespace

// Checks come first and the line is written only after the last of them. With 10 dispatched and 4
// received, 6 more make 10 and clear the note; 7 more make 11 and are refused.
std::optional<Refusal> takeArrival(TransferLine& line, Thousandths quantity, const QString& note,
                                   bool isLast) {
    // Zero is allowed: a line can be closed though nothing came.
    if (quantity < Thousandths()) return Refusal{wrongQuantityText(), u"qty"_s};
    // Zero also passes when too much is in already. With 10 dispatched and 12 received, 1 more is
    // refused, but 0 goes on to the question of a reason.
    const Thousandths received = line.received + quantity;
    // Two tills may have taken in the same goods: nothing more comes, and a reason ends it.
    if (!quantity.isZero() && received > line.dispatched)
        return Refusal{u"Илгээснээс их байна. Илгээсэн тоог аваад, илүүг нь «Тоо засах» цонхоор нэмнэ үү."_s,
                       u"qty"_s};
    const QString reason = note.trimmed();
    const bool differs = received != line.dispatched;
    // Only the last arrival needs a reason, since before it the rest may still come. A reason
    // noted earlier will do.
    if (isLast && differs && reason.isEmpty() && line.discrepancyNote.isEmpty())
        return Refusal{u"Илгээснээс өөр тоо ирсэн мөрөнд шалтгааныг бичнэ үү."_s, u"note"_s};
    line.received = received;
    // Once the numbers agree, the note goes, even one given just now. While they differ, a blank
    // note leaves the earlier reason standing.
    if (!differs) {
        line.discrepancyNote.clear();
    } else if (!reason.isEmpty()) {
        line.discrepancyNote = reason;
    }
    return {};
}

Instant Transfer::latestTime() const {
    // The first time present in this order is taken; the times aren't compared with each other.
    return cancelledAt.value_or(receivedAt.value_or(dispatchedAt.value_or(createdAt)));
}

// The row has no list of arrivals, so at most one is made up from the sums received. Lines of 3
// and 0 received give one arrival with one product.
Transfer transferFrom(const MirrorTransferRow& row) {
    Transfer transfer{.id = row.id,
                      .reference = row.reference,
                      .fromStorageId = row.fromStorageId,
                      .toStorageId = row.toStorageId,
                      .note = row.note,
                      .status = statusFromServer(row.status),
                      .createdAt = row.createdAt,
                      .dispatchedAt = row.dispatchedAt,
                      .receivedAt = row.lastReceivedAt ? row.lastReceivedAt : row.receivedAt,
                      .cancelledAt = row.cancelledAt,
                      .cancelReason = row.cancelledReason,
                      .isLocal = false};
    TransferArrival arrival;
    const Json document = wrapped(row.lines);
    for (const Fields& line : Fields(document, {}, Fields::lenient).objects("lines")) {
        transfer.lines.push_back({line.text("product_id"), quantityIn(line, "quantity_requested"),
                                  quantityIn(line, "quantity_dispatched"),
                                  quantityIn(line, "quantity_received"),
                                  line.optionalText("discrepancy_note").value_or(QString())});
        const TransferLine& read = transfer.lines.back();
        if (read.received > Thousandths()) arrival.goods.push_back({read.productId, read.received});
    }
    // Without a time or without goods there is no arrival to show, and the list stays empty.
    if (transfer.receivedAt && !arrival.goods.empty()) {
        arrival.at = *transfer.receivedAt;
        transfer.arrivals.push_back(std::move(arrival));
    }
    return transfer;
}

// Stricter than the mirrored row: an unknown status or a broken document throws. `isLocal` keeps
// its default, true.
Transfer transferFrom(const LocalTransferRow& row) {
    const auto status = fromWire<TransferStatus>(row.status);
    if (!status) throw FeedFormatException(u"status"_s);
    Transfer transfer{.id = row.id,
                      .reference = row.reference,
                      .fromStorageId = row.fromStorageId,
                      .toStorageId = row.toStorageId,
                      .note = row.note,
                      .status = *status,
                      .createdAt = row.createdAt,
                      .dispatchedAt = row.dispatchedAt,
                      .receivedAt = row.receivedAt,
                      .cancelledAt = row.cancelledAt,
                      .cancelReason = row.cancelReason};
    const auto document = parseJson(row.document.toUtf8());
    if (!document) throw FeedFormatException(u"document"_s);
    const Fields fields(*document, {});
    for (const Fields& line : fields.objects("lines")) {
        // The numbers are thousandths already: 1500 is 1.5.
        transfer.lines.push_back({line.text("item_id"), Thousandths(line.integer("requested")),
                                  Thousandths(line.integer("dispatched")),
                                  Thousandths(line.integer("received")), line.text("discrepancy_note")});
    }
    for (const Fields& entry : fields.objects("arrivals")) {
        TransferArrival arrival{entry.time("at"), {}};
        // The keys of the object are the product ids, as `localRowOf` writes them.
        for (const auto& [productId, quantity] : entry.member("quantities").items())
            arrival.goods.push_back({QString::fromStdString(productId), Thousandths(quantity.get<qint64>())});
        transfer.arrivals.push_back(std::move(arrival));
    }
    return transfer;
}

// The reverse of reading a local row; each arrival is kept with its own time.
LocalTransferRow localRowOf(const Transfer& transfer, const QString& registration) {
    Json lines = Json::array();
    for (const TransferLine& line : transfer.lines) {
        lines.push_back({{"item_id", line.productId},
                         {"requested", line.requested.value},
                         {"dispatched", line.dispatched.value},
                         {"received", line.received.value},
                         {"discrepancy_note", line.discrepancyNote}});
    }
    Json arrivals = Json::array();
    for (const TransferArrival& arrival : transfer.arrivals) {
        Json quantities = Json::object();
        // One quantity for each product: within an arrival, a later entry of the same product
        // replaces the earlier.
        for (const ArrivedGoods& goods : arrival.goods)
            quantities[goods.productId.toStdString()] = goods.quantity.value;
        arrivals.push_back({{"at", isoText(arrival.at)}, {"quantities", std::move(quantities)}});
    }
    const Json document{{"lines", std::move(lines)}, {"arrivals", std::move(arrivals)}};
    // Given by position, so the order must follow the fields of the row. Two texts exchanged would
    // still compile.
    return {transfer.id,           transfer.reference,        transfer.fromStorageId, transfer.toStorageId,
            transfer.note,         wireText(transfer.status), jsonText(document),     transfer.createdAt,
            transfer.dispatchedAt, transfer.receivedAt,       transfer.cancelledAt,   transfer.cancelReason,
            registration};
}

// From the stored row come the time of creation and the generation; without one, the transfer's
// own time and 0. The list of arrivals isn't written, so reading the row back gives one arrival at
// most.
MirrorTransferRow mirrorRowOf(const Transfer& transfer, const std::optional<MirrorTransferRow>& stored) {
    Json lines = Json::array();
    for (const TransferLine& line : transfer.lines) {
        // Quantities go in as text here, not as the whole numbers of the local document. The list
        // stands bare, and `wrapped` names it on reading.
        lines.push_back({{"product_id", line.productId},
                         {"quantity_requested", formatThousandths(line.requested)},
                         {"quantity_dispatched", formatThousandths(line.dispatched)},
                         {"quantity_received", formatThousandths(line.received)},
                         {"discrepancy_note", line.discrepancyNote}});
    }
    // A partial arrival sets only `lastReceivedAt`; `receivedAt` waits until the transfer is
    // received. The reader prefers the former.
    const bool isClosed = transfer.status == TransferStatus::received;
    return {.id = transfer.id,
            .reference = transfer.reference,
            .fromStorageId = transfer.fromStorageId,
            .toStorageId = transfer.toStorageId,
            .status = serverText(transfer.status),
            .note = transfer.note,
            .lines = jsonText(lines),
            .createdAt = stored ? stored->createdAt : transfer.createdAt,
            .dispatchedAt = transfer.dispatchedAt,
            .lastReceivedAt = transfer.receivedAt,
            .receivedAt = isClosed ? transfer.receivedAt : std::nullopt,
            .cancelledAt = transfer.cancelledAt,
            .cancelledReason = transfer.cancelReason,
            .serverUpdatedAt = now(),
            .generation = stored ? stored->generation : 0};
}

}  // namespace zeq
