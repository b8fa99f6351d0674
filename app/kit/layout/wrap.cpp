/*
 * Fills lines from the left with members at their wished widths and starts a new line when the
 * next one doesn't fit. A line is collected first and placed when it ends, since only then are its
 * height and its spare width known. sizeHint() asks for room for all in one line.
 */
#include "app/kit/layout/wrap.h"

#include <QWidget>

#include "app/kit/look/look.h"

namespace zeq {

Wrap::Wrap(double gap, Qt::Alignment alignment, QWidget* parent)
    : UnitLayout(parent), gap_(gap), alignment_(alignment) {}

Wrap& Wrap::add(QWidget* widget) {
    addWidget(widget);
    return *this;
}

// Qt's items remember what was wished before the window's scale was known.
static QSize wishOf(const QLayoutItem* item) {
    const QWidget* widget = item->widget();
    // The minimum is applied last, so it wins over a smaller maximum.
    return widget->sizeHint().boundedTo(widget->maximumSize()).expandedTo(widget->minimumSize());
}

int Wrap::gap() const {
    return lookOf(parentWidget()).px(gap_);
}

QSize Wrap::sizeHint() const {
    QSize size(0, 0);
    for (const QLayoutItem* item : shownItems()) {
        const QSize wish = wishOf(item);
        size = {size.width() + (size.width() > 0 ? gap() : 0) + wish.width(),
                std::max(size.height(), wish.height())};
    }
    return size;
}

int Wrap::place(const QRect& box, bool moves) const {
    std::vector<QLayoutItem*> line;
    int used = 0;
    int high = 0;
    int top = box.top();
    const auto endLine = [&] {
        const auto grows = [](const QLayoutItem* item) {
            return (item->widget()->sizePolicy().horizontalPolicy() & QSizePolicy::ExpandFlag) != 0;
        };
        const auto growing = int(std::ranges::count_if(line, grows));
        // With 300 pixels, 200 of them used, two growing members get 50 more each. Alignment to
        // the right matters only where none grows, as otherwise no room is left over.
        const int spare = growing ? (box.width() - used) / growing : 0;
        int left = box.left() + (alignment_ & Qt::AlignRight && !growing ? box.width() - used : 0);
        for (QLayoutItem* item : line) {
            const QSize size(std::min(wishOf(item).width(), box.width()) + (grows(item) ? spare : 0),
                             wishOf(item).height());
            if (moves) item->setGeometry({{left, top + (high - size.height()) / 2}, size});
            left += size.width() + gap();
        }
        top += high;
        line.clear();
        used = high = 0;
    };
    for (QLayoutItem* item : shownItems()) {
        const int width = std::min(wishOf(item).width(), box.width());
        // In 300 pixels with gaps of 8, widths of 120 and 100 use 228; another 90 would reach 326
        // and goes below. A member wider than the box is cut to its width and gets a line to
        // itself.
        if (!line.empty() && used + gap() + width > box.width()) {
            endLine();
            top += gap();
        }
        used += width + (line.empty() ? 0 : gap());
        high = std::max(high, wishOf(item).height());
        line.push_back(item);
    }
    // The last line is still waiting here. It gets no gap below it, and without members the height
    // stays 0.
    endLine();
    return top - box.top();
}

}  // namespace zeq
