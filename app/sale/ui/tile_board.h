#pragma once

#include "app/kit/painted_parts.h"

namespace zeq {

/// Tiles in columns, to be scrolled. A shop has tens of thousands of goods: only the tiles that show are
/// painted.
class TileBoard : public PartsControl {
    Q_OBJECT
  public:
    explicit TileBoard(const QString& key);

    /// In units; the columns share the width.
    void setTiles(int columns, double height, double gap);
    /// After other tiles took the place of these. `plays`: they come up one after another.
    void renew(bool plays);

    int partAt(QPointF place) const override;
    int partWithKey(const QString& key) const override;
    void revealPart(int index) override;
    std::vector<Cast> partShadows() const override;
    std::optional<FocusMark> partMark(int index) const override;

  protected:
    virtual void paintTile(Canvas& canvas, int index, QRectF box, double touched) const = 0;
    virtual QString keyOf(int index) const = 0;
    virtual void take(int index) = 0;

    QRectF tileBox(int index) const;
    /// The first tile that shows, and the one behind the last.
    std::pair<int, int> seen() const;
    void pressPart(int index) final { take(index); }
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {120, wishedSize().height()}; }

  private:
    /// How far the tile is on its way in.
    double arrival(int index) const;

    int columns_ = 1;
    double height_ = 120;
    double gap_ = 12;
    Glide arrival_;
};

}  // namespace zeq
