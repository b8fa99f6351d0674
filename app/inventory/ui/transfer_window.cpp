/*
 * Shows a transfer that has left draft, with its history and goods, and lets the right till
 * receive or cancel it. Typed arrivals go into entries_, and refreshLines() draws them together
 * with the stored transfer_. When the inventory reports a change, follow() merges it into the open
 * view, or ends the view if its layout no longer fits. showTransfer() then opens a new one on the
 * current state, so a view is built for one state and never rebuilt.
 */
#include "app/inventory/ui/transfer_window.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/transfer_arrivals.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/halves.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/tables/document_lines.h"
#include "app/kit/tables/list_column.h"

namespace zeq {

namespace {

const QString othersReceive = u"Очих салбар хүлээн авна."_s;

// The body of the window. Its widgets depend on whether the transfer was on its way at the start
// and on mayReceive_, so neither may change during its life; follow() sees to the first.
class TransferView : public QWidget {
  public:
    /// `ended`: somebody has received or cancelled it elsewhere.
    TransferView(const StockDesk& desk, const Transfer& transfer, std::function<void()> close,
                 std::function<void()> ended);
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was typed is asked about first.
    Task<> leave();

  private:
    /// Whether the storage is this till's; one that isn't known any more is everybody's.
    bool isHere(const QString& storageId) const;
    QString nameOf(const QString& productId) const;
    QString amountOf(const QString& productId, Thousandths quantity) const;

    QWidget* makeCancelStrip();
    QWidget* makeFacts();
    QWidget* makeGoods();
    QWidget* makeArrivals();
    void makeFooter();
    std::vector<DocumentColumn> columns() const;

    void openCancelStrip(bool isOpen);
    void takeCode(const QString& code);
    void receive();
    void cancel();
    void follow();
    void refresh();
    void refreshLines();
    std::vector<FactRow> events() const;
    QString returns() const;

    const StockDesk desk_;
    Transfer transfer_;
    // close_ dismisses the window for good; ended_ answers it, on which showTransfer() opens the
    // transfer again.
    const std::function<void()> close_, ended_;
    const QString refusal_;
    // On its way, permitted, and bound for a storage of this till. Settled once, as the columns,
    // the switch, the footer and the scans are all set up by it.
    const bool mayReceive_;
    // One for each row of lines_, in the same order: a row's number is the index here.
    std::vector<ArrivalEntry> entries_;
    bool isLast_ = false;
    // Those that start as null and depend on the state stay null where they don't apply: the
    // banner, the cancel strip and its button exist just for a transfer on its way, the switch
    // just for a receiver.
    KitMessageBanner* banner_ = nullptr;
    QWidget* cancelStrip_ = nullptr;
    Label* returns_ = nullptr;
    FactList* history_ = nullptr;
    InspectorSection* arrivals_ = nullptr;
    FactList* arrivalList_ = nullptr;
    KitTextField* reason_ = nullptr;
    RowTile* last_ = nullptr;
    DocumentLines* lines_;
    InspectorFooter* footer_;
    KitButton* openCancel_ = nullptr;
    Unsaved unsaved_{*this};
    Refresh changes_;
};

TransferView::TransferView(const StockDesk& desk, const Transfer& transfer, std::function<void()> close,
                           std::function<void()> ended)
    : desk_(desk),
      transfer_(transfer),
      close_(std::move(close)),
      ended_(std::move(ended)),
      refusal_(desk.refusal(Permission::inventoryTransfer)),
      mayReceive_(transfer.isOnItsWay() && refusal_.isEmpty() && isHere(transfer.toStorageId)),
      entries_(arrivalEntriesOf(transfer, *desk.products())),
      changes_(this, [this] { follow(); }) {
    auto* all = column(this);
    all->gap(16);
    if (transfer.isOnItsWay()) {
        // The person's own lack of permission is named first; that the other branch receives is
        // said just to those who otherwise could.
        const QString notice = !refusal_.isEmpty() ? refusal_ : !mayReceive_ ? othersReceive : QString();
        all->add(banner_ = new KitMessageBanner(u"transfer-blocked"_s, notice, Tone::plain));
        all->add(makeCancelStrip());
    }
    all->add(makeFacts()).add(makeGoods()).add(makeArrivals());
    makeFooter();
    changes_.watch(desk.inventory.transferChanges());
    // Without the right to receive there is no quantity field that a scan could lead to.
    if (mayReceive_) takeCodes(this, [this](const QString& code) { takeCode(code); });
    // Comes last, since it fills the history, the arrivals and the lines made above.
    refresh();
}

// Another till may take in a part of it, or all, while this window is open.
void TransferView::follow() {
    auto now = desk_.inventory.transfers().find(transfer_.id);
    // The report may concern another transfer; without a difference here nothing is redrawn.
    if (!now || *now == transfer_) return;
    // The banner, the cancel strip and the footer's buttons were made for the former state, so the
    // view has to be made anew.
    if (now->isOnItsWay() != transfer_.isOnItsWay()) return ended_();
    // Counted before transfer_ is replaced, because columns() reads it. For somebody who just
    // looks on, a first remark makes 2 columns into 3.
    const size_t columnsBefore = columns().size();
    transfer_ = std::move(*now);
    // The first remark on what is missing needs a column of its own.
    if (columns().size() != columnsBefore) return ended_();
    // Starts from the new state and carries over what was typed, matched by product, since the
    // lines may differ now.
    std::vector<ArrivalEntry> entries = arrivalEntriesOf(transfer_, *desk_.products());
    for (ArrivalEntry& entry : entries) {
        const auto typed = std::ranges::find_if(
            entries_, [&](const ArrivalEntry& each) { return each.line.productId == entry.line.productId; });
        if (typed == entries_.end()) continue;
        entry.note = typed->note;
        entry.isTyped = typed->isTyped;
        // A quantity that nobody typed follows the new state; a typed one is kept. Error marks
        // aren't carried over, as they were made against the old state.
        if (typed->isTyped) entry.quantity = typed->quantity;
    }
    entries_ = std::move(entries);
    refresh();
}

void TransferView::refresh() {
    // The text exists just while the transfer can be cancelled, and changes whenever another part
    // arrives.
    if (returns_) returns_->setText(returns());
    history_->setFacts(events());
    std::vector<FactRow> rows;
    for (const TransferArrival& arrival : transfer_.arrivals) {
        QStringList goods;
        for (const ArrivedGoods& each : arrival.goods)
            goods << nameOf(each.productId) + u' ' + amountOf(each.productId, each.quantity);
        rows.push_back({formatSlashDateTime(arrival.at), orDash(goods.join(u", "_s))});
    }
    arrivalList_->setFacts(rows);
    setShown(arrivals_, !rows.empty());
    refreshLines();
}

bool TransferView::isHere(const QString& storageId) const {
    const Storage* storage = desk_.storage(storageId);
    const QString branch = desk_.host.answer(CurrentBranchQuery{})->id;
    // True in three cases: the storage is unknown, this till has no branch, or the two branches
    // match.
    return !storage || branch.isEmpty() || storage->branchId == branch;
}

QString TransferView::nameOf(const QString& productId) const {
    return orDash(desk_.productOrId(productId).name);
}

QString TransferView::amountOf(const QString& productId, Thousandths quantity) const {
    const Product* product = desk_.products()->find(productId);
    // A product that the desk no longer knows has no unit to show, so the bare number stands
    // alone.
    return product ? quantityText(quantity, product->unit) : formatThousandths(quantity);
}

// Tells before a cancellation which goods go back and where to. Lines with nothing in transit are
// left out; if none remain, it says that nothing returns and the transfer is closed.
QString TransferView::returns() const {
    QStringList goods;
    for (const TransferLine& line : transfer_.lines) {
        if (!line.inTransit().isZero())
            goods << nameOf(line.productId) + u' ' + amountOf(line.productId, line.inTransit());
    }
    return goods.isEmpty() ? u"Замд бараа алга: юу ч буцахгүй, шилжүүлэг хаагдана."_s
                           : u"Буцах бараа: "_s + goods.join(u", "_s) + u".\nБуцах агуулах: "_s +
                                 orDash(desk_.storageName(transfer_.fromStorageId)) + u'.';
}

// Cancelling opens a strip within the window, hidden at first, where the reason is written and the
// consequences are read. Enter in the reason does the same as the confirm button.
QWidget* TransferView::makeCancelStrip() {
    reason_ = new KitTextField(u"transfer-cancel-reason"_s, {.label = u"Цуцалсан шалтгаан"_s});
    connect(reason_, &KitTextField::textEdited, this, [this] { reason_->setError({}); });
    connect(reason_, &KitTextField::submitted, this, [this] { cancel(); });
    auto* back = new KitButton(u"transfer-cancel-back"_s, u"Буцах"_s, KitButtonTone::secondary);
    back->whenPressed([this] { openCancelStrip(false); });
    auto* confirm = new KitButton(u"transfer-cancel-confirm"_s, u"Шилжүүлэг цуцлах"_s, KitButtonTone::danger);
    confirm->whenPressed([this] { cancel(); });
    auto* strip = new KitCard(KitCardSize::small, u"transfer-cancel-panel"_s);
    returns_ = paragraph({});
    returns_->setObjectName(u"transfer-cancel-returns"_s);
    column(strip)->insets(16).gap(12).add(returns_).add(reason_).add(
        &row()->gap(8).stretch().add(back).add(confirm));
    // openCancelStrip() shows it.
    setShown(strip, false);
    return cancelStrip_ = strip;
}

QWidget* TransferView::makeFacts() {
    auto* route = new FactList(u"transfer-detail"_s);
    // Set once, while the history beside it is filled by each refresh().
    route->setFacts({{u"Хаанаас"_s, orDash(desk_.storageName(transfer_.fromStorageId))},
                     {u"Хаашаа"_s, orDash(desk_.storageName(transfer_.toStorageId))}});
    history_ = new FactList(u"transfer-detail2"_s);
    return new Halves({route, history_}, 260);
}

std::vector<FactRow> TransferView::events() const {
    std::vector<FactRow> events{
        {u"Илгээсэн"_s, transfer_.dispatchedAt ? formatSlashDateTime(*transfer_.dispatchedAt) : u"—"_s}};
    if (transfer_.receivedAt) events.push_back({u"Ирсэн"_s, formatSlashDateTime(*transfer_.receivedAt)});
    if (transfer_.cancelledAt) events.push_back({u"Цуцалсан"_s, formatSlashDateTime(*transfer_.cancelledAt)});
    if (!transfer_.cancelReason.isEmpty()) events.push_back({u"Шалтгаан"_s, transfer_.cancelReason});
    // With nothing but the dispatch to tell, the note is added even when empty, as a dash. So the
    // list has at least two rows, like the route next to it.
    if (!transfer_.note.isEmpty() || events.size() == 1)
        events.push_back({u"Тэмдэглэл"_s, orDash(transfer_.note)});
    return events;
}

// The single place that decides which columns there are; refreshLines() picks the cells by these
// keys. A receiver has 4 whatever the state, others have 2, plus one if cancelled and one if a
// line carries a remark.
std::vector<DocumentColumn> TransferView::columns() const {
    std::vector<DocumentColumn> columns{{u"sent"_s, u"Илгээсэн"_s, DocumentColumn::figure, 96},
                                        {u"arrived"_s, u"Нийт ирсэн"_s, DocumentColumn::figure, 96}};
    if (mayReceive_) {
        columns.push_back({u"qty"_s, u"Одоо ирсэн"_s, DocumentColumn::quantity, 136});
        columns.push_back({u"note"_s, u"Тайлбар"_s, DocumentColumn::note, 200});
        return columns;
    }
    if (transfer_.status == TransferStatus::cancelled)
        columns.push_back({u"returned"_s, u"Буцсан"_s, DocumentColumn::figure, 96});
    const auto hasNote = [](const TransferLine& line) { return !line.discrepancyNote.isEmpty(); };
    if (std::ranges::any_of(transfer_.lines, hasNote))
        columns.push_back({u"why"_s, u"Зөрүүний тайлбар"_s, DocumentColumn::figure, 220});
    return columns;
}

QWidget* TransferView::makeGoods() {
    const QString about = transfer_.status == TransferStatus::cancelled ? u"Замд байсан нь буцсан."_s
                          : mayReceive_                                 ? u"Ирсэн тоог бичнэ."_s
                                        : u"Илгээсэн ба ирсэн тоо."_s;
    auto* section = new InspectorSection(u"Бараа"_s, about);
    if (mayReceive_) {
        last_ = settingSwitch(u"transfer-receive-last"_s, u"Сүүлийн хүлээн авалт"_s, {}, [this](bool on) {
            isLast_ = on;
            // checkArrivals() judges by this switch too, so faults found under the other setting
            // are dropped.
            for (ArrivalEntry& entry : entries_) {
                entry.quantityError.clear();
                entry.noteError.clear();
            }
            refreshLines();
        });
        section->add(last_);
    }
    lines_ = new DocumentLines(u"transfer-receive"_s, columns());
    lines_->whenTyped([this](int line, const QString& column, const QString& text) {
        // The row number leads straight to the entry. Just two columns can be typed in, so what
        // isn't the quantity is the note.
        ArrivalEntry& entry = entries_[size_t(line)];
        (column == u"qty" ? entry.quantity : entry.note) = text;
        // Once set it stays, even when the quantity is emptied again; follow() then leaves it
        // alone. Typing a note doesn't set it.
        entry.isTyped |= column == u"qty";
        unsaved_.set(true);
        (column == u"qty" ? entry.quantityError : entry.noteError).clear();
        refreshLines();
    });
    return &section->add(lines_);
}

QWidget* TransferView::makeArrivals() {
    arrivalList_ = new FactList(u"transfer-arrival"_s);
    // refresh() hides the section as long as nothing has arrived.
    arrivals_ = new InspectorSection(u"Хүлээн авалтууд"_s, u"Хэзээ, юу ирсэн."_s);
    return &arrivals_->add(arrivalList_);
}

void TransferView::makeFooter() {
    const bool isOnItsWay = transfer_.isOnItsWay();
    footer_ = new InspectorFooter({.cancelKey = u"transfer-close"_s,
                                   .saveLabel = isOnItsWay ? u"Хүлээн авах"_s : QString(),
                                   .saveKey = u"transfer-receive"_s,
                                   .cancelLabel = u"Хаах"_s});
    footer_->whenCancelled([this] { return leave(); });
    // What has ended can just be closed, so no cancel button is made.
    if (!isOnItsWay) return;
    // Others see the button for receiving but get no action behind it.
    if (mayReceive_) footer_->whenSaved([this] { receive(); });
    openCancel_ = new KitButton(u"transfer-cancel"_s, u"Шилжүүлэг цуцлах"_s, KitButtonTone::secondary);
    openCancel_->whenPressed([this] { openCancelStrip(true); });
    // Cancelling belongs to the sending branch, so elsewhere the button names that as its reason;
    // at the sender, the person's permission decides.
    openCancel_->setBlocked(isHere(transfer_.fromStorageId) ? refusal_ : u"Илгээсэн салбар цуцална."_s);
    footer_->setLeading(openCancel_);
}

Task<> TransferView::leave() {
    if (!unsaved_.isThere() || co_await askToThrowAway(this)) close_();
}

void TransferView::openCancelStrip(bool isOpen) {
    reason_->setError({});
    setShown(cancelStrip_, isOpen);
    // The refusal needn't be put back on closing: a person with one has the opening button blocked
    // and never gets the strip open.
    banner_->setText(isOpen || mayReceive_ ? QString() : othersReceive, Tone::plain);
    openCancel_->setEnabled(!isOpen);
    // While the strip is open the receive action is taken away, so that a transfer isn't received
    // in the middle of cancelling it.
    if (mayReceive_) footer_->whenSaved(isOpen ? Work() : Work([this] { receive(); }));
    if (isOpen) reason_->setFocus();
}

// A scan leads to the field of what was scanned.
void TransferView::takeCode(const QString& code) {
    // Several products may share a code; the first that is in this transfer is taken. The notice
    // comes just when none is.
    for (const Product* product : desk_.products()->withCode(code)) {
        const auto entry = std::ranges::find_if(
            entries_, [&](const ArrivalEntry& each) { return each.line.productId == product->id; });
        if (entry == entries_.end()) continue;
        const int line = int(entry - entries_.begin());
        lines_->point(line);
        return lines_->focusField(line, u"qty"_s);
    }
    showNotice(this, u"Энэ бараа шилжүүлэгт алга."_s, {.isError = true});
}

// Checks the entries, stores the arrival and closes. The check leaves its faults in the entries,
// so the lines are redrawn before the result is looked at.
void TransferView::receive() {
    const auto arrived = checkArrivals(entries_, isLast_);
    refreshLines();
    if (!arrived) {
        lines_->focusFault();
        const auto isWrong = [](const ArrivalEntry& entry) {
            return !entry.quantityError.isEmpty() || !entry.noteError.isEmpty();
        };
        // Relies on checkArrivals() marking at least one entry whenever it gives nothing back. The
        // notice repeats the topmost fault, the quantity's before the note's.
        const auto first = std::ranges::find_if(entries_, isWrong);
        const QString& text = first->quantityError.isEmpty() ? first->noteError : first->quantityError;
        return showNotice(this, text, {.isError = true});
    }
    const auto refusal = desk_.inventory.transfers().receive(transfer_.id, *arrived, isLast_);
    if (refusal) return showNotice(this, refusal->text, {.isError = true});
    showNotice(this, u"Хүлээн авлаа."_s);
    // Past leave(), so nobody is asked about entries that have just been stored.
    close_();
}

void TransferView::cancel() {
    const auto refusal = desk_.inventory.transfers().cancel(transfer_.id, reason_->text());
    if (!refusal) {
        showNotice(this, u"Цуцаллаа."_s);
        return close_();
    }
    // The refusal names a field by its key. If it is the reason, the error shows there too and the
    // cursor goes back to it; the notice comes in either case.
    if (refusal->field == reason_->objectName()) {
        reason_->setError(refusal->text);
        reason_->setFocus();
    }
    showNotice(this, refusal->text, {.isError = true});
}

// Builds every row anew from entries_ and transfer_, after each keystroke as well, so nothing
// shown has a state of its own apart from them.
void TransferView::refreshLines() {
    if (last_) {
        last_->setOn(isLast_);
        RowContent content = last_->content();
        content.subtitle = isLast_ ? u"Шилжүүлэг хаагдана."_s : u"Үлдсэнийг дараа авна."_s;
        last_->setContent(std::move(content));
    }
    const std::vector<DocumentColumn> shown = columns();
    std::vector<DocumentLine> lines;
    for (const ArrivalEntry& entry : entries_) {
        const TransferLine& line = entry.line;
        const Product product = desk_.productOrId(line.productId);
        DocumentLine row{line.productId, orDash(product.name), product.barcodes.value(0), {}};
        // Going through the columns in their order keeps each cell under its heading, whichever
        // columns are shown.
        for (const DocumentColumn& column : shown) {
            if (column.key == u"sent") row.cells.push_back({amountOf(line.productId, line.dispatched)});
            // A difference is odd just once the transfer has ended: 8 of 10 arrived is normal on
            // the way, since the other 2 may still come.
            if (column.key == u"arrived")
                row.cells.push_back({.text = amountOf(line.productId, line.received),
                                     .isOdd = !transfer_.isOnItsWay() && line.received != line.dispatched});
            if (column.key == u"returned") row.cells.push_back({amountOf(line.productId, line.inTransit())});
            if (column.key == u"why") row.cells.push_back({orDash(line.discrepancyNote)});
            if (column.key == u"qty")
                row.cells.push_back(DocumentCell::quantity(entry.quantity, entry.quantityError, entry.unit));
            if (column.key == u"note") row.cells.push_back({entry.note, entry.noteError});
        }
        lines.push_back(std::move(row));
    }
    lines_->setLines(lines);
}

}  // namespace

// Shows the transfer, and shows it again each time it has ended elsewhere, until the person closes
// the window.
Task<> showTransfer(const QWidget* from, const StockDesk& desk, Transfer transfer) {
    // The parameter is a reference, and the loop goes on using the desk after each wait, so the
    // coroutine keeps its own copy.
    const StockDesk here = desk;
    for (std::optional<Transfer> shown = std::move(transfer); shown;) {
        Inspector inspector{.key = u"transfers-inspector"_s,
                            .title = shown->reference,
                            .subtitle = labelOf(shown->status),
                            .icon = KitIconName::transfer,
                            .width = 1000};
        const auto build = [&](const Answer<Done>& answer) {
            // The first callback dismisses, which leaves `ended` empty; the second answers with
            // Done, which sends the loop round again.
            auto* view = new TransferView(
                here, *shown, [answer] { answer.dismiss(); }, [answer] { answer(Done{}); });
            return KitPanelWindow::Content{
                .body = view, .footer = view->footer(), .close = [view] { return view->leave(); }};
        };
        // What has ended elsewhere opens once more, as it is now.
        const auto ended = co_await showInspector<Done>(from, std::move(inspector), build);
        // Read afresh, so title, subtitle and widgets fit the new state. A dismissed window, or a
        // transfer that is no longer found, ends the loop.
        shown = ended ? here.inventory.transfers().find(shown->id) : std::nullopt;
    }
}

}  // namespace zeq
