#pragma once

#include <QWidget>

#include "app/counts/ui/count_desk.h"

namespace zeq {

/// Stock counts: a new one, the one under way, or how the last one ended.
class CountPage : public QWidget {
    Q_OBJECT
  public:
    explicit CountPage(const CountDesk& desk, QWidget* parent = nullptr);

  private:
    void refresh();

    const CountDesk desk_;
    QWidget* begin_;
    QWidget* sheet_;
    QWidget* result_;
    Refresh refresh_;
};

}  // namespace zeq
