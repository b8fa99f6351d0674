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
    using Describe = std::function<Dish(const Product&)>;
    /// The products must outlive the grid, or the next call. Only those that show are described.
    void setDishes(std::vector<const Product*> dishes, Describe describe);
    Dish dish(int index) const { return describe_(*dishes_[size_t(index)]); }

    int partCount() const override { return int(dishes_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override;

  private:
    QString prefix_;
    std::function<void(int)> take_;
    std::vector<const Product*> dishes_;
    Describe describe_;
};

}  // namespace zeq
