#pragma once

#include <set>

#include "app/kitchen/order_numbers.h"
#include "app/sale/ui/tile_board.h"

namespace zeq {

/// Order numbers as tiles: what was ordered and how long it has been waited for, or that it can be handed
/// over. Whoever presses just after they moved means the number that stood there before.
class NumberGrid : public TileBoard {
    Q_OBJECT
  public:
    explicit NumberGrid(const QString& key, std::function<void(const OrderNumber&)> take);

    /// `fresh`: ids of those that ask to be looked at, each once.
    void setNumbers(std::vector<OrderNumber> numbers, const std::set<QString>& fresh);
    /// Labels of those whose tickets a station lacks.
    void setUnprinted(const QStringList& labels);
    const OrderNumber& number(int index) const { return numbers_[size_t(index)]; }

    int partCount() const override { return int(numbers_.size()); }
    int partAt(QPointF place) const override;
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    void settle();

    std::function<void(const OrderNumber&)> take_;
    std::vector<OrderNumber> numbers_;
    QStringList unprinted_;
    /// Keys in the places that they had until a moment ago.
    QStringList before_;
    Alarm settling_;
    std::set<QString> seen_, pulsing_;
    Glide pulse_;
};

/// How a place of this size, in units, holds the tiles.
struct NumberRoom {
    int columns = 1;
    int rows = 0;

    static NumberRoom of(QSizeF place);
    size_t tiles() const { return size_t(columns * rows); }
};

/// Whole minutes since the order was paid.
qint64 waitingMinutes(const OrderNumber& number, Instant now);

}  // namespace zeq
