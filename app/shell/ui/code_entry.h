#pragma once

#include "app/kit/control.h"

namespace zeq {

/// A short code that is typed at its end, character by character, and shown by the control's own drawing: a
/// PIN's dots, a join code's cells. What doesn't fit the code's form is dropped.
class CodeEntry : public Control {
    Q_OBJECT
  public:
    CodeEntry(const QString& key, const QString& label, int length, QWidget* parent = nullptr);

    const QString& text() const { return text_; }
    /// Takes what fits, as typing does, but tells nobody.
    void setText(const QString& text);
    /// Empty: none.
    void setError(const QString& error);
    const QString& error() const { return error_; }
    /// What a screen's own keypad does.
    void type(const QString& characters);
    void eraseLast();

    QAccessible::Role accessibleRole() const override { return QAccessible::EditableText; }

  signals:
    void textEdited(const QString& text);
    /// Enter.
    void submitted();

  protected:
    /// The character as it is kept behind `kept`; null: dropped.
    virtual QChar taken(const QString& kept, QChar typed) const = 0;
    virtual void errorCame() {}
    int length() const { return length_; }
    /// Follows the number of characters.
    double filled() const { return filled_.value(); }
    const QString& label() const { return label_; }

    void keyPressEvent(QKeyEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void inputMethodEvent(QInputMethodEvent* event) override;
    QVariant inputMethodQuery(Qt::InputMethodQuery query) const override;

  private:
    QString fitting(const QString& text) const;
    void edit(const QString& text);
    void show(const QString& text);

    QString text_;
    QString label_;
    QString error_;
    int length_;
    Glide filled_;
};

}  // namespace zeq
