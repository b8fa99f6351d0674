#pragma once

#include "app/sale/ui/tile_board.h"
#include "app/tables/table_offers.h"

namespace zeq {

/// Tables to choose from, as large as a finger: number, seats and state in the floor's colours. Its tiles'
/// keys are "NAME-row-ID".
class TableTiles : public TileBoard {
    Q_OBJECT
  public:
    TableTiles(const QString& name, std::function<void(const TableOffer&)> take);
    void setOffers(std::vector<TableOffer> offers);

    int partCount() const override { return int(offers_.size()); }
    Part part(int index) const override;

  protected:
    void paintTile(Canvas& canvas, int index, QRectF box, double touched) const override;
    QString keyOf(int index) const override;
    void take(int index) override { take_(TableOffer(offers_[size_t(index)])); }

  private:
    QString detailsOf(const TableOffer& offer) const;

    QString name_;
    std::function<void(const TableOffer&)> take_;
    std::vector<TableOffer> offers_;
    /// Where there is one hall only, nobody needs its name.
    bool showsHalls_ = false;
};

}  // namespace zeq
