#include "app/kit/layout/box.h"

#include <QWidget>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

Box::Box(Direction direction, QWidget* parent) : QBoxLayout(direction, parent) {
    setContentsMargins(0, 0, 0, 0);
    setSpacing(0);
}

Box& Box::gap(double units) {
    if (units == gap_) return *this;
    gap_ = units;
    scale_ = 0;
    invalidate();
    return *this;
}

Box& Box::insets(double left, double top, double right, double bottom) {
    const QMarginsF insets(left, top, right, bottom);
    if (insets == insets_) return *this;
    insets_ = insets;
    scale_ = 0;
    invalidate();
    return *this;
}

Box& Box::space(double units) {
    auto* item = new QSpacerItem(0, 0);
    spaces_.emplace_back(item, units);
    scale_ = 0;
    addItem(item);
    return *this;
}

Box& Box::add(QWidget* widget, int stretch, Qt::Alignment alignment) {
    // While Qt takes a page's picture, it stops the updates of what it resizes there. Who joins then would
    // never be painted again.
    QWidget* parent = parentWidget();
    const bool isStopped = parent && !parent->updatesEnabled();
    if (isStopped) parent->setAttribute(Qt::WA_UpdatesDisabled, false);
    addWidget(widget, stretch, alignment);
    if (isStopped) parent->setAttribute(Qt::WA_UpdatesDisabled);
    return *this;
}

Box& Box::add(QLayout* layout, int stretch) {
    addLayout(layout, stretch);
    return *this;
}

Box& Box::stretch(int factor) {
    addStretch(factor);
    return *this;
}

// A layout is made before its window is known, and the window's scale may change: look each time it is asked.
void Box::adopt() const {
    const Look& look = lookOf(parentWidget());
    if (look.scale == scale_ && look.textScale == textScale_) return;
    scale_ = look.scale;
    textScale_ = look.textScale;
    auto* self = const_cast<Box*>(this);
    self->setContentsMargins(look.px(insets_.left()), look.px(insets_.top()), look.px(insets_.right()),
                             look.px(insets_.bottom()));
    self->setSpacing(look.px(gap_));
    const bool isRow = direction() == LeftToRight || direction() == RightToLeft;
    for (const auto& [item, units] : spaces_) {
        // The gap between children stands on both sides of the item.
        const int size = std::max(0, look.px(units));
        if (isRow) {
            item->changeSize(size, 0, QSizePolicy::Fixed, QSizePolicy::Minimum);
        } else {
            item->changeSize(0, size, QSizePolicy::Minimum, QSizePolicy::Fixed);
        }
    }
    for (int i = 0; i < count(); ++i) {
        if (QWidget* widget = itemAt(i)->widget()) widget->updateGeometry();
    }
    self->invalidate();
}

QSize Box::sizeHint() const {
    adopt();
    return QBoxLayout::sizeHint();
}

QSize Box::minimumSize() const {
    adopt();
    return QBoxLayout::minimumSize();
}

int Box::heightForWidth(int width) const {
    adopt();
    return QBoxLayout::heightForWidth(width);
}

int Box::minimumHeightForWidth(int width) const {
    adopt();
    return QBoxLayout::minimumHeightForWidth(width);
}

bool Box::hasHeightForWidth() const {
    adopt();
    return QBoxLayout::hasHeightForWidth();
}

void Box::setGeometry(const QRect& box) {
    adopt();
    const bool moved = box != geometry();
    QBoxLayout::setGeometry(box);
    if (moved) updateShadowsOn(parentWidget());
}

void setShown(QWidget* widget, bool shown) {
    if (shown && !widget->parentWidget()) {
        // It shows with the window that it comes to stand in.
        widget->setAttribute(Qt::WA_WState_ExplicitShowHide, false);
    } else {
        widget->setVisible(shown);
    }
}

}  // namespace zeq
