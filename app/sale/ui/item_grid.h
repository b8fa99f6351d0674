#pragma once

#include "app/catalog/product.h"
#include "app/sale/ui/tile_board.h"

namespace zeq {

/// The goods of one category as tiles.
class ItemGrid : public TileBoard {
    Q_OBJECT
  public:
    explicit ItemGrid(std::function<void(int)> take);

    struct Item {
        const Product* product;
        /// Picks the colour of its letter.
        QString shelf;
    };
    /// The products must outlive the grid, or the next call.
    void setItems(std::vector<Item> items, std::function<QString(const Product&)> price, bool plays);
    const Item& item(int index) const { return items_[size_t(index)]; }

    int partCount() const override { return int(items_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override { take_(index); }

  private:
    /// Worked out when it first shows.
    const QString& priceOf(const Product& product) const;

    std::function<void(int)> take_;
    std::vector<Item> items_;
    std::function<QString(const Product&)> price_;
    mutable QHash<const Product*, QString> prices_;
};

}  // namespace zeq
