/*
 * Opens, places, animates and closes one overlay above a stage, and looks after the focus and the
 * presses that go with it. One number, shown_, glides between 0 (away) and 1 (in place), and
 * move() turns it into a shift, a scale or an opacity of the panel. open() arranges the panel and
 * then glides it in, or keeps it unpainted until setUppermost() has let a long wait pass. Look
 * changes, layout requests of the panel and moves of the anchor all lead back to arrange(), which
 * alone sets geometry. close() marks the frame as closing before anything else, glides it out and
 * only then has it deleted.
 */
#include "app/kit/overlays/overlay_frame.h"

#include <QApplication>
#include <QMouseEvent>

#include "app/core/elapsed.h"
#include "app/kit/fields/field_frame.h"
#include "app/kit/input/focus_keeper.h"
#include "app/kit/input/presses.h"
#include "app/kit/input/tab_stops.h"
#include "app/kit/input/text_keys.h"
#include "app/kit/layout/box.h"
#include "app/kit/layout/surface.h"
#include "app/kit/motion/motion_effect.h"
#include "app/kit/overlays/panel_window.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/stage.h"

namespace zeq {

/// Of something that opens or closes. It shows where that comes from, so that only the wish for no animations
/// at all ends it.
static Motion transition(int milliseconds, Curve curve = curves::enter) {
    return {milliseconds, curve, Heeds::disabledAnimations};
}

/// What is over sooner needn't be explained.
static constexpr milliseconds longWait = 600ms;
/// A tap beside what has just opened was meant for the page below.
static constexpr milliseconds tooSoon = 500ms;

/// The surface behind an overlay's content.
class OverlayPanel : public Surface {
  public:
    // With none all corners are round; bottom is a sheet that stands on the lower edge; page fills
    // the free part of the stage without corners or shadow.
    enum class Edge { none, bottom, page };

    OverlayPanel(OverlayShape shape, QWidget* parent)
        : Surface(shape == OverlayShape::popup ? &SurfaceTheme::card : &SurfaceTheme::panel,
                  shape == OverlayShape::popup    ? 18
                  : shape == OverlayShape::dialog ? 26
                                                  : 30,
                  shape == OverlayShape::popup ? &SurfaceTheme::shadowRaised : &SurfaceTheme::shadowOverlay,
                  {}, parent) {}

    void setEdge(Edge edge) {
        edge_ = edge;
        update();
    }

  protected:
    // For the bottom edge the box is drawn longer by one radius, so that its lower corners fall
    // outside the widget and are cut off: with a radius of 30 a panel 400 high is drawn 430 high.
    void paint(Canvas& canvas, QRectF box) override {
        if (edge_ == Edge::page) {
            QLinearGradient page(box.topLeft(), box.bottomLeft());
            page.setColorAt(0, canvas.surface().canvasTop);
            page.setColorAt(1, canvas.surface().canvasBottom);
            canvas.painter.fillRect(box, page);
        } else {
            // A sheet at the bottom edge has round corners at its top only.
            Surface::paint(canvas, edge_ == Edge::bottom ? box.adjusted(0, 0, 0, radius()) : box);
        }
    }
    const Shadows* shadows() const override { return edge_ == Edge::page ? nullptr : Surface::shadows(); }

  private:
    Edge edge_ = Edge::none;
};

// options_ is declared before panel_, which must read the shape from it because the parameter has
// been moved from by then. focusBefore_ is taken here, before open() can move the focus, so that
// close() can give it back.
OverlayFrame::OverlayFrame(Layer& layer, Stage& stage, QWidget* content, OverlayOptions options,
                           std::function<void()> dismissed)
    : QWidget(&stage),
      layer_(layer),
      stage_(stage),
      options_(std::move(options)),
      dismissed_(std::move(dismissed)),
      panel_(new OverlayPanel(options_.shape, this)),
      content_(content),
      focusBefore_(stage.window()->focusWidget()),
      shown_([this] { move(shown_.value()); }) {
    setObjectName(options_.key);
    setAccessibleName(options_.name);
    // Not by a click: whoever taps beside a field types on in it.
    if (isModal()) setFocusPolicy(Qt::TabFocus);
    column(panel_)->add(content);
    // Content that changes its size sends the panel a layout request, on which eventFilter()
    // arranges anew.
    panel_->installEventFilter(this);
    // What leaves the page in use goes along when that scrolls.
    if (isModal()) return;
    // A widget gets no move event when one above it moves, so the whole chain from the anchor up
    // to the stage is watched.
    for (QWidget* each = options_.anchor; each && each != &stage_; each = each->parentWidget())
        each->installEventFilter(this);
}

// After close() the layer no longer lists this frame. One that is destroyed without it must not
// leave its pointer there.
OverlayFrame::~OverlayFrame() {
    if (!closing_) std::erase(layer_.frames_, this);
}

// The panel needs its geometry before move(0), which takes the way it has to go from the panel's
// width or height. openedAt_ is what a tap beside the panel is later measured against.
void OverlayFrame::open() {
    openedAt_ = now();
    arrange();
    move(0);
    raise();
    show();
    if (isModal()) {
        takeFocus();
        tellStep();
    }
    // One that waits is a shown widget from here on, and has the focus if it is modal, though
    // nothing of it is painted before appear().
    if (!options_.waits) return appear();
    // Most are over before anybody sees them: the page needn't be painted for their sake.
    setUpdatesEnabled(false);
}

void OverlayFrame::appear() {
    // Nothing in it can be pressed before it is seen.
    panel_->setAttribute(Qt::WA_TransparentForMouseEvents, false);
    setUpdatesEnabled(true);
    const bool tall = stage_.look().layout() == ScreenLayout::tall;
    glideTo(1, transition(options_.shape == OverlayShape::popup ? 140 : tall ? 340 : 300));
    // If no glide is running now, no step will bring the panel to its end, so it is put there
    // directly.
    if (!shown_.isMoving()) move(1);
}

// Being told twice that it is uppermost doesn't restart the wait: told at 0 and again at 400 ms,
// the frame appears at 600 ms. One that is already in, or on its way in, has the target 1 and
// stays as it is. Losing the place on top ends the wait and glides the frame out, but doesn't
// close it.
void OverlayFrame::setUppermost(bool isUppermost) {
    if (!options_.waits) return;
    if (isUppermost && shown_.target() == 0) {
        panel_->setAttribute(Qt::WA_TransparentForMouseEvents);
        if (!patience_.isSet()) patience_.set(longWait, [this] { appear(); });
    } else if (!isUppermost) {
        patience_.cancel();
        glideTo(0, transition(200, curves::leave));
    }
}

void OverlayFrame::close() {
    if (closing_) return;
    // Set first, so that whatever leads back here during the steps below, or while the frame
    // glides out, finds it closing.
    closing_ = true;
    patience_.cancel();
    // Taken from the list before the layer looks for what may show next, so that this frame no
    // longer counts.
    std::erase(layer_.frames_, this);
    layer_.showWhatWaits();
    // Also while another program's window is the active one.
    const QWidget* focus = stage_.window()->focusWidget();
    // Only a frame that holds the focus gives it away; whoever is already at work elsewhere keeps
    // it.
    const bool hadFocus = focus == this || isAncestorOf(focus);
    if (isModal()) tellStep();
    // While it glides out, presses go through the frame to what lies below.
    setAttribute(Qt::WA_TransparentForMouseEvents);
    // The focus goes to the first that can take it: the widget that had it before, the uppermost
    // of the remaining frames, the page's own last focus, and in the end the stage itself.
    if (hadFocus) {
        if (focusBefore_ && focusBefore_->isVisible() && focusBefore_->isEnabled() &&
            layer_.isReachable(focusBefore_)) {
            focusBefore_->setFocus(Qt::OtherFocusReason);
        } else if (OverlayFrame* below = layer_.top()) {
            below->takeFocus();
        } else {
            // What the page below asked for meanwhile.
            QWidget* own = stage_.content() ? stage_.content()->focusWidget() : nullptr;
            (own && own->isVisible() && own->isEnabled() ? own : &stage_)->setFocus(Qt::OtherFocusReason);
        }
        FocusKeeper* keeper = FocusKeeper::of(stage_);
        // A widget that had the focus but is disabled at this moment can't take it back, so it is
        // handed to the keeper, if the stage has one.
        if (keeper && focusBefore_ && !focusBefore_->isEnabled()) keeper->awaitReturn(focusBefore_);
    }
    // This runs from within shown_, a member of the frame, so the frame may not be deleted on the
    // spot.
    const auto over = [this] {
        hide();
        deleteLater();
    };
    glideTo(0, transition(options_.shape == OverlayShape::popup ? 90 : 200, curves::leave), over);
}

void OverlayFrame::tellStep() {
    if (stage_.presses()) stage_.presses()->stepChanged();
}

// close() ends the frame without a word; this also tells whoever opened it, and only once, since
// closing_ bars a second time.
void OverlayFrame::dismiss() {
    if (closing_) return;
    // Whoever is told may end this frame.
    const auto dismissed = dismissed_;
    close();
    if (dismissed) dismissed();
}

// An escape of the overlay's own goes first, even where dismissible is false, and it may leave the
// frame open, as a window does that asks about changes. It is copied because the call may end the
// frame that holds it.
void OverlayFrame::escape() {
    if (const auto escape = options_.escape) {
        escape();
    } else if (options_.dismissible) {
        dismiss();
    }
}

// The content remembers its last focused control even while the focus is elsewhere. Without a
// usable one the frame takes the focus itself, which is the state that keyPressEvent() and
// focusNextPrevChild() start from.
void OverlayFrame::takeFocus() {
    QWidget* inside = content_->focusWidget();
    if (inside && inside->isVisibleTo(this) && inside->isEnabled()) {
        inside->setFocus(Qt::OtherFocusReason);
    } else {
        setFocus(Qt::OtherFocusReason);
    }
}

bool OverlayFrame::isPage() const {
    const bool becomesPage = options_.shape == OverlayShape::window || options_.shape == OverlayShape::side;
    return becomesPage && stage_.look().layout() == ScreenLayout::tall;
}

void OverlayFrame::arrange() {
    const bool tall = stage_.look().layout() == ScreenLayout::tall;
    panel_->setEdge(isPage()                                      ? OverlayPanel::Edge::page
                    : tall && options_.shape == OverlayShape::box ? OverlayPanel::Edge::bottom
                                                                  : OverlayPanel::Edge::none);
    QRect place = options_.shape == OverlayShape::popup ? popupPlace() : panelPlace();
    QRect all = stage_.rect();
    // A frame that isn't modal covers just its panel and a margin for the shadow, so the rest of
    // the page can still be pressed. A panel of 300 by 150 at (100, 200) gives a frame of 364 by
    // 222 at (68, 168), in which the panel stands at (32, 32).
    if (!isModal()) all = place.adjusted(-32, -32, 32, 40);
    // What below_ holds of the page fits the old geometry only.
    if (all != geometry()) below_.forget();
    setGeometry(all);
    panel_->setGeometry(place.translated(-all.topLeft()));
    if (!isModal() && options_.anchor) leaveAnchorOut();
    // The shadow of a panel that has become smaller lies beyond it.
    update();
}

// Reckons in look units and turns to pixels at the end. room is the most that the panel may take;
// within it the height follows the content, unless fillsHeight claims it all. Pages, side panels
// and menus return early because their height doesn't depend on the content.
QRect OverlayFrame::panelPlace() const {
    const Look& look = stage_.look();
    const double width = look.window.width();
    const QRect free = freePart(stage_);
    const double height = look.units(free.height());
    const bool tall = look.layout() == ScreenLayout::tall;
    const double most = options_.width > 0 ? options_.width : 1e5;
    if (isPage()) return free;

    QSizeF room;
    switch (options_.shape) {
        case OverlayShape::window:
            // The margins grow with the window between their bounds: at 1400 by 900 they are 109.2
            // at the sides and 58.5 above and below, which leaves 1181.6 by 783. At a width of
            // 2000 the side margin stops at 150.
            room = look.layout() == ScreenLayout::wide
                       ? QSizeF(width - 2 * qBound(24.0, 0.078 * width, 150.0),
                                height - 2 * qBound(24.0, 0.065 * height, 70.0))
                       : QSizeF(width - 48, height - 48);
            break;
        case OverlayShape::side:
        case OverlayShape::menu: {
            // In a window 1200 wide without a wish, 440 are taken: a side panel starts at 744, a
            // menu at 16. In one 400 wide both take 368 and start at 16.
            const double taken = std::min(options_.width > 0 ? options_.width : 440, width - 32);
            const double left = options_.shape == OverlayShape::menu ? 16 : width - 16 - taken;
            return {look.px(left), look.px(16), look.px(taken), look.px(height - 32)};
        }
        case OverlayShape::box:
            room = tall ? QSizeF(width, height - 24) : QSizeF(width - 32, height - 32);
            break;
        default: {
            // A dialog follows its content from 280 up to the given width or 560: a wish of 700
            // becomes 560, and in a window 500 wide 468.
            const double wish = look.units(panel_->sizeHint().width());
            room = {std::min(width - 32, qBound(280.0, wish, options_.width > 0 ? options_.width : 560.0)),
                    height - 48};
        }
    }
    const bool bottom = tall && options_.shape == OverlayShape::box;
    const int taken = look.px(bottom ? room.width() : std::min(room.width(), most));
    // Wrapped text decides its height by its width, so the width must be settled first.
    const int wish =
        panel_->hasHeightForWidth() ? panel_->heightForWidth(taken) : panel_->sizeHint().height();
    const int high = options_.fillsHeight ? look.px(room.height()) : std::min(wish, look.px(room.height()));
    // With 800 free and a panel 500 high, a centred one starts at 150 and a bottom sheet at 300.
    return {(stage_.width() - taken) / 2, bottom ? free.height() - high : (free.height() - high) / 2, taken,
            high};
}

// The list's shadow would take presses from the field above it.
void OverlayFrame::leaveAnchorOut() {
    // Needs the geometry that arrange() has just set, as pos() and rect() bring the anchor into
    // the frame's own coordinates. What the mask leaves out is neither painted nor pressed.
    const QRect anchor(options_.anchor->mapTo(&stage_, QPoint()) - pos(), options_.anchor->size());
    setMask(QRegion(rect()) - (anchor & rect()));
}

QRect OverlayFrame::popupPlace() const {
    const Look& look = stage_.look();
    const QWidget* anchor = options_.anchor;
    const QRect from = anchor ? QRect(anchor->mapTo(&stage_, QPoint(0, 0)), anchor->size())
                              : QRect(stage_.rect().center(), QSize(1, 1));
    const int gap = look.px(6);
    const int edge = look.px(8);
    const int most = options_.width > 0 ? look.px(options_.width) : stage_.width() - 2 * edge;
    // At least as wide as the anchor, but within the given width and the stage's edges.
    const int wide = std::min(std::max(panel_->sizeHint().width(), from.width()),
                              std::min(most, stage_.width() - 2 * edge));
    const int wish = panel_->hasHeightForWidth() ? panel_->heightForWidth(wide) : panel_->sizeHint().height();
    const int below = freePart(stage_).height() - from.bottom() - gap - edge;
    const int above = from.top() - gap - edge;
    // It opens upwards only if it doesn't fit below and there is more room above. With 600 free, a
    // gap of 6 and an edge of 8, an anchor at 450 that is 40 high leaves 97 below and 436 above,
    // so a list 300 high goes up and starts at 144.
    const bool goesUp = wish > below && above > below;
    const int high = std::min(wish, goesUp ? above : below);
    // Starts where the anchor does, but is pushed left to stay on the stage: 200 wide on a stage
    // of 400, below an anchor at 250, it starts at 192. The inner maximum keeps the upper bound
    // from falling under the lower one.
    const int left = qBound(edge, from.left(), std::max(edge, stage_.width() - edge - wide));
    // The bottom of a QRect is its last row of pixels, hence the 1.
    return {left, goesUp ? from.top() - gap - high : from.bottom() + 1 + gap, wide, high};
}

// A dialog that closes below another one is seen to fade.
bool OverlayFrame::isOverMotion() const {
    // The children are in stacking order, with a raised one last, so the loop stops at this frame
    // and sees only those below it.
    for (QObject* child : stage_.children()) {
        if (child == this) break;
        const auto* below = qobject_cast<OverlayFrame*>(child);
        if (below && below->shown_.isMoving()) return true;
    }
    return false;
}

void OverlayFrame::glideTo(double shown, Motion motion, std::function<void()> arrived) {
    shown_.to(shown, motion, std::move(arrived));
    // The frame before its first step shows the page already as it stays until it has arrived.
    keepBelow();
}

// The page is kept still only while this frame is moving. Over another frame that moves, a kept
// picture would hide that one's steps.
void OverlayFrame::keepBelow() {
    below_.next(shown_.value() != shown_.target() && !isOverMotion());
}

// Hides the move() of QWidget: the argument is how much is shown, not a place. The panel's
// geometry stays untouched, so arrange() can run in the middle of a glide.
void OverlayFrame::move(double shown) {
    const Look& look = stage_.look();
    const double away = 1 - shown;
    MotionEffect::Change change;
    if (isPage() || options_.shape == OverlayShape::side) {
        // The 16 are the margin beside a side panel, so that it leaves the window entirely: one
        // 440 wide is shifted by 456 at 0 and by 228 at 0.5.
        change.shift = {away * (look.units(panel_->width()) + 16), 0};
    } else if (options_.shape == OverlayShape::menu) {
        change.shift = {-away * (look.units(panel_->width()) + 16), 0};
    } else if (options_.shape == OverlayShape::box && look.layout() == ScreenLayout::tall) {
        change.shift = {0, away * look.units(panel_->height())};
    } else if (options_.shape == OverlayShape::popup) {
        change = {.shift = {0, -6 * away}, .opacity = shown};
    } else {
        change = {.scale = 1 - 0.04 * away, .opacity = shown};
    }
    motionOf(panel_).set(change);
    keepBelow();
    update();
}

bool OverlayFrame::event(QEvent* event) {
    if (event->type() == lookChangeEvent()) arrange();
    return QWidget::event(event);
}

bool OverlayFrame::eventFilter(QObject* object, QEvent* event) {
    if (event->type() == QEvent::LayoutRequest && object == panel_ && !closing_) arrange();
    // Besides the panel only the anchor and what is above it are watched, so there is an anchor
    // here. Once it has scrolled out of sight the overlay is dismissed.
    if (event->type() == QEvent::Move && object != panel_ && !closing_)
        options_.anchor->visibleRegion().isEmpty() ? dismiss() : arrange();
    return QWidget::eventFilter(object, event);
}

void OverlayFrame::paintEvent(QPaintEvent* event) {
    const QRegion seen = event->region() - coveredPart(this, event->region());
    if (seen.isEmpty()) return;
    QPainter painter(this);
    painter.setClipRegion(seen);
    below_.paint(painter, event->region());
    // The veil comes and goes with the panel; a popup has none.
    if (options_.shape != OverlayShape::popup) {
        painter.fillRect(event->rect(), withOpacity(stage_.look().surface().scrim, shown_.value()));
    }
    paintShadowsBelow(this, painter, seen);
}

// A popup yields to a press beside it at any time, other shapes only after 500 ms and unless
// keepOpen() was called. A press that is disregarded still counts as accepted, so it doesn't go on
// to the page below.
void OverlayFrame::mousePressEvent(QMouseEvent* event) {
    const bool isBeside = !panel_->geometry().contains(event->position().toPoint());
    const bool isPopup = options_.shape == OverlayShape::popup;
    if (!isBeside || !options_.dismissible || (!isPopup && (isKept_ || !hasPassed(tooSoon, openedAt_))))
        return;
    escape();
    // escape() may have left the list open, so the focus moves on only if it is closing. Adding
    // pos() turns the place into the stage's coordinates.
    if (isPopup && closing_) focusBelow(event->position().toPoint() + pos());
}

// Whoever presses a field beside a list goes on in it.
void OverlayFrame::focusBelow(QPoint place) {
    // childAt() passes over this frame because close() has made it transparent for the mouse, so
    // this may only be called after that.
    for (QWidget* at = stage_.childAt(place); at && at != &stage_; at = at->parentWidget()) {
        auto* field = qobject_cast<FieldFrame*>(at);
        if (!field || field->hasWork()) continue;
        // After whoever waited for the list.
        const auto focus = [field] { field->setFocus(Qt::MouseFocusReason); };
        // With the field as context the call is dropped if the field is gone before the queue
        // reaches it.
        QMetaObject::invokeMethod(field, focus, Qt::QueuedConnection);
        return;
    }
}

// Who opened a list with a key goes on in it with one.
void OverlayFrame::keyPressEvent(QKeyEvent* event) {
    if (event->key() != Qt::Key_Down || !hasFocus() || !enterRows(this)) QWidget::keyPressEvent(event);
}

// Whoever enters by Tab wants what stands in it, not the way out, which comes first.
bool OverlayFrame::focusNextPrevChild(bool next) {
    // Asked before tabInside() moves the focus away from the frame. Only a Tab from the frame
    // itself may take the second step past the close button. The plain true tells Qt that the
    // focus is dealt with, which keeps it from moving on outside.
    const bool enters = next && hasFocus();
    tabInside(*this, next);
    const bool isWayOut = qobject_cast<WindowCloseButton*>(QApplication::focusWidget());
    return enters && isWayOut ? tabInside(*this, next) : true;
}

}  // namespace zeq
