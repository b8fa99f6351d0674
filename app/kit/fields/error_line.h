#pragma once

#include "app/kit/control.h"

namespace zeq {

/// A problem in one or two lines: a mark and the text. Fields paint it below themselves.
void paintErrorLine(Canvas& canvas, QRectF box, const QString& error);
double errorLineHeight(const Look& look, const QString& error, double width);
TextStyle errorTextStyle(const Look& look);

/// The same as a control, for below forms. Hidden while there is no problem.
class InlineErrorText : public Control {
    Q_OBJECT
  public:
    explicit InlineErrorText(const QString& text = {}, const QString& key = {}, QWidget* parent = nullptr);
    void setText(const QString& text);
    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }

  protected:
    void paint(Canvas& canvas, QRectF box) override { paintErrorLine(canvas, box, text_); }
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {96, errorLineHeight(look(), text_, 1e5)}; }
    std::optional<double> heightAt(double width) const override {
        return errorLineHeight(look(), text_, width);
    }

  private:
    QString text_;
};

}  // namespace zeq
