#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/rows/row_tile.h"
#include "app/kit/rows/side_list.h"
#include "app/receipts/returns.h"

namespace zeq {

/// One kept sale: what was sold, how it was paid, what came back of it; it prints a copy and begins a return.
class ReceiptInspector : public QWidget {
    Q_OBJECT
  public:
    /// Beside a list what was sold scrolls between the buttons; on tall layouts the window scrolls it all.
    ReceiptInspector(const Host& host, ScreenLayout layout, QWidget* parent = nullptr);
    void setReceipt(const LocalReceipt& sale);

  private:
    Task<> printAgain();
    void refresh();

    const Host& host_;
    std::optional<LocalReceipt> sale_;
    KitListHero* paid_;
    PanelPrimaryAction* print_;
    RowTile* head_;
    KitSideList* lines_;
    FactList* facts_;
    KitIconButton* takeBack_;
    Refresh refresh_;
};

}  // namespace zeq
