/*
 * Takes in a delivery: goods are scanned, supplier, storage, day and paper numbers are filled in,
 * and the whole is booked into stock. The delivery held by the editor is the shared state: changes
 * to the lines, the papers or the day are written to it, and then ask for it to be stored as a
 * begun one that can be continued later. A delivery made from a purchase order is not stored that
 * way. Once it is booked or left, a flag stops any storing that is still due.
 */
#include "app/inventory/ui/receiving_editor.h"

#include "app/core/text.h"
#include "app/inventory/delivery.h"
#include "app/inventory/ui/new_item_dialog.h"
#include "app/inventory/ui/scanned_lines.h"
#include "app/inventory/ui/supplier_editor.h"
#include "app/inventory/ui/supply_parties.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/choices/chip_list.h"
#include "app/kit/fields/select_field.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/pickers/item_search_box.h"
#include "app/kit/pickers/option_field.h"
#include "app/kit/tables/list_page.h"
#include "app/sync/sync_messages.h"

namespace zeq {

namespace {

const QString noStorage = u"Агуулах алга. Нөөц → Агуулах хэсэгт агуулах нэмнэ үү."_s;

class ReceivingEditor : public QWidget {
  public:
    ReceivingEditor(const StockDesk& desk, Delivery delivery, std::function<void()> close);
    QWidget* footer() const { return footer_; }
    /// Closes the window; what was typed is asked about first.
    Task<> leave();

  private:
    QWidget* makeHead();
    QWidget* makePapers();
    void makeLines();

    void openPaper(bool isOpen);
    void submitPaper();
    void leavePaper();
    Task<> save();
    Task<bool> mayLeave();
    Task<> addItem();
    Task<> addSupplier(QString name);
    void refresh();
    void refreshPapers();
    void refreshTotal();
    void goOn();
    void keep();

    const StockDesk desk_;
    const std::function<void()> close_;
    // Must stay above parties_ in the class, because that is set up from its supplier and storage.
    Delivery delivery_;
    /// Booked or given up.
    bool isOver_ = false;
    SupplyParties parties_;
    DateField* day_;
    ChipList* papers_;
    /// Takes the place of the button while a number is typed.
    KitTextField* paper_;
    KitMessageBanner* noStorage_;
    KitButton* newItem_;
    ScannedLines* goods_;
    PanelSummaryFooter* footer_;
    Action action_;
    Refresh refresh_;
    Refresh keep_;
};

ReceivingEditor::ReceivingEditor(const StockDesk& desk, Delivery delivery, std::function<void()> close)
    : desk_(desk),
      close_(std::move(close)),
      delivery_(std::move(delivery)),
      parties_(desk, u"receive"_s, delivery_.supplierId, delivery_.storageId,
               [this] {
                   refresh();
                   goods_->backToScan();
               }),
      noStorage_(new KitMessageBanner(u"receive-no-storage"_s, noStorage, Tone::problem)),
      footer_(new PanelSummaryFooter(
          new PanelPrimaryAction(u"receive-save"_s, u"Орлого бүртгэх"_s, KitIconName::checkCircle))),
      action_(this),
      refresh_(this, [this] { refresh(); }),
      // A till that locks or loses its power keeps what was scanned.
      keep_(nullptr, [this] { keep(); }) {
    // Without an order, the delivery begun earlier replaces the one handed in. This has to happen
    // before makeLines() puts the lines into the table.
    if (delivery_.orderId.isEmpty()) goOn();
    makeLines();
    column(this)->gap(12).add(new ListHeaderBox({makeHead(), makePapers(), noStorage_})).add(goods_, 1);
    footer_->action()->whenPressed([this] { return save(); });
    refresh_.watch(desk.storages());
    refresh_.watch(desk.suppliers());
    refresh_.watch(desk.whoIsSignedIn());
    whenReshaped(this, [this] {
        const bool isTall = screenLayoutOf(this) == ScreenLayout::tall;
        FieldDecoration decoration = day_->decoration();
        decoration.label = isTall ? u"Авсан өдөр"_s : u"Хүлээн авсан өдөр"_s;
        day_->setDecoration(std::move(decoration));
    });
    // Comes last, since it touches the day field, the chips, the goods and the footer, and these
    // exist only from here on.
    refresh();
}

QWidget* ReceivingEditor::makeHead() {
    day_ = new DateField(u"receive-day"_s, u"Хүлээн авсан өдөр"_s);
    day_->whenChanged([this](QDate day) {
        // Today is stored as no day at all. A delivery begun on the 3rd and continued on the 4th
        // then shows the 4th, while a day picked from the past stays as it was picked.
        delivery_.day = day == today() ? std::nullopt : std::optional(day);
        refresh();
        goods_->backToScan();
    });
    return new KitFieldRow({parties_.supplier(), parties_.storage(), day_});
}

QWidget* ReceivingEditor::makePapers() {
    papers_ = new ChipList({.chip = u"receive-paper-"_s, .add = u"receive-paper-add"_s}, u"Мөр хасах"_s,
                           u"Дугаар нэмэх"_s);
    // The place of a chip is also the place of its number in delivery_.papers, because
    // refreshPapers() makes the chips in that order.
    papers_->whenRemoved([this](int place) {
        delivery_.papers.removeAt(place);
        refreshPapers();
        goods_->backToScan();
    });
    papers_->addButton()->whenPressed([this] { openPaper(true); });
    paper_ = new KitTextField(u"receive-paper"_s, {.hint = u"Падааны дугаар"_s});
    paper_->setMaxLength(64);
    paper_->input()->setInputMethodHints(Qt::ImhPreferNumbers);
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

void ReceivingEditor::makeLines() {
    goods_ = new ScannedLines(desk_,
                              {.scanKey = u"receive"_s,
                               .linesKey = u"receive-line"_s,
                               .emptyKey = u"receive-empty"_s,
                               .title = u"Бараа уншуулна уу"_s},
                              EntryKind::purchase, isGood);
    goods_->setLines(delivery_.lines);
    // Connected after the first lines were set; the constructor's refresh() counts those. From
    // then on each edit goes through refreshTotal().
    connect(goods_, &ScannedLines::edited, this, [this] { refreshTotal(); });
    newItem_ = new KitButton(u"receive-new-item"_s, u"Шинэ бараа"_s, KitButtonTone::secondary);
    newItem_->setIcon(KitIconName::plus);
    newItem_->whenPressed([this] { return addItem(); });
    goods_->addBeside(newItem_);
}

// Swaps the add button and the field. The text is cleared before the field is hidden, so the loss
// of focus that can follow finds no number to add a second time.
void ReceivingEditor::openPaper(bool isOpen) {
    paper_->setText({});
    setShown(papers_->addButton(), !isOpen);
    setShown(paper_, isOpen);
    refreshPapers();
    if (isOpen) {
        paper_->setFocus();
    } else {
        goods_->backToScan();
    }
}

void ReceivingEditor::submitPaper() {
    const QString number = paper_->text().trimmed();
    if (!delivery_.addPaper(number))
        return showNotice(this, u"Падааны дугаар урт байна"_s, {.isError = true});
    // After a number the field opens again for the next one, as long as there is room. An empty
    // entry or a full list closes it.
    openPaper(!number.isEmpty() && delivery_.hasRoomForPaper());
}

// What stands in the field when a person goes on elsewhere counts.
void ReceivingEditor::leavePaper() {
    // QLineEdit sends editingFinished on Enter as well as when the focus goes. If the focus is
    // still here it was Enter, which submitPaper() deals with; if the field is hidden, openPaper()
    // has already closed it.
    if (paper_->isHidden() || paper_->input()->hasFocus()) return;
    delivery_.addPaper(paper_->text());
    paper_->setText({});
    // Puts the button back without openPaper(false), which would pull the focus to the scan field
    // although the person has just gone somewhere else.
    setShown(papers_->addButton(), true);
    setShown(paper_, false);
    refreshPapers();
}

Task<> ReceivingEditor::save() {
    // Three things can stop the booking before it starts: a field whose text can't be read, lines
    // that don't pass the check, and costs that the person doesn't confirm. In each case the
    // window stays open.
    if (endTyping(*this)) co_return;
    const auto lines = goods_->check();
    // What is booked can't be changed, and profits follow it.
    if (!lines || !co_await goods_->askAboutCosts()) co_return;
    goods_->backToScan();
    const auto result = desk_.inventory.receiveBegunDelivery({.storageId = parties_.storageInUse(),
                                                              .supplierId = delivery_.supplierId,
                                                              .paperNumber = delivery_.paperText(),
                                                              .lines = *lines,
                                                              .receivedAt = delivery_.receivedAt()},
                                                             delivery_.orderId);
    if (const auto* refusal = std::get_if<Refusal>(&result))
        co_return showNotice(this, refusal->text, {.isError = true});
    // Set before the window closes. A storing that keep_ still has due would otherwise put the
    // booked delivery back as a begun one, ready to be received twice.
    isOver_ = true;
    // Who stands at another till is to get it there.
    background(u"tell of a delivery"_s, desk_.host.carryOut(PushNowCommand()));
    // Booked is booked, whatever became of the costs.
    const int oldCosts = std::get<ReceivedGoods>(result).oldCosts;
    if (oldCosts > 0) {
        showNotice(this, u"Орлого бүртгэгдлээ. %1 барааны өртөг шинэчлэгдсэнгүй."_s.arg(oldCosts),
                   {.isError = true});
    }
    close_();
}

// Somebody wants to pay, or it was a mistake.
Task<bool> ReceivingEditor::mayLeave() {
    const QString title = u"Орлогоос гарах уу?"_s;
    // A delivery from an order isn't stored, so there is only the question whether to go. One of
    // its own can be continued later or thrown away, and giving no answer means staying.
    if (!delivery_.orderId.isEmpty()) {
        Question question{.title = title, .confirm = u"Гарах"_s, .danger = true};
        co_return co_await goods_->mayGo(std::move(question));
    }
    const QString lost = u"Хаях: %1 мөр хадгалагдахгүй"_s.arg(delivery_.lines.size());
    std::vector<DialogChoice> choices{{u"receive-later"_s, u"Дараа үргэлжлүүлэх"_s},
                                      {u"receive-throw-away"_s, lost, true}};
    const auto choice = co_await choose(this, u"receive-leave"_s, title, std::move(choices));
    if (!choice) {
        goods_->backToScan();
        co_return false;
    }
    // Choices count from 0, so 1 is throwing away. That drops the lines, and keep() then stores
    // the delivery without them; for 0 it stores everything. keep() must run before isOver_ is
    // set, since it does nothing afterwards.
    if (*choice == 1) delivery_.lines.clear();
    keep();
    isOver_ = true;
    co_return true;
}

Task<> ReceivingEditor::leave() {
    // Ends any typing first, so that what is still in a field can count. The result isn't looked
    // at, because text that can't be read is no reason to hold back somebody who leaves.
    endTyping(*this);
    // A delivery without lines closes without a question.
    if (!delivery_.lines.empty() && !co_await mayLeave()) co_return;
    close_();
}

Task<> ReceivingEditor::addItem() {
    // What stands in the scan field is handed on as the text sought, so a code that found nothing
    // needn't be entered again.
    const auto product =
        co_await makeNewItem(this, desk_, goods_->scan()->text().trimmed(), delivery_.supplierId);
    if (product) {
        goods_->add(*product);
    } else {
        goods_->backToScan();
    }
}

Task<> ReceivingEditor::addSupplier(QString name) {
    // zeq:: is needed, because inside the class a plain addSupplier would name this method itself.
    const QString id = co_await zeq::addSupplier(this, desk_, name);
    // An empty id means that no supplier was made, and the earlier choice stays.
    if (!id.isEmpty()) delivery_.supplierId = id;
    refresh();
    goods_->backToScan();
}

// Brings the widgets in line with delivery_ and the watched state. It runs at the start, when
// storages, suppliers or the signed-in person change, and after a change of day or party. A
// supplier that is gone or inactive is cleared before parties_ is refreshed.
void ReceivingEditor::refresh() {
    // Who was removed meanwhile delivers nothing new.
    const Supplier* supplier = desk_.supplier(delivery_.supplierId);
    if (!supplier || !supplier->active) delivery_.supplierId.clear();
    parties_.refresh();
    const QString refusal = desk_.refusal(Permission::catalogWrite);
    // Without the right to write to the catalogue the label for adding is empty, and the button
    // for new goods below is blocked for the same reason.
    parties_.supplier()->setAdd(
        refusal.isEmpty() ? u"Шинэ нийлүүлэгч"_s : QString(),
        [this](const QString& name) { action_.run([this, name] { return addSupplier(name); }); });
    newItem_->setBlocked(refusal);

    const QString storageId = parties_.storageInUse();
    // Goods can't be booked without a place to put them, so a missing storage shows the banner and
    // switches the save button off.
    setShown(noStorage_, storageId.isEmpty());
    footer_->action()->setEnabled(!storageId.isEmpty());
    // Worked out anew at each refresh, so a window left open overnight moves on to the new day
    // when it is next refreshed.
    day_->setBounds({.last = today()});
    day_->setValue(delivery_.day.value_or(today()));
    refreshPapers();
    refreshTotal();
}

void ReceivingEditor::refreshPapers() {
    std::vector<ChipList::Chip> chips;
    for (const QString& number : delivery_.papers)
        chips.push_back({number});
    papers_->setChips(chips);
    // Adding and removing a number both end in this method, so asking here is enough to have the
    // papers stored.
    keep_.ask();
    papers_->addButton()->setEnabled(delivery_.hasRoomForPaper());
}

// What an order awaits stands in the order: only a delivery of its own is kept.
void ReceivingEditor::keep() {
    if (!isOver_ && delivery_.orderId.isEmpty()) desk_.inventory.keepBegunDelivery(delivery_);
}

// Loads the begun delivery in place of the current one and gives its lines the catalogue's present
// product, while the quantity and cost that were typed stay as they were.
void ReceivingEditor::goOn() {
    delivery_ = desk_.inventory.begunDelivery();
    // What has left the catalogue since can't be received.
    std::erase_if(delivery_.lines, [this](EntryLine& line) {
        const Product* product = desk_.products()->find(line.product.id);
        if (product) line.product = *product;
        return !product;
    });
}

void ReceivingEditor::refreshTotal() {
    // The table is the source of the lines and delivery_ holds a copy, taken again at each edit.
    // Storing, leaving and the count in the footer all read that copy.
    delivery_.lines = goods_->lines();
    keep_.ask();
    const auto total = totalOf(delivery_.lines);
    footer_->setRows(
        {{.label = u"Бараа"_s, .value = QString::number(delivery_.lines.size()), .key = u"receive-count"_s},
         {.label = u"Нийт дүн"_s, .value = total ? formatMoney(*total) : u"—"_s, .key = u"receive-total"_s}});
}

}  // namespace

// Ends when the window is dismissed and doesn't say whether anything was booked. A caller that
// needs to know has to look at the stored data afterwards, as the order window does.
Task<> receiveDelivery(const QWidget* from, const StockDesk& desk, Delivery delivery) {
    const PanelWindow window{
        .key = u"receive-inspector"_s,
        .head = {.title = u"Орлого авах"_s, .icon = KitIconName::receiving, .closeKey = u"receive-cancel"_s},
        .width = 1100,
        .bodyScrollsItself = true,
        .closesByTap = false};
    const auto build = [&](const Answer<Done>& answer) {
        auto* editor = new ReceivingEditor(desk, delivery, [answer] { answer.dismiss(); });
        // With taps beside the window switched off, closing it goes through leave(); only a
        // finished booking calls the close callback directly.
        return KitPanelWindow::Content{
            .body = editor, .footer = editor->footer(), .close = [editor] { return editor->leave(); }};
    };
    co_await showPanelWindow<Done>(from, window, build);
}

}  // namespace zeq
