/*
 * Keeps a window's open overlays in the order they were opened and decides which of them has the
 * say. The uppermost modal frame holds the focus and makes everything outside it unreachable,
 * while Escape goes to the last frame opened, modal or not. Opening a frame or arranging the layer
 * also places the notices anew, since they go by what is reachable. Handles given out hold a
 * guarded pointer and do nothing once their frame is gone.
 */
#include "app/kit/overlays/layer.h"

#include <QApplication>
#include <QKeyEvent>
#include <algorithm>

#include "app/core/error.h"
#include "app/core/literals.h"
#include "app/kit/overlays/notice_stack.h"
#include "app/kit/overlays/overlay_frame.h"
#include "app/kit/stage.h"

namespace zeq {

Overlay::Overlay(OverlayFrame* frame) : frame_(frame) {}

OverlayFrame* Overlay::frame() const {
    return static_cast<OverlayFrame*>(frame_.data());
}

// A frame that is on its way out still exists but no longer counts as open.
bool Overlay::isOpen() const {
    return frame_ && !frame()->isClosing();
}

void Overlay::close() const {
    if (frame_) frame()->close();
}

void Overlay::arrange() const {
    if (frame_) frame()->arrange();
}

Layer::Layer(Stage& stage) : stage_(stage), noticeStack_(new NoticeStack(stage, notices_)) {
    noticeStack_->setParent(&stage);
    QObject::connect(qApp, &QApplication::focusChanged, noticeStack_,
                     [this](QWidget*, QWidget* now) { keepFocusInside(now); });
}

// The notice stack goes first and its pointer is cleared, so that showWhatWaits skips it while the
// frames go. The loop ends only if deleting a frame also takes it out of `frames_`.
Layer::~Layer() {
    delete std::exchange(noticeStack_, nullptr);
    while (!frames_.empty())
        delete frames_.back();
}

Overlay Layer::open(QWidget* content, OverlayOptions options, std::function<void()> dismissed) {
    auto* frame = new OverlayFrame(*this, stage_, content, std::move(options), std::move(dismissed));
    // It must be in the list before it opens, or top() wouldn't find it.
    frames_.push_back(frame);
    frame->open();
    showWhatWaits();
    return Overlay(frame);
}

OverlayFrame* Layer::top() const {
    const auto modal =
        std::find_if(frames_.rbegin(), frames_.rend(), [](auto* frame) { return frame->isModal(); });
    return modal == frames_.rend() ? nullptr : *modal;
}

void Layer::showWhatWaits() {
    for (OverlayFrame* frame : frames_)
        frame->setUppermost(frame == top());
    // Which buttons they may not cover has changed.
    if (noticeStack_) noticeStack_->arrange();
}

bool Layer::takeNoticeAway(QPoint place) {
    return noticeStack_->takeAway(place);
}

bool Layer::isOpen() const {
    return top();
}

bool Layer::isReachable(const QWidget* widget) const {
    // The frame itself isn't its own ancestor: only what stands inside it is reachable.
    if (const OverlayFrame* frame = top()) return frame->isAncestorOf(widget);
    // What closes still shows for a moment.
    for (; widget; widget = widget->parentWidget()) {
        if (const auto* frame = dynamic_cast<const OverlayFrame*>(widget)) return !frame->isClosing();
    }
    return true;
}

bool Layer::keyPressed(const QKeyEvent& event) {
    if (event.key() != Qt::Key_Escape || event.modifiers() != Qt::NoModifier || frames_.empty()) return false;
    // A key held down closes one overlay, not the whole pile; its repeats are still swallowed.
    if (!event.isAutoRepeat()) frames_.back()->escape();
    return true;
}

void Layer::arrange() {
    for (OverlayFrame* frame : frames_)
        frame->arrange();
    // After the frames, because the notices look for room beside the controls where these now
    // stand.
    noticeStack_->arrange();
}

// A screen below may ask for the focus on its own, after a scan for instance.
void Layer::keepFocusInside(QWidget* now) {
    OverlayFrame* frame = top();
    if (!frame || !now || now == frame || frame->isAncestorOf(now) || !stage_.isAncestorOf(now)) return;
    // Notices are children of the stage, not of the frame; without this a persistent one couldn't
    // keep the focus while a dialog is open.
    if (dynamic_cast<KitMessageBox*>(now)) return;
    frame->takeFocus();
}

void keepDialogOpen(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        if (auto* frame = dynamic_cast<OverlayFrame*>(const_cast<QWidget*>(widget))) return frame->keepOpen();
    }
}

Layer& layerOf(const QWidget* widget) {
    if (Stage* stage = Stage::windowOf(widget)) return stage->layer();
    throw Failure(FailureKind::state, u"open an overlay"_s, u"the widget stands in no window"_s);
}

}  // namespace zeq
