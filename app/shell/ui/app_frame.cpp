/*
 * Holds three menus at once and shows the one that suits the current layout, so a reshape changes
 * only visibility and geometry. The model goes to each of them and is also kept here, since the
 * slide-out panel is built anew from it whenever it opens. A reshape runs `arrange`, which ends in
 * `placeMenu`; folding changes only the glide's target, and its callback runs `placeMenu` alone.
 */
#include "app/shell/ui/app_frame.h"

#include "app/core/literals.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/overlays/app_dialog.h"
#include "app/kit/stage.h"
#include "app/shell/ui/app_header.h"

namespace zeq {

namespace {

constexpr double railWidth = 56, openWidth = 196, edge = 16;

}  // namespace

// The width starts from the parameter, not from `folded_`: that reference is declared after
// `menuWidth_` and isn't bound yet when the glide is made.
AppFrame::AppFrame(AppHeader* header, QWidget* content, bool& folded, QWidget* parent)
    : QWidget(parent),
      rail_(new SideMenu(u"frame-rail"_s, {.tile = [this] { panel_.run([this] { return openPanel(); }); }},
                         this)),
      menu_(new SideMenu(u"frame-menu"_s,
                         {.tile = [this] { toggleMenu(); }, .fold = [this] { toggleMenu(); }}, this)),
      bar_(new BottomBar(this)),
      page_(new QWidget(this)),
      menuWidth_([this] { placeMenu(); }, folded ? railWidth : openWidth),
      folded_(folded),
      panel_(this) {
    rail_->setCompact(true);
    column(page_)->gap(8).add(header).add(content, 1);
    whenReshaped(this, [this] { arrange(); });
}

// A panel that is already open keeps the entries it was built with.
void AppFrame::setModel(const MenuModel& model) {
    model_ = model;
    rail_->setModel(model);
    menu_->setModel(model);
    bar_->setModel(model);
}

void AppFrame::toggleMenu() {
    const ScreenLayout layout = lookOf(this).layout();
    if (layout == ScreenLayout::square) panel_.run([this] { return openPanel(); });
    if (layout == ScreenLayout::tall) bar_->pressMore();
    if (layout != ScreenLayout::wide) return;
    // Writes through to the caller's flag, from which the next frame takes its first width.
    folded_ = !folded_;
    menuWidth_.to(folded_ ? railWidth : openWidth, {160, {0, 0, 0.58, 1}});
}

Task<> AppFrame::openPanel() {
    const auto build = [this](const Answer<QString>& answer) -> QWidget* {
        auto* menu = new SideMenu(u"frame-slide-out"_s, {.tile = [answer] { answer.dismiss(); }});
        MenuModel model = model_;
        model.select = [answer](const QString& id) { answer(id); };
        // Dismissing first leaves `chosen` empty, so locking selects no page.
        model.person.lock = [this, answer] {
            answer.dismiss();
            model_.person.lock();
        };
        menu->setModel(model);
        bindKey(menu, Qt::CTRL | Qt::Key_B, [answer] { answer.dismiss(); });
        return menu;
    };
    OverlayOptions options{
        .shape = OverlayShape::menu, .name = u"Үндсэн цэс"_s, .width = 260, .fillsHeight = true};
    const auto chosen = co_await showAppDialog<QString>(this, build, options);
    // The panel's choice only answers the dialog; the page is selected here, after it, through the
    // model as it is by then.
    if (chosen) model_.select(*chosen);
}

void AppFrame::arrange() {
    const ScreenLayout layout = lookOf(this).layout();
    setShown(bar_, layout == ScreenLayout::tall);
    setShown(rail_, layout == ScreenLayout::square);
    setShown(menu_, layout == ScreenLayout::wide);
    placeMenu();
}

void AppFrame::placeMenu() {
    const Look& look = lookOf(this);
    const QRect all = rect();
    const int margin = look.px(edge);
    if (look.layout() == ScreenLayout::tall) {
        const int bar = look.px(68);
        bar_->setGeometry(0, all.height() - bar, all.width(), bar);
        page_->setGeometry(all.adjusted(margin, margin / 2, -margin, -bar));
        return;
    }
    const bool isWide = look.layout() == ScreenLayout::wide;
    const int width = look.px(isWide ? menuWidth_.value() : railWidth);
    (isWide ? menu_ : rail_)->setGeometry(margin, margin, width + look.px(12), all.height() - 2 * margin);
    // With one pixel to a unit, an open menu spans 16 to 224 and the page starts at 236; folded,
    // they are 84 and 96. The gap stays 12 throughout the glide.
    page_->setGeometry(all.adjusted(margin + width + look.px(24), margin, -margin, -margin));
}

}  // namespace zeq
