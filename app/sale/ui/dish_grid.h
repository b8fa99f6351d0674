#pragma once

#include "app/catalog/product.h"
#include "app/sale/ui/tile_board.h"

namespace zeq {

/// Dishes as tiles: who makes them, what they cost, and which have run out.
class DishGrid : public TileBoard {
    Q_OBJECT
  public:
    DishGrid(const QString& prefix, std::function<void(int)> take);

    struct Dish {
        const Product* product;
        /// Empty: no kitchen makes it.
        QString station;
        QString price;
        bool isSoldOut = false;
    };
    /// The products must outlive the grid, or the next call.
    void setDishes(std::vector<Dish> dishes);
    const Dish& dish(int index) const { return dishes_[size_t(index)]; }

    int partCount() const override { return int(dishes_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override;

  private:
    QString prefix_;
    std::function<void(int)> take_;
    std::vector<Dish> dishes_;
};

}  // namespace zeq
