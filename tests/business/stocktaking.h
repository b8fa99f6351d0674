#pragma once

#include "app/counts/stock_count.h"
#include "tests/business/played_business.h"
#include "tests/business/shelves.h"

namespace zeq {

/// All tills count the goods of a storage together, for some days, and sell them meanwhile.
class Stocktaking {
  public:
    Stocktaking(PlayedBusiness& business, Shelves& shelves) : business_(business), shelves_(shelves) {}

    bool isUnderWay() const { return !room_.isEmpty(); }
    void begin(PlayedTill& till);
    /// None: somebody has counted it already.
    std::optional<Thousandths> count(PlayedTill& till, const QString& product);
    /// Everybody's figures have to be at the server.
    void finish(PlayedTill& till, StockCountMode mode);

  private:
    PlayedBusiness& business_;
    Shelves& shelves_;
    /// Empty: nothing is counted.
    QString room_;
};

}  // namespace zeq
