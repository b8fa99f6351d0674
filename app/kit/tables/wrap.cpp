/*
 * Sets items side by side and begins a new line when the next one doesn't fit, each item centred
 * in its line's height. place() serves both for measuring and for moving, so heightForWidth() and
 * setGeometry() break the lines alike. The items belong to the layout until takeAt() hands them
 * over.
 */
#include "app/kit/tables/wrap.h"

#include <QWidget>

#include "app/kit/look.h"

namespace zeq {

Wrap::Wrap(double gap, Qt::Alignment alignment, QWidget* parent)
    : QLayout(parent), gap_(gap), alignment_(alignment) {
    setContentsMargins(0, 0, 0, 0);
}

Wrap::~Wrap() {
    for (QLayoutItem* item : items_)
        delete item;
}

Wrap& Wrap::add(QWidget* widget) {
    addWidget(widget);
    return *this;
}

void Wrap::addItem(QLayoutItem* item) {
    items_.push_back(item);
}

QLayoutItem* Wrap::itemAt(int index) const {
    return index >= 0 && index < count() ? items_[static_cast<size_t>(index)] : nullptr;
}

QLayoutItem* Wrap::takeAt(int index) {
    QLayoutItem* item = itemAt(index);
    if (item) items_.erase(items_.begin() + index);
    return item;
}

int Wrap::gap() const {
    return lookOf(parentWidget()).px(gap_);
}

QSize Wrap::sizeHint() const {
    QSize size;
    for (QLayoutItem* item : items_) {
        if (item->isEmpty()) continue;
        const QSize wish = item->sizeHint();
        size = {size.width() + (size.width() > 0 ? gap() : 0) + wish.width(),
                std::max(size.height(), wish.height())};
    }
    return size;
}

// The largest single item in each direction is enough, as every item can have a line to itself.
QSize Wrap::minimumSize() const {
    QSize size;
    for (QLayoutItem* item : items_)
        size = size.expandedTo(item->minimumSize());
    return size;
}

void Wrap::setGeometry(const QRect& box) {
    QLayout::setGeometry(box);
    place(box, true);
}

int Wrap::place(const QRect& box, bool moves) const {
    std::vector<QLayoutItem*> line;
    int used = 0;
    int high = 0;
    int top = box.top();
    const auto endLine = [&] {
        // `used` includes the gaps, so aligning to the right puts all the free room first: 188 of
        // 200 starts at 12.
        int left = box.left() + (alignment_ & Qt::AlignRight ? box.width() - used : 0);
        for (QLayoutItem* item : line) {
            const QSize size(std::min(item->sizeHint().width(), box.width()), item->sizeHint().height());
            if (moves) item->setGeometry({{left, top + (high - size.height()) / 2}, size});
            left += size.width() + gap();
        }
        top += high;
        line.clear();
        used = high = 0;
    };
    for (QLayoutItem* item : items_) {
        if (item->isEmpty()) continue;
        const int width = std::min(item->sizeHint().width(), box.width());
        // An item is never wider than the box, and the first of a line always stays. In 200 with a
        // gap of 8, items of 90 fill 188, and the third goes below.
        if (!line.empty() && used + gap() + width > box.width()) {
            endLine();
            top += gap();
        }
        used += width + (line.empty() ? 0 : gap());
        high = std::max(high, item->sizeHint().height());
        line.push_back(item);
    }
    endLine();
    return top - box.top();
}

}  // namespace zeq
