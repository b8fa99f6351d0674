#pragma once

#include <optional>

#include "app/core/error.h"
#include "app/kit/control.h"

namespace zeq {

/// What stands around a field's input.
struct FieldDecoration {
    QString label = {};
    /// Shown while the field is empty.
    QString hint = {};
    /// "₮" or "%" behind the text.
    QString suffix = {};
    std::optional<KitIconName> icon = {};
    bool operator==(const FieldDecoration&) const = default;
};

/// With a label above the value it is higher.
enum class FieldShape { plain, labelled };
/// Of a field with one line.
double fieldHeight(const Look& look, FieldShape shape);

/// The one frame behind all fields: fill, label, icon, suffix, focus, and the error below. The field gives it
/// the widget that holds the value; buttons inside the field are added at its end.
class FieldFrame : public Control {
    Q_OBJECT
  public:
    FieldFrame(const QString& key, FieldDecoration decoration, QWidget* parent = nullptr);

    void setDecoration(FieldDecoration decoration);
    const FieldDecoration& decoration() const { return decoration_; }
    /// Empty: none.
    void setError(const QString& error);
    const QString& error() const { return error_; }
    /// What the field itself says of the last key. It goes before the form's error until the next one.
    void setSlip(const QString& slip);
    /// Whoever saves doesn't leave the field: what is still being typed there counts from now on. Gives what
    /// couldn't be read, once: saved again as it stands, it is meant so.
    virtual QString endTyping() { return {}; }
    /// Where a field's neighbours have to keep their places: an error colours the field and its hint, and no
    /// line opens below.
    void setErrorInside(bool isInside) { isErrorInside_ = isInside; }
    /// At the field's end, before the error mark; or before another one that stands there.
    void addTrailing(QWidget* widget, const QWidget* before = nullptr);
    /// White on the accent, for fields that stand on a banner.
    void setOnAccent(bool onAccent);
    /// Low and with small text, for the head of a table.
    void setCompact(bool compact);
    /// Tinted, while the value has an effect elsewhere, such as a filter's.
    void setMarked(bool marked);

    QAccessible::Role accessibleRole() const override { return QAccessible::Grouping; }
    std::optional<FocusMark> focusMark() const override;

  signals:
    /// The form's or the field's own; empty: none is left. For whoever says it beside the field.
    void errorChanged(const QString& error);

  protected:
    void setInput(QWidget* input);
    /// Whether it holds a value: the label then stands small above it.
    void setFilled(bool filled);
    /// The input's lines; notes have several.
    void setLines(int lines);
    /// Gives the input its colours and font after the look changed.
    virtual void dressInput() {}
    /// Does so for an input of text, and gives the hint that it shows now.
    QString dressText(QWidget* input) const;
    virtual TextStyle inputStyle() const;
    /// For Qt's own inputs.
    QPalette inputColours() const;
    /// Of the input, or of the field itself when it has none.
    bool inputHasFocus() const;
    bool isOnAccent() const { return isOnAccent_; }
    bool isCompact() const { return isCompact_; }
    QRectF inputBox() const;

    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    std::optional<double> heightAt(double width) const override;
    QRectF surfaceBox() const override;
    const Shadows* shadows() const override;
    double radius() const override { return isCompact_ ? 10 : Control::radius(); }
    void stateChanged() override;
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

  private:
    double side() const { return isCompact_ ? 10 : 16; }
    double frameHeight() const;
    double errorHeight(double width) const;
    bool marksError() const { return !error_.isEmpty() && !isErrorInside_; }
    double trailingWidth() const;
    bool isRaised() const;
    void arrange();
    void showError();

    FieldDecoration decoration_;
    /// The one that shows.
    QString error_;
    QString formError_;
    QString slip_;
    bool isErrorInside_ = false;
    QWidget* input_ = nullptr;
    std::vector<QWidget*> trailing_;
    bool filled_ = false;
    bool isOnAccent_ = false;
    bool isCompact_ = false;
    bool isMarked_ = false;
    int lines_ = 1;
    Glide floating_;
};

/// Before what stands in a form is saved or left: ends the typing in each of its fields. What one of them
/// couldn't read; the keyboard is there then.
std::optional<Refusal> endTyping(const QWidget& form);

}  // namespace zeq
