#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/layout/surface.h"
#include "app/kit/marks/label.h"
#include "app/kit/marks/pill.h"
#include "app/kit/rows/row_tile.h"

namespace zeq {

/// The heading of a card of the payment window.
QWidget* cardTitle(const QString& title, std::optional<KitIconName> icon = {}, QWidget* badge = nullptr);

/// Invites to choose whom a payment concerns. Its icon gives way where the card is low.
class PartyPick : public QWidget {
    Q_OBJECT
  public:
    PartyPick(KitIconName icon, const QString& title, KitButton* button, QWidget* parent = nullptr);
    void setTitle(const QString& title) { title_->setText(title); }

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    TonedTile* tile_;
    Label* title_;
};

/// Whom it concerns, with a button that takes him out.
class ChosenParty : public QWidget {
    Q_OBJECT
  public:
    struct Keys {
        QString name;
        QString detail;
        QString clear;
    };
    ChosenParty(const Keys& keys, const QString& clearTip, Work cleared, QWidget* parent = nullptr);
    void set(const RowMark& mark, const QString& name, const QString& detail);

  private:
    TonedTile* mark_;
    Label *name_, *detail_;
};

/// One of the small cards below the amounts on tall windows.
RowTile* miniCard(const QString& key);

}  // namespace zeq
