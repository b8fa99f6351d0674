#pragma once

#include <QLayout>
#include <memory>
#include <vector>

namespace zeq {

/// How many tiles stand in each row, as evenly as can be: seven in five columns are 4 and 3.
std::vector<int> tileRowSizes(int tiles, int columns);

/// Lays tiles out in as many columns as fit. The tiles of a row share its whole width. All sizes are units.
class TileGrid : public QLayout {
    Q_OBJECT
  public:
    struct Style {
        double leastWidth = 170;
        int mostColumns = 5;
        double gap = 16;
        /// The tiles of a row are as high as the highest of them.
        bool equalHeights = true;
        double leastHeight = 0;
    };
    explicit TileGrid(Style style, QWidget* parent = nullptr);
    ~TileGrid() override;

    void addItem(QLayoutItem* item) override;
    int count() const override { return static_cast<int>(items_.size()); }
    QLayoutItem* itemAt(int index) const override;
    QLayoutItem* takeAt(int index) override;

    QSize sizeHint() const override;
    QSize minimumSize() const override;
    Qt::Orientations expandingDirections() const override { return Qt::Horizontal; }
    bool hasHeightForWidth() const override { return true; }
    int heightForWidth(int width) const override;
    void setGeometry(const QRect& box) override;

  private:
    /// Gives each tile its place, in pixels, and answers the height of all.
    int arrange(QRect box, bool apply) const;

    Style style_;
    std::vector<std::unique_ptr<QLayoutItem>> items_;
};

}  // namespace zeq
