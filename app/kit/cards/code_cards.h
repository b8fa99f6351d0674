#pragma once

#include "app/codes/codes.h"
#include "app/kit/surface.h"

namespace zeq {

/// A QR code whose modules are whole pixels.
class QrCodeBox : public Control {
    Q_OBJECT
  public:
    QrCodeBox(const QString& key, double side, QWidget* parent = nullptr);
    /// A text too long for any code shows an empty box.
    void setText(const QString& text);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {side_, side_}; }

  private:
    double side_;
    std::optional<QrModules> modules_;
};

/// A product's code as bars with its digits, or as a text when it is no EAN-13.
class BarcodeView : public Control {
    Q_OBJECT
  public:
    explicit BarcodeView(const QString& key = {}, QWidget* parent = nullptr);
    void setCode(const QString& code);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {120, wishedSize().height() / 2}; }

  private:
    QString caption_;
    std::optional<Ean13Bars> bars_;
};

class Label;

class BarcodeCard : public KitCard {
    Q_OBJECT
  public:
    BarcodeCard(const QString& key, const QString& title, const QString& empty, QWidget* parent = nullptr);
    /// "": none.
    void setCode(const QString& code);

  private:
    BarcodeView* view_;
    Label* empty_;
};

/// A white sheet with a thin edge around a paper.
Surface* paperPreview(QWidget* paper);

/// A dimension line beside a paper's preview, as long as it is told.
class DimensionGuide : public Control {
    Q_OBJECT
  public:
    DimensionGuide(const QString& key, Qt::Orientation direction, double length, const QString& caption,
                   QWidget* parent = nullptr);
    void set(double length, const QString& caption);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;

  private:
    Qt::Orientation direction_;
    double length_;
    QString caption_;
};

/// A colour to choose or to recognise.
class ColorDot : public Control {
    Q_OBJECT
  public:
    explicit ColorDot(QColor colour, double side = 28, const QString& key = {}, QWidget* parent = nullptr);
    void setSelected(bool selected);
    bool isChecked() const override { return selected_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {side_, side_}; }
    double radius() const override { return 999; }

  private:
    QColor colour_;
    double side_;
    bool selected_ = false;
};

}  // namespace zeq
