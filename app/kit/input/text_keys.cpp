#include "app/kit/input/text_keys.h"

#include <QApplication>
#include <QMouseEvent>
#include <QWindow>

#include "app/kit/fields/field_frame.h"
#include "app/kit/input/finger.h"
#include "app/kit/layout/scroll_box.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/stage.h"

namespace zeq {

static bool isWritable(const QWidget* widget) {
    return widget && widget->isEnabled() && widget->testAttribute(Qt::WA_InputMethodEnabled) &&
           widget->inputMethodQuery(Qt::ImEnabled).toBool();
}

static const FieldFrame* fieldAround(const QWidget* widget) {
    while (widget && !qobject_cast<const FieldFrame*>(widget))
        widget = widget->parentWidget();
    return static_cast<const FieldFrame*>(widget);
}

TextKeys::TextKeys(Stage& stage) : QObject(&stage), stage_(stage) {
    qApp->installEventFilter(this);
    connect(qApp, &QApplication::focusChanged, this, [this](QWidget*, QWidget* now) {
        if (now && !isWritable(now)) leave();
        if (covered_ > 0) QMetaObject::invokeMethod(this, &TextKeys::follow, Qt::QueuedConnection);
    });
}

TextKeys* TextKeys::of(const QWidget* widget) {
    const Stage* stage = Stage::windowOf(widget);
    return stage ? stage->findChild<TextKeys*>(QString(), Qt::FindDirectChildrenOnly) : nullptr;
}

void TextKeys::setCovered(int height) {
    if (std::exchange(covered_, height) == height) return;
    stage_.layer().arrange();
    // The layouts in what became smaller come first.
    QMetaObject::invokeMethod(this, &TextKeys::follow, Qt::QueuedConnection);
}

QRect TextKeys::free() const {
    return stage_.rect().adjusted(0, 0, 0, -std::min(covered_, stage_.height() / 2));
}

// What can't be scrolled moves up with the whole window.
void TextKeys::follow() {
    const QWidget* input = QApplication::focusWidget();
    if (covered_ == 0 || !input || !stage_.isAncestorOf(input)) return lift(0);
    const QWidget* around = fieldAround(input);
    const QWidget* field = around ? around : input;
    revealInScrollArea(field, lookOf(field).units(QRectF(field->rect())));
    const int bottom = field->mapTo(&stage_, QPoint(0, field->height())).y() + stage_.look().px(8);
    lift(std::max(0, bottom - (stage_.height() - covered_)));
}

void TextKeys::lift(int height) {
    if (height == lifted_ || stage_.isWindow()) return;
    isLifting_ = true;
    stage_.move(stage_.x(), stage_.y() + lifted_ - height);
    isLifting_ = false;
    lifted_ = height;
}

void TextKeys::leave() {
    leaving_.cancel();
    if (std::exchange(isAsked_, false)) emit left();
}

void TextKeys::hearTap(const QMouseEvent& event) {
    if (event.type() == QEvent::MouseButtonPress) touchedAt_ = event.globalPosition();
    if (event.type() != QEvent::MouseButtonRelease || !isAsked_ || !isByFinger(event)) return;
    const bool isTap = isTapFrom(touchedAt_, event);
    const QWidget* field =
        fieldAround(stage_.childAt(stage_.mapFromGlobal(event.globalPosition().toPoint())));
    if (!isTap || (field && field->isAncestorOf(QApplication::focusWidget()))) return;
    // Another text asks again.
    leaving_.set(150ms, [this] { leave(); });
}

bool TextKeys::eventFilter(QObject* object, QEvent* event) {
    const bool isPress =
        event->type() == QEvent::MouseButtonPress || event->type() == QEvent::MouseButtonRelease;
    if (isPress && object == stage_.window()->windowHandle()) hearTap(*static_cast<QMouseEvent*>(event));
    if (object != &stage_) return false;
    // The window has laid it out anew.
    const bool isPlaced = event->type() == QEvent::Move && !isLifting_;
    if (isPlaced) lifted_ = 0;
    if (covered_ > 0 && (isPlaced || event->type() == QEvent::Resize))
        QMetaObject::invokeMethod(this, &TextKeys::follow, Qt::QueuedConnection);
    return false;
}

void askForTextKeys(const QWidget& input) {
    TextKeys* keys = TextKeys::of(&input);
    if (!keys || !isWritable(&input)) return;
    keys->leaving_.cancel();
    keys->isAsked_ = true;
    emit keys->wanted();
}

QRect freePart(const Stage& stage) {
    const TextKeys* keys = TextKeys::of(&stage);
    return keys ? keys->free() : stage.rect();
}

}  // namespace zeq
