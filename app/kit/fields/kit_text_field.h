#pragma once

#include <QLineEdit>

#include "app/kit/fields/field_frame.h"

namespace zeq {

/// The kit's text input of one line.
class KitTextField : public FieldFrame {
    Q_OBJECT
  public:
    KitTextField(const QString& key, FieldDecoration decoration, QWidget* parent = nullptr);

    QString text() const { return input_->text(); }
    /// Does nothing when the text stands there already: caret and selection stay.
    void setText(const QString& text);
    /// In characters.
    void setMaxLength(int length) { maxLength_ = length; }
    /// Every letter becomes a capital.
    void setCapitals(bool capitals) { capitals_ = capitals; }
    void setObscured(bool obscured);
    void setReadOnly(bool readOnly);
    /// With keys for fingers beside it the system's own don't come up over them. A keyboard types all the
    /// same.
    void setHasKeys(bool hasKeys);
    void setTextAlignment(Qt::Alignment alignment);
    /// Qt's own input, for caret and selection, and for tests to type into.
    QLineEdit* input() const { return input_; }

    /// Whoever comes to the field, by key or click, means another value: what stands there is selected.
    /// `isShort`: so is it behind every further press, since nobody corrects a part of it.
    void replaceOnArrival(bool isShort = false);

  signals:
    /// By a person, not by `setText`.
    void textEdited(const QString& text);
    /// Enter; a held key counts once.
    void submitted();

  protected:
    void dressInput() override;
    /// Brings what a person typed into its form. False: it changed nothing, and nobody hears of it.
    virtual bool settleEdit();

  private:
    void cutToLength();
    void makeCapitals();

    QLineEdit* input_;
    int maxLength_ = 0;
    bool capitals_ = false;
};

}  // namespace zeq
