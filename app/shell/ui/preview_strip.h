#pragma once

#include <QWidget>

#include "app/kit/look/theme.h"

namespace zeq {

/// Says at the upper edge of a preview's window that nothing in it is real. It stands above the stage, so
/// that no dialog covers it.
class PreviewStrip : public QWidget {
    Q_OBJECT
  public:
    PreviewStrip(const Theme& theme, const QString& text, QWidget* window);

    /// Takes its place in the window, and gives what is left of it.
    QRect takeFrom(QRect window);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    const Theme& theme_;
    QString text_;
};

}  // namespace zeq
