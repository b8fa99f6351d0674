/*
 * Builds one filter control for each of the model's columns and lays them out from the places the
 * model gives. The first control is a child of the row itself; the others are children of
 * `scrolled_`, which begins at the frozen edge and so cuts them off there. Mouse events go on to
 * whatever stands at the row's middle height, and focus that enters a scrolled filter is reported
 * through `reached`.
 */
#include "app/kit/tables/filter_row.h"

#include <QApplication>
#include <QMouseEvent>

#include "app/kit/tables/column_filters.h"

namespace zeq {

FilterRow::FilterRow(const TableModel& model, const std::function<void(int place)>& reached, QWidget* parent)
    : QWidget(parent), model_(model), scrolled_(new QWidget(this)) {
    for (const ListColumn& column : model.columns) {
        QWidget* control = buildColumnFilterControl(model, column, FilterPlace::head);
        control->setParent(controls_.empty() ? this : scrolled_);
        controls_.push_back(control);
    }
    connect(qApp, &QApplication::focusChanged, this, [this, reached](const QWidget*, const QWidget* now) {
        if (!now || !scrolled_->isAncestorOf(now)) return;
        // `controls_` goes by the model's column, `reached` by the place among the shown ones:
        // with `shown` as {0, 3, 1}, focus in column 3's filter reports 1.
        for (int place = 1; place < model_.shownCount(); ++place) {
            const QWidget* control = controls_[static_cast<size_t>(model_.shown[static_cast<size_t>(place)])];
            if (control == now || control->isAncestorOf(now)) reached(place);
        }
    });
}

// The filters are deleted behind the row's own members, and hand the focus on.
FilterRow::~FilterRow() {
    disconnect(qApp, nullptr, this, nullptr);
}

void FilterRow::mousePressEvent(QMouseEvent* event) {
    if (isPassing_) return;
    // The deepest widget at half height is taken, so this may be a part inside a filter. Moves and
    // the release go to the same widget, wherever the pointer is by then.
    QWidget* meant = childAt(event->position().toPoint().x(), height() / 2);
    pressed_ = meant == scrolled_ ? nullptr : meant;
    if (pressed_ && pressed_->focusPolicy() & Qt::ClickFocus) pressed_->setFocus(Qt::MouseFocusReason);
    passOn(*event);
}

void FilterRow::passOn(const QMouseEvent& event) {
    // What the filter doesn't take comes back here.
    if (!pressed_ || isPassing_) return;
    const QPointF place(event.position().x(), height() / 2.0);
    QMouseEvent meant(event.type(), pressed_->mapFrom(this, place), event.globalPosition(), event.button(),
                      event.buttons(), event.modifiers(), event.pointingDevice());
    // Handling the event can delete the row, and then there is no flag left to reset.
    const QPointer<FilterRow> alive(this);
    isPassing_ = true;
    QCoreApplication::sendEvent(pressed_, &meant);
    if (alive) isPassing_ = false;
}

void FilterRow::arrange() {
    const Look& look = lookOf(this);
    const int edge = look.px(model_.frozenEdge());
    scrolled_->setGeometry(edge, 0, std::max(0, width() - edge), height());
    for (int column = 0; column < static_cast<int>(controls_.size()); ++column) {
        QWidget* control = controls_[static_cast<size_t>(column)];
        const auto place = std::ranges::find(model_.shown, column);
        const bool isShown = !model_.isNarrow && place != model_.shown.end();
        control->setVisible(isShown);
        if (!isShown) continue;
        // A little wider than the cell's text, so that both texts stand in line.
        const QRectF cell =
            model_.cellContent(static_cast<int>(place - model_.shown.begin()), 0, 0).adjusted(-6, 0, 6, 0);
        const int high = std::min(height(), look.px(32 * look.textScale));
        // Cells are measured from the row's left side, children of `scrolled_` from the edge: with
        // an edge of 200, a cell at 320 goes to 120.
        control->setGeometry(look.px(cell.left()) - (column > 0 ? edge : 0), (height() - high) / 2,
                             look.px(cell.width()), high);
    }
}

}  // namespace zeq
