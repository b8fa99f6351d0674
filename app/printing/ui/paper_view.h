#pragma once

#include "app/kit/control.h"
#include "app/printing/paper.h"

namespace zeq {

enum class PaperFit {
    roll,    // as wide as its place and cut off below, like a roll behind glass
    whole,   // all of it, smaller where it has to be
    actual,  // at its own size and as long as it is: it stands in a ScrollBox
};

/// A paper in a window, exactly as its printer gets it; the till's text size doesn't touch it.
class PaperView : public Control {
    Q_OBJECT
  public:
    /// `wished`: of the view itself, in units; none: as its paper.
    PaperView(const QString& key, PaperFit fit, QSizeF wished = {}, QWidget* parent = nullptr);

    void setFit(PaperFit fit);
    /// `others`: stock sizes whose outlines stand behind it.
    void setPaper(Paper paper, std::vector<QSizeF> others = {}, QPointF shift = {});
    QAccessible::Role accessibleRole() const override { return QAccessible::Graphic; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return wished_.isValid() ? wished_ : drawn().size; }
    QSizeF leastSize() const override { return {80, 60}; }
    std::optional<double> heightAt(double width) const override;

  private:
    /// Paper units to view units.
    double zoomIn(QRectF box) const;
    void paintOthers(Canvas& canvas, QRectF box, double zoom) const;

    struct Drawn {
        QImage image;
        QSizeF size;
    };
    /// A paper is drawn when it is first seen or measured: a window opens without waiting for it.
    const Drawn& drawn() const;

    PaperFit fit_;
    QSizeF wished_;
    mutable std::optional<Paper> undrawn_;
    mutable Drawn drawn_;
    QImage scaled_;
    std::vector<QSizeF> others_;
    QPointF shift_;
};

}  // namespace zeq
