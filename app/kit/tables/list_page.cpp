#include "app/kit/tables/list_page.h"

namespace zeq {

KitPaddedPanel::KitPaddedPanel(QWidget* content, QWidget* parent)
    : Surface(&SurfaceTheme::panel, 26, &SurfaceTheme::shadowRaised, {}, parent) {
    column(this)->insets(22).add(content, 1);
}

double sidePaneWidth(ScreenLayout layout, bool narrow) {
    const bool wide = layout == ScreenLayout::wide;
    return narrow ? (wide ? 380 : 320) : (wide ? 500 : 420);
}

KitListPage::KitListPage(ListPageParts parts, QWidget* parent)
    : QWidget(parent),
      parts_(std::move(parts)),
      panel_(new KitPaddedPanel(parts_.body)),
      side_(new QWidget),
      all_(row(this)) {
    all_->add(panel_, 1).add(side_);
    reshape();
}

void KitListPage::fillSide() {
    delete side_->layout();
    auto* side = column(side_);
    side->gap(0);
    auto add = [side, first = true](QWidget* widget, double gap, int stretch = 0) mutable {
        if (!std::exchange(first, false)) side->space(gap);
        side->add(widget, stretch);
    };
    if (parts_.hero && parts_.heroOnTop) add(parts_.hero, 0);
    for (QWidget* section : parts_.sections)
        add(section, 16);
    parts_.filler ? add(parts_.filler, 16, 1) : void(side->stretch());
    for (size_t i = 0; i < parts_.bottom.size(); ++i)
        add(parts_.bottom[i], i == 0 ? 16 : 12);
    if (parts_.hero && !parts_.heroOnTop) add(parts_.hero, 12);
}

void KitListPage::reshape() {
    const ScreenLayout layout = screenLayoutOf(this);
    const bool hasSide = parts_.hero || parts_.filler || !parts_.sections.empty() || !parts_.bottom.empty();
    const bool isTall = layout == ScreenLayout::tall;
    side_->setFixedWidth(lookOf(this).px(sidePaneWidth(layout, parts_.narrowSide)));
    if (shape_ == layout) return;
    shape_ = layout;
    panel_->setColour(isTall ? ThemeColour(QColor()) : ThemeColour(&SurfaceTheme::panel));
    panel_->setShadow(isTall ? nullptr : &SurfaceTheme::shadowRaised);
    static_cast<Box*>(panel_->layout())->insets(isTall ? 0 : 22);
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    all_->gap(isTall ? 12 : 20);
    if (isTall && parts_.hero) {
        all_->add(parts_.hero);
    } else if (!isTall) {
        if (parts_.hero) all_->removeWidget(parts_.hero);
        fillSide();
    }
    setShown(side_, hasSide && !isTall);
}

bool KitListPage::event(QEvent* event) {
    if (event->type() == lookChangeEvent() || event->type() == QEvent::Show) reshape();
    return QWidget::event(event);
}

}  // namespace zeq
