/*
 * Lets a person write a transfer: its route, its note and its goods. The form keeps the route in
 * route_, which refresh() completes and turns into the choices of three dropdowns; choosing in one
 * changes route_ and refreshes them all. The footer's buttons end in submit(), which checks the
 * lines and then either saves the draft or dispatches it. writeTransfer() puts the form into a
 * panel window and waits until that closes.
 */
#include "app/inventory/ui/transfer_draft_window.h"

#include "app/core/text.h"
#include "app/core/usual_texts.h"
#include "app/inventory/transfer_route.h"
#include "app/inventory/ui/scanned_lines.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

const QString noStorage = u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s;

// The body of the window, with its footer made alongside. What is being written lives in route_,
// note_ and goods_; the transfer passed in is read just once, in the constructor.
class TransferDraftForm : public QWidget {
  public:
    TransferDraftForm(const StockDesk& desk, const Transfer& transfer, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was typed is asked about first.
    Task<> leave();

  private:
    QWidget* makeRoute();
    void makeLines(const Transfer& transfer);
    void makeFooter();

    void touch();
    void edited();
    void submit(bool isLeaving);
    Task<> remove();
    void showRefusal(const std::optional<Refusal>& refusal);
    void refresh();
    QHash<QString, QString> knownStock(const std::vector<EntryLine>& lines) const;
    QString ownBranchId() const { return desk_.host.answer(CurrentBranchQuery{})->id; }
    /// The branch that the goods go to is known.
    bool hasBranch() const { return !desk_.branchName(route_.toBranchId.value_or(QString())).isEmpty(); }

    const StockDesk desk_;
    // Empty for a new transfer, and it stays so for the form's life, even after a save.
    const QString id_;
    const std::function<void()> close_;
    // Why this person may not write transfers, empty if they may. Read once, when the form is
    // made.
    const QString refusal_;
    // Where the goods leave, the branch they go to and the storage there. It is the one source for
    // the three dropdowns, which hold places and no ids.
    TransferRoute route_;
    Unsaved unsaved_{*this};
    KitDropdownField* from_;
    KitDropdownField* toBranch_;
    KitDropdownField* to_;
    KitTextField* note_;
    KitMessageBanner* banner_;
    ScannedLines* goods_;
    InspectorFooter* footer_;
    Refresh refresh_;
};

// The two overloads let setChoices() serve storages and branches alike.
const QString& textOf(const Storage& storage) {
    return storage.label;
}
const QString& textOf(const Branch& branch) {
    return branch.name;
}

/// The option "Сонгоогүй", unless one must be chosen, and the storages or branches.
template <class Record>
void setChoices(KitDropdownField* field, const std::vector<Record>& records,
                const std::optional<QString>& chosen, bool mayBeNone = true) {
    std::vector<PopupRow> options;
    if (mayBeNone) options.push_back({.key = field->objectName() + u"-none"_s, .text = u"Сонгоогүй"_s});
    // If the chosen id isn't among the records, the first row is selected: the empty option where
    // there is one, else the first record. With the empty option, the second record sits at place
    // 2.
    int place = 0;
    for (const Record& record : records) {
        if (record.id == chosen) place = int(options.size());
        options.push_back({.key = field->objectName() + u'-' + record.id, .text = textOf(record)});
    }
    field->setOptions(std::move(options));
    field->setSelected(place);
}

template <class Record>
QString chosenId(const std::vector<Record>& records, int place, bool mayBeNone = true) {
    // Undoes the shift that the empty option made in setChoices(): place 2 becomes index 1, and
    // place 0 becomes -1, which gives an empty id. Both must get the same records and the same
    // mayBeNone, or a place would name another record.
    if (mayBeNone) --place;
    return place < 0 ? QString() : records.at(size_t(place)).id;
}

// Inactive branches are left out, except the one already chosen, so that an older draft still
// shows where it goes.
std::vector<Branch> openBranches(const StockDesk& desk, const std::optional<QString>& chosen) {
    std::vector<Branch> branches = *desk.branches();
    std::erase_if(branches, [&](const Branch& branch) { return !branch.active && branch.id != chosen; });
    return branches;
}

TransferDraftForm::TransferDraftForm(const StockDesk& desk, const Transfer& transfer,
                                     std::function<void()> close)
    : desk_(desk),
      id_(transfer.id),
      close_(std::move(close)),
      refusal_(desk.refusal(Permission::inventoryTransfer)),
      banner_(new KitMessageBanner(u"transfer-blocked"_s)),
      refresh_(this, [this] { refresh(); }) {
    // The branch is left empty for a stored draft; the refresh() at the end of the constructor
    // calls fillIn() on the route.
    if (!id_.isEmpty()) route_ = {transfer.fromStorageId, {}, transfer.toStorageId};
    // Must precede the note, whose connection needs goods_, and follow the route, which
    // knownStock() reads.
    makeLines(transfer);
    note_ = new KitTextField(u"transfer-note"_s, {.label = u"Тэмдэглэл"_s});
    note_->setMaxLength(2000);
    note_->setText(transfer.note);
    connect(note_, &KitTextField::textEdited, this, [this] { edited(); });
    connect(note_, &KitTextField::submitted, goods_, &ScannedLines::backToScan);
    column(this)->gap(12).add(new ListHeaderBox({banner_, makeRoute(), note_})).add(goods_, 1);
    makeFooter();
    refresh_.watch(desk.storages());
    refresh_.watch(desk.branches());
    // The stock is watched as well, because the lines show what the storage holds.
    refresh_.watch(desk.host.answer(StockChangesQuery{}));
    // Comes last: it needs the banner, the three dropdowns and the goods.
    refresh();
}

// Each handler builds the list that refresh() offered once more, to turn the place back into an
// id. It must do so before it changes route_, since the lists are made from it.
QWidget* TransferDraftForm::makeRoute() {
    from_ = new KitDropdownField(u"transfer-from"_s, {.label = u"Хаанаас"_s});
    from_->whenChosen([this](int place) {
        route_.fromId = chosenId(route_.sources(*desk_.storages(), ownBranchId()), place);
        edited();
    });
    toBranch_ = new KitDropdownField(u"transfer-to-branch"_s, {.label = u"Очих салбар"_s});
    toBranch_->whenChosen([this](int place) {
        // The empty option is offered just until a branch is known, so hasBranch() has to be asked
        // here exactly as in refresh().
        const QString branch = chosenId(openBranches(desk_, route_.toBranchId), place, !hasBranch());
        route_.chooseBranch(*desk_.storages(), branch);
        edited();
    });
    to_ = new KitDropdownField(u"transfer-to"_s, {.label = u"Хаашаа"_s});
    to_->whenChosen([this](int place) {
        route_.toId = chosenId(route_.targets(*desk_.storages()), place);
        edited();
    });
    return new KitFieldRow({from_, toBranch_, to_});
}

void TransferDraftForm::makeLines(const Transfer& transfer) {
    const QString key = u"transfer-line"_s;
    goods_ = new ScannedLines(desk_,
                              {.scanKey = key,
                               .linesKey = key + u"-line"_s,
                               .emptyKey = key + u"-empty"_s,
                               .title = u"Шилжүүлэх бараа нэмээгүй байна."_s,
                               .message = u"Уншуулж нэмнэ."_s,
                               .quantity = u"Илгээх тоо"_s},
                              EntryKind::transfer, isStocked);
    std::vector<EntryLine> lines;
    for (const TransferLine& line : transfer.lines)
        lines.push_back({desk_.productOrId(line.productId), formatThousandths(line.requested)});
    // Done before `edited` is connected, so that filling in a stored draft doesn't mark it as
    // unsaved.
    goods_->setLines(std::move(lines));
    goods_->setKnown([this](const auto& lines) { return knownStock(lines); });
    // Lines don't change the route, so touch() is enough and the dropdowns aren't built anew.
    connect(goods_, &ScannedLines::edited, this, [this] { touch(); });
}

void TransferDraftForm::makeFooter() {
    const bool mayWrite = refusal_.isEmpty();
    footer_ = new InspectorFooter({.cancelKey = mayWrite ? u"transfer-save-draft"_s : u"transfer-close"_s,
                                   .saveLabel = u"Илгээх"_s,
                                   .saveKey = u"transfer-dispatch"_s,
                                   .cancelLabel = mayWrite ? u"Ноорог хадгалах"_s : u"Хаах"_s});
    // The cancel button has two meanings: it saves the draft for those who may write, and just
    // closes for the others.
    footer_->whenCancelled([this, mayWrite] { mayWrite ? submit(false) : close_(); });
    if (mayWrite) footer_->whenSaved([this] { submit(true); });
    // A new transfer has nothing stored that could be deleted.
    if (id_.isEmpty()) return;
    auto* remove = new KitButton(u"transfer-delete"_s, u"Ноорог устгах"_s, KitButtonTone::secondary);
    remove->setEnabled(mayWrite);
    // The local button hides the method of the same name, hence `this->`.
    remove->whenPressed([this] { return this->remove(); });
    footer_->setLeading(remove);
}

void TransferDraftForm::touch() {
    unsaved_.set(true);
    showRefusal({});
}

void TransferDraftForm::edited() {
    touch();
    refresh();
}

// Saves the draft, or sends it where `isLeaving`. It stops at the first hurdle: lines that fail
// their check, then a refusal by the inventory; in both cases the window stays open with all that
// was typed.
void TransferDraftForm::submit(bool isLeaving) {
    const auto lines = goods_->check();
    if (!lines) return;
    // A storage not chosen goes in as an empty id; whether that is refused is left to the
    // inventory.
    const TransferDraft draft{id_, route_.fromId.value_or(QString()), route_.toId.value_or(QString()),
                              note_->text(), *lines};
    Transfers& transfers = desk_.inventory.transfers();
    const auto refusal = isLeaving ? transfers.dispatch(draft) : transfers.saveDraft(draft);
    // Also called without a refusal, which clears the marks of an earlier try.
    showRefusal(refusal);
    if (refusal) {
        // A refused dispatch also marks the lines that the storage can't cover; saving a draft
        // doesn't ask for that.
        if (isLeaving) goods_->refuse(transfers.missing(draft), u"Хүрэлцэхгүй"_s);
        return showNotice(this, refusal->text, {.isError = true});
    }
    unsaved_.set(false);
    showNotice(this, isLeaving ? u"Илгээлээ."_s : savedText);
    // A first save closes the window too: id_ is still empty, so saving again from here would hand
    // over a draft without an id. A draft that had one stays open for more work.
    if (isLeaving || id_.isEmpty()) close_();
}

Task<> TransferDraftForm::leave() {
    if (!unsaved_.isThere() || co_await goods_->mayGo()) close_();
}

Task<> TransferDraftForm::remove() {
    const bool isSure = co_await ask(this, {.title = u"Устгах уу?"_s,
                                            .confirm = u"Устгах"_s,
                                            .message = u"Энэ ноорог шилжүүлэг бүр мөсөн устна."_s,
                                            .danger = true,
                                            .cancelKey = u"transfer-delete-cancel"_s,
                                            .confirmButtonKey = u"transfer-delete-confirm"_s});
    if (!isSure) co_return;
    // Reached just after a yes. The window then closes through close_() instead of leave(), so
    // nobody is asked about edits to a draft that is gone.
    const auto refusal = desk_.inventory.transfers().deleteDraft(id_);
    if (refusal) co_return showNotice(this, refusal->text, {.isError = true});
    close_();
}

void TransferDraftForm::showRefusal(const std::optional<Refusal>& refusal) {
    // Refusals are matched by the field's object name. Both fields are set each time, which clears
    // the one not named.
    for (FieldFrame* field : {static_cast<FieldFrame*>(from_), static_cast<FieldFrame*>(to_)})
        field->setError(refusal && refusal->field == field->objectName() ? refusal->text : QString());
}

void TransferDraftForm::refresh() {
    const auto& storages = *desk_.storages();
    // First, because the choices below are made from the completed route.
    route_.fillIn(storages, ownBranchId());
    setChoices(from_, route_.sources(storages, ownBranchId()), route_.fromId);
    setChoices(toBranch_, openBranches(desk_, route_.toBranchId), route_.toBranchId, !hasBranch());
    setChoices(to_, route_.targets(storages), route_.toId);
    // A missing permission outweighs missing storages: adding a storage wouldn't help this person.
    const QString problem = !refusal_.isEmpty() ? refusal_ : storages.empty() ? noStorage : QString();
    banner_->setText(problem, Tone::care);
    goods_->refresh();
}

/// What the storage holds that the goods leave.
QHash<QString, QString> TransferDraftForm::knownStock(const std::vector<EntryLine>& lines) const {
    StockOfItemsQuery levels{{}, route_.fromId.value_or(QString()), {}};
    // Without a source storage there is no stock to tell, so nothing is asked.
    if (levels.storageId.isEmpty()) return {};
    for (const EntryLine& line : lines)
        levels.itemIds << line.product.id;
    // One question for all lines together, instead of one for each.
    const auto stock = desk_.host.answer(levels);
    QHash<QString, QString> known;
    for (const EntryLine& line : lines)
        known.insert(line.product.id, quantityText(stock.value(line.product.id), line.product.unit));
    return known;
}

}  // namespace

// Stays suspended until the window closes, which keeps the transfer and the window's description
// alive meanwhile.
Task<> writeTransfer(const QWidget* from, const StockDesk& desk, Transfer transfer) {
    const bool isNew = transfer.id.isEmpty();
    const PanelWindow window{.key = u"transfers-inspector"_s,
                             .head = {.title = isNew ? u"Шинэ шилжүүлэг"_s : transfer.reference,
                                      .icon = KitIconName::transfer,
                                      .subtitle = labelOf(TransferStatus::draft),
                                      .closeKey = u"inspector-close"_s},
                             .width = 1000,
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    const auto build = [&](const Answer<Done>& answer) {
        // The form closes the window by dismissing the answer, so it needs to know nothing of the
        // window itself.
        auto* form = new TransferDraftForm(desk, transfer, [answer] { answer.dismiss(); });
        return KitPanelWindow::Content{
            .body = form, .footer = form->footer(), .close = [form] { return form->leave(); }};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
