#pragma once

#include "app/kit/brand/brand_art.h"
#include "app/kit/control.h"

namespace zeq {

/// A drawing of the brand that does nothing: "ZEQ" to screen readers.
class BrandMark : public Control {
    Q_OBJECT
  public:
    BrandMark(const QString& key, QSizeF size, QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    QSizeF wishedSize() const override { return size_; }

  private:
    QSizeF size_;
};

/// The letters and the sign, for page heads.
class BrandWordmark : public BrandMark {
    Q_OBJECT
  public:
    explicit BrandWordmark(double width = 88, const QString& key = {}, QWidget* parent = nullptr)
        : BrandMark(key, {width, width * brandWordmarkRatio()}, parent) {}

  protected:
    void paint(Canvas& canvas, QRectF box) override;
};

/// "Please wait": the sign with breathing halves.
class BrandSymbolLoop : public BrandMark {
    Q_OBJECT
  public:
    explicit BrandSymbolLoop(const QString& key = {}, QWidget* parent = nullptr);

  protected:
    void paint(Canvas& canvas, QRectF box) override;

  private:
    Loop breath_;
};

/// The sign on a disc that floats up and down: what a resting customer display shows.
class FloatBob : public BrandMark {
    Q_OBJECT
  public:
    explicit FloatBob(const QString& key = {}, QWidget* parent = nullptr);

  protected:
    void paint(Canvas& canvas, QRectF box) override;

  private:
    Loop swing_;
};

/// A green disc with a check that draws itself once: "done".
class SuccessSeal : public BrandMark {
    Q_OBJECT
  public:
    SuccessSeal(const QString& key, double side, QWidget* parent = nullptr);

  protected:
    void paint(Canvas& canvas, QRectF box) override;

  private:
    Glide way_;
};

/// A check of which this much is drawn.
void paintStrokeCheck(QPainter& painter, QRectF box, double progress, QColor colour);

/// Covers a page for two seconds with a large seal, lets taps through, then calls back and goes.
class SuccessOverlay : public QWidget {
    Q_OBJECT
  public:
    SuccessOverlay(QWidget* page, std::function<void()> done);

  protected:
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    std::function<void()> done_;
    Glide shown_;
};

}  // namespace zeq
