/*
 * Holds the items and answers Qt's questions about size, while heirs supply the arithmetic in
 * place(). The same place() first measures and then moves, so an heir must not rely on the box's
 * height: it is 0 when measuring.
 */
#include "app/kit/layout/unit_layout.h"

#include <QWidget>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

UnitLayout::UnitLayout(QWidget* parent) : QLayout(parent) {
    setContentsMargins(0, 0, 0, 0);
}

UnitLayout::~UnitLayout() {
    for (QLayoutItem* item : items_)
        delete item;
}

// The layout owns the item from here on; takeAt() hands it back to the caller, and the destructor
// deletes those that remain.
void UnitLayout::addItem(QLayoutItem* item) {
    items_.push_back(item);
    invalidate();
}

QLayoutItem* UnitLayout::itemAt(int index) const {
    return index >= 0 && index < count() ? items_[static_cast<size_t>(index)] : nullptr;
}

QLayoutItem* UnitLayout::takeAt(int index) {
    QLayoutItem* item = itemAt(index);
    if (!item) return nullptr;
    items_.erase(items_.begin() + index);
    invalidate();
    return item;
}

std::vector<QLayoutItem*> UnitLayout::shownItems() const {
    std::vector<QLayoutItem*> shown;
    for (QLayoutItem* item : items_) {
        if (!item->isEmpty()) shown.push_back(item);
    }
    return shown;
}

// Members are asked for their sizes before their window is known, and Qt keeps the answers.
void UnitLayout::adopt() const {
    const Look& look = lookOf(parentWidget());
    // Without this return each question would invalidate the layout again, and the new layout
    // request would lead back here.
    if (look.scale == scale_ && look.textScale == textScale_) return;
    scale_ = look.scale;
    textScale_ = look.textScale;
    for (const QLayoutItem* item : items_) {
        if (QWidget* widget = item->widget()) widget->updateGeometry();
    }
}

int UnitLayout::heightForWidth(int width) const {
    adopt();
    return place({0, 0, width, 0}, false);
}

QSize UnitLayout::minimumSize() const {
    adopt();
    // Only the largest member counts in each direction, as members can go below each other.
    QSize least(0, 0);
    for (const QLayoutItem* item : items_)
        least = least.expandedTo(item->minimumSize());
    return least;
}

void UnitLayout::setGeometry(const QRect& box) {
    adopt();
    QLayout::setGeometry(box);
    place(box, true);
    // Shadows follow the members, so they are updated after these have moved.
    if (parentWidget()) updateShadowsOn(parentWidget());
}

}  // namespace zeq
