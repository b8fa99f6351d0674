/*
 * Lists goods transfers between storages, with search and filters, and opens each one in the
 * window that fits its status. The constructor builds the list from a description that holds the
 * columns, search texts, paging and opening. It then ties two refreshers to that list: one reads
 * the rows again, the other blocks or allows new transfers by the user's rights. Rows, storage
 * names and rights all come from the one desk.
 */
#include "app/inventory/ui/transfers_page.h"

#include "app/core/text.h"
#include "app/inventory/ui/transfer_draft_window.h"
#include "app/inventory/ui/transfer_window.h"
#include "app/sync/follow_others.h"

namespace zeq {

namespace {

// A transfer wants care from its dispatch until everything has come, so a partly received one
// still counts as open. A draft falls under the default.
Tone toneOf(TransferStatus status) {
    switch (status) {
        case TransferStatus::dispatched:
        case TransferStatus::partiallyReceived:
            return Tone::care;
        case TransferStatus::received:
            return Tone::good;
        default:
            return Tone::plain;
    }
}

}  // namespace

// The order of the members matters: makeList() reads desk_, so desk_ must be set before list_, and
// both refresh callbacks use list_.
TransfersPage::TransfersPage(const StockDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      list_(new RecordListPage(makeList())),
      rows_(this, [this] { list_->readAgain(); }),
      rights_(this, [this] { list_->setNewBlocked(desk_.refusal(Permission::inventoryTransfer)); }) {
    column(this)->add(list_, 1);
    // What another branch has sent may stand at the door.
    new FollowOthers(this, desk.host);
    rows_.watch(desk.inventory.transferChanges());
    // The rows show storage names, so a renamed storage changes their text even when no transfer
    // has changed.
    rows_.watch(desk.storages());
    rows_.watch(desk.branches());
    rights_.watch(desk.whoIsSignedIn());
    rights_.ask();
    rows_.ask();
}

std::vector<ListColumn> TransfersPage::columns() const {
    const StockDesk desk = desk_;
    // A function rather than a finished list, so both storage filters can ask for the options
    // afresh. The statuses below are fixed and are gathered once.
    const auto storages = [desk] { return storageOptions(desk); };
    std::vector<PickerOption> states;
    // The value must be the same wire text that the state column returns from its values, or
    // choosing a status would match no row.
    for (const auto& status : namesOf<TransferStatus>())
        states.push_back({.value = wireText(status.value), .label = labelOf(status.value)});
    return {
        {.key = u"reference"_s,
         .label = u"Дугаар"_s,
         .cell = [](const Transfer& transfer) { return TextCell{transfer.reference}; }},
        {.key = u"from"_s,
         .label = u"Хаанаас"_s,
         .cell =
             [desk](const Transfer& transfer) {
                 return toneTextCell(desk.storageName(transfer.fromStorageId));
             },
         .filter = FilterKind::list,
         .currentOptions = storages,
         .values = [](const Transfer& transfer) { return QStringList{transfer.fromStorageId}; },
         .isNamed = true},
        {.key = u"to"_s,
         .label = u"Хаашаа"_s,
         .cell =
             [desk](const Transfer& transfer) {
                 return toneTextCell(desk.storageName(transfer.toStorageId));
             },
         .filter = FilterKind::list,
         .currentOptions = storages,
         .values = [](const Transfer& transfer) { return QStringList{transfer.toStorageId}; },
         .isNamed = true},
        ListColumn::date([](const Transfer& transfer) { return std::optional(transfer.latestTime()); }),
        {.key = u"lines"_s,
         .label = u"Бараа"_s,
         .cell = [](const Transfer& transfer) { return TextCell{QString::number(transfer.lines.size())}; },
         .filter = FilterKind::none,
         .giveWay = 1,
         .isNamed = true},
        {.key = u"state"_s,
         .label = u"Төлөв"_s,
         .cell =
             [](const Transfer& transfer) {
                 return badgeCell(labelOf(transfer.status), toneOf(transfer.status));
             },
         .filter = FilterKind::list,
         .options = std::move(states),
         .values = [](const Transfer& transfer) { return QStringList{wireText(transfer.status)}; }}};
}

RecordList TransfersPage::makeList() {
    const StockDesk desk = desk_;
    RecordList list{.name = u"transfers"_s,
                    .columns = columns(),
                    .rowKey = [](const Transfer& transfer) { return transfer.id; },
                    .searchTexts =
                        [desk](const Transfer& transfer) {
                            // Takes the storage names people see, not the ids, and also the note,
                            // which has no column of its own.
                            return QStringList{transfer.reference, desk.storageName(transfer.fromStorageId),
                                               desk.storageName(transfer.toStorageId), transfer.note};
                        }};
    list.newLabel = u"Шинэ шилжүүлэг"_s;
    list.emptyText = u"Шилжүүлэг алга. Агуулах хооронд бараа шилжүүлж эхлээрэй."_s;
    list.emptyIcon = KitIconName::transfer;
    list.searchHint = u"Дугаар, агуулах эсвэл тэмдэглэлээр хайх"_s;
    list.rows = [desk](const Transfer* last, const RowsWanted& wanted) {
        return desk.inventory.transfers().page(last, wanted.length);
    };
    list.rowCount = [desk] { return desk.inventory.transfers().count(); };
    list.open = [this](const Transfer* transfer) {
        // Null stands for a new transfer: the draft window then gets an empty Transfer, while an
        // existing draft is handed over with its contents. A dispatched one goes to showTransfer.
        // Either way a copy is passed, so the window's task does not lean on the list's pointer.
        const bool isDraft = !transfer || transfer->status == TransferStatus::draft;
        return isDraft ? writeTransfer(this, desk_, transfer ? *transfer : Transfer())
                       : showTransfer(this, desk_, *transfer);
    };
    return list;
}

}  // namespace zeq
