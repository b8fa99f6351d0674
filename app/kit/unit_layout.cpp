/*
 * Holds the items of a layout and owns them until takeAt() hands them over. Where they go is left
 * to place(), which setGeometry() calls with its moving flag set.
 */
#include "app/kit/unit_layout.h"

#include <QWidget>

namespace zeq {

UnitLayout::UnitLayout(QWidget* parent) : QLayout(parent) {
    setContentsMargins(0, 0, 0, 0);
}

UnitLayout::~UnitLayout() {
    for (QLayoutItem* item : items_)
        delete item;
}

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

// Leaves out items that report themselves empty, such as hidden widgets, so that they take no room
// or gap; the order is kept.
std::vector<QLayoutItem*> UnitLayout::shownItems() const {
    std::vector<QLayoutItem*> shown;
    for (QLayoutItem* item : items_) {
        if (!item->isEmpty()) shown.push_back(item);
    }
    return shown;
}

QSize UnitLayout::minimumSize() const {
    QSize least(0, 0);
    for (const QLayoutItem* item : items_)
        least = least.expandedTo(item->minimumSize());
    return least;
}

void UnitLayout::setGeometry(const QRect& box) {
    QLayout::setGeometry(box);
    place(box, true);
}

}  // namespace zeq
