#pragma once

#include "app/kit/buttons/icon_button.h"

namespace zeq {

class KitTextField;

/// "3*" before a code sells it three times. The count leaves the field and stands beside it until something
/// is taken; a press gives it up.
class TypedCount : public KitIconButton {
    Q_OBJECT
  public:
    explicit TypedCount(KitTextField* field, QWidget* parent = nullptr);

    /// Of the field that shows there; null: nothing is counted on this page.
    static TypedCount* on(const QWidget* page);
    /// Somebody is about to take something: its count or a part of its code stands there.
    bool isBegun() const;
    void set(int count);

    /// For what is sold now. The next code is one again.
    int take();

  private:
    KitTextField* field_;
    int count_ = 1;
};

}  // namespace zeq
