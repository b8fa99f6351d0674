#pragma once

#include "app/checkout/ui/payment_desk.h"
#include "app/checkout/ui/payment_parts.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/rows/fact_list.h"

namespace zeq {

/// Whose e-receipt it will be: an organisation's, a citizen's, or nobody's in particular.
class BuyerCard : public KitCard {
    Q_OBJECT
  public:
    explicit BuyerCard(PaymentDesk& desk, QWidget* parent = nullptr);

  private:
    void refresh();

    PaymentDesk& desk_;
    KitSegmentedChoice* tabs_;
    KitButton* pick_;
    PartyPick* nobody_;
    QWidget* chosen_;
    /// Whose receipt it will be.
    QWidget *company_, *person_;
    ChosenParty* party_;
    Pill *noLottery_, *noReceipt_;
    Refresh refresh_;
};

/// The sale's member, with his points.
class MemberCard : public KitCard {
    Q_OBJECT
  public:
    explicit MemberCard(PaymentDesk& desk, QWidget* parent = nullptr);

  private:
    QWidget* pointsPart();
    void refresh();
    QString pointsRefusal(const MemberProfile& member) const;
    void refreshPoints(const MemberProfile& member);

    PaymentDesk& desk_;
    PartyPick* nobody_;
    QWidget *chosen_, *points_;
    ChosenParty* party_;
    InfoTiles* figures_;
    RowTile* usePoints_;
    Refresh refresh_;
};

/// The two cards as rows of tall windows. A press chooses, or takes the choice back.
class BuyerRow : public QWidget {
    Q_OBJECT
  public:
    explicit BuyerRow(PaymentDesk& desk, QWidget* parent = nullptr);

  private:
    void refresh();

    PaymentDesk& desk_;
    RowTile* row_;
    Refresh refresh_;
};
class MemberRow : public QWidget {
    Q_OBJECT
  public:
    explicit MemberRow(PaymentDesk& desk, QWidget* parent = nullptr);

  private:
    Task<> open();
    void refresh();

    PaymentDesk& desk_;
    RowTile* row_;
    Refresh refresh_;
};

}  // namespace zeq
