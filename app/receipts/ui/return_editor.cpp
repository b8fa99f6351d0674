/*
 * Takes goods of a kept sale back. takeSaleBack opens the editor in a window and waits for a
 * record; the editor gathers quantities, a reason and refunds, and save hands them to the host as
 * one command. A changed quantity runs through shareOut, which moves the service charge, then the
 * refunds, then the texts, in that order, because each builds on the one before. After success
 * endReturn opens the drawer for cash, asks about waiting refunds and prints a new receipt where
 * the old one was amended; finishReturn leads a return begun earlier to the same end.
 */
#include "app/receipts/ui/return_editor.h"

#include "app/catalog/catalog.h"
#include "app/checkout/checkout.h"
#include "app/core/text.h"
#include "app/fiscal/fiscal_module.h"
#include "app/fiscal/ui/unanswered_receipt.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/fields/amount_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/fields/text_area.h"
#include "app/kit/forms/record_form.h"
#include "app/kit/input/idle_lock.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/halves.h"
#include "app/kit/layout/wrap.h"
#include "app/kit/marks/progress.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/stage.h"
#include "app/kit/tables/list_column.h"
#include "app/printing/printing.h"
#include "app/receipts/receipt_copy.h"
#include "app/receipts/ui/payment_question.h"
#include "app/receipts/ui/return_line_row.h"
#include "app/receipts/ui/unprinted_receipts.h"

namespace zeq {

namespace {

QString returnTitle(const QString& saleNumber) {
    return u"Буцаалт · №"_s + saleNumber;
}

/// A group of the form, with a word about what it is for.
Box* section(Box* form, const QString& title, Label* note) {
    auto* lines = column();
    lines->gap(10)
        .add(new Label(title, {.size = 18, .weight = TextWeight::heavy, .lineHeight = 1.3}))
        .add(note);
    form->add(lines);
    // The form already holds this box; the caller goes on filling it below the note.
    return lines;
}

Label* remark(const QString& text) {
    return paragraph(text, {.size = 13, .colour = &SurfaceTheme::inkMuted});
}

/// The tax service may take its time. Until the return has ended its window stays, and the till open: the
/// customer waits for money.
class ReturnCover {
  public:
    explicit ReturnCover(const QWidget* screen) {
        auto* all = column();
        all->insets(28).gap(14).add(new KitBusyIndicator, 0, Qt::AlignHCenter);
        all->add(new Label(u"Буцаалт бүртгэж байна…"_s, {.size = 16, .weight = TextWeight::bold},
                           {.alignment = Qt::AlignCenter}));
        QWidget* content = holder(all);
        content->setObjectName(u"return-keeping"_s);
        // Codes scanned meanwhile are taken and refused here, so that they don't change the return
        // while it is being saved.
        takeCodes(content, [content](const QString& code) { refuseCode(content, code); });
        overlay_ = layerOf(screen).open(content, {.dismissible = false, .waits = true});
    }
    // The cover lasts as long as the object's scope, also when the block is left by an exception.
    // A copy would close the same overlay a second time, so there is none.
    ~ReturnCover() { overlay_.close(); }
    ReturnCover(const ReturnCover&) = delete;

  private:
    const IdleHold hold_;
    Overlay overlay_;
};

/// The customer's paper is void: here is the one that counts.
Task<> printReplacement(const QWidget* from, const Host& host, QString saleId) {
    auto sale = host.answer(SaleHistoryQuery{}).find(saleId);
    if (!sale || !*host.answer(ReceiptPrinterQuery{})) co_return;
    const PrintedAgain printed = co_await printAgain(host, *sale);
    // A success needs no word; a failure is shown and reported as unprinted.
    if (!printed.problem) co_return;
    showNotice(from, u"Үлдсэн барааны шинэ баримт: "_s + printed.notice(), {.isError = true});
    tellUnprinted(from, host, *sale);
}

/// What is left to do for the customer of a finished return.
Task<> endReturn(const QWidget* from, const Host& host, SaleReturnRecord record) {
    // What was said of an earlier attempt at it is over.
    showNotice(from, u"Буцаалт %1 хийгдлээ: %2."_s.arg(record.number, refundsText(record)),
               {.key = u"return"_s});
    const auto isCash = [](const RefundPayment& refund) { return refund.kind == PaymentKind::cash; };
    if (std::ranges::any_of(record.refunds, isCash)) openCashDrawer(host);
    for (const RefundPayment& refund : record.refunds) {
        // The state is asked of the host at this moment, as the record may be older. The questions
        // come one after another, and the new receipt waits until they are done.
        const auto request = host.answer(PaymentRequestQuery{{}, refund.attemptId.value_or(QString())});
        if (request && request->state == PaymentRequestState::waiting)
            co_await askAboutPayment(from, host, *request);
    }
    if (record.reversal == ReturnFilingState::amended) co_await printReplacement(from, host, record.saleId);
}

// The form of one return. lines_ has the order of the sale's own lines, so an index means the same
// line in both, in the request and in takeCode; refunds_ finds a field by its payment method's id.
// answer_ ends the window, with a record or dismissed.
class ReturnEditor : public QWidget {
  public:
    ReturnEditor(const Host& host, const LocalReceipt& sale, Answer<SaleReturnRecord> answer);
    PanelSummaryFooter* footer() const { return footer_; }
    /// Closes the sheet; what was typed is asked about first.
    Task<> leave();

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    QWidget* makeLines();
    QWidget* makeRest();
    bool restocks(const Product& product) const;
    void returnAll();
    /// After a quantity changed: the money follows until somebody shares it out by hand.
    void shareOut();
    void followWithCharge();
    /// One more piece of what was scanned.
    void takeCode(const QString& code);
    void refresh();
    Tugriks total() const;
    Tugriks allocated() const;
    std::optional<ReturnRequest> request();
    Task<> save();
    /// The tax service gave none: a person looks, and the return can be confirmed again. False: it did.
    Task<bool> askForAnswer();
    /// The return's receipt is there, and the return itself isn't written down yet.
    bool isAnswered() const;

    const Host& host_;
    LocalReceipt sale_;
    Answer<SaleReturnRecord> answer_;
    // Read once when the editor opens. Remaining quantities and sums come from it, and request()
    // sends its size along.
    std::vector<SaleReturnRecord> earlier_;
    std::vector<RefundablePayment> payments_;
    std::vector<ReturnLineRow*> lines_;
    std::map<QString, AmountField*> refunds_;
    // Both are set by a person's edit and stay set for the editor's life: from then on shareOut
    // leaves that part alone.
    bool isSharedByHand_ = false;
    bool isChargeByHand_ = false;
    KitTextArea* reason_;
    Label *moneyNote_, *allocated_;
    FactList* effect_;
    PanelPrimaryAction* save_;
    PanelSummaryFooter* footer_;
};

// The order of the members matters: payments_ is worked out from earlier_, and the footer takes
// the finished button.
ReturnEditor::ReturnEditor(const Host& host, const LocalReceipt& sale, Answer<SaleReturnRecord> answer)
    : host_(host),
      sale_(sale),
      answer_(std::move(answer)),
      earlier_(host.answer(ReturnsOfSaleQuery{{}, sale.id})),
      payments_(refundablePayments(sale, earlier_)),
      reason_(new KitTextArea(u"return-reason"_s, {.label = u"Буцаах шалтгаан"_s}, 2)),
      moneyNote_(remark({})),
      allocated_(new Label({}, {.size = 15, .weight = TextWeight::bold, .tabular = true},
                           {.alignment = Qt::AlignRight})),
      effect_(new FactList(u"return-effect"_s)),
      save_(new PanelPrimaryAction(u"return-save"_s, u"Буцаалт батлах"_s, KitIconName::returns)),
      footer_(new PanelSummaryFooter(save_)) {
    allocated_->setObjectName(u"return-allocated"_s);
    save_->setHint(u"Enter"_s);
    save_->whenPressed([this] { return save(); });
    column(this)->add(new Halves({makeLines(), makeRest()}, 420)).stretch();
    // A field keeps its Enter for itself.
    for (const KitTextField* field : findChildren<KitTextField*>())
        connect(field, &KitTextField::submitted, save_, &Control::press);
    reason_->setSubmitsOnEnter();
    connect(reason_, &KitTextArea::submitted, save_, &Control::press);
    // Qt tells the main key from the one on the number pad, so both are bound.
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Enter})
        bindKey(this, key, [this] { save_->press(); });
    takeCodes(this, [this](const QString& code) { takeCode(code); });
    shareOut();
}

QWidget* ReturnEditor::makeLines() {
    auto* form = column();
    Box* lines =
        section(form, u"Буцах бараа"_s, remark(u"Мөр бүрт буцаах тоогоо бичнэ. Өмнө буцсан нь хасагдсан."_s));
    auto* all = new KitButton(u"return-all"_s, u"Бүгдийг буцаах"_s, KitButtonTone::tonal);
    all->whenPressed([this] { returnAll(); });
    lines->add(all, 0, Qt::AlignLeft);
    int place = 0;
    for (const SaleLineTotals& sold : sale_.totals.lines) {
        // What came back earlier is counted by the line's place, so two lines of one product keep
        // separate remainders.
        auto* row = new ReturnLineRow(place, sold, alreadyReturnedForLine(earlier_, place),
                                      restocks(sold.line.product));
        connect(row, &ReturnLineRow::changed, this, [this, row] {
            // The mark has to be set before shareOut, which would otherwise overwrite what was
            // just typed. It stays set once the charge was touched, whatever other row changes
            // next.
            isChargeByHand_ |= row->isServiceCharge();
            shareOut();
        });
        lines_.push_back(row);
        lines->add(row);
        ++place;
    }
    form->stretch();
    return holder(form);
}

QWidget* ReturnEditor::makeRest() {
    auto* form = column();
    form->gap(20);
    Box* why = section(form, u"Шалтгаан"_s, remark(u"Заавал бичнэ. Буцаалтын бүртгэлд үлдэнэ."_s));
    why->add(reason_);
    connect(reason_, &KitTextArea::textEdited, this, [this] { reason_->setError({}); });
    auto* picks = new Wrap;
    int place = 0;
    // What can't be sold again doesn't count as stock.
    for (const auto& [text, isGood] : {std::pair(u"Гэмтэлтэй"_s, false),
                                       {u"Буруу бараа"_s, true},
                                       {u"Хугацаа дууссан"_s, false},
                                       {u"Худалдан авагч татгалзсан"_s, true}}) {
        auto* pick = new KitButton(u"return-reason-pick-%1"_s.arg(place++), text, KitButtonTone::secondary);
        pick->setCompact(true);
        pick->whenPressed([this, text, isGood] {
            reason_->setText(text);
            for (ReturnLineRow* line : lines_)
                line->proposeRestock(isGood);
            reason_->setError({});
            // Enter goes on from here.
            save_->setFocus(Qt::OtherFocusReason);
        });
        picks->add(pick);
    }
    why->add(holder(picks));

    Box* money = section(form, u"Мөнгө буцаах"_s, moneyNote_);
    for (const auto& [payment, remaining] : payments_) {
        auto* field =
            new AmountField(u"return-refund-"_s + payment.methodId,
                            {.label = payment.methodName + u" · "_s + formatMoney(remaining) + u" хүртэл"_s,
                             .suffix = u"₮"_s});
        // Quantities haven't changed, so refresh is enough. Later changes of quantity leave the
        // sums typed here as they are.
        connect(field, &AmountField::amountEdited, this, [this] {
            isSharedByHand_ = true;
            refresh();
        });
        addNumberPad(field, {.title = payment.methodName, .isMoney = true});
        // shareOut looks fields up with at(), which throws for an id without a field, so each
        // refundable payment needs its entry here.
        refunds_[payment.methodId] = field;
        money->add(field);
    }
    money->add(allocated_);

    section(form, u"Дагаад өөрчлөгдөх"_s, remark(u"Буцаалт хийхэд эдгээр нь өөрчлөгдөнө."_s))->add(effect_);
    form->stretch();
    return holder(form);
}

void ReturnEditor::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A row may have no field to type in. The first that has one gets the focus, or else the
    // reason.
    const auto first = std::ranges::find_if(lines_, [](const ReturnLineRow* line) { return line->field(); });
    if (first != lines_.end())
        (*first)->field()->setFocus(Qt::OtherFocusReason);
    else
        reason_->setFocus(Qt::OtherFocusReason);
}

bool ReturnEditor::restocks(const Product& product) const {
    // A composite counts even where it doesn't track stock itself.
    return product.trackStock || product.kind == ItemKind::composite;
}

void ReturnEditor::returnAll() {
    for (ReturnLineRow* line : lines_)
        line->setQuantity(line->left());
    shareOut();
}

void ReturnEditor::takeCode(const QString& code) {
    constexpr Thousandths piece(1000);
    // One code may belong to several products, and one product may stand on several lines. The
    // first line that fits and has something left takes the piece; once it is full the next scan
    // goes to a later line.
    for (const Product* product : host_.answer(CatalogProductsQuery{})->withCode(code)) {
        for (size_t place = 0; place < lines_.size(); ++place) {
            const Thousandths quantity = lines_[place]->quantity().value_or(Thousandths());
            if (sale_.totals.lines[place].line.product.id != product->id || quantity >= lines_[place]->left())
                continue;
            // The rest can be less than a piece: with 1.5 left and 1 entered the scan gives 1.5,
            // not 2.
            lines_[place]->setQuantity(std::min(quantity + piece, lines_[place]->left()));
            return shareOut();
        }
    }
    showNotice(this, u"Энэ баримтаас буцаах ийм бараа алга: "_s + code,
               {.isError = true, .key = u"return"_s});
}

void ReturnEditor::followWithCharge() {
    // The charge is worked out from the quantities on all lines, so these are collected before a
    // charge row is changed. An unreadable quantity counts as zero.
    std::map<int, Thousandths> goods;
    for (size_t place = 0; place < lines_.size(); ++place)
        goods[int(place)] = lines_[place]->quantity().value_or(Thousandths());
    for (ReturnLineRow* line : lines_) {
        if (line->isServiceCharge()) line->setQuantity(serviceChargeBack(sale_, earlier_, goods));
    }
}

void ReturnEditor::shareOut() {
    // The charge comes first, since total() includes it and the refunds are shared out from that
    // total.
    if (!isChargeByHand_) followWithCharge();
    if (!isSharedByHand_) {
        for (const auto& [method, amount] : allocateRefunds(payments_, total()))
            refunds_.at(method)->setAmount(amount);
    }
    refresh();
}

Tugriks ReturnEditor::total() const {
    Tugriks sum;
    for (const ReturnLineRow* line : lines_)
        sum += line->amount();
    return sum;
}

Tugriks ReturnEditor::allocated() const {
    Tugriks sum;
    for (const auto& [method, field] : refunds_)
        sum += field->amount();
    return sum;
}

void ReturnEditor::refresh() {
    const Tugriks back = total(), given = allocated();
    moneyNote_->setText(u"Буцаах дүн "_s + formatMoney(back) +
                        u". Төлсөн хэлбэр бүрээр, тэр хэлбэрийн үлдэгдэл хүртэл."_s);
    allocated_->setText(u"Хуваарилсан "_s + formatMoney(given) + u" / "_s + formatMoney(back));
    // The colour warns while the refunds don't add up to the sum; it doesn't hold back save, where
    // the host decides.
    allocated_->setRole(
        {.size = 15,
         .weight = TextWeight::bold,
         .colour = given == back ? ThemeColour(&SurfaceTheme::ink) : ThemeColour(&AppColors::warningText),
         .tabular = true});
    const auto filings = host_.answer(FilingsOfSaleQuery{{}, sale_.id});
    std::vector<FactRow> effects{{u"И-баримт"_s, returnFilingText(newReturnFilingState(filings))}};
    // A sale that earned no points has none to take away, so it gets no row. The number depends on
    // the sum going back and is shown negative.
    if (sale_.pointsEarned > 0)
        effects.push_back({u"Оноо"_s, groupedDigits(-pointsToReverse(sale_, earlier_, back))});
    effect_->setFacts(effects);
    footer_->setRows({{.label = u"Буцаах дүн"_s, .value = formatMoney(back), .key = u"return-total"_s}});
}

std::optional<ReturnRequest> ReturnEditor::request() {
    ReturnRequest request{.sale = sale_, .reason = reason_->text(), .earlier = int(earlier_.size())};
    int place = 0;
    for (const ReturnLineRow* line : lines_) {
        // One quantity that can't be read stops the whole request, and save then reports it. Zero
        // is left out of the map: for 0, 2 and 0 it holds place 1 alone.
        const auto quantity = line->quantity();
        if (!quantity) return {};
        if (!quantity->isZero()) request.quantities[place] = *quantity;
        if (line->isRestocked()) request.restock.insert(place);
        ++place;
    }
    for (const auto& [method, field] : refunds_)
        request.refunds[method] = field->amount();
    return request;
}

Task<> ReturnEditor::save() {
    const auto wanted = request();
    // Stands when request() gave nothing, so that an unreadable quantity takes the same path as a
    // refusal by the host.
    ReturnOutcome outcome = refusedReturn(RefundProblem::invalidQuantity);
    if (wanted) {
        // The cover ends with this block, before a notice or question is shown.
        const ReturnCover staysOpen(this);
        outcome = co_await host_.carryOut(SaveReturnCommand{{}, *wanted});
    }
    if (const auto* record = std::get_if<SaleReturnRecord>(&outcome)) {
        // This hands the record to takeSaleBack and ends the window, so nothing of the editor is
        // touched afterwards.
        answer_(*record);
        co_return;
    }
    const auto& refusal = std::get<ReturnRefusal>(outcome);
    if (refusal.problem == RefundProblem::reasonRequired) {
        reason_->setError(refusal.text);
        reason_->input()->setFocus(Qt::OtherFocusReason);
    }
    const bool isFiscal = refusal.problem == RefundProblem::fiscal;
    // The question says it all.
    const bool isAsked = isFiscal && co_await askForAnswer();
    // endReturn and leave use the same key, so that what is said here ends with a later success or
    // with the editor.
    if (!isAsked)
        showNotice(this, refusal.text, {.isError = true, .persistent = isFiscal, .key = u"return"_s});
}

bool ReturnEditor::isAnswered() const {
    const auto filings = host_.answer(FilingsOfSaleQuery{{}, sale_.id});
    return std::ranges::any_of(*host_.answer(UnfinishedReturnsQuery{}), [&](const UnfinishedReturn& begun) {
        return begun.record.saleId == sale_.id &&
               returnProgressOf(begun.record.id, filings) == ReturnProgress::filed;
    });
}

Task<bool> ReturnEditor::askForAnswer() {
    // It only couldn't be written down: the next try does that.
    if (isAnswered()) co_return false;
    const auto filings = host_.answer(FilingsOfSaleQuery{{}, sale_.id});
    // Without a filing of unknown outcome there is nothing to ask a person, and save shows the
    // refusal itself.
    const auto unanswered = std::ranges::find_if(filings, [](const FiscalFiling& filing) {
        return filing.state == FilingState::unknown && !isLeftThere(filing);
    });
    if (unanswered == filings.end()) co_return false;
    const bool isSettled = co_await askWhatIsRegistered(this, host_, *unanswered);
    // Nothing was settled, but the question was asked, so save adds no notice and the editor stays
    // open for another try.
    if (!isSettled) co_return true;
    // A return whose receipt has gone ends by itself, and tells of its money.
    const auto settled = host_.answer(FilingsOfSaleQuery{{}, sale_.id});
    // The filings are read again, as the question may have changed them. A deleted receipt ends
    // the editor without a record; one that is there leads straight into another save; otherwise
    // the editor stays as it is.
    if (saleReceiptOf(settled).standing == SaleReceipt::deleted)
        answer_.dismiss();
    else if (isAnswered())
        co_await save();
    co_return true;
}

Task<> ReturnEditor::leave() {
    // Nothing entered means a total of zero and a reason without text; blanks don't count as text.
    bool mayGo = total().isZero() && reason_->text().trimmed().isEmpty();
    if (!mayGo) mayGo = co_await askToThrowAway(this, u"Буцаалт хийгдээгүй байна."_s);
    if (!mayGo) co_return;
    // Why it couldn't be done goes with it.
    showNotice(this, {}, {.isError = true, .key = u"return"_s});
    answer_.dismiss();
}

}  // namespace

// The sale is taken by value, since the caller may turn to another while the window is open.
Task<std::optional<SaleReturnRecord>> takeSaleBack(const QWidget* from, const Host& host, LocalReceipt sale) {
    const PanelWindow window{
        .key = u"return-sheet"_s,
        .head = {.title = returnTitle(sale.number),
                 .icon = KitIconName::returns,
                 .subtitle = formatSlashDateTime(sale.completedAt) + u" · "_s + sale.actor,
                 .closeKey = u"return-cancel"_s},
        .width = 1080,
        .closesByTap = false};
    const auto build = [&](const Answer<SaleReturnRecord>& answer) {
        auto* editor = new ReturnEditor(host, sale, answer);
        // Closing goes through leave, which may ask first and keep the window open.
        return KitPanelWindow::Content{
            .body = editor, .footer = editor->footer(), .close = [editor] { return editor->leave(); }};
    };
    const auto record = co_await showPanelWindow<SaleReturnRecord>(from, window, build);
    if (!record) co_return record;
    // The window has closed by now, so what is left is shown over the widget that opened it.
    co_await endReturn(from, host, *record);
    co_return record;
}

Task<> finishReturn(const QWidget* from, const Host& host, QString returnId) {
    // Declared outside the inner block, so the outcome outlives the cover, which is gone before a
    // notice shows.
    std::optional<ReturnOutcome> outcome;
    {
        const ReturnCover staysOpen(from);
        outcome = co_await host.carryOut(FinishReturnCommand{{}, returnId});
    }
    if (const auto* refusal = std::get_if<ReturnRefusal>(&*outcome))
        showNotice(from, refusal->text, {.isError = true, .persistent = true, .key = u"return"_s});
    else
        co_await endReturn(from, host, std::get<SaleReturnRecord>(*outcome));
}

}  // namespace zeq
