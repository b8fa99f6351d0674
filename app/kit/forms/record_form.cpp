/*
 * Takes a record's form from the first change to the stored record. edited() counts each change;
 * pressing save or confirming a removal leads through carryOut() to attempt(), which runs the work
 * and either shows the refusal at its field or marks the changes as stored. carryOut() then tells
 * the outcome and closes the window or calls saved(), while saveFirst() uses attempt() alone and
 * keeps the form open. The save button has no work until a derived form calls setSave().
 */
#include "app/kit/forms/record_form.h"

#include "app/core/literals.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/marks/label.h"
#include "app/kit/overlays/notices.h"

namespace zeq {

/// Of the notice that goes with its form.
static const QString refusalKey = u"record-refusal"_s;

Task<std::optional<Refusal>> RecordForm::atOnce(std::optional<Refusal> result) {
    co_return result;
}

// isNew_ has to be declared before footer_, whose initialiser reads it. Only the body is laid out
// here; showRecordForm() hands the footer to the window.
RecordForm::RecordForm(const Buttons& buttons, std::function<void()> close)
    : isNew_(!buttons.newLabel.isEmpty()),
      saveLabel_(buttons.saveLabel),
      close_(std::move(close)),
      body_(new InspectorBody),
      footer_(new InspectorFooter(
          {.cancelKey = buttons.cancelKey.isEmpty() ? buttons.key + u"-cancel"_s : buttons.cancelKey,
           .saveLabel = isNew_ ? buttons.newLabel : buttons.saveLabel,
           .saveKey = buttons.key + u"-save"_s})),
      refresh_(this, [this] { refresh(); }) {
    column(this)->add(body_, 1);
    footer_->whenCancelled([this] { return leave(); });
}

void RecordForm::addToFields(KitTextField* field) {
    fields_.push_back(field);
    connect(field, &KitTextField::submitted, this, [this, field] { goOnFrom(field); });
}

static bool isOpen(const KitTextField* field) {
    return field->isVisible() && field->isEnabled() && !field->input()->isReadOnly();
}

void RecordForm::goOnFrom(const KitTextField* field) {
    // The field has to be in fields_, or the + 1 would step past the end. With A, a read-only B
    // and C, Enter in A leads to C, and in C it saves.
    const auto next = std::find_if(std::ranges::find(fields_, field) + 1, fields_.end(), isOpen);
    next == fields_.end() ? footer_->pressSave() : (*next)->setFocus(Qt::OtherFocusReason);
}

void RecordForm::setSave(Attempt save, bool isAllowed, const QString& done) {
    save_ = {std::move(save), done};
    allowSaving(isAllowed);
}

void RecordForm::allowSaving(bool isAllowed) {
    // isNew_ is read at the press, not here, so after settle() the same button saves without
    // closing.
    footer_->whenSaved(isAllowed ? Work([this] { return carryOut(save_, isNew_); }) : Work());
}

KitButton* RecordForm::addRemoval(const QString& key, const QString& label, Question question, Attempt remove,
                                  const QString& done) {
    auto* button = new KitButton(key, label, KitButtonTone::danger);
    button->setIcon(KitIconName::trash);
    question_ = std::move(question);
    remove_ = {std::move(remove), done};
    button->whenPressed([this] { return removeAfterQuestion(); });
    footer_->setLeading(button);
    return button;
}

void RecordForm::showNames(const RecordNames& names) {
    if (std::exchange(names_, names) == names) return;
    if (!names.title.isEmpty()) retitleWindowOf(this, names.title);
    if (!names.subtitle.isEmpty()) resubtitleWindowOf(this, names.subtitle);
    if (!names.question.isEmpty()) question_.title = names.question;
    if (!names.message.isEmpty()) question_.message = names.message;
}

Task<> RecordForm::removeAfterQuestion() {
    const bool isSure = co_await ask(this, question_);
    if (isSure) co_await carryOut(remove_, true);
}

Task<> RecordForm::leave() {
    // Parts of the form may hold something of their own.
    bool mayGo = !endTyping(*this) && !hasUnsaved(*this);
    if (!mayGo) mayGo = co_await askToThrowAway(this);
    if (!mayGo) co_return;
    showNotice(this, {}, {.isError = true, .key = refusalKey});
    close_();
}

Task<bool> askToThrowAway(const QWidget* from, QString lost) {
    if (lost.isEmpty()) lost = u"Энд өөрчилсөн зүйл хадгалагдаагүй байна."_s;
    Question question{.title = u"Хадгалахгүй хаах уу?"_s,
                      .confirm = u"Хадгалахгүй хаах"_s,
                      .message = std::move(lost),
                      .cancel = u"Үргэлжлүүлэх"_s,
                      .danger = true,
                      .key = u"record-leave"_s};
    co_return co_await ask(from, std::move(question));
}

// `step` is held by reference across the wait, so it has to be a member such as save_ or remove_,
// not a temporary.
Task<> RecordForm::carryOut(const Step& step, bool closes) {
    const std::optional<Refusal> problem = co_await attempt(step);
    showNotice(this, problem ? problem->text : step.done,
               {.isError = problem.has_value(), .key = problem ? refusalKey : QString()});
    if (problem) co_return;
    closes ? close_() : saved();
}

Task<std::optional<Refusal>> RecordForm::attempt(const Step& step) {
    std::optional<Refusal> problem;
    // Told apart by its address: a copy of save_ would skip this. A removal goes ahead whatever is
    // half typed.
    if (&step == &save_) problem = endTyping(*this);
    // Noted before the wait, so that what is typed while the work runs isn't counted as stored.
    saving_ = touches_;
    saving();
    if (!problem) problem = co_await step.attempt();
    showProblem(problem);
    if (!problem) beStored();
    co_return problem;
}

// Whoever typed on meanwhile has something that isn't.
void RecordForm::beStored() {
    // With three changes when the attempt began and a fourth typed while it ran, this becomes 3
    // against 4 in touches_, and the form still counts as unsaved.
    stored_ = saving_;
    unsaved_.set(isTouched());
    // "Болих" would sound as if it took back what was saved.
    if (!isNew_ && !isTouched()) footer_->setCancelLabel(u"Хаах"_s);
}

Task<std::optional<Refusal>> RecordForm::saveFirst() {
    if (!isNew_ && !isTouched()) co_return std::nullopt;
    std::optional<Refusal> problem = co_await attempt(save_);
    if (!problem) settle();
    co_return problem;
}

void RecordForm::settle() {
    // Comes first, because beStored() renames the cancel button only for a known record.
    isNew_ = false;
    footer_->setSaveLabel(saveLabel_);
    beStored();
    saved();
}

void RecordForm::edited() {
    ++touches_;
    unsaved_.set(true);
    footer_->setCancelLabel(u"Болих"_s);
    showProblem({});
    refresh_.ask();
}

// Goes over all fields, so that an old error vanishes when another field is wrong or none is. A
// refusal without a field name marks none and only reaches problemChanged().
void RecordForm::showProblem(const std::optional<Refusal>& problem) {
    for (FieldFrame* field : findChildren<FieldFrame*>()) {
        const bool isWrong = problem && !problem->field.isEmpty() && field->objectName() == problem->field;
        field->setError(isWrong ? problem->text : QString());
        if (!isWrong) continue;
        field->setFocus(Qt::OtherFocusReason);
        revealInScrollArea(field, field->box());
    }
    problemChanged(problem);
}

void RecordForm::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    refresh();
    // A spontaneous show comes from the window system, such as after minimising, and leaves the
    // focus alone. The call is queued so that whoever shows the form can set the focus first.
    if (!event->spontaneous())
        QMetaObject::invokeMethod(this, &RecordForm::beginInFirst, Qt::QueuedConnection);
}

// Unless whoever made the form begins elsewhere.
void RecordForm::beginInFirst() {
    const auto first = std::ranges::find_if(fields_, isOpen);
    if (first != fields_.end() && !isAncestorOf(window()->focusWidget()))
        (*first)->setFocus(Qt::OtherFocusReason);
}

Task<QString> showRecordForm(const QWidget* from, Inspector inspector,
                             std::function<RecordForm*(std::function<void()> close)> make) {
    std::shared_ptr<QString> created;
    const auto build = [&](const Answer<Done>& answer) {
        RecordForm* form = make([answer] { answer.dismiss(); });
        // Shared, because the form may be gone by the time the window has ended and the id is
        // read.
        created = form->created_;
        return KitPanelWindow::Content{
            .body = form, .footer = form->footer(), .strip = form->strip_, .close = [form] {
                form->footer()->pressCancel();
            }};
    };
    co_await showInspector<Done>(from, std::move(inspector), build);
    co_return created ? *created : QString();
}

}  // namespace zeq
