/*
 * Lays out a list page: the body on a padded panel with a column of cards beside it, or on tall
 * layouts the body without that frame and the hero below it. makeSide() fills the side column
 * once; reshape() then adapts the page to its layout and moves the hero between the side column
 * and the page. ListHeaderBox limits the height of what stands above a list.
 */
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

// Members are initialised in the order of their declaration. makeSide() reads parts_ and
// heroPlace_, so both must stay declared before side_.
KitListPage::KitListPage(ListPageParts parts, QWidget* parent)
    : QWidget(parent),
      parts_(std::move(parts)),
      panel_(new KitPaddedPanel(parts_.body)),
      heroPlace_(column()),
      side_(makeSide()),
      all_(row(this)) {
    all_->add(panel_, 1).add(side_);
    reshape();
    whenReshaped(this, [this] { reshape(); });
}

QWidget* KitListPage::makeSide() {
    auto* side = column();
    QWidget* hero = holder(heroPlace_);
    heroPlace_->insets(0, 12, 0, 0);
    setShown(hero, parts_.hero);
    for (size_t i = 0; i < parts_.sections.size(); ++i) {
        if (i > 0) side->space(16);
        side->add(parts_.sections[i]);
    }
    if (parts_.filler && !parts_.sections.empty()) side->space(16);
    // Without a filler an empty stretch takes the spare height, which keeps the bottom parts and
    // the hero at the end.
    parts_.filler ? side->add(parts_.filler, 1) : side->stretch();
    for (size_t i = 0; i < parts_.bottom.size(); ++i)
        side->space(i == 0 ? 16 : 12).add(parts_.bottom[i]);
    return holder(&side->add(hero));
}

void KitListPage::setSideWanted(bool wanted) {
    isSideWanted_ = wanted;
    showSide();
}

void KitListPage::showSide() {
    const bool hasSide = parts_.hero || parts_.filler || !parts_.sections.empty() || !parts_.bottom.empty();
    // Tall layouts hide the whole side column, so reshape() moves the hero out of it as well.
    setShown(side_, hasSide && isSideWanted_ && screenLayoutOf(this) != ScreenLayout::tall);
}

void KitListPage::reshape() {
    const ScreenLayout layout = screenLayoutOf(this);
    const bool isTall = layout == ScreenLayout::tall;
    // Done before the early return, as the scale behind px() can change while the layout stays the
    // same.
    side_->setFixedWidth(lookOf(this).px(sidePaneWidth(layout, parts_.narrowSide)));
    if (shape_ == layout) return;
    shape_ = layout;
    panel_->setColour(isTall ? ThemeColour(QColor()) : ThemeColour(&SurfaceTheme::panel));
    panel_->setShadow(isTall ? nullptr : &SurfaceTheme::shadowRaised);
    // The cast relies on KitPaddedPanel's constructor, which makes its layout with column().
    static_cast<Box*>(panel_->layout())->insets(isTall ? 0 : 22);
    all_->setDirection(isTall ? QBoxLayout::TopToBottom : QBoxLayout::LeftToRight);
    all_->gap(isTall ? 12 : 20);
    if (parts_.hero) (isTall ? all_ : heroPlace_)->add(parts_.hero);
    showSide();
}

ListHeaderBox::ListHeaderBox(const std::vector<QWidget*>& parts, QWidget* parent)
    : ScrollBox(
          [&parts] {
              auto* lines = column();
              lines->gap(10);
              for (QWidget* part : parts)
                  lines->add(part);
              return holder(lines);
          }(),
          parent) {
    whenReshaped(this, [this] {
        const Look& look = lookOf(this);
        const double share = look.layout() == ScreenLayout::tall ? 0.55 : 0.4;
        // A window 800 units high allows 440 on tall layouts and 320 on others.
        setMaximumHeight(look.px(share * look.window.height()));
    });
}

}  // namespace zeq
