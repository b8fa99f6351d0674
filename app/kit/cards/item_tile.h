#pragma once

#include "app/kit/control.h"
#include "app/kit/toned_tile.h"

namespace zeq {

/// A text of two lines at most that was shrunk to fit and broken into lines of equal length.
struct FittedText {
    QStringList lines;
    /// Of the style's size.
    double scale = 1;
};
/// Kept for the next time.
const FittedText& fitText(const QString& text, const TextStyle& style, QSizeF room, double textScale);
void paintFittedText(Canvas& canvas, QRectF box, const FittedText& text, const TextStyle& style);

struct ItemTile {
    QString name;
    QString price;
    ColourKey colour;
};
/// The content of a product's tile, for grids that paint theirs.
void paintItemTile(Canvas& canvas, QRectF box, const ItemTile& item);

/// One product of the sale screen: a tap adds it.
class KitItemTile : public Control {
    Q_OBJECT
  public:
    KitItemTile(const QString& key, ItemTile item, QWidget* parent = nullptr);
    void setItem(ItemTile item);

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {150, 150}; }
    QSizeF leastSize() const override { return {96, 72}; }
    double radius() const override { return 18; }
    double pressedScale() const override { return 0.95; }
    const Shadows* shadows() const override { return &look().surface().shadowCard; }

  private:
    ItemTile item_;
};

}  // namespace zeq
