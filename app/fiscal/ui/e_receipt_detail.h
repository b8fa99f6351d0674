#pragma once

#include "app/fiscal/sale_receipt_state.h"
#include "app/fiscal/ui/correction_panel.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/marks/pill.h"
#include "app/kit/rows/fact_list.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

Tone toneOf(FiscalReceiptState state);

/// One sale's e-receipt: what it covers, how it stands, and what can be done about it.
class EReceiptDetail : public QWidget {
    Q_OBJECT
  public:
    explicit EReceiptDetail(const Host& host, QWidget* parent = nullptr);
    void setReceipt(const FiscalReceipt& receipt);

  private:
    /// Of a filing that never got an answer: somebody looks at the service's own page.
    Task<> checkState();
    Task<> noteAnnulled();
    /// What only the tax office can annul; none: the sale has nothing of that kind.
    std::optional<FiscalFiling> organisationsReceipt() const;

    const Host& host_;
    FiscalReceipt receipt_;
    KitListHero* amount_;
    RowTile* head_;
    KitMessageBanner* notice_;
    FactList* facts_;
    CorrectionPanel* corrections_;
    KitButton* annulled_;
};

}  // namespace zeq
