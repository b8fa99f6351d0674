#pragma once

#include "app/kit/buttons/icon_button.h"

namespace zeq {

class ItemSearchBox;

/// "3*" before a code sells it three times. The count leaves the field and stands beside it until something
/// is taken; a press gives it up.
class TypedCount : public KitIconButton {
    Q_OBJECT
  public:
    explicit TypedCount(ItemSearchBox* field, QWidget* parent = nullptr);

    /// Of the field that shows there; null: nothing is counted on this page.
    static TypedCount* on(const QWidget* page);
    /// Somebody is about to take something: its count or a part of its code stands there.
    bool isBegun() const;
    void set(int count);

    /// For what is sold now. The next code is one again.
    int take();

  private:
    ItemSearchBox* field_;
    int count_ = 1;
    /// It was typed before a code that no item has, and goes with it.
    bool isOfUnknown_ = false;
};

}  // namespace zeq
