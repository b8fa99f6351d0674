#include "app/inventory/ui/transfer_draft_window.h"

#include "app/core/text.h"
#include "app/inventory/entry_lines.h"
#include "app/inventory/transfer_route.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/stage.h"
#include "app/kit/tables/document_lines.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

const QString noStorage = u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s;

class TransferDraftForm : public QWidget {
  public:
    TransferDraftForm(const StockDesk& desk, const Transfer& transfer, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    void askToLeave() {
        action_.run([this] { return leave(); });
    }

  private:
    QWidget* makeRoute();
    QWidget* makeScanBox();
    void makeLines();
    void makeFooter();

    void edited();
    void add(const Product& product);
    void submit(bool isLeaving);
    Task<> leave();
    Task<> remove();
    void showRefusal(const std::optional<Refusal>& refusal);
    void backToScan();
    void refresh();
    void refreshLines();
    QString ownBranchId() const { return desk_.host.answer(CurrentBranchQuery{})->id; }
    /// The branch that the goods go to is known.
    bool hasBranch() const { return !desk_.branchName(route_.toBranchId.value_or(QString())).isEmpty(); }

    const StockDesk desk_;
    const QString id_;
    const std::function<void()> close_;
    const QString refusal_;
    TransferRoute route_;
    std::vector<EntryLine> entries_;
    bool isTouched_ = false;
    KitDropdownField* from_;
    KitDropdownField* toBranch_;
    KitDropdownField* to_;
    KitTextField* note_;
    KitMessageBanner* banner_;
    ItemSearchBox* scan_;
    KitEmptyState* empty_;
    DocumentLines* lines_;
    InspectorFooter* footer_;
    Action action_;
    Refresh items_;
    Refresh refresh_;
};

/// The option "Сонгоогүй", unless one must be chosen, and the storages or branches.
template <class Record>
void setChoices(KitDropdownField* field, const std::vector<Record>& records,
                const std::optional<QString>& chosen, bool mayBeNone = true) {
    std::vector<PopupRow> options;
    if (mayBeNone) options.push_back({.key = field->objectName() + u"-none"_s, .text = u"Сонгоогүй"_s});
    int place = 0;
    for (const Record& record : records) {
        if (record.id == chosen) place = int(options.size());
        options.push_back({.key = field->objectName() + u'-' + record.id, .text = record.name});
    }
    field->setOptions(std::move(options));
    field->setSelected(place);
}

template <class Record>
QString chosenId(const std::vector<Record>& records, int place, bool mayBeNone = true) {
    if (mayBeNone) --place;
    return place < 0 ? QString() : records.at(size_t(place)).id;
}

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
      action_(this),
      items_(this, [this] { scan_->setItems(itemIndexOf(*desk_.products(), isStocked)); }),
      refresh_(this, [this] { refresh(); }) {
    if (!id_.isEmpty()) route_ = {transfer.fromStorageId, {}, transfer.toStorageId};
    for (const TransferLine& line : transfer.lines)
        entries_.push_back({desk.productOrId(line.productId), formatThousandths(line.requested)});
    auto* all = column(this);
    note_ = new KitTextField(u"transfer-note"_s, {.label = u"Тэмдэглэл"_s});
    note_->setMaxLength(2000);
    note_->setText(transfer.note);
    connect(note_, &KitTextField::textEdited, this, [this] { edited(); });
    connect(note_, &KitTextField::submitted, this, [this] { backToScan(); });
    all->gap(12).add(new ListHeaderBox({banner_, makeRoute(), note_})).add(makeScanBox());
    makeLines();
    bindKey(this, Qt::Key_Down, [this] { lines_->focusPointed(); });
    auto* lines = column();
    lines->add(empty_, 1).add(lines_).stretch(0);
    all->add(new ScrollBox(holder(lines)), 1);
    makeFooter();
    items_.watch(desk.products());
    refresh_.watch(desk.storages());
    refresh_.watch(desk.branches());
    refresh_.watch(desk.host.answer(StockChangesQuery{}));
    items_.ask();
    items_.runNow();
    refresh();
}

QWidget* TransferDraftForm::makeRoute() {
    from_ = new KitDropdownField(u"transfer-from"_s, {.label = u"Хаанаас"_s});
    from_->whenChosen([this](int place) {
        route_.fromId = chosenId(route_.sources(*desk_.storages(), ownBranchId()), place);
        edited();
    });
    toBranch_ = new KitDropdownField(u"transfer-to-branch"_s, {.label = u"Очих салбар"_s});
    toBranch_->whenChosen([this](int place) {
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

QWidget* TransferDraftForm::makeScanBox() {
    scan_ = new ItemSearchBox(u"transfer-line"_s);
    scan_->setAutofocus(true);
    scan_->whenChosen([this](const QString& id) {
        if (const Product* product = desk_.products()->find(id)) add(*product);
    });
    return scan_;
}

void TransferDraftForm::makeLines() {
    empty_ = new KitEmptyState(u"transfer-line-empty"_s, {.title = u"Шилжүүлэх бараа нэмээгүй байна."_s,
                                                          .message = u"Уншуулж нэмнэ."_s,
                                                          .icon = KitIconName::barcode});
    lines_ = new DocumentLines(u"transfer-line-line"_s,
                               {{u"known"_s, u"Үлдэгдэл"_s, DocumentColumn::figure, 120},
                                {u"qty"_s, u"Илгээх тоо"_s, DocumentColumn::quantity, 152}});
    lines_->whenTyped([this](int line, const QString&, const QString& text) {
        entries_[size_t(line)].quantity = text;
        entries_[size_t(line)].quantityError.clear();
        edited();
    });
    lines_->whenSubmitted([this] { backToScan(); });
    lines_->whenRemoved([this](int line) {
        entries_.erase(entries_.begin() + line);
        edited();
        backToScan();
    });
}

void TransferDraftForm::makeFooter() {
    const bool mayWrite = refusal_.isEmpty();
    footer_ = new InspectorFooter({.cancelKey = mayWrite ? u"transfer-save-draft"_s : u"transfer-close"_s,
                                   .saveLabel = u"Илгээх"_s,
                                   .saveKey = u"transfer-dispatch"_s,
                                   .cancelLabel = mayWrite ? u"Ноорог хадгалах"_s : u"Хаах"_s});
    footer_->whenCancelled([this, mayWrite] { mayWrite ? submit(false) : close_(); });
    if (mayWrite) footer_->whenSaved([this] { submit(true); });
    if (id_.isEmpty()) return;
    auto* remove = new KitButton(u"transfer-delete"_s, u"Ноорог устгах"_s, KitButtonTone::secondary);
    remove->setEnabled(mayWrite);
    remove->whenPressed([this] { return this->remove(); });
    footer_->setLeading(remove);
}

void TransferDraftForm::edited() {
    isTouched_ = true;
    showRefusal({});
    refresh();
}

void TransferDraftForm::add(const Product& product) {
    const int line = addToEntryLines(entries_, product, EntryKind::transfer);
    scan_->clear();
    edited();
    lines_->point(line);
    backToScan();
}

void TransferDraftForm::submit(bool isLeaving) {
    const auto lines = checkEntryLines(entries_, EntryKind::transfer);
    refreshLines();
    if (!lines) return showNotice(this, u"Тоо буруу эсвэл давхардсан мөр байна."_s, {.isError = true});
    const TransferDraft draft{id_, route_.fromId.value_or(QString()), route_.toId.value_or(QString()),
                              note_->text(), *lines};
    Transfers& transfers = desk_.inventory.transfers();
    const auto refusal = isLeaving ? transfers.dispatch(draft) : transfers.saveDraft(draft);
    showRefusal(refusal);
    if (refusal) return showNotice(this, refusal->text, {.isError = true});
    isTouched_ = false;
    showNotice(this, isLeaving ? u"Илгээлээ."_s : u"Хадгалагдлаа."_s);
    if (isLeaving || id_.isEmpty()) close_();
}

Task<> TransferDraftForm::leave() {
    if (isTouched_) {
        const bool isSure =
            co_await ask(this, {.title = u"Хадгалахгүй хаах уу?"_s,
                                .confirm = u"Хадгалахгүй хаах"_s,
                                .message = QString::number(entries_.size()) + u" мөр хадгалагдахгүй."_s,
                                .cancel = u"Үргэлжлүүлэх"_s,
                                .danger = true});
        if (!isSure) {
            backToScan();
            co_return;
        }
    }
    close_();
}

Task<> TransferDraftForm::remove() {
    const bool isSure = co_await ask(this, {.title = u"Устгах уу?"_s,
                                            .confirm = u"Устгах"_s,
                                            .message = u"Энэ ноорог шилжүүлэг бүр мөсөн устна."_s,
                                            .danger = true,
                                            .cancelKey = u"transfer-delete-cancel"_s,
                                            .confirmButtonKey = u"transfer-delete-confirm"_s});
    if (!isSure) co_return;
    const auto refusal = desk_.inventory.transfers().deleteDraft(id_);
    if (refusal) co_return showNotice(this, refusal->text, {.isError = true});
    close_();
}

void TransferDraftForm::showRefusal(const std::optional<Refusal>& refusal) {
    for (FieldFrame* field : {static_cast<FieldFrame*>(from_), static_cast<FieldFrame*>(to_)})
        field->setError(refusal && refusal->field == field->objectName() ? refusal->text : QString());
}

void TransferDraftForm::backToScan() {
    QMetaObject::invokeMethod(
        scan_, [this] { scan_->input()->setFocus(Qt::OtherFocusReason); }, Qt::QueuedConnection);
}

void TransferDraftForm::refresh() {
    const auto& storages = *desk_.storages();
    route_.fillIn(storages, ownBranchId());
    setChoices(from_, route_.sources(storages, ownBranchId()), route_.fromId);
    setChoices(toBranch_, openBranches(desk_, route_.toBranchId), route_.toBranchId, !hasBranch());
    setChoices(to_, route_.targets(storages), route_.toId);
    const QString problem = !refusal_.isEmpty() ? refusal_ : storages.empty() ? noStorage : QString();
    banner_->setText(problem, NoticeTone::care);
    refreshLines();
}

void TransferDraftForm::refreshLines() {
    StockOfItemsQuery levels{{}, route_.fromId.value_or(QString()), {}};
    for (const EntryLine& line : entries_)
        levels.itemIds << line.product.id;
    const auto stock = desk_.host.answer(levels);
    std::vector<DocumentLine> lines;
    for (const EntryLine& line : entries_) {
        const Product& product = line.product;
        const QString known =
            levels.storageId.isEmpty() ? u"—"_s : quantityText(stock.value(product.id), product.unit);
        lines.push_back({product.id,
                         orDash(product.name),
                         product.barcodes.value(0),
                         {{known}, {line.quantity, line.quantityError, labelOf(product.unit)}}});
    }
    lines_->setLines(lines);
    setShown(lines_, !lines.empty());
    setShown(empty_, lines.empty());
}

}  // namespace

Task<> writeTransfer(const QWidget* from, const StockDesk& desk, Transfer transfer) {
    const bool isNew = transfer.id.isEmpty();
    const PanelWindow window{.key = u"transfers-inspector"_s,
                             .head = {.title = isNew ? u"Шинэ шилжүүлэг"_s : transfer.reference,
                                      .icon = KitIconName::transfer,
                                      .subtitle = labelOf(TransferStatus::draft),
                                      .closeKey = u"inspector-close"_s,
                                      .closeLabel = u"Самбар хаах"_s},
                             .width = 1000,
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* form = new TransferDraftForm(desk, transfer, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{
                .body = form, .footer = form->footer(), .close = [form] { form->askToLeave(); }};
        };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
