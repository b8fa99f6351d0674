#pragma once

#include "app/kit/layout/surface.h"

namespace zeq {

class Label;

/// Says why there is nothing to show, and what to do about it, on a card over faint rows.
class KitEmptyState : public QWidget, public Backdrop {
    Q_OBJECT
  public:
    struct Text {
        QString title;
        QString message = {};
        KitIconName icon = KitIconName::info;
    };
    explicit KitEmptyState(const QString& key, Text text, QWidget* action = nullptr,
                           QWidget* parent = nullptr);
    void setText(const Text& text);

  protected:
    void paintEvent(QPaintEvent* event) override;

  private:
    void arrange();

    Surface* card_;
    QWidget* icon_;
    KitIconName shownIcon_ = KitIconName::info;
    Label* title_;
    Label* message_;
    QWidget* action_;
};

}  // namespace zeq
