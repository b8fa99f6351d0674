#pragma once

#include "app/core/clock.h"
#include "app/kit/fields/search_field.h"
#include "app/kit/overlays/popup_list.h"

namespace zeq {

struct Suggestion {
    /// Of what it stands for; the row's key ends in it.
    QString id;
    QString title;
    QString subtitle = {};
    QString value = {};
    RowMark mark = {};
};

/// A search below which suggestions open while a person types. The field keeps the focus: the arrows lead
/// through the list, Enter takes the marked one. Matching is the caller's.
class SuggestSearchField : public KitSearchField {
    Q_OBJECT
  public:
    using Find = std::function<std::vector<Suggestion>(const QString& text)>;

    /// The keys are made of `baseKey`: "…-search", "…-suggest-ID", "…-no-match".
    SuggestSearchField(const QString& baseKey, const QString& hint, QWidget* parent = nullptr);
    ~SuggestSearchField() override;

    /// Asked when a person pauses, not at each key.
    void setSource(Find find);
    void setNoMatchText(const QString& text) { noMatch_ = text; }
    /// The field gives up the focus after it.
    void whenSelected(std::function<void(const QString& id)> call) { selected_ = std::move(call); }

  protected:
    SuggestSearchField(const QString& key, const QString& baseKey, const QString& hint, QWidget* parent);

    virtual void submit();
    virtual void choose(const QString& id);
    virtual QString noMatchText() const { return noMatch_; }
    virtual bool mayShow() const { return true; }
    /// Whether Enter takes the first one before an arrow led to another.
    virtual bool takesFirst() const { return true; }
    /// The suggestions for the text that stands there now.
    const std::vector<Suggestion>& suggestions();
    /// Whether they show, or would in a moment.
    bool isListed() const { return pause_.isSet() || list_.isOpen(); }
    /// The marked one.
    const Suggestion* marked();
    bool wasMoved() const { return wasMoved_; }
    void closeList();
    /// What was found is out of date.
    void forget();

    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void follow();
    void showList();
    std::vector<PopupRow> listRows() const;

    QString baseKey_;
    Find find_;
    QString noMatch_;
    std::function<void(const QString&)> selected_;
    std::optional<QString> foundFor_;
    std::vector<Suggestion> found_;
    QString lastText_;
    bool wasMoved_ = false;
    Overlay list_;
    QPointer<PopupList> rows_;
    Alarm pause_;
};

}  // namespace zeq
