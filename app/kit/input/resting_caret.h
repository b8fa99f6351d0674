#pragma once

#include <QObject>

#include "app/core/clock.h"

namespace zeq {

/// Carets stand still while nobody types or taps: each blink would wake the till.
class RestingCaret : public QObject {
  public:
    RestingCaret();

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    void rest();

    /// Of the system.
    int flashTime_;
    Instant touched_;
    Alarm alarm_;
};

}  // namespace zeq
