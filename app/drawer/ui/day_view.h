/*
 * Declares the view of a running business day, which is filled by refresh() and moves cash through
 * a dialog.
 */
#pragma once

#include "app/drawer/ui/drawer_view.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

class KitIconButton;
class KitListHero;
class KitMessageBanner;
class PanelPrimaryAction;

/// The open day: since when, what cash was moved, and the way to its close.
class DrawerDayView : public DrawerView {
    Q_OBJECT
  public:
    DrawerDayView(const DrawerDesk& desk, Work close);
    void refresh() override;

  private:
    QWidget* makeMoves();
    void refreshMoves(const std::vector<DrawerCashMove>& moves);
    Task<> openDrawer();
    Task<> moveCash(bool takesOut);

    KitMessageBanner* oldDay_;
    Label* title_;
    RowTile* opened_;
    RowTile* opening_;
    KitIconButton* putIn_;
    KitIconButton* takeOut_;
    KitIconButton* kick_;
    KitListHero* sales_;
    PanelPrimaryAction* closeDay_;
    Box* moveRows_;
    std::vector<QWidget*> moves_;
    // What moves_ was built from, entry for entry; refreshMoves() compares it with the new list.
    std::vector<DrawerCashMove> shownMoves_;
    QWidget* noMoves_;
    // Declared after putIn_ and takeOut_, which makeMoves() lays into it.
    QWidget* movesCard_;
};

}  // namespace zeq
