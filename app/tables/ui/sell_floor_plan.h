#pragma once

#include <memory>

#include "app/tables/ui/floor_painting.h"
#include "app/tables/ui/floor_viewport.h"

namespace zeq {

/// One table as a waiter sees it.
struct SellTile {
    DiningTable table;
    QRectF place;
    TableStatus status = TableStatus::free;
    TableFace face;
    std::optional<TableFlag> flag = {};
};

/// A hall with its tables: a tap opens one, a long press shows what can be done with it.
class SellFloorPlan : public FloorViewport {
    Q_OBJECT
  public:
    explicit SellFloorPlan(QWidget* parent = nullptr);

    void setTiles(std::vector<SellTile> tiles);
    void whenOpened(std::function<void(const QString& tableId)> call) { opened_ = std::move(call); }
    void whenAsked(std::function<void(const QString& tableId)> call);

    int partCount() const override { return int(tiles_.size()); }
    Part part(int index) const override;
    /// Also the parts of a tile: "sell-table-ID-total".
    int partWithKey(const QString& key) const override;
    void pressPart(int index) override;

  protected:
    void paintPlan(Canvas& canvas) override;
    std::optional<FocusMark> partMark(int index) const override;

  private:
    /// A table's way from one state's colours to the next one's.
    struct Change {
        TableStatus from;
        TableStatus to;
        std::unique_ptr<Glide> way;
    };
    DashedOutlineStyle styleOf(const SellTile& tile) const;
    TextStyle flagStyle(const TableFlag& flag) const;
    /// On the table's upper right corner, in the plan's units.
    QRectF flagBox(const SellTile& tile) const;
    void paintFlag(Canvas& canvas, const SellTile& tile) const;

    std::vector<SellTile> tiles_;
    std::map<QString, Change> changes_;
    std::function<void(const QString&)> opened_;
};

/// What the colours mean.
QWidget* sellFloorLegend();

}  // namespace zeq
