/*
 * Paints placeholder rows over the whole height it is given, and a band of light that crosses them
 * while the sheen runs.
 */
#include "app/shell/ui/skeleton_list.h"

#include "app/core/literals.h"

namespace zeq {

namespace {

constexpr double rowHeight = 62;

void paintSkeletonRow(Canvas& canvas, QRectF row, int index) {
    const SurfaceTheme& theme = canvas.surface();
    const bool narrow = row.width() < 600;
    canvas.fill(row, 14, withOpacity(theme.card, index % 2 ? 0.55 : 1));
    const double middle = row.center().y();
    const double right = row.right() - 16;
    canvas.fill({row.left() + 16, middle - 16, 32, 32}, 16, theme.well);
    // The operators go from left to right, so the extra is (37 * index % 5) * 16: wide rows get
    // 160, 192, 224, 176 and 208, then start over, which looks like names of different lengths.
    canvas.fill({row.left() + 60, middle - 6, (narrow ? 90.0 : 160.0) + 37 * index % 5 * 16, 12}, 6,
                theme.well);
    canvas.fill({right - 48, middle - 6, 48, 12}, 6, theme.well);
    if (!narrow) canvas.fill({right - 48 - 64 - 90, middle - 6, 90, 12}, 6, theme.well);
}

}  // namespace

SkeletonList::SkeletonList(const QString& key, QWidget* parent)
    : Control(key, parent), sheen_(this, 1400, Heeds::disabledAnimations) {
    setAccessibleName(u"Уншиж байна"_s);
    setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

QSizeF SkeletonList::wishedSize() const {
    return {320, 6 * rowHeight};
}

QSizeF SkeletonList::leastSize() const {
    return {160, rowHeight};
}

void SkeletonList::paint(Canvas& canvas, QRectF box) {
    // Rounded up, so a height of 200 gets four rows and the last one is cut off.
    const int rows = qCeil(box.height() / rowHeight);
    for (int i = 0; i < rows; ++i)
        paintSkeletonRow(canvas, {0, i * rowHeight, box.width(), rowHeight - 6}, i);
    if (!sheen_.isRunning()) return;
    // Over the rows only: where nothing stands, nothing shines.
    const double middle = (4 * sheen_.value() - 2) * box.width() / 2 + box.center().x();
    QLinearGradient band(middle - box.width() / 4, 0, middle + box.width() / 4, 0);
    const QColor light = canvas.surface().card;
    band.setColorAt(0, withOpacity(light, 0));
    band.setColorAt(0.5, withOpacity(light, 0.75));
    band.setColorAt(1, withOpacity(light, 0));
    for (int i = 0; i < rows; ++i)
        canvas.fill({0, i * rowHeight, box.width(), rowHeight - 6}, 14, band);
}

}  // namespace zeq
