/*
 * Draws a widget through a picture of itself, so that shifting, scaling and fading it needs no new
 * layout and few repaints of its content. set() stores the change and enables the effect only
 * while it differs from the default; draw() then has takePicture() provide the picture and paints
 * it under the transform of placeOf(). During motion a picture is reused for up to 100 ms, and its
 * memory passes between effects through one spare buffer.
 */
#include "app/kit/motion/motion_effect.h"

#include <QPainter>
#include <QWidget>

#include "app/kit/look/look.h"
#include "app/kit/look/shadow.h"

namespace zeq {

// What paints every pixel of its own is left out when Qt paints the page after its effect: it stands in the
// window only as the effect's picture, or not at all.
static void paintOpaqueAnew(const QWidget* page) {
    const auto all = page->findChildren<QWidget*>();
    for (QWidget* widget : all) {
        if (widget->testAttribute(Qt::WA_OpaquePaintEvent)) widget->update();
    }
}

static constexpr int pictureLasts = 100;

// The last picture's memory serves the next one: a page's is so large that fresh memory takes longer than
// painting it.
static std::vector<uchar>& spareMemory() {
    static std::vector<uchar> spare;
    return spare;
}

MotionEffect::MotionEffect(QWidget* widget) : QGraphicsEffect(widget), widget_(widget) {
    setEnabled(false);
}

MotionEffect::~MotionEffect() {
    dropPicture();
}

void MotionEffect::set(const Change& change) {
    if (change == change_) return;
    change_ = change;
    motionEnds_.setRemainingTime(pictureLasts);
    const bool wasEnabled = isEnabled();
    setEnabled(change_ != Change{});
    updateBoundingRect();
    update();
    if (wasEnabled && !isEnabled()) {
        dropPicture();
        paintOpaqueAnew(widget_);
    }
    if (widget_->parentWidget()) updateShadowsOn(widget_->parentWidget());
}

// Scales around the box's middle: a 100 by 50 box at scale 1.2 without shift has its top left
// corner go from (0, 0) to (-10, -5).
QTransform MotionEffect::placeOf(QRectF box) const {
    const QPointF middle = box.center() + change_.shift * lookOf(widget_).scale;
    return QTransform::fromTranslate(-box.center().x(), -box.center().y()) *
           QTransform::fromScale(change_.scale, change_.scale) *
           QTransform::fromTranslate(middle.x(), middle.y());
}

void MotionEffect::applyTo(QPainter& painter, QRectF box) const {
    if (!isEnabled()) return;
    painter.setTransform(placeOf(box), true);
    painter.setOpacity(painter.opacity() * change_.opacity);
}

QRectF MotionEffect::boundingRectFor(const QRectF& box) const {
    const QPointF shift = change_.shift * lookOf(widget_).scale;
    const double grown = std::max(0.0, change_.scale - 1) / 2;
    // Covers the resting place and the shifted one; a scale of 1.2 adds a tenth on each side,
    // shrinking adds nothing.
    return box.united(box.translated(shift))
        .adjusted(-box.width() * grown, -box.height() * grown, box.width() * grown, box.height() * grown);
}

void MotionEffect::dropPicture() {
    // The image only borrows memory_, so it goes first; the larger of the two buffers is kept as
    // the spare.
    picture_ = {};
    if (memory_.size() > spareMemory().size()) std::swap(memory_, spareMemory());
    memory_ = {};
}

void MotionEffect::takePicture(double pixelRatio) {
    // What stands still is painted because something is new inside.
    const QSize size = (QSizeF(widget_->size()) * pixelRatio).toSize();
    const bool isOfThisSize = !picture_.isNull() && size == picture_.size();
    // A frame that reuses the picture sets a timer for one more repaint, or the last change inside
    // the widget might never show.
    if (isOfThisSize && !motionEnds_.hasExpired() && !pictureEnds_.hasExpired())
        return lastLook_.start(pictureLasts, this);
    lastLook_.stop();
    if (!isOfThisSize) {
        dropPicture();
        const qsizetype line = 4 * qsizetype(size.width()), all = line * size.height();
        std::swap(memory_, spareMemory());
        if (qsizetype(memory_.size()) < all) memory_ = std::vector<uchar>(size_t(all));
        picture_ = {memory_.data(), size.width(), size.height(), line, QImage::Format_ARGB32_Premultiplied};
        picture_.setDevicePixelRatio(pixelRatio);
    }
    // The memory may still hold another picture's pixels, and render() is told to paint no
    // background over them.
    picture_.fill(Qt::transparent);
    widget_->render(&picture_, {}, {}, QWidget::DrawChildren);
    pictureEnds_.setRemainingTime(pictureLasts);
}

void MotionEffect::timerEvent(QTimerEvent*) {
    lastLook_.stop();
    if (isEnabled()) update();
}

void MotionEffect::draw(QPainter* painter) {
    if (change_.opacity <= 0 || change_.shownHeight <= 0) return;
    takePicture(painter->device()->devicePixelRatio());
    const QRectF box({}, picture_.deviceIndependentSize());
    painter->save();
    applyTo(*painter, box);
    painter->setRenderHint(QPainter::SmoothPixmapTransform);
    if (change_.shownHeight < 1) {
        // Set after the transform, so the edge moves with the widget: 0.25 of a height of 80
        // leaves the top 20.
        painter->setClipRect(QRectF(box.topLeft(), QSizeF(box.width(), box.height() * change_.shownHeight)));
    }
    painter->drawImage(QPointF(), picture_);
    painter->restore();
}

MotionEffect& motionOf(QWidget* widget) {
    // An effect of another kind is replaced below, as a widget holds just one and Qt deletes the
    // former.
    if (auto* effect = dynamic_cast<MotionEffect*>(widget->graphicsEffect())) return *effect;
    auto* effect = new MotionEffect(widget);
    widget->setGraphicsEffect(effect);
    return *effect;
}

}  // namespace zeq
