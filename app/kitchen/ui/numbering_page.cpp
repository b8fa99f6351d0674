/*
 * Edits the prefix letter and the first daily number of this till's orders. The stored values fill
 * the fields once, in the constructor; refresh afterwards only reads the field texts, so a change
 * of the stored row doesn't overwrite what is being typed. It compares the two to decide whether
 * there is something to save. Errors stay hidden until a save fails and are dropped at the next
 * edit.
 */
#include "app/kitchen/ui/numbering_page.h"

#include <QRegularExpressionValidator>

#include "app/admin/sale_modes.h"
#include "app/core/literals.h"
#include "app/kit/choices/choice_rows.h"
#include "app/kit/fields/number_field.h"
#include "app/kit/forms/settings_form.h"
#include "app/kit/layout/box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"
#include "app/kitchen/order_numbers_module.h"
#include "app/server/staff_access.h"

namespace zeq {

NumberingPage::NumberingPage(OrderNumbersModule& numbers, const Host& host, QWidget* parent)
    : QWidget(parent), numbers_(numbers), host_(host), refresh_(this, [this] { refresh(); }) {
    setObjectName(u"counter-numbering"_s);
    form_ = new SettingsForm({makePrefix(), makeStart()}, {u"counter-numbering-save"_s, [this] { save(); }});
    column(this)->add(form_, 1);
    const LocalCounterNumberingRow& stored = *numbers.numbering();
    usesLetter_ = !stored.prefix.isEmpty();
    prefix_->setText(stored.prefix);
    start_->setText(QString::number(stored.startNumber));
    refresh_.watch(numbers.numbering());
    refresh_.watch(host.answer(NextOrderNumberQuery{}));
    refresh_.watch(host.answer(SignedInStaffQuery{}));
    refresh_.watch(host.answer(SaleModeSetupQuery{}));
    refresh();
}

QWidget* NumberingPage::makePrefix() {
    const auto choose = [this](bool usesLetter) {
        usesLetter_ = usesLetter;
        showsErrors_ = false;
        // Has to come before setFocus: it enables the letter field, and a disabled widget can't
        // take the focus.
        refresh();
        if (usesLetter) prefix_->input()->setFocus();
    };
    none_ = radioRow(u"counter-prefix-none"_s, u"Үсэггүй"_s, u"Салбарт нэг касс дугаар өгнө"_s,
                     [choose] { choose(false); });
    letter_ = radioRow(u"counter-prefix-letter"_s, u"Үсэгтэй"_s, u"Хэд хэдэн касс дугаар өгнө: А47, Б47"_s,
                       [choose] { choose(true); });
    prefix_ = new KitTextField(u"counter-prefix-field"_s, {.label = u"Үсэг"_s});
    prefix_->setCapitals(true);
    prefix_->setMaxLength(1);
    // A new letter takes the place of the one that fills it.
    prefix_->replaceOnArrival(true);
    // Accepts one letter of any alphabet or nothing: "А" passes, "7" doesn't.
    prefix_->input()->setValidator(
        new QRegularExpressionValidator(QRegularExpression(u"\\p{L}?"_s), prefix_));
    connect(prefix_, &KitTextField::textEdited, this, &NumberingPage::forgetErrors);
    return settingsCard(u"Дугаарын үсэг"_s, {none_, letter_, prefix_});
}

QWidget* NumberingPage::makeStart() {
    start_ = new NumberField(u"counter-start-field"_s, {.label = u"Эхний дугаар"_s}, {.mostDigits = 4});
    connect(start_, &KitTextField::textEdited, this, &NumberingPage::forgetErrors);
    next_ = new Label({}, {.size = 22, .weight = TextWeight::heavy, .tabular = true}, {.lines = 2});
    next_->setObjectName(u"counter-numbering-next"_s);
    startCard_ =
        settingsCard(u"Өдөр эхлэх дугаар"_s, {start_, noteText(u"Өдөр бүр энэ дугаараас эхэлнэ."_s), next_});
    return startCard_;
}

void NumberingPage::forgetErrors() {
    showsErrors_ = false;
    refresh_.ask();
}

void NumberingPage::refresh() {
    // Tables alone call nobody: the letter tells the kitchen whose ticket it has.
    const bool callsGuests = host_.answer(SaleModeSetupQuery{})->has(SaleMode::counter);
    // The start field is only hidden: its value still counts for isChanged and is saved along.
    setShown(startCard_, callsGuests);
    form_->setCaption(callsGuests ? u"Дугаарын үсэг, өдөр эхлэх дугаар."_s
                                  : u"Гал тогооны захиалгын цаасан дээрх дугаарын үсэг."_s);
    // Empty text converts to 0, so it falls below 1 and gets the same error as a number out of
    // range.
    const qint64 start = start_->text().toLongLong();
    none_->setOn(!usesLetter_);
    letter_->setOn(usesLetter_);
    prefix_->setEnabled(usesLetter_);
    prefix_->setError(showsErrors_ && usesLetter_ && prefix_->text().isEmpty() ? u"Нэг үсэг"_s : QString());
    start_->setError(showsErrors_ && (start < 1 || start > highestOrderNumber) ? u"1–9999"_s : QString());
    next_->setText(u"Дараагийн дугаар: "_s + host_.answer(NextOrderNumberQuery{})->label());
    const LocalCounterNumberingRow& stored = *numbers_.numbering();
    // The first comparison is true when the mode differs: with "А" stored and the letter turned
    // off, both sides are false. The field's text matters only while the letter is in use, so a
    // letter left in it doesn't count as a change.
    const bool isChanged = usesLetter_ == stored.prefix.isEmpty() ||
                           (usesLetter_ && prefix_->text() != stored.prefix) || start != stored.startNumber;
    form_->setSavable(isChanged, permissionRefusal(host_, Permission::settingsWrite).value_or(QString()));
}

void NumberingPage::save() {
    const QString prefix = usesLetter_ ? prefix_->text() : QString();
    // A missing letter ends the test early, so saveNumbering isn't called then; its own refusal
    // turns the errors on too.
    showsErrors_ =
        (usesLetter_ && prefix.isEmpty()) || !numbers_.saveNumbering(prefix, start_->text().toLongLong());
    // Must run before the focus is moved: it sets the error texts, and the last line reads the
    // prefix's to pick the field.
    refresh();
    if (!showsErrors_) return showNotice(this, u"Хадгаллаа"_s);
    (prefix_->error().isEmpty() ? start_ : prefix_)->input()->setFocus();
}

}  // namespace zeq
