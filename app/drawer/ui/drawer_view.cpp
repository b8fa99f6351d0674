/*
 * Gives the drawer's views their two layouts, panels side by side or one tall column, and the
 * labels they share. A view hands its parts to setPlaces() once its controls exist. reshape() then
 * moves the same widgets between left_, right_ and tall_ when a resize or a change of look turns
 * one layout into the other; shapedTall_ remembers which was built last, so other resizes leave
 * the parts alone.
 */
#include "app/drawer/ui/drawer_view.h"

#include <QApplication>
#include <QLineEdit>
#include <QPointer>

#include "app/core/text.h"
#include "app/kit/tables/list_page.h"

namespace zeq {

DrawerView::DrawerView(const QString& key, const DrawerDesk& desk)
    : desk_(desk),
      left_(new QWidget),
      right_(new QWidget),
      tall_(new QWidget),
      leftPanel_(new KitPaddedPanel(left_)),
      rightPanel_(new KitPaddedPanel(right_)),
      all_(row(this)) {
    setObjectName(key);
    all_->gap(20).add(leftPanel_, 11).add(rightPanel_, 10).add(tall_, 1);
}

void DrawerView::setPlaces(Places places) {
    places_ = std::move(places);
    // A leftShare of 11 divides the width 11 to 10. With 0 the right panel gets no stretch, since
    // reshape() fixes its width, and the left one takes the rest.
    all_->setStretch(0, places_.leftShare ? places_.leftShare : 1);
    all_->setStretch(1, places_.leftShare ? 10 : 0);
    reshape();
}

bool DrawerView::isTall() const {
    return screenLayoutOf(this) == ScreenLayout::tall;
}

// Deleting a layout leaves its widgets alive, so the same controls can be added to another place,
// which becomes their parent.
void DrawerView::fill(QWidget* place, const std::vector<Part>& parts) {
    delete place->layout();
    Box* box = column(place);
    box->gap(isTall() ? 12 : 16);
    for (const Part& part : parts)
        part.widget ? box->add(part.widget, part.stretch) : box->stretch(part.stretch);
}

void DrawerView::reshape() {
    const bool isTall = this->isTall();
    // Before the early return, because this width can change while the panels stay side by side.
    if (!places_.leftShare)
        rightPanel_->setFixedWidth(lookOf(this).px(sidePaneWidth(screenLayoutOf(this), false)));
    if (shapedTall_ == isTall) return;
    shapedTall_ = isTall;
    // Whoever types while the window changes goes on typing: a control that changes its place loses the
    // focus.
    const QPointer<QWidget> focus =
        isAncestorOf(QApplication::focusWidget()) ? QApplication::focusWidget() : nullptr;
    // What only the other layout shows stays behind in its place, which is hidden.
    if (!isTall) fill(tall_, places_.tall);
    // A control that stands in both layouts goes to the place filled last, so the visible layout
    // has to come last.
    fill(left_, places_.left);
    fill(right_, places_.right);
    if (isTall) fill(tall_, places_.tall);
    setShown(leftPanel_, !isTall);
    setShown(rightPanel_, !isTall);
    setShown(tall_, isTall);
    const auto goOn = [focus] {
        // The QPointer is null if the control was deleted before this queued call runs.
        if (!focus) return;
        focus->setFocus(Qt::ActiveWindowFocusReason);
        // Puts the cursor behind the text and selects nothing, so the next key adds to it instead
        // of replacing it.
        if (auto* input = qobject_cast<QLineEdit*>(focus)) input->end(false);
    };
    // It shows itself in its new place a moment later.
    if (focus) QMetaObject::invokeMethod(this, goOn, Qt::QueuedConnection);
}

void DrawerView::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    reshape();
}

bool DrawerView::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) {
        // The layout comes first, as a view's refresh() may size its controls by isTall().
        reshape();
        refresh();
    }
    return QWidget::event(event);
}

Label* sectionTitle(const QString& text, const QString& key) {
    auto* title = new Label(text, {.size = 20, .weight = TextWeight::heavy, .lineHeight = 1.3}, {.lines = 2});
    title->setObjectName(key);
    return title;
}

Label* figureLabel(const QString& key, int size, ThemeColour colour) {
    auto* label = new Label({},
                            {.size = size,
                             .weight = TextWeight::heavy,
                             .colour = std::move(colour),
                             .tabular = true,
                             .lineHeight = 1.3},
                            {.alignment = Qt::AlignRight | Qt::AlignVCenter, .fit = TextFit::shrink});
    label->setObjectName(key);
    return label;
}

QWidget* valueRow(const QString& label, QWidget* value) {
    auto* line = row();
    line->gap(12)
        .add(new Label(label, {.size = 16, .weight = TextWeight::strong, .colour = &SurfaceTheme::inkMuted},
                       {.lines = 2}),
             1)
        .add(value);
    return holder(line);
}

QString signedMoney(Tugriks amount) {
    // A negative amount is negated before it is formatted, so its sign appears once. Zero gets a
    // plus.
    return amount < Tugriks() ? u"− "_s + formatMoney(-amount) : u"+ "_s + formatMoney(amount);
}

QColor expenseInk(const AppTheme& theme) {
    return theme.surface.dangerTone.ink;
}

}  // namespace zeq
