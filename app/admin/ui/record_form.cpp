/*
 * Carries a record's form from its fields to a stored or removed record. Both buttons end in
 * carryOut(), which awaits the attempt, turns an exception into a refusal, tells the outcome and
 * marks the field concerned. A derived form adds its fields first and then calls setSave();
 * editing a field clears the marks again.
 */
#include "app/admin/ui/record_form.h"

#include "app/core/literals.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/notices.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

// Wraps a result that is already there in a task, so that work without waiting fits the type
// Attempt.
Task<std::optional<Refusal>> RecordForm::atOnce(std::optional<Refusal> result) {
    co_return result;
}

// isNew_ is declared before footer_ and so is set by the time the footer's label is chosen from
// it.
RecordForm::RecordForm(const QString& newLabel, std::function<void()> close)
    : isNew_(!newLabel.isEmpty()),
      close_(std::move(close)),
      body_(new InspectorBody),
      footer_(new InspectorFooter({.cancelKey = u"record-cancel"_s,
                                   .saveLabel = isNew_ ? newLabel : u"Өөрчлөлт хадгалах"_s,
                                   .saveKey = u"record-save"_s})) {
    column(this)->add(body_, 1);
    footer_->whenCancelled(close_);
}

KitTextField* RecordForm::addField(InspectorSection* section, const QString& key, const QString& label,
                                   const QString& text, int length) {
    auto* field = new KitTextField(key, {.label = label});
    field->setMaxLength(length);
    field->setText(text);
    connect(field, &KitTextField::textEdited, this, &RecordForm::forgetProblem);
    if (section) section->add(field);
    return field;
}

void RecordForm::setSave(Attempt save, const QString& done, bool isAllowed) {
    save_ = {std::move(save), done};
    // An empty Work is handed over when saving isn't allowed, so the attempt can't be started from
    // this button.
    footer_->whenSaved(isAllowed ? Work([this] { return carryOut(save_, isNew_); }) : Work());
}

KitButton* RecordForm::addRemoval(const QString& key, const QString& label, Question question, Attempt remove,
                                  const QString& done) {
    auto* button = new KitButton(key, label, KitButtonTone::secondary);
    question_ = std::move(question);
    // These keys and the danger mark replace whatever the caller put into the question: key "x"
    // gives "x-cancel" and "x-confirm".
    question_.cancelKey = key + u"-cancel"_s;
    question_.confirmButtonKey = key + u"-confirm"_s;
    question_.danger = true;
    remove_ = {std::move(remove), done};
    button->whenPressed([this] { return removeAfterQuestion(); });
    footer_->setLeading(button);
    return button;
}

Task<> RecordForm::removeAfterQuestion() {
    const bool isSure = co_await ask(this, question_);
    // A removal closes the window also for a known record, as nothing is left to edit.
    if (isSure) co_await carryOut(remove_, true);
}

// The step is used again after the wait, so it must live on; callers pass the members save_ and
// remove_, not temporaries.
Task<> RecordForm::carryOut(const Step& step, bool closes) {
    std::optional<Refusal> problem;
    try {
        problem = co_await step.attempt();
    } catch (...) {
        // The field stays empty here, so a failed write shows only as a notice and marks no field.
        problem = Refusal{describeWriteError(std::current_exception()), {}};
    }
    showNotice(this, problem ? problem->text : step.done, {.isError = problem.has_value()});
    // Runs on success too, which clears the marks of an earlier attempt.
    showProblem(problem);
    if (problem) co_return;
    closes ? close_() : saved();
}

void RecordForm::forgetProblem() {
    showProblem({});
}

void RecordForm::showProblem(const std::optional<Refusal>& problem) {
    for (FieldFrame* field : findChildren<FieldFrame*>()) {
        // A refusal finds its field by object name; one that names no field only clears the
        // others.
        const bool isWrong = problem && !problem->field.isEmpty() && field->objectName() == problem->field;
        field->setError(isWrong ? problem->text : QString());
        if (isWrong) field->setFocus(Qt::OtherFocusReason);
    }
    problemChanged(problem);
}

}  // namespace zeq
