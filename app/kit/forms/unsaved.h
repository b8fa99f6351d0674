#pragma once

#include <optional>

#include "app/kit/input/idle_lock.h"

namespace zeq {

/// While a page shows what somebody changed and hasn't saved, the till doesn't lock itself: that would throw
/// it away. Whoever goes on to another page has given it up to the lock.
class Unsaved : public QObject {
    Q_OBJECT
  public:
    explicit Unsaved(QWidget& page);
    void set(bool isThere);
    bool isThere() const { return isThere_; }

  protected:
    bool eventFilter(QObject* page, QEvent* event) override;

  private:
    void follow();

    const QWidget& page_;
    bool isThere_ = false;
    std::optional<IdleHold> hold_;
};

/// On the page or in what stands on it.
bool hasUnsaved(const QWidget& page);

}  // namespace zeq
