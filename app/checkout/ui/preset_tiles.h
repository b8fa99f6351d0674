/*
 * Offers ready values as one control whose tiles are painted parts and not widgets of their own.
 * The owner sets the tiles and a callback, and a press hands back the index in the list that was
 * set last, so the owner has to keep its values in the same order.
 */
#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

/// Ready values below a number, such as round amounts of cash: one press takes one.
class PresetTiles : public PartsControl {
    Q_OBJECT
  public:
    struct Tile {
        QString key;
        QString text;
    };
    // `columns` must be at least 1: widths and rows are divided by it.
    explicit PresetTiles(const QString& key, int columns, double height = 48, QWidget* parent = nullptr);
    void setTiles(std::vector<Tile> tiles);
    void setShape(int columns, double height);
    // Takes the place of the former callback. Without one a press does nothing.
    void whenChosen(std::function<void(int)> call) { chosen_ = std::move(call); }

    int partCount() const override { return static_cast<int>(tiles_.size()); }
    Part part(int index) const override;
    void pressPart(int index) override;
    std::vector<Cast> partShadows() const override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;

  private:
    QRectF tileBox(int index) const;
    std::vector<Tile> tiles_;
    std::function<void(int)> chosen_;
    int columns_;
    double height_;
};

}  // namespace zeq
