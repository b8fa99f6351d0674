#pragma once

#include "app/inventory/ui/stock_rows.h"
#include "app/kit/buttons/summary_footer.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

class FadingScrollBox;
class KitButton;
class KitListHero;
class Label;

/// A product in a storage as it is now: what it is, what moved it last, and the ways to correct it and to
/// look further back. It follows the stock by itself, and its controls stay: whatever is sold meanwhile takes
/// no press away.
class StockItemView : public QWidget {
    Q_OBJECT
  public:
    /// On tall layouts it stands in a window of its own, with its figure and the way to receiving.
    StockItemView(const StockDesk& desk, ScreenLayout layout);
    void setRow(const StockRow& row);

  private:
    QWidget* makeHead();
    QWidget* makeMoves();
    void refresh();
    void showMoves();

    const StockDesk desk_;
    StockRow row_;
    RowTile* name_;
    Label* total_;
    std::vector<RowTile*> moves_;
    Box* moveRows_;
    Label* noMoves_;
    KitButton* adjust_;
    /// Null: the page's own shows the figure.
    KitListHero* hero_ = nullptr;
    Refresh refresh_;
};

/// Why this person may not receive goods there; empty: they may.
QString receivingRefusal(const StockDesk& desk);
/// The way to the receiving page. `leave` closes the window that it starts from.
PanelPrimaryAction* receiveAction(const StockDesk& desk, std::function<void()> leave = {});

}  // namespace zeq
