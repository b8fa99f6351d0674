#pragma once

#include <optional>

#include "app/kit/layout/unit_layout.h"

namespace zeq {

/// How many tiles stand in each row, as evenly as can be: seven in five columns are 4 and 3.
std::vector<int> tileRowSizes(int tiles, int columns);

/// Lays tiles out in as many columns as fit. The tiles of a row share its whole width. All sizes are units.
class TileGrid : public UnitLayout {
    Q_OBJECT
  public:
    struct Style {
        double leastWidth = 170;
        int mostColumns = 5;
        double gap = 16;
        /// Between rows; none: the same.
        std::optional<double> rowGap = {};
        /// The tiles of a row are as high as the highest of them.
        bool equalHeights = true;
        double leastHeight = 0;
        /// Fields of a form: all beside each other, in tall windows two, the odd one first. Where they have
        /// no room for that, each has a row of its own.
        bool areFields = false;
    };
    explicit TileGrid(Style style, QWidget* parent = nullptr);

    Qt::Orientations expandingDirections() const override { return Qt::Horizontal; }
    QSize sizeHint() const override;

  protected:
    int place(const QRect& box, bool moves) const override;

  private:
    int columnsIn(double width) const;

    Style style_;
};

}  // namespace zeq
