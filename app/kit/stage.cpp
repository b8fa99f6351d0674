/*
 * Works out the look of a window and carries its keys. A change of size, theme or text scale ends
 * in workOutLook(), which compares the new look with the stored one, tells the widgets below if
 * more than the window's size differs, and emits lookChanged(). Keys are matched against one list
 * of bindings shared by all stages and then offered to the layer. Stages may stand inside each
 * other; only the outermost sets up the input helpers and answers bindings.
 */
#include "app/kit/stage.h"

#include <QApplication>
#include <QLayout>
#include <QPainter>
#include <QPointer>
#include <cmath>

#include "app/core/literals.h"
#include "app/kit/input/action.h"
#include "app/kit/input/early_keys.h"
#include "app/kit/input/focus_frame.h"
#include "app/kit/input/focus_keeper.h"
#include "app/kit/input/native_key.h"
#include "app/kit/input/presses.h"
#include "app/kit/input/scans.h"
#include "app/kit/input/text_keys.h"
#include "app/kit/overlays/layer.h"

namespace zeq {

// From 1200 it is wide, below 600 tall, from 960 square. Between 600 and 960 the shape decides:
// 800 by 1000 is tall, 800 by 700 square. A width that is not a number fails both comparisons
// before and is caught as square.
ScreenLayout screenLayoutForSize(QSizeF size) {
    const double width = size.width();
    if (width >= 1200) return ScreenLayout::wide;
    if (width < 600) return ScreenLayout::tall;
    if (width >= 960 || std::isnan(width)) return ScreenLayout::square;
    return width < size.height() ? ScreenLayout::tall : ScreenLayout::square;
}

double windowScale(double width) {
    return width > 760 ? 0.8 : 1;
}

int lookChangeEvent() {
    // Static, because each registration reserves another number, and senders and receivers must
    // compare the same one.
    static const int type = QEvent::registerEventType();
    return type;
}

namespace {

// A child of the widget it watches, so it goes when the widget goes and nobody has to keep it.
class ShapeWatch : public QObject {
  public:
    ShapeWatch(QWidget* widget, std::function<void()> call) : QObject(widget), call_(std::move(call)) {
        widget->installEventFilter(this);
    }

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        const int type = event->type();
        if (type == QEvent::Resize || type == QEvent::Show || type == lookChangeEvent()) call_();
        // The event goes on to the widget, whose own handler runs after the call.
        return false;
    }

  private:
    std::function<void()> call_;
};

}  // namespace

void whenReshaped(QWidget* widget, std::function<void()> call) {
    new ShapeWatch(widget, std::move(call));
}

const Look& lookOf(const QWidget* widget) {
    if (const Stage* stage = Stage::of(widget)) return stage->look();
    // Outside a stage there is one fixed look, built on the first such call, so the returned
    // reference stays good.
    static const Theme theme;
    static const Look outside{.theme = &theme.now(), .window = {1250, 800}};
    return outside;
}

Stage::Stage(const Theme& theme, QWidget* parent) : QWidget(parent), theme_(theme) {
    look_.theme = &theme_.now();
    theme_.watch(this, [this] { workOutLook(); });
}

Stage::~Stage() = default;

Stage* Stage::of(const QWidget* widget) {
    for (auto* above = const_cast<QWidget*>(widget); above; above = above->parentWidget()) {
        if (auto* stage = qobject_cast<Stage*>(above)) return stage;
    }
    return nullptr;
}

Stage* Stage::windowOf(const QWidget* widget) {
    Stage* outermost = nullptr;
    // Continues from the parent of the stage just found; from the stage itself of() would return
    // the same one forever.
    for (Stage* stage = of(widget); stage; stage = of(stage->parentWidget()))
        outermost = stage;
    return outermost;
}

Layer& Stage::layer() {
    if (!layer_) layer_ = std::make_unique<Layer>(*this);
    return *layer_;
}

void Stage::setTextScale(double scale) {
    // Keeps the scale between 1 and 3: 5 becomes 3, 0.5 becomes 1, and so does a value that is not
    // a number, since it fails the comparison.
    textScale_ = scale >= 1 ? std::min(scale, 3.0) : 1;
    workOutLook();
}

void Stage::setContent(QWidget* content) {
    if (layer_) layer_->notices().set({});
    // Its dialogs close while it is taken apart and look for a place for the focus: what is hidden gets none.
    if (content_) content_->hide();
    // The content before is gone from here on, so the new one must be another widget, and not
    // null.
    delete content_;
    content_ = content;
    content_->setParent(this);
    content_->setGeometry(rect());
    // A newly added child stands on top of its siblings; this puts it beneath the stage's other
    // children.
    content_->lower();
    content_->show();
    if (presses_) presses_->contentChanged();
}

void Stage::workOutLook() {
    Look look{.theme = &theme_.now(), .textScale = textScale_};
    // The scale is set first, because units() is asked of this same look.
    look.scale = windowScale(width());
    look.window = look.units(QSizeF(size()));
    if (look == look_) return;
    // When only the window's size differs, the widgets below are not told one by one;
    // lookChanged() is all they get.
    const bool onlySize =
        look.theme == look_.theme && look.scale == look_.scale && look.textScale == look_.textScale;
    // Stored before the widgets are told, so that those who ask lookOf() in their handler get the
    // new look.
    look_ = look;
    if (!onlySize) {
        const auto children = findChildren<QWidget*>();
        // One may take others away when it is told.
        const std::vector<QPointer<QWidget>> widgets(children.begin(), children.end());
        for (const QPointer<QWidget>& widget : widgets) {
            QEvent event(static_cast<QEvent::Type>(lookChangeEvent()));
            if (widget) QCoreApplication::sendEvent(widget, &event);
            // Asked again, since the widget may have been deleted while it handled the event.
            if (!widget) continue;
            if (widget->layout()) widget->layout()->invalidate();
            widget->updateGeometry();
        }
        update();
    }
    emit lookChanged();
}

void Stage::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    // A stage can be shown many times; a set presses_ marks that the helpers exist. An inner stage
    // stops here as well, so its presses() stays null.
    if (presses_ || windowOf(this) != this) return;
    new FocusKeeper(*this);
    new FocusFrame(*this);
    new TextKeys(*this);
    presses_ = new Presses(*this);
    // It sees the keys first.
    new Scans(*this);
}

void Stage::resizeEvent(QResizeEvent*) {
    // The look comes first, so the content is laid out with the new scale already in place.
    workOutLook();
    if (content_) content_->setGeometry(rect());
    if (layer_) layer_->arrange();
}

void Stage::paintEvent(QPaintEvent* event) {
    const QRegion seen = event->region() - coveredPart(this, event->region());
    if (seen.isEmpty()) return;
    QPainter painter(this);
    painter.setClipRegion(seen);
    // Runs over the full height, not just the region to repaint, so a partly repainted page joins
    // up with the rest.
    QLinearGradient page(0, 0, 0, height());
    page.setColorAt(0, look_.surface().canvasTop);
    page.setColorAt(1, look_.surface().canvasBottom);
    painter.fillRect(seen.boundingRect(), page);
    paintShadowsBelow(this, painter, seen);
}

namespace {

// A binding lapses when its owner is destroyed; the next bindKey() sweeps it out.
struct KeyBinding {
    QPointer<QWidget> owner;
    QKeyCombination key;
    std::function<void()> call;
    bool repeats;
};

bool isLatin(int key) {
    return (key >= Qt::Key_A && key <= Qt::Key_Z) || (key >= Qt::Key_0 && key <= Qt::Key_9);
}

std::vector<KeyBinding>& bindings() {
    static std::vector<KeyBinding> all;
    return all;
}

}  // namespace

void bindKey(QWidget* owner, QKeyCombination key, std::function<void()> call, bool repeats) {
    std::erase_if(bindings(), [](const KeyBinding& binding) { return !binding.owner; });
    // An older binding of the same key stays in the list and counts again once the newer one's
    // owner is hidden, disabled or gone.
    bindings().push_back({owner, key, std::move(call), repeats});
}

void Stage::keyPressEvent(QKeyEvent* event) {
    // Without the keypad's mark, a 5 typed there matches a binding for 5.
    const auto modifiers = event->modifiers() & ~Qt::KeypadModifier;
    // With Ctrl the key's place counts where the layout has no Latin letters or no digits there.
    const QChar latin =
        modifiers & Qt::ControlModifier && !isLatin(event->key()) ? latinKey(*event) : QChar();
    // Qt's codes for letters are those of the capitals: a Latin "s" found for the key's place
    // becomes "S", 83, which is Qt::Key_S.
    const int pressed = latin.isNull() ? event->key() : latin.toUpper().unicode();
    const QKeyCombination key(modifiers, static_cast<Qt::Key>(pressed));
    bool isKnownBelow = false;
    for (auto binding = bindings().rbegin(); binding != bindings().rend(); ++binding) {
        QWidget* owner = binding->owner;
        // The list serves all windows, so the owner's outermost stage must be this one.
        if (!owner || binding->key != key || windowOf(owner) != this) continue;
        if (!owner->isVisible() || !owner->isEnabled()) continue;
        // A binding below an overlay is only noted; an older one that can be reached may still
        // take the key.
        if (!layer().isReachable(owner)) {
            isKnownBelow = true;
            continue;
        }
        event->accept();
        // The call may bind and unbind keys.
        if (const auto call = binding->call; !event->isAutoRepeat() || binding->repeats)
            attempt(owner, u"a key"_s, call);
        return;
    }
    if (isKnownBelow && EndsByKeysBelow::take(*this, *event)) return event->accept();
    if (layer().keyPressed(*event)) return event->accept();
    if (!layer().isOpen() || !writesText(*event)) return event->ignore();
    // Typed ahead over a question: whoever doesn't look up hears that it is lost.
    if (!event->isAutoRepeat()) QApplication::beep();
    event->accept();
}

}  // namespace zeq
