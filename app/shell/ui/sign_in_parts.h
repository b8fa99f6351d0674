#pragma once

#include "app/kit/control.h"
#include "app/kit/marks/toned_tile.h"

namespace zeq {

class Theme;
class KitButton;
class Box;

/// The card in the middle of an empty page that the sign-in screen and the join panel stand on. On tall
/// windows it fills the page.
class SignInFrame : public QWidget {
    Q_OBJECT
  public:
    explicit SignInFrame(QWidget* parent = nullptr);

    /// In units; a height of 0: as high as its content.
    void setCard(const QString& key, QWidget* content, QSizeF most);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void arrange();

    QWidget* card_;
    QPointer<QWidget> content_;
    QSizeF most_;
};

/// The wordmark with "Касс", or the till's name and branch.
QWidget* brandHeader(const QString& title = {}, const QString& subtitle = {});

/// A heading that shrinks before it wraps, with a line below it.
QWidget* titleBlock(const QString& title, const QString& subtitle = {}, QWidget* trailing = nullptr);

/// Turns the light on and off.
Control* themeToggle(Theme& theme);

/// Somebody to sign in as.
class PersonChoiceRow : public Control {
    Q_OBJECT
  public:
    PersonChoiceRow(const QString& key, const QString& name, const QString& id, Work work,
                    QWidget* parent = nullptr);
    void setName(const QString& name);
    void setSelected(bool selected);
    bool isChecked() const override { return selected_; }
    QAccessible::Role accessibleRole() const override { return QAccessible::RadioButton; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {260, 52}; }
    QSizeF leastSize() const override { return {120, 52}; }
    const Shadows* shadows() const override;
    double pressedScale() const override { return 1; }

  private:
    int nameSize(double width) const;

    RowMark mark_;
    QString name_;
    bool selected_ = false;
    Glide chosen_;
};

/// What stands in place of a list that has nothing to show, with the way out.
QWidget* messageBlock(const QString& key, const QString& title, const QString& message, KitIconName icon,
                      bool problem, KitButton* button);

}  // namespace zeq
