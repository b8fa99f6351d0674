#include "app/inventory/ui/receiving_editor.h"

#include "app/core/text.h"
#include "app/inventory/delivery.h"
#include "app/inventory/ui/new_item_dialog.h"
#include "app/inventory/ui/supplier_editor.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/cards/empty_state.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/chip_list.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/stage.h"
#include "app/kit/tables/document_lines.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

namespace {

const QString noStorage = u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s;

/// The cursor waits in the scan field: whatever else was done, the next scan finds it there.
class ReceivingEditor : public QWidget {
  public:
    ReceivingEditor(const StockDesk& desk, Delivery delivery, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    void askToLeave() {
        action_.run([this] { return leave(); });
    }

  private:
    QWidget* makeHead();
    QWidget* makePapers();
    QWidget* makeScanRow();
    void makeLines();

    QString storageInUse() const;
    void add(const Product& product);
    void openPaper(bool isOpen);
    void submitPaper();
    void leavePaper();
    void backToScan();
    void save();
    Task<> leave();
    Task<> addItem();
    Task<> addSupplier();
    void refresh();
    void refreshPapers();
    void refreshLines();
    void goOn();

    const StockDesk desk_;
    const std::function<void()> close_;
    Delivery delivery_;
    OptionField* supplier_;
    KitDropdownField* storage_;
    DateField* day_;
    ChipList* papers_;
    /// Takes the place of the button while a number is typed.
    KitTextField* paper_;
    KitMessageBanner* noStorage_;
    ItemSearchBox* scan_;
    KitButton* newItem_;
    KitEmptyState* empty_;
    DocumentLines* lines_;
    PanelSummaryFooter* footer_;
    Action action_;
    Refresh items_;
    Refresh refresh_;
    Refresh keep_;
};

ReceivingEditor::ReceivingEditor(const StockDesk& desk, Delivery delivery, std::function<void()> close)
    : desk_(desk),
      close_(std::move(close)),
      delivery_(std::move(delivery)),
      noStorage_(new KitMessageBanner(u"receive-no-storage"_s, noStorage, NoticeTone::problem)),
      footer_(new PanelSummaryFooter(
          new PanelPrimaryAction(u"receive-save"_s, u"Орлого бүртгэх"_s, KitIconName::checkCircle))),
      action_(this),
      items_(this, [this] { scan_->setItems(itemIndexOf(*desk_.products(), isStocked)); }),
      refresh_(this, [this] { refresh(); }),
      // A till that locks or loses its power keeps what was scanned.
      keep_(nullptr, [this] { desk_.inventory.keepBegunDelivery(delivery_); }) {
    if (delivery_.lines.empty()) goOn();
    auto* all = column(this);
    all->gap(12).add(new ListHeaderBox({makeHead(), makePapers(), noStorage_})).add(makeScanRow());
    makeLines();
    bindKey(this, Qt::Key_Down, [this] { lines_->focusPointed(); });
    auto* lines = column();
    lines->add(empty_, 1).add(lines_).stretch(0);
    all->add(new ScrollBox(holder(lines)), 1);
    footer_->action()->whenPressed([this] { save(); });
    items_.watch(desk.products());
    refresh_.watch(desk.storages());
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.whoIsSignedIn());
    items_.ask();
    items_.runNow();
    refresh();
}

QWidget* ReceivingEditor::makeHead() {
    supplier_ = new OptionField(u"receive-supplier"_s, {.label = u"Нийлүүлэгч"_s});
    supplier_->whenChosen([this](const QString& id) {
        delivery_.supplierId = id;
        refresh();
        backToScan();
    });
    storage_ = new KitDropdownField(u"receive-storage"_s, {.label = u"Агуулах"_s});
    storage_->whenChosen([this](int place) {
        delivery_.storageId = desk_.storages()->at(size_t(place)).id;
        refresh();
        backToScan();
    });
    day_ = new DateField(u"receive-day"_s, u"Хүлээн авсан өдөр"_s);
    day_->whenChanged([this](QDate day) {
        delivery_.day = day == today() ? std::nullopt : std::optional(day);
        refresh();
        backToScan();
    });
    return new KitFieldRow({supplier_, storage_, day_});
}

QWidget* ReceivingEditor::makePapers() {
    papers_ = new ChipList({.chip = u"receive-paper-"_s, .add = u"receive-paper-add"_s}, u"Мөр хасах"_s,
                           u"Дугаар нэмэх"_s);
    papers_->whenRemoved([this](int place) {
        delivery_.papers.removeAt(place);
        refreshPapers();
        backToScan();
    });
    papers_->addButton()->whenPressed([this] { openPaper(true); });
    paper_ = new KitTextField(u"receive-paper"_s, {.hint = u"Падааны дугаар"_s});
    paper_->setMaxLength(64);
    paper_->setCompact(true);
    connect(paper_, &KitTextField::submitted, this, [this] { submitPaper(); });
    connect(paper_->input(), &QLineEdit::editingFinished, this, [this] { leavePaper(); });
    auto* papers = row();
    papers->gap(12)
        .add(new Label(u"Падаан"_s, {.size = 14, .weight = TextWeight::bold}))
        .add(papers_)
        .add(paper_)
        .stretch();
    setShown(paper_, false);
    return holder(papers);
}

QWidget* ReceivingEditor::makeScanRow() {
    scan_ = new ItemSearchBox(u"receive"_s);
    scan_->setAutofocus(true);
    scan_->whenChosen([this](const QString& id) {
        if (const Product* product = desk_.products()->find(id)) add(*product);
    });
    newItem_ = new KitButton(u"receive-new-item"_s, u"Шинэ бараа"_s, KitButtonTone::secondary);
    newItem_->setIcon(KitIconName::plus);
    newItem_->whenPressed([this] { return addItem(); });
    auto* line = row();
    line->gap(12).add(scan_, 1).add(newItem_, 0, Qt::AlignTop);
    return holder(line);
}

void ReceivingEditor::makeLines() {
    empty_ = new KitEmptyState(u"receive-empty"_s,
                               {.title = u"Бараа уншуулна уу"_s, .icon = KitIconName::barcode});
    lines_ = new DocumentLines(u"receive-line"_s, {{u"qty"_s, u"Тоо"_s, DocumentColumn::quantity, 136},
                                                   {u"cost"_s, u"Нэгж өртөг"_s, DocumentColumn::cost, 152},
                                                   {u"amount"_s, u"Дүн"_s, DocumentColumn::figure, 120}});
    lines_->whenTyped([this](int line, const QString& column, const QString& text) {
        EntryLine& typed = delivery_.lines[size_t(line)];
        (column == u"qty" ? typed.quantity : typed.cost) = text;
        (column == u"qty" ? typed.quantityError : typed.costError).clear();
        refreshLines();
    });
    lines_->whenSubmitted([this] { backToScan(); });
    lines_->whenRemoved([this](int line) {
        delivery_.lines.erase(delivery_.lines.begin() + line);
        refreshLines();
        backToScan();
    });
}

QString ReceivingEditor::storageInUse() const {
    const auto& storages = *desk_.storages();
    if (desk_.storage(delivery_.storageId)) return delivery_.storageId;
    return storages.empty() ? QString() : storages.front().id;
}

void ReceivingEditor::add(const Product& product) {
    const int line = addToEntryLines(delivery_.lines, product, EntryKind::purchase);
    scan_->clear();
    refreshLines();
    lines_->point(line);
    backToScan();
}

void ReceivingEditor::openPaper(bool isOpen) {
    paper_->setText({});
    setShown(papers_->addButton(), !isOpen);
    setShown(paper_, isOpen);
    refreshPapers();
    if (isOpen) {
        paper_->setFocus();
    } else {
        backToScan();
    }
}

void ReceivingEditor::submitPaper() {
    const QString number = paper_->text().trimmed();
    if (!delivery_.addPaper(number))
        return showNotice(this, u"Падааны дугаар урт байна"_s, {.isError = true});
    openPaper(!number.isEmpty() && delivery_.hasRoomForPaper());
}

// What stands in the field when a person goes on elsewhere counts.
void ReceivingEditor::leavePaper() {
    if (paper_->isHidden() || paper_->input()->hasFocus()) return;
    delivery_.addPaper(paper_->text());
    paper_->setText({});
    setShown(papers_->addButton(), true);
    setShown(paper_, false);
    refreshPapers();
}

void ReceivingEditor::backToScan() {
    QMetaObject::invokeMethod(
        scan_, [this] { scan_->input()->setFocus(Qt::OtherFocusReason); }, Qt::QueuedConnection);
}

void ReceivingEditor::save() {
    backToScan();
    const auto lines = checkEntryLines(delivery_.lines, EntryKind::purchase);
    refreshLines();
    if (!lines) return;
    const auto result = desk_.inventory.receiveBegunDelivery({.storageId = storageInUse(),
                                                              .supplierId = delivery_.supplierId,
                                                              .paperNumber = delivery_.paperText(),
                                                              .lines = *lines,
                                                              .receivedAt = delivery_.receivedAt()},
                                                             delivery_.orderId);
    if (const auto* refusal = std::get_if<Refusal>(&result))
        return showNotice(this, refusal->text, {.isError = true});
    delivery_ = {};
    // Booked is booked, whatever became of the costs.
    const int oldCosts = std::get<ReceivedGoods>(result).oldCosts;
    if (oldCosts > 0) {
        showNotice(this, u"Орлого бүртгэгдлээ. %1 барааны өртөг шинэчлэгдсэнгүй."_s.arg(oldCosts),
                   {.isError = true});
    }
    close_();
}

Task<> ReceivingEditor::leave() {
    if (!delivery_.lines.empty()) {
        const bool isSure = co_await ask(
            this, {.title = u"Орлогоос гарах уу?"_s,
                   .confirm = u"Гарах"_s,
                   .message = QString::number(delivery_.lines.size()) + u" мөр хадгалагдахгүй."_s,
                   .danger = true});
        if (!isSure) {
            backToScan();
            co_return;
        }
        delivery_ = {};
        desk_.inventory.keepBegunDelivery(delivery_);
    }
    close_();
}

Task<> ReceivingEditor::addItem() {
    const auto product = co_await makeNewItem(this, desk_, scan_->text().trimmed(), delivery_.supplierId);
    if (product) {
        add(*product);
    } else {
        backToScan();
    }
}

Task<> ReceivingEditor::addSupplier() {
    QSet<QString> known;
    for (const Supplier& supplier : *desk_.suppliers())
        known << supplier.id;
    co_await editSupplier(this, desk_, nullptr);
    for (const Supplier& supplier : *desk_.suppliers()) {
        if (!known.contains(supplier.id)) delivery_.supplierId = supplier.id;
    }
    refresh();
    backToScan();
}

void ReceivingEditor::refresh() {
    std::vector<PickerOption> suppliers{{.value = {}, .label = u"Сонгоогүй"_s}};
    bool isOffered = false;
    for (const Supplier& supplier : *desk_.suppliers()) {
        if (!supplier.active) continue;
        suppliers.push_back({supplier.id, supplier.name});
        isOffered |= supplier.id == delivery_.supplierId;
    }
    if (!isOffered) delivery_.supplierId.clear();
    supplier_->setOptions(std::move(suppliers));
    supplier_->setSelected(delivery_.supplierId);
    const QString refusal = desk_.refusal(Permission::catalogWrite);
    supplier_->setAdd(refusal.isEmpty() ? u"Шинэ нийлүүлэгч"_s : QString(),
                      [this] { action_.run([this] { return addSupplier(); }); });
    newItem_->setBlocked(refusal);

    const QString storageId = storageInUse();
    std::vector<PopupRow> storages;
    int place = -1;
    for (const Storage& storage : *desk_.storages()) {
        if (storage.id == storageId) place = int(storages.size());
        storages.push_back({.key = u"receive-storage-"_s + storage.id, .text = storage.name});
    }
    storage_->setOptions(std::move(storages));
    storage_->setSelected(place);
    setShown(noStorage_, storageId.isEmpty());
    footer_->action()->setEnabled(!storageId.isEmpty());
    day_->setBounds({.last = today()});
    day_->setValue(delivery_.day.value_or(today()));
    refreshPapers();
    refreshLines();
}

void ReceivingEditor::refreshPapers() {
    std::vector<ChipList::Chip> chips;
    for (const QString& number : delivery_.papers)
        chips.push_back({number});
    papers_->setChips(chips);
    keep_.ask();
    papers_->addButton()->setEnabled(delivery_.hasRoomForPaper());
}

void ReceivingEditor::goOn() {
    delivery_ = desk_.inventory.begunDelivery();
    // What has left the catalogue since can't be received.
    std::erase_if(delivery_.lines, [this](EntryLine& line) {
        const Product* product = desk_.products()->find(line.product.id);
        if (product) line.product = *product;
        return !product;
    });
}

void ReceivingEditor::refreshLines() {
    std::vector<DocumentLine> lines;
    for (const EntryLine& line : delivery_.lines) {
        const auto amount = line.amount();
        lines.push_back({line.product.id,
                         line.product.name,
                         line.product.barcodes.value(0),
                         {{line.quantity, line.quantityError, labelOf(line.product.unit)},
                          {line.cost, line.costError, u"₮"_s},
                          {amount ? formatMoney(*amount) : u"—"_s}}});
    }
    lines_->setLines(lines);
    keep_.ask();
    setShown(lines_, !lines.empty());
    setShown(empty_, lines.empty());
    const auto total = totalOf(delivery_.lines);
    footer_->setRows(
        {{.label = u"Бараа"_s, .value = QString::number(lines.size()), .key = u"receive-count"_s},
         {.label = u"Нийт дүн"_s, .value = total ? formatMoney(*total) : u"—"_s, .key = u"receive-total"_s}});
}

}  // namespace

Task<> receiveDelivery(const QWidget* from, const StockDesk& desk, Delivery delivery) {
    const PanelWindow window{.key = u"receive-inspector"_s,
                             .head = {.title = u"Орлого авах"_s,
                                      .icon = KitIconName::receiving,
                                      .closeKey = u"receive-cancel"_s,
                                      .closeLabel = u"Самбар хаах"_s},
                             .width = 1100,
                             .bodyScrollsItself = true,
                             .closesByTap = false};
    const std::function<KitPanelWindow::Content(const Answer<Done>&)> build =
        [&](const Answer<Done>& answer) {
            auto* editor = new ReceivingEditor(desk, delivery, [answer] { answer.dismiss(); });
            return KitPanelWindow::Content{
                .body = editor, .footer = editor->footer(), .close = [editor] { editor->askToLeave(); }};
        };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
