/*
 * Takes transfers from draft to arrival or cancellation, with rows in two tables: local_transfers
 * for what this till wrote, mirror_transfers for the server's side. The conditions own and
 * fromServer decide which row speaks for an id, and page, count and find follow them. Steps that a
 * person takes are checked first and return a Refusal before anything is written. Those that send
 * or book something then change a copy of the transfer and pass it to carryOut, which stores the
 * row and the stock movements together and queues the request unless the transfer is local.
 * Transactions nest here: dispatch wraps several carryOut calls in one.
 */
#include "app/inventory/transfers.h"

#include <QUuid>
#include <algorithm>

#include "app/admin/branch.h"
#include "app/catalog/catalog.h"
#include "app/core/text.h"
#include "app/database/outbox.h"
#include "app/database/unread_lists.h"
#include "app/inventory/document_numbers.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/server/staff_access.h"
#include "app/sync/refusals.h"

namespace zeq {

namespace {

// The permission check that opens each step a person takes. Its Refusal carries an empty field
// key, as no field of the form is to blame.
std::optional<Refusal> refusalOf(const Host& host) {
    const auto refusal = permissionRefusal(host, Permission::inventoryTransfer);
    return refusal ? std::optional(Refusal{*refusal, {}}) : std::nullopt;
}

const Refusal notDraft{u"Зөвхөн ноорог шилжүүлгийг өөрчилнө."_s, {}};
const Refusal invalidLine{u"Тоо буруу эсвэл давхардсан мөр байна."_s, {}};

// A transfer whose dispatch the server refused is a draft there: what was written here stands before it.
const QByteArray own =
    "registration = ? AND id NOT IN (SELECT id FROM mirror_transfers WHERE status <> 'draft')";
// Counterpart of own: together they let one row through for an id that this till has in both
// tables. If the mirror says 'draft', the local row shows and the mirror's is hidden; if it says
// 'dispatched', it is the other way round. Change both or neither, or transfers appear twice or
// vanish. Each takes the registration as its one parameter, and the brackets keep the OR apart
// from conditions added behind it.
const QByteArray fromServer =
    "(status <> 'draft' OR id NOT IN (SELECT id FROM local_transfers WHERE registration = ?))";

/// Another till may put the same draft right: the goods leave once, since the server takes one id only once.
QString successorOf(const QString& id) {
    // Derived from the id alone, so tills agree on it without talking to each other. Another
    // prefix on one of them would give a second id, and the goods could leave twice.
    return QUuid::createUuidV5(QUuid(), u"put right:"_s + id).toString(QUuid::WithoutBraces);
}

Json requestedLines(const Transfer& transfer) {
    Json lines = Json::array();
    for (const TransferLine& line : transfer.lines)
        lines.push_back({{"product_id", line.productId}, {"quantity", formatThousandths(line.requested)}});
    return lines;
}

}  // namespace

std::vector<Transfer> Transfers::page(const Transfer* behind, int length) const {
    // Without a previous row the page starts at a date later than any real transfer, so the same
    // query serves the first page and the following ones.
    const Instant time = behind ? behind->createdAt : startOfDay(QDate(9999, 1, 1));
    const QString reference = behind ? behind->reference : QString();
    // The reference breaks ties between transfers of the same moment; with the time alone, a page
    // that ends between two of them would skip the second.
    const QByteArray place =
        " AND (created_at, reference) < (?, ?) ORDER BY created_at DESC, reference DESC LIMIT ?";
    std::vector<Transfer> transfers;
    const QString registration = readRegistrationId(database_);
    // Both tables are asked for a full page, since either might hold all of the newest rows. For a
    // length of 50 up to 100 rows are read, merged and cut back to 50.
    for (const auto& row : database_.all<MirrorTransferRow>("WHERE " + fromServer + place, registration, time,
                                                            reference, length))
        transfers.push_back(transferFrom(row));
    for (const auto& row :
         database_.all<LocalTransferRow>("WHERE " + own + place, registration, time, reference, length))
        transfers.push_back(transferFrom(row));
    // Has to be the order of the SQL above, or the last row kept wouldn't mark where the next page
    // begins.
    std::ranges::sort(transfers, [](const Transfer& a, const Transfer& b) {
        return std::tie(a.createdAt, a.reference) > std::tie(b.createdAt, b.reference);
    });
    if (transfers.size() > size_t(length)) transfers.resize(length);
    return transfers;
}

int Transfers::count() const {
    const QString registration = readRegistrationId(database_);
    // The two counts can be added because own and fromServer don't let the same id of this till
    // through twice. A SELECT of two counts gives a row even for empty tables, so the value is
    // there to dereference.
    return int(*database_.value<qint64>("SELECT (SELECT COUNT(*) FROM mirror_transfers WHERE " + fromServer +
                                            ") + (SELECT COUNT(*) FROM local_transfers WHERE " + own + ")",
                                        registration, registration));
}

std::optional<Transfer> Transfers::find(const QString& id) const {
    // A local row answers only while own lets it. Otherwise the mirror's row does, which may also
    // be a draft that this till has no row for.
    const auto row =
        database_.first<LocalTransferRow>("WHERE id = ? AND " + own, id, readRegistrationId(database_));
    if (row) return transferFrom(*row);
    const auto known = database_.find<MirrorTransferRow>(id);
    return known ? std::optional(transferFrom(*known)) : std::nullopt;
}

// Returns the first thing wrong, in the order of the form: permission, storages, lines, then the
// state of what is stored. isLeaving is true for a dispatch, which adds two demands: products must
// still be in the catalogue, and the stock must suffice where the branch insists on it.
std::optional<Refusal> Transfers::check(const TransferDraft& draft, bool isLeaving) const {
    if (auto refusal = refusalOf(host_)) return refusal;
    const auto& storages = *host_.answer(StoragesQuery{});
    const auto isKnown = [&](const QString& id) {
        return std::ranges::find(storages, id, &Storage::id) != storages.end();
    };
    if (!isKnown(draft.fromStorageId)) return Refusal{u"Эх агуулахаа сонгоно уу."_s, u"transfer-from"_s};
    if (!isKnown(draft.toStorageId)) return Refusal{u"Хүлээн авах агуулахаа сонгоно уу."_s, u"transfer-to"_s};
    if (draft.fromStorageId == draft.toStorageId)
        return Refusal{u"Эх болон хүлээн авах агуулах ижил байж болохгүй."_s, u"transfer-to"_s};
    if (draft.lines.empty()) return Refusal{u"Шилжүүлэх бараа нэмээгүй байна."_s, u"transfer-line-code"_s};
    const ProductList& products = *host_.answer(CatalogProductsQuery{});
    QSet<QString> seen;
    for (const StockQuantityLine& line : draft.lines) {
        const Product* product = products.find(line.productId);
        // What has left the catalogue since may stay in a draft, but can't leave.
        if (product ? !product->trackStock : isLeaving) return invalidLine;
        // One thousandth is the least that can move. A product may stand on one line only, because
        // receive finds a line by its product id and missing compares each line with the stock on
        // its own.
        if (seen.contains(line.productId) || line.quantity < Thousandths(1)) return invalidLine;
        seen.insert(line.productId);
    }
    // An id that isn't stored anywhere passes as a new transfer; a stored one must still be a
    // draft.
    if (!draft.id.isEmpty() && find(draft.id)) {
        if (auto refusal = checkIsDraft(draft.id)) return refusal;
    }
    return isLeaving ? shortage(draft) : std::nullopt;
}

// Guards against changing a transfer that has moved on since the form was opened: it is looked up
// afresh, and one that isn't found is refused like one that has left.
std::optional<Refusal> Transfers::checkIsDraft(const QString& id) const {
    const auto stored = find(id);
    if (!stored || stored->status != TransferStatus::draft) return notDraft;
    // Somebody sent it again from the list of refusals.
    const auto waiting = database_.value<qint64>(
        "SELECT 1 FROM outbox_records WHERE registration = ? AND state = 'pending' AND group_id = ?",
        readRegistrationId(database_), u"transfer:"_s + id);
    return waiting ? std::optional(Refusal{u"Энэ шилжүүлгийг дахин илгээж байна."_s, {}}) : std::nullopt;
}

QStringList Transfers::missing(const TransferDraft& draft) const {
    const auto& storages = *host_.answer(StoragesQuery{});
    const auto source = std::ranges::find(storages, draft.fromStorageId, &Storage::id);
    // An unknown source gives no shortage here; check refuses it before it asks.
    if (source == storages.end()) return {};
    const BranchPolicies& policies = valueForRule(host_.answer(BranchPoliciesQuery{{}, source->branchId}));
    if (policies.stockPolicy != StockPolicy::block) return {};
    StockOfItemsQuery levels{{}, source->id, {}};
    for (const StockQuantityLine& line : draft.lines)
        levels.itemIds << line.productId;
    const auto stock = host_.answer(levels);
    QStringList missing;
    // Exactly enough is enough: with 2.000 in stock a line of 2.000 passes and one of 2.500 is
    // named.
    for (const StockQuantityLine& line : draft.lines)
        if (stock.value(line.productId) < line.quantity) missing << line.productId;
    return missing;
}

std::optional<Refusal> Transfers::shortage(const TransferDraft& draft) const {
    if (missing(draft).isEmpty()) return {};
    return Refusal{u"Эх агуулахад хүрэлцэхгүй байна. Салбар хасах үлдэгдлээр зарахгүй тохиргоотой."_s, {}};
}

// Builds the transfer that a draft stands for. Reference and creation time come from the stored
// one, so an edited draft keeps its number and its place in the list. Status and isLocal stay at
// their defaults; dispatch changes them later.
Transfer Transfers::filled(const TransferDraft& draft) const {
    const auto stored = draft.id.isEmpty() ? std::nullopt : find(draft.id);
    Transfer transfer{.id = draft.id,
                      .reference = stored ? stored->reference : QString(),
                      .fromStorageId = draft.fromStorageId,
                      .toStorageId = draft.toStorageId,
                      .note = draft.note.trimmed(),
                      .createdAt = stored ? stored->createdAt : now()};
    for (const StockQuantityLine& line : draft.lines)
        transfer.lines.push_back({.productId = line.productId, .requested = line.quantity});
    return transfer;
}

std::optional<Refusal> Transfers::saveDraft(const TransferDraft& draft) {
    if (auto refusal = check(draft, false)) return refusal;
    saveLocal(filled(draft));
    return {};
}

// Gives a new transfer its id and number in the transaction that stores it. It works on its own
// copy, so the caller doesn't learn what was assigned: whoever needs the id afterwards has to set
// it first, as dispatch does.
void Transfers::saveLocal(Transfer transfer) {
    database_.transaction([&] {
        const QString registration = readRegistrationId(database_);
        if (transfer.id.isEmpty()) transfer.id = newUuidV7(transfer.createdAt);
        if (transfer.reference.isEmpty())
            transfer.reference = nextDocumentNumber(database_, "local_transfers", u"TR"_s);
        database_.put(localRowOf(transfer, registration));
    });
}

// Sends a draft as two requests, one that creates the transfer and one that dispatches it, and
// takes the goods out of the source. Everything after the check is one transaction, so a failure
// midway leaves neither half a dispatch nor a cancelled server draft without its successor.
std::optional<Refusal> Transfers::dispatch(const TransferDraft& draft) {
    if (auto refusal = check(draft, true)) return refusal;
    Transfer transfer = filled(draft);
    const Instant moment = now();
    database_.transaction([&] {
        // Goes by the old id, so it has to come before the successor takes its place.
        putRefusedAside(transfer.id);
        // The server changes no draft: what has been put right goes as another transfer.
        if (cancelServerDraft(transfer.id, u"Засаж дахин илгээсэн"_s)) transfer.id = successorOf(transfer.id);
        // Set here rather than in saveLocal, because the request bodies and the mirror's row need
        // the same id as the local row.
        if (transfer.id.isEmpty()) transfer.id = newUuidV7(moment);
        // It stands behind the server's until that has been taken: refused, it can be put right and sent
        // again.
        saveLocal(transfer);
        // Comes after saveLocal, so the local row keeps its own number, and after the id is final,
        // as the reference is made with it.
        transfer.reference = serverReference(u"TR"_s, moment, transfer.id);
        transfer.isLocal = false;
        Json body{{"id", transfer.id},
                  {"reference", transfer.reference},
                  {"from_storage_id", transfer.fromStorageId},
                  {"to_storage_id", transfer.toStorageId}};
        if (!transfer.note.isEmpty()) body["note"] = transfer.note;
        body["lines"] = requestedLines(transfer);
        // An empty path makes this the creating request. It has no moves, so the stock is still
        // untouched; the dispatch below addresses the id that this one introduces and must come
        // second.
        carryOut(transfer, {.body = std::move(body)});
        Step leave{.path = u"/dispatch"_s,
                   .body = Json::object(),
                   .storageId = transfer.fromStorageId,
                   .reason = u"Шилжүүлэг гарсан"_s};
        for (TransferLine& line : transfer.lines) {
            line.dispatched = line.requested;
            // Negative, since the goods leave the source: 2.500 requested is booked there as
            // -2.500.
            leave.moves.push_back({line.productId, -line.dispatched});
        }
        transfer.status = TransferStatus::dispatched;
        transfer.dispatchedAt = moment;
        carryOut(transfer, std::move(leave));
    });
    return {};
}

/// What was refused of it has been written anew, and mustn't be sent beside it.
void Transfers::putRefusedAside(const QString& id) {
    const auto refused =
        database_.all<OutboxRecordRow>("WHERE registration = ? AND state = 'rejected' AND group_id = ?",
                                       readRegistrationId(database_), u"transfer:"_s + id);
    for (const OutboxRecordRow& record : refused)
        putAside(database_, record.operationId);
}

// Cancels the draft that the server holds under this id and tells whether there was one. No goods
// have moved for a draft, so the step carries no moves.
bool Transfers::cancelServerDraft(const QString& id, const QString& reason) {
    // Asks the mirror directly: find would return the local row, which stands before a server
    // draft.
    const auto row = database_.find<MirrorTransferRow>(id);
    if (!row) return false;
    Transfer transfer = transferFrom(*row);
    if (transfer.status != TransferStatus::draft) return false;
    transfer.status = TransferStatus::cancelled;
    transfer.cancelledAt = now();
    transfer.cancelReason = reason;
    carryOut(transfer, {.path = u"/cancel"_s, .body = {{"reason", reason}}});
    return true;
}

// Once the mirror's row is past 'draft', own hides the local one and it can go. While an edit is
// pending it stays, because the mirror's row is then this till's own expectation: if the server
// refuses, the local draft is what can be put right.
void Transfers::forgetTakenDrafts() {
    database_.run(
        "DELETE FROM local_transfers WHERE registration = ? "
        "AND id IN (SELECT id FROM mirror_transfers WHERE status <> 'draft') "
        "AND id NOT IN (SELECT entity_id FROM pending_mirror_edits WHERE entity_type = 'transfer')",
        readRegistrationId(database_));
}

// Books what has arrived into the target storage. Each line of the transfer needs a receipt line,
// with a zero quantity if nothing came. The work is done on a copy and stored at the end, so a
// refusal at the third line leaves the first two as they were.
std::optional<Refusal> Transfers::receive(const QString& id, const std::vector<TransferReceiptLine>& lines,
                                          bool isLast) {
    if (auto refusal = refusalOf(host_)) return refusal;
    auto transfer = find(id);
    if (!transfer || !transfer->isOnItsWay()) return notDraft;
    TransferArrival arrival{now(), {}};
    Json changes = Json::array();
    bool isWhole = true;
    for (TransferLine& line : transfer->lines) {
        const auto arrived = std::ranges::find(lines, line.productId, &TransferReceiptLine::productId);
        if (arrived == lines.end()) return invalidLine;
        const TransferLine before = line;
        if (auto refusal = takeArrival(line, arrived->quantity, arrived->note, isLast)) return refusal;
        // Compared after takeArrival has updated the line. With 10.000 dispatched, 10.000 received
        // is whole; 9.500 leaves the transfer partly received unless isLast ends it.
        isWhole &= line.received == line.dispatched;
        if (arrived->quantity > Thousandths()) arrival.goods.push_back({line.productId, arrived->quantity});
        // Lines that this arrival didn't change are left out of the request.
        if (line == before) continue;
        changes.push_back(
            {{"product_id", line.productId}, {"quantity", formatThousandths(arrived->quantity)}});
        if (!line.discrepancyNote.isEmpty()) changes.back()["discrepancy_note"] = line.discrepancyNote;
    }
    // Parts that several tills took in may be all of it: then this ends it.
    if (!isLast && !isWhole && arrival.goods.empty()) return Refusal{u"Ирсэн бараа бичнэ үү."_s, {}};
    transfer->status = isLast || isWhole ? TransferStatus::received : TransferStatus::partiallyReceived;
    transfer->receivedAt = arrival.at;
    // The goods are copied into the step before the arrival is moved into the transfer below; the
    // other way round, nothing would be booked.
    Step step{
        .path = u"/receive"_s,
        .body = {{"lines", std::move(changes)}, {"complete", transfer->status == TransferStatus::received}},
        .storageId = transfer->toStorageId,
        .reason = u"Шилжүүлэг орсон"_s,
        .moves = arrival.goods};
    transfer->arrivals.push_back(std::move(arrival));
    carryOut(*transfer, std::move(step));
    return {};
}

// Calls back a transfer that is on its way. A blank reason is refused, and the trimmed one is what
// is stored and sent.
std::optional<Refusal> Transfers::cancel(const QString& id, const QString& reason) {
    if (auto refusal = refusalOf(host_)) return refusal;
    auto transfer = find(id);
    if (!transfer || !transfer->isOnItsWay()) return notDraft;
    transfer->cancelReason = reason.trimmed();
    if (transfer->cancelReason.isEmpty())
        return Refusal{u"Цуцлах шалтгаанаа бичнэ үү."_s, u"transfer-cancel-reason"_s};
    transfer->status = TransferStatus::cancelled;
    transfer->cancelledAt = now();
    Step step{.path = u"/cancel"_s,
              .body = {{"reason", transfer->cancelReason}},
              .storageId = transfer->fromStorageId,
              .reason = u"Шилжүүлэг цуцалсан"_s};
    for (const TransferLine& line : transfer->lines) {
        // Only the rest returns to the source: with 4.000 of a line still on its way, 4.000 is
        // booked back there, and what has already been received stays where it arrived. Lines with
        // nothing on the way make no movement.
        if (!line.inTransit().isZero()) step.moves.push_back({line.productId, line.inTransit()});
    }
    carryOut(*transfer, std::move(step));
    return {};
}

std::optional<Refusal> Transfers::deleteDraft(const QString& id) {
    if (auto refusal = refusalOf(host_)) return refusal;
    if (auto refusal = checkIsDraft(id)) return refusal;
    database_.transaction([&] {
        database_.run("DELETE FROM local_transfers WHERE id = ? AND registration = ?", id,
                      readRegistrationId(database_));
        putRefusedAside(id);
        // With the local row gone, a server draft of the same id would show up in the list again,
        // so it is cancelled in the same transaction.
        cancelServerDraft(id, u"Ноорог устгасан"_s);
    });
    return {};
}

// Turns the moves of a step into journal entries for its storage. The sign of the quantity says
// whether goods come or go, and the entries of one step share one moment and one person.
std::vector<StockMovement> Transfers::movementsOf(const Transfer& transfer, const Step& step) const {
    const Instant moment = now();
    const QString actor = host_.answer(CurrentActorQuery{}).name;
    std::vector<StockMovement> movements;
    for (const ArrivedGoods& goods : step.moves) {
        movements.push_back({{},
                             goods.productId,
                             step.storageId,
                             goods.quantity,
                             step.reason,
                             MovementSource::transfer,
                             transfer.reference,
                             moment,
                             moment,
                             actor});
    }
    return movements;
}

// The one place where a step takes effect. A local transfer is saved and its movements written
// straight to the stock. Any other goes out as a request, and the same changes are made here at
// once under the request's operation id, so the till shows them before the server has answered.
void Transfers::carryOut(const Transfer& transfer, Step step) {
    const auto& staff = *host_.answer(SignedInStaffQuery{});
    const QString staffId = staff ? staff->staffId : QString();
    database_.transaction([&] {
        std::vector<StockMovement> movements = movementsOf(transfer, step);
        if (transfer.isLocal) {
            saveLocal(transfer);
            if (!movements.empty()) writeStockMovements(database_, movements, {staffId});
            return;
        }
        const QString operation = newUuidV7();
        QString path = u"/inventory/transfers"_s;
        // Creating posts to the collection itself; later steps add the id and their own path, and
        // name the staff member if somebody is signed in.
        if (!step.path.isEmpty()) {
            path += u'/' + pathSegment(transfer.id) + step.path;
            if (!staffId.isEmpty()) step.body["staff_id"] = staffId;
        }
        const auto store = [&] {
            database_.put(mirrorRowOf(transfer, database_.find<MirrorTransferRow>(transfer.id)));
            // The server books these itself; here they count until its figures have come.
            noteStockMovements(database_, movements, operation);
        };
        api_.write({.method = u"POST"_s,
                    .path = path,
                    .body = std::move(step.body),
                    .touched = {{u"transfer"_s, transfer.id}},
                    .operationId = operation},
                   store);
    });
}

}  // namespace zeq
