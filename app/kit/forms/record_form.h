#pragma once

#include "app/core/error.h"
#include "app/core/observable.h"
#include "app/core/usual_texts.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/forms/inspector.h"
#include "app/kit/forms/record_edits.h"
#include "app/kit/forms/unsaved.h"
#include "app/kit/overlays/kit_dialog.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// How a record is called in its window's head, and what is asked before it goes. What is empty stays.
struct RecordNames {
    QString title = {}, subtitle = {};
    QString question = {}, message = {};
    bool operator==(const RecordNames&) const = default;
};

/// The form of one record with its buttons. What stops it from being stored is told and shows at the field
/// that it belongs to; what was typed is thrown away only after a question. Enter leads from field to field
/// and, in the last one, saves.
class RecordForm : public QWidget {
    Q_OBJECT
  public:
    /// A refusal names the field that it belongs to; whatever else goes wrong is thrown.
    using Attempt = std::function<Task<std::optional<Refusal>>()>;
    /// Work that is done at once.
    static Task<std::optional<Refusal>> atOnce(std::optional<Refusal> result);

    struct Buttons {
        /// Of the button that makes a new record; empty: the record is known, and the form stays open when it
        /// was saved.
        QString newLabel = {};
        QString saveLabel = QStringLiteral("Өөрчлөлт хадгалах");
        /// Their keys are "record-save" and "record-cancel", or `cancelKey`.
        QString key = QStringLiteral("record");
        QString cancelKey = {};
    };
    RecordForm(const Buttons& buttons, std::function<void()> close);
    InspectorFooter* footer() const { return footer_; }
    /// Closes the window; what was typed and not saved is asked about first.
    Task<> leave();

  protected:
    InspectorBody& body() { return *body_; }
    bool isNew() const { return isNew_; }
    /// Enter in it goes on to the next field.
    void addToFields(KitTextField* field);

    /// After all fields are made. `isAllowed` false: this person may not save it.
    void setSave(Attempt save, bool isAllowed = true, const QString& done = savedText);
    void allowSaving(bool isAllowed);
    /// A button that ends the record, after a question.
    KitButton* addRemoval(const QString& key, const QString& label, Question question, Attempt remove,
                          const QString& done);
    void showNames(const RecordNames& names);
    /// For what needs the record as it stands here: saves what isn't saved, without a word, and stays open.
    Task<std::optional<Refusal>> saveFirst();
    /// Within an attempt that fails further on: the record itself is stored, and a new one known from now on.
    void settle();
    /// Between the window's head and the form.
    void setStrip(QWidget* strip) { strip_ = strip; }
    /// Refreshes the form when this changes.
    void follow(const Watchable& state) { refresh_.watch(state); }
    /// Whatever a person changed: what was wrong may be right now.
    void edited();
    /// Writes what is true now into the controls.
    virtual void refresh() {}
    virtual void problemChanged(const std::optional<Refusal>&) {}
    /// What is changed from here on isn't part of what will have been saved.
    virtual void saving() {}
    virtual void saved() {}
    void closeWindow() const { close_(); }
    /// The new record was saved by this id, which the window hands back.
    void setCreated(const QString& id) { *created_ = id; }
    void showEvent(QShowEvent* event) override;

  private:
    friend Task<QString> showRecordForm(const QWidget*, Inspector,
                                        std::function<RecordForm*(std::function<void()>)>);
    /// What is tried, and what is said when it was done.
    struct Step {
        Attempt attempt;
        QString done;
    };
    Task<> carryOut(const Step& step, bool closes);
    Task<std::optional<Refusal>> attempt(const Step& step);
    bool isTouched() const { return touches_ > stored_; }
    void beStored();
    Task<> removeAfterQuestion();
    void beginInFirst();
    void goOnFrom(const KitTextField* field);
    void showProblem(const std::optional<Refusal>& problem);

    bool isNew_;
    QString saveLabel_;
    std::function<void()> close_;
    QWidget* strip_ = nullptr;
    InspectorBody* body_;
    InspectorFooter* footer_;
    std::vector<KitTextField*> fields_;
    Unsaved unsaved_{*this};
    Step save_;
    Step remove_;
    Question question_;
    RecordNames names_;
    std::shared_ptr<QString> created_ = std::make_shared<QString>();
    /// How often a person changed something: altogether, when the last attempt began, and until what is
    /// stored.
    int touches_ = 0, saving_ = 0, stored_ = 0;
    Refresh refresh_;
};

/// The same for a record of this type: its controls show the record as it is now, with what the person
/// changed laid over it.
template <class Record>
class FormOf : public RecordForm {
  protected:
    /// `present`: the record as it is now, or as a new one begins.
    FormOf(const Buttons& buttons, std::function<Record()> present, std::function<void()> close)
        : RecordForm(buttons, std::move(close)), edits_(std::move(present)) {}

    Record record() const { return edits_.value(); }
    template <class Value, class Owner>
    void set(Value Owner::*member, std::type_identity_t<Value> value) {
        // Who opens a list and leaves it as it was has changed nothing.
        if (record().*member == value) return;
        edits_.set(member, std::move(value));
        edited();
    }
    /// From the record as it is stored, whoever renames it.
    void setNames(std::function<RecordNames(const Record&)> namesOf) { namesOf_ = std::move(namesOf); }
    /// Calls it at each refresh.
    void show(std::function<void(const Record&)> show) { shows_.push_back(std::move(show)); }

    KitTextField* textField(const QString& key, const QString& label, QString Record::*text, int length) {
        return bound(new KitTextField(key, {.label = label}), text, length);
    }
    /// For codes and telephone numbers: the digits' keys write digits in every layout.
    KitTextField* codeField(const QString& key, const QString& label, QString Record::*text, int length) {
        KitTextField* field = textField(key, label, text, length);
        field->input()->setInputMethodHints(Qt::ImhPreferNumbers);
        return field;
    }
    /// Lets a field write and show a member. `length`: in characters.
    template <class Field>
    Field* bound(Field* field, QString Record::*text, int length) {
        field->setMaxLength(length);
        QObject::connect(field, &Field::textEdited, this,
                         [this, text](const QString& typed) { set(text, typed); });
        show([field, text](const Record& record) { field->setText(record.*text); });
        if constexpr (std::is_base_of_v<KitTextField, Field>) addToFields(field);
        return field;
    }
    /// Makes a row that switches a member: `settingSwitch` or `checkRow`.
    template <class Maker>
    RowTile* toggle(Maker make, const QString& key, const QString& title, const QString& note,
                    bool Record::*flag) {
        RowTile* tile = make(key, title, note, [this, flag](bool on) { set(flag, on); });
        show([tile, flag](const Record& record) { tile->setOn(record.*flag); });
        return tile;
    }

    void refresh() override {
        const Record record = edits_.value();
        for (const auto& show : shows_)
            show(record);
        if (namesOf_ && !isNew()) showNames(namesOf_(edits_.present()));
    }
    void saving() override { savedUntil_ = edits_.number(); }
    void saved() override {
        edits_.clearUntil(savedUntil_);
        refresh();
    }

  private:
    RecordEdits<Record> edits_;
    int savedUntil_ = 0;
    std::vector<std::function<void(const Record&)>> shows_;
    std::function<RecordNames(const Record&)> namesOf_;
};

/// Before what was typed is thrown away. True: it may go.
Task<bool> askToThrowAway(const QWidget* from, QString lost = {});

/// Opens a form in the window of its record and ends with it. The id of the record that was made in it;
/// empty: none was.
Task<QString> showRecordForm(const QWidget* from, Inspector inspector,
                             std::function<RecordForm*(std::function<void()> close)> make);

}  // namespace zeq
