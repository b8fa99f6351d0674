#pragma once

#include "app/kit/control.h"
#include "app/kit/look/theme_role.h"

namespace zeq {

/// A text in a layout. One line that gives way, unless its place says otherwise.
class Label : public Control {
    Q_OBJECT
  public:
    explicit Label(const QString& text = {}, TextRole role = {}, TextPlace place = {},
                   QWidget* parent = nullptr);

    const QString& text() const { return text_; }
    void setText(const QString& text);
    /// Drawn in the text's place, which neither moves nor grows: a figure on its way to the next one.
    void drawInstead(const QString& text);
    void setRole(TextRole role);
    void setPlace(TextPlace place);

    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    std::optional<double> heightAt(double width) const override;

  private:
    TextStyle style() const { return role_.in(*look().theme); }

    QString text_;
    QString drawn_;
    TextRole role_;
    TextPlace place_;
};

/// A text of several lines, as many as it needs.
inline Label* paragraph(const QString& text, TextRole role = {}, Qt::Alignment alignment = Qt::AlignLeft) {
    return new Label(text, std::move(role), {.alignment = alignment | Qt::AlignTop, .lines = 0});
}

}  // namespace zeq
