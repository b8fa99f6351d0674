#pragma once

#include <QGraphicsEffect>

#include "app/kit/layout/scroll_box.h"

namespace zeq {

/// Lets a widget's picture fade out towards its edges, where more lies beyond.
class EdgeFade : public QGraphicsEffect {
    Q_OBJECT
  public:
    explicit EdgeFade(QWidget* widget);
    /// In pixels; 0: the edge stands.
    void set(QMargins fades);

  protected:
    void draw(QPainter* painter) override;

  private:
    QMargins fades_;
};

/// Scrolls up and down without a scroll bar; its lower edge fades while something is hidden below it.
class FadingScrollBox : public ScrollBox {
    Q_OBJECT
  public:
    explicit FadingScrollBox(QWidget* content, QWidget* parent = nullptr);

  private:
    void follow();
    EdgeFade* fade_;
};

/// Lets a row that is wider than its place scroll sideways, without a scroll bar; an edge fades while
/// something is hidden beyond it.
class FadingScroller : public QScrollArea {
    Q_OBJECT
  public:
    explicit FadingScroller(QWidget* row, QWidget* parent = nullptr);

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;

  protected:
    void wheelEvent(QWheelEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void follow();
    EdgeFade* fade_;
};

}  // namespace zeq
