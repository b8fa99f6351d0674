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
    using TextOf = std::function<QString(const Product&)>;
    /// The products must outlive the grid, or the next call. Their texts are asked for when they show.
    void setItems(std::vector<const Product*> items, TextOf shelf, TextOf price, bool plays);
    Item item(int index) const;

    int partCount() const override { return int(items_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override { take_(index); }

  private:
    /// What stands on the tiles that show.
    QStringList seenTexts() const;
    /// Worked out when it first shows.
    const QString& priceOf(const Product& product) const;

    std::function<void(int)> take_;
    std::vector<const Product*> items_;
    TextOf shelf_, price_;
    mutable QHash<const Product*, QString> prices_;
};

}  // namespace zeq
