/*
 * Shows a paper as an image, fitted to its box in one of three ways. setPaper() only stores the
 * paper; drawn() turns it into an image in printer dots when a size or a picture is first needed.
 * paint() scales that image to the screen's pixels and keeps the result for later repaints.
 * Outlines of other sizes are drawn behind it at the same zoom.
 */
#include "app/printing/ui/paper_view.h"

#include "app/printing/paper_painter.h"

namespace zeq {

PaperView::PaperView(const QString& key, PaperFit fit, QSizeF wished, QWidget* parent)
    : Control(key, parent), fit_(fit), wished_(wished) {
    setFocusPolicy(Qt::NoFocus);
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PaperView::setFit(PaperFit fit) {
    fit_ = fit;
    updateGeometry();
}

void PaperView::setPaper(Paper paper, std::vector<QSizeF> others, QPointF shift) {
    undrawn_ = std::move(paper);
    others_ = std::move(others);
    shift_ = shift;
    // A new paper may need just as many pixels as the old one, and paint() compares only sizes, so
    // the old picture has to go here.
    scaled_ = {};
    updateGeometry();
    update();
}

const PaperView::Drawn& PaperView::drawn() const {
    // The exchange empties undrawn_, so each paper is painted once, however often this is called.
    if (const std::optional<Paper> paper = std::exchange(undrawn_, {})) {
        const QSize size = paperSize(*paper);
        // Dots become units: 400 dots at 8 dots per unit are 50 units wide.
        drawn_ = {QImage(size, QImage::Format_RGB32), QSizeF(size) / paper->dotsPerUnit};
        drawn_.image.fill(Qt::white);
        QPainter painter(&drawn_.image);
        paintPaper(painter, *paper);
    }
    return drawn_;
}

std::optional<double> PaperView::heightAt(double width) const {
    if (fit_ != PaperFit::actual || drawn().image.isNull()) return {};
    // Shrinks but never enlarges: a paper of 80 by 100 units gets a height of 50 at a width of 40.
    return drawn_.size.height() * std::min(1.0, width / drawn_.size.width());
}

// Reads drawn_ directly, so drawn() must have been called before. Only a roll may be enlarged; a
// whole paper shares its zoom with the largest of the others, so that all fit and compare truly.
double PaperView::zoomIn(QRectF box) const {
    if (fit_ == PaperFit::roll) return box.width() / drawn_.size.width();
    if (fit_ == PaperFit::actual) return std::min(1.0, box.width() / drawn_.size.width());
    QSizeF all = drawn_.size;
    for (const QSizeF& other : others_)
        all = all.expandedTo(other);
    return std::min({1.0, box.width() / all.width(), box.height() / all.height()});
}

void PaperView::paintOthers(Canvas& canvas, QRectF box, double zoom) const {
    canvas.painter.setPen(QPen(canvas.colours().mutedText, 1, Qt::DashLine));
    canvas.painter.setBrush(Qt::NoBrush);
    for (const QSizeF& other : others_) {
        QRectF outline({}, other * zoom);
        outline.moveCenter(box.center());
        // The other roll would be as long. A narrower one lies hidden below this one.
        const double length = std::min(box.height(), drawn_.size.height() * zoom - 1);
        if (fit_ == PaperFit::actual) outline = {outline.left(), box.top(), outline.width(), length};
        canvas.painter.drawRoundedRect(outline.adjusted(0.5, 0.5, -0.5, -0.5), 2, 2);
    }
}

void PaperView::paint(Canvas& canvas, QRectF box) {
    if (drawn().image.isNull()) return;
    const double zoom = zoomIn(box);
    const QSizeF size = drawn_.size * zoom;
    paintOthers(canvas, box, zoom);

    QRectF place({}, size);
    place.moveCenter(box.center());
    const bool isLong = fit_ != PaperFit::whole;
    if (isLong) place.moveTop(box.top());
    // Small letters stay readable only when all dots have their part in a pixel.
    const QSize pixels = (size * canvas.look.scale * devicePixelRatioF()).toSize();
    if (scaled_.size() != pixels)
        scaled_ = drawn_.image.scaled(pixels, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
    canvas.painter.save();
    // The shift moves the print but not the sheet or its border. For a whole paper, what is pushed
    // over the edge is cut off.
    canvas.painter.setClipRect(isLong ? box : place, Qt::IntersectClip);
    canvas.painter.fillRect(place, Qt::white);
    canvas.painter.setRenderHint(QPainter::SmoothPixmapTransform);
    canvas.painter.drawImage(place.translated(shift_ * zoom), scaled_);
    // In front of the paper: a white sheet stands out on a light page.
    canvas.painter.setPen(QPen(QColor(0xD8D8D2), 1));
    canvas.painter.setBrush(Qt::NoBrush);
    canvas.painter.drawRect(place.adjusted(0.5, 0.5, -0.5, -0.5));
    canvas.painter.restore();
}

}  // namespace zeq
