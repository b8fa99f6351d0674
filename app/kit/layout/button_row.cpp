#include "app/kit/layout/button_row.h"

#include <QWidget>
#include <numeric>
#include <span>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

namespace {

/// Buttons give their icons up before their letters shrink.
constexpr double iconRoom = 24;

using Buttons = std::span<QLayoutItem* const>;

// Qt's items remember what was wished before the window's scale was known.
int wishOf(const QLayoutItem* button) {
    return button->widget()->sizeHint().width();
}

int wishOf(Buttons buttons) {
    return std::accumulate(buttons.begin(), buttons.end(), 0,
                           [](int sum, const QLayoutItem* button) { return sum + wishOf(button); });
}

}  // namespace

ButtonRow::ButtonRow(double gap, QWidget* parent) : UnitLayout(parent), gap_(gap) {}

ButtonRow& ButtonRow::add(QWidget* button) {
    addWidget(button);
    return *this;
}

QSize ButtonRow::sizeHint() const {
    const auto buttons = shownItems();
    const int width =
        wishOf(buttons) + lookOf(parentWidget()).px(gap_) * std::max(0, int(buttons.size()) - 1);
    return {width, heightForWidth(width)};
}

int ButtonRow::place(const QRect& box, bool moves) const {
    const Look& look = lookOf(parentWidget());
    const auto buttons = shownItems();
    if (buttons.empty()) return 0;
    const int gap = look.px(gap_);
    const int count = int(buttons.size());
    const int needed = wishOf(buttons) + (count - 1) * gap - count * look.px(iconRoom);
    // Large letters shrink to plain ones before they cost a second row.
    const bool isOneRow = needed <= box.width() * std::max(1.0, look.textScale);
    const size_t inFirst = isOneRow ? buttons.size() : (buttons.size() + 1) / 2;
    int top = box.top();
    const auto placeRow = [&](Buttons row) {
        int high = 0;
        for (const QLayoutItem* button : row)
            high = std::max(high, button->widget()->sizeHint().height());
        const int room = box.width() - (int(row.size()) - 1) * gap;
        const int all = std::max(1, wishOf(row));
        int before = 0, left = box.left();
        for (QLayoutItem* const& button : row) {
            before += wishOf(button);
            const int right = box.left() + room * before / all + int(&button - row.data()) * gap;
            if (moves) button->setGeometry({left, top, right - left, high});
            left = right + gap;
        }
        top += high;
    };
    placeRow(Buttons(buttons).first(inFirst));
    if (inFirst < buttons.size()) {
        top += gap / 2;
        placeRow(Buttons(buttons).subspan(inFirst));
    }
    return top - box.top();
}

}  // namespace zeq
