#pragma once

#include <QPlainTextEdit>

#include "app/kit/fields/field_frame.h"

namespace zeq {

/// The kit's text input of several lines, for notes and descriptions.
class KitTextArea : public FieldFrame {
    Q_OBJECT
  public:
    KitTextArea(const QString& key, FieldDecoration decoration, int lines = 3, QWidget* parent = nullptr);

    QString text() const { return input_->toPlainText(); }
    /// Does nothing when the text stands there already.
    void setText(const QString& text);
    /// In characters.
    void setMaxLength(int length) { maxLength_ = length; }
    void setReadOnly(bool readOnly) { input_->setReadOnly(readOnly); }
    /// Enter submits, as in fields of one line; with Shift it begins another line.
    void setSubmitsOnEnter() { submits_ = true; }
    QPlainTextEdit* input() const { return input_; }

  signals:
    /// By a person, not by `setText`.
    void textEdited(const QString& text);
    void submitted();

  protected:
    void dressInput() override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void takeEdit();

    QPlainTextEdit* input_;
    int maxLength_ = 0;
    bool isSetting_ = false;
    bool submits_ = false;
};

}  // namespace zeq
