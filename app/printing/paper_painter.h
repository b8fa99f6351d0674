#pragma once

#include <QSize>

#include "app/printing/paper.h"

class QPainter;

namespace zeq {

/// Lays blocks out in whole dots and paints them. Without a painter it only measures.
class PaperPainter {
  public:
    explicit PaperPainter(double dotsPerUnit, QPainter* painter = nullptr)
        : scale_(dotsPerUnit), painter_(painter) {}

    /// Gives the height. `filled`: what a block that fills may take.
    double draw(const PaperBlock& block, QPointF at, double width, double filled = 0);
    double draw(const std::vector<PaperBlock>& blocks, QPointF at, double width);

    int dots(double units) const { return qRound(units * scale_); }
    /// Of a text on one line, in dots.
    double naturalWidth(const PaperText& text) const;

  private:
    double drawCells(const PaperBlock& block, QRectF box);
    double drawFrame(const PaperBlock& block, QRectF box);
    double drawQr(const PaperBlock& block, QRectF box);
    void drawText(const PaperText& text, QRectF box);
    void border(QRectF box, double thickness, QColor colour);
    void fill(QRectF box, QColor colour);

    std::vector<double> cellWidths(const PaperBlock& block, double width) const;
    double textHeightOf(const PaperText& text, double width) const;
    double firstBaseline(const PaperText& text) const;
    int line(double units) const { return std::max(1, dots(units)); }
    TextStyle style(const PaperText& text) const;

    double scale_;
    QPainter* painter_;
};

/// In dots.
QSize paperSize(const Paper& paper);
/// Dot by dot from the painter's origin: a preview scales its painter.
void paintPaper(QPainter& painter, const Paper& paper);

}  // namespace zeq
