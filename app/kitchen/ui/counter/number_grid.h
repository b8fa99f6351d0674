#pragma once

#include <set>

#include "app/kitchen/order_numbers.h"
#include "app/sale/ui/tile_board.h"

namespace zeq {

/// Order numbers as tiles: what was ordered and how long it has been waited for, or that it can be handed
/// over.
class NumberGrid : public TileBoard {
    Q_OBJECT
  public:
    explicit NumberGrid(const QString& key, std::function<void(const OrderNumber&)> take);

    /// `fresh`: ids of those that ask to be looked at, each once.
    void setNumbers(std::vector<OrderNumber> numbers, const std::set<QString>& fresh);
    const OrderNumber& number(int index) const { return numbers_[size_t(index)]; }

    int partCount() const override { return int(numbers_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    std::function<void(const OrderNumber&)> take_;
    std::vector<OrderNumber> numbers_;
    std::set<QString> seen_, pulsing_;
    Glide pulse_;
};

/// Whole minutes since the order was paid.
qint64 waitingMinutes(const OrderNumber& number, Instant now);

}  // namespace zeq
