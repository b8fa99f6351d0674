#pragma once

#include "app/core/error.h"
#include "app/kit/kit_dialog.h"
#include "app/kit/pickers/inspector.h"

namespace zeq {

class KitTextField;

/// The form of one record with its buttons. What stops it from being stored is told and shows at the field
/// that it belongs to.
class RecordForm : public QWidget {
    Q_OBJECT
  public:
    using Attempt = std::function<Task<std::optional<Refusal>>()>;
    /// Work that is done at once.
    static Task<std::optional<Refusal>> atOnce(std::optional<Refusal> result);

    /// `newLabel`: of the button that makes a new record; empty: the record is known, and the form stays open
    /// when it was saved.
    RecordForm(const QString& newLabel, std::function<void()> close);
    InspectorFooter* footer() const { return footer_; }

  protected:
    InspectorBody& body() { return *body_; }
    bool isNew() const { return isNew_; }
    KitTextField* addField(InspectorSection* section, const QString& key, const QString& label,
                           const QString& text, int length);

    /// After all fields are made. `isAllowed` false: this person may not save it.
    void setSave(Attempt save, const QString& done, bool isAllowed);
    /// A button that ends the record, after a question.
    KitButton* addRemoval(const QString& key, const QString& label, Question question, Attempt remove,
                          const QString& done);
    /// Whatever was edited: what was wrong may be right now.
    void forgetProblem();
    virtual void problemChanged(const std::optional<Refusal>&) {}
    virtual void saved() {}
    void closeWindow() const { close_(); }

  private:
    /// What is tried, and what is said when it was done.
    struct Step {
        Attempt attempt;
        QString done;
    };
    Task<> carryOut(const Step& step, bool closes);
    Task<> removeAfterQuestion();
    void showProblem(const std::optional<Refusal>& problem);

    bool isNew_;
    std::function<void()> close_;
    InspectorBody* body_;
    InspectorFooter* footer_;
    Step save_;
    Step remove_;
    Question question_;
};

}  // namespace zeq
