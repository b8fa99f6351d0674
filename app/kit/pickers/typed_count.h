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

    /// For what is sold now. The next code is one again.
    int take();

  private:
    void set(int count);

    int count_ = 1;
};

}  // namespace zeq
