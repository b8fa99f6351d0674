/*
 * Asks whom an e-receipt is for, in a panel window that gives back one buyer or none. What stands
 * on the form follows from the chosen tab, the texts of the fields and the last answer of the
 * register, and refresh() works it out anew after each of them changes. For an organisation,
 * check() asks the register and keeps the answer with the number it was asked for. buyer() then
 * decides whether these make a valid choice, and the footer's button or Enter hands that choice
 * over.
 */
#include "app/fiscal/ui/buyer_dialog.h"

#include "app/catalog/catalog.h"
#include "app/core/literals.h"
#include "app/fiscal/branch_setup.h"
#include "app/fiscal/fiscal_issue.h"
#include "app/fiscal/fiscal_module.h"
#include "app/kit/buttons/icon_button.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/fields/number_pad.h"
#include "app/kit/forms/inspector_form.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/input/scans.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/overlays/notices.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

namespace {

// Limits what can be typed, no more: whether the digits make a consumer's number is for
// isConsumerNumber() to say, in buyer() and takeCode().
constexpr int consumerDigits = 8;

// Organisations tell their register's number, too.
const QString wantedNumber = u"ТТД 11-14 оронтой: 7 оронтой регистрийн дугаар биш."_s;

// Zeros in front belong to these numbers, so the field and its pad are both told to keep them:
// 01234567 must not become 1234567.
KitTextField* numberField(const QString& key, const QString& label, int most) {
    auto* field = new NumberField(key, {.label = label}, {.mostDigits = most, .keepsZeros = true});
    field->setTextAlignment(Qt::AlignLeft);
    addNumberPad(field, {.title = label, .keepsZeros = true});
    return field;
}

/// A citizen's number, or an organisation's with what the register says of it.
class BuyerForm : public QWidget {
  public:
    BuyerForm(const Host& host, BuyerChoice choice, Answer<ReceiptBuyer> answer);
    QWidget* footer() { return footer_; }

  protected:
    // While its number is asked about the field takes nothing.
    void keyPressEvent(QKeyEvent* event) override {
        // The note's own visibility is the flag that a lookup is running. Only keys that write
        // text end here with a beep; others go on as usual.
        if (asking_->isHidden() || !writesText(*event)) return QWidget::keyPressEvent(event);
        QApplication::beep();
    }

  private:
    QWidget* companyPart();
    QString taxpayerNumber() const { return number_->text().trimmed(); }
    /// What the register said of the number that stands there now; null: nothing.
    const TaxpayerLookupResult* known() const {
        // An answer counts only for the very number it was given for. Change one digit after a
        // check and this turns null, so the name found goes and nothing can be confirmed; type the
        // digit back and the old answer holds again without another lookup.
        return result_ && checkedNumber_ == taxpayerNumber() ? &*result_ : nullptr;
    }
    std::optional<ReceiptBuyer> buyer() const;
    void submit();
    void takeCode(const QString& code);
    Task<> check();
    void refresh();

    const Host& host_;
    Answer<ReceiptBuyer> answer_;
    bool isCitizen_;
    KitSegmentedChoice* tabs_;
    KitTextField *consumer_, *number_, *name_;
    KitIconButton* check_;
    Label* asking_;
    // companyPart() runs as the initialiser of company_ and also sets found_, unavailable_ and
    // foundName_, which are declared after it. Giving these a default such as nullptr would run
    // later and wipe the pointers.
    QWidget *company_, *found_, *unavailable_;
    RowTile* foundName_;
    InspectorFooter* footer_;
    QString checkedNumber_;
    std::optional<TaxpayerLookupResult> result_;
};

BuyerForm::BuyerForm(const Host& host, BuyerChoice choice, Answer<ReceiptBuyer> answer)
    : host_(host),
      answer_(std::move(answer)),
      isCitizen_(choice.offersCitizen && choice.startsWithCitizen),
      tabs_(new KitSegmentedChoice(u"buyer-tabs"_s)),
      consumer_(numberField(u"buyer-consumer-no"_s, u"И-баримтын дугаар"_s, consumerDigits)),
      company_(companyPart()),
      footer_(new InspectorFooter({u"b2b-cancel"_s, u"Сонгох"_s, u"b2b-confirm"_s})) {
    // The order counts: place 0 is the organisation and place 1 the citizen, both in whenChosen()
    // below and in refresh().
    tabs_->setOptions({{u"buyer-tab-company"_s, u"Байгууллага"_s, KitIconName::building},
                       {u"buyer-tab-citizen"_s, u"Иргэн"_s, KitIconName::person}});
    tabs_->setExpanded(true);
    tabs_->whenChosen([this](int place) {
        isCitizen_ = place == 1;
        refresh();
        (isCitizen_ ? consumer_ : number_)->setFocus();
    });
    column(this)->gap(16).add(tabs_).add(consumer_).add(company_);
    // Without the tabs nothing can change isCitizen_, and it began as false because the
    // initialiser needs offersCitizen too.
    setShown(tabs_, choice.offersCitizen);
    footer_->whenCancelled([answer = answer_] { answer.dismiss(); });
    for (KitTextField* field : {consumer_, number_, name_}) {
        connect(field, &KitTextField::textEdited, this, &BuyerForm::refresh);
        connect(field, &KitTextField::submitted, this, &BuyerForm::submit);
    }
    takeCodes(consumer_, [this](const QString& code) { takeCode(code); });
    (isCitizen_ ? consumer_ : number_)->setAutofocus(true);
    refresh();
}

QWidget* BuyerForm::companyPart() {
    number_ = numberField(u"b2b-tin"_s, u"Байгууллагын ТТД"_s, 14);
    number_->setDecoration({.label = u"Байгууллагын ТТД"_s, .hint = u"11-14 орон"_s});
    check_ =
        new KitIconButton(u"b2b-check"_s, KitIconName::search, u"Шалгах"_s, KitIconButtonStyle::tonal, 56);
    check_->standBeside(FieldShape::labelled);
    foundName_ = new RowTile(u"b2b-name"_s, rowStyles::list, {});
    auto* found = column();
    found->gap(12).add(foundName_);
    found->add(kitBadge(u"Сугалаа гарахгүй"_s, Tone::care), 0, Qt::AlignLeft);
    found_ = holder(found);
    name_ = new KitTextField(u"b2b-typed-name"_s, {.label = u"Байгууллагын нэр"_s});
    const QString why =
        u"Татварын албаны лавлагаа одоо ажиллахгүй байна. Байгууллагын нэрийг гараар бичиж болно: баримтад "
        u"\"нэр шалгагдаагүй\" гэж хэвлэгдэнэ."_s;
    auto* typed = column();
    typed->gap(12).add(noteText(why, u"b2b-unavailable"_s)).add(name_);
    unavailable_ = holder(typed);
    auto* entry = row();
    entry->gap(8).add(number_, 1, Qt::AlignTop).add(check_, 0, Qt::AlignTop);
    auto* all = column();
    asking_ = noteText(u"Татварын албаны лавлагаанаас асууж байна…"_s, u"b2b-asking"_s);
    // refresh() leaves this note alone. Only check() shows and hides it later, so it has to start
    // hidden here.
    setShown(asking_, false);
    all->gap(16).add(entry).add(asking_).add(found_).add(unavailable_);
    return holder(all);
}

// Gives a buyer only when the form is complete. A citizen needs a well-formed number. An
// organisation needs an answer for the number that stands there: if found, it goes with the
// register's name as verified; if the register was unavailable, with the typed name as not
// verified. A number that wasn't found gives none, whatever name was typed.
std::optional<ReceiptBuyer> BuyerForm::buyer() const {
    if (isCitizen_) {
        const QString number = consumer_->text().trimmed();
        if (!isConsumerNumber(number)) return {};
        return ReceiptBuyer{.consumerNumber = number, .nameVerified = true};
    }
    const TaxpayerLookupResult* known = this->known();
    if (!known || isPlaceholderTaxpayerNumber(taxpayerNumber())) return {};
    if (known->status == TaxpayerLookupStatus::found)
        return ReceiptBuyer{taxpayerNumber(), known->name, {}, true};
    const QString typed = name_->text().trimmed();
    if (known->status != TaxpayerLookupStatus::unavailable || typed.isEmpty()) return {};
    return ReceiptBuyer{taxpayerNumber(), typed, {}, false};
}

// Enter goes on: from the number to its check, and from a known buyer back to the payment.
void BuyerForm::submit() {
    if (const auto chosen = buyer()) {
        answer_(*chosen);
    } else if (!isCitizen_) {
        // The next refresh() clears this error, so it stays until the number is edited. For such a
        // number refresh() has given check_ no work.
        if (!isTaxpayerNumber(taxpayerNumber())) number_->setError(wantedNumber);
        check_->press();
    }
}

// A citizen's number may stand as a bar code on a phone. Goods have codes of eight digits, too.
void BuyerForm::takeCode(const QString& code) {
    // A code that some product in the catalogue carries is refused even if it has the form of a
    // consumer's number, so an item scanned by mistake doesn't become the buyer.
    if (!isConsumerNumber(code) || !host_.answer(CatalogProductsQuery{})->withCode(code).empty())
        return refuseCode(this, code);
    consumer_->setText(code);
    refresh();
}

Task<> BuyerForm::check() {
    // As long as a buyer at the counter waits gladly: then the name can be written.
    constexpr milliseconds patience = 5s;
    const QString number = taxpayerNumber();
    TaxpayerLookupResult result{TaxpayerLookupStatus::placeholder, {}};
    if (!isPlaceholderTaxpayerNumber(number)) {
        // Set before asking, so that a lookup that throws leaves this status standing. The same
        // value is handed to withLimit(). Either way the cashier can go on by writing the name.
        result.status = TaxpayerLookupStatus::unavailable;
        FiscalReferenceData& registers = host_.answer(FiscalReferenceDataQuery{});
        setShown(asking_, true);
        // The amount is typed too early: it would lengthen the number.
        number_->setReadOnly(true);
        try {
            result = co_await withLimit(registers.lookupTaxpayer(number), patience, result);
        } catch (...) {
            reportFailure(std::current_exception(), u"look a taxpayer up"_s);
        }
        // Stands after the catch, so the field opens again after a failure as well.
        setShown(asking_, false);
        number_->setReadOnly(false);
    }
    if (result.status == TaxpayerLookupStatus::placeholder) {
        showNotice(this,
                   u"Энэ нь эцсийн хэрэглэгчийн орлуулах дугаар, байгууллага биш. Байгууллагын жинхэнэ ТТД-г "
                   u"бичнэ үү."_s,
                   {.isError = true});
    } else if (result.status == TaxpayerLookupStatus::notFound) {
        showNotice(this, u"Энэ ТТД-тэй татвар төлөгч олдсонгүй. ТТД-ээ шалгана уу."_s, {.isError = true});
    }
    // Keeps the number that was asked about, not the text of the field now; known() compares the
    // two.
    checkedNumber_ = number;
    result_ = result;
    refresh();
    // Has to follow refresh(), which is what shows the part with the name field.
    if (known() && known()->status == TaxpayerLookupStatus::unavailable) name_->setFocus();
}

void BuyerForm::refresh() {
    tabs_->setSelected(isCitizen_ ? 1 : 0);
    setShown(consumer_, isCitizen_);
    setShown(company_, !isCitizen_);
    const auto* known = this->known();
    const bool isFound = known && known->status == TaxpayerLookupStatus::found;
    setShown(found_, isFound);
    setShown(unavailable_, known && known->status == TaxpayerLookupStatus::unavailable);
    if (isFound) {
        foundName_->setContent(
            {.title = known->name,
             .subtitle = u"Татвар төлөгч"_s,
             .mark = {.icon = KitIconName::building, .colourKey = ColourKey(known->name)}});
    }
    const bool canCheck = isTaxpayerNumber(taxpayerNumber());
    number_->setError({});
    check_->whenPressed(canCheck ? Work([this] { return check(); }) : Work());
    // The buyer is copied into the button's work, so confirming hands over the one of the last
    // refresh(). Whatever changes an input of buyer() must therefore call refresh().
    const auto chosen = buyer();
    footer_->whenSaved(chosen ? Work([answer = answer_, buyer = *chosen] { answer(buyer); }) : Work());
}

}  // namespace

Task<std::optional<ReceiptBuyer>> askReceiptBuyer(const QWidget* from, const Host& host, BuyerChoice choice) {
    const PanelWindow window{
        .key = u"b2b-dialog"_s,
        .head = {.title = u"И-баримт авагч"_s, .icon = KitIconName::person, .closeLabel = u"Хаах"_s},
        .width = 520};
    // Capturing by reference holds here because the coroutine, and with it choice, stays alive
    // until the window has answered.
    const auto build = [&](const Answer<ReceiptBuyer>& answer) {
        auto* form = new BuyerForm(host, choice, answer);
        // The form makes its footer but doesn't put it in its own column; the window receives it
        // separately.
        return KitPanelWindow::Content{form, form->footer()};
    };
    co_return co_await showPanelWindow<ReceiptBuyer>(from, window, build);
}

}  // namespace zeq
