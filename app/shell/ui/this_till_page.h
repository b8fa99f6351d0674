#pragma once

#include "app/core/observable.h"
#include "app/fiscal/reference_data.h"
#include "app/kit/input/action.h"
#include "app/shell/till.h"

namespace zeq {

class Box;
class FactList;
class KitButton;
class Label;
class RowTile;

/// This till at a glance, with what can be set for it alone.
class ThisTillPage : public QWidget {
    Q_OBJECT
  public:
    explicit ThisTillPage(Till& till, QWidget* parent = nullptr);

  private:
    struct Row {
        RowTile* tile;
        KitButton* button;
    };
    Row addRow(Box* rows, const QString& key, KitIconName icon, const QString& title, const QString& label,
               Work work);
    QWidget* officeCard();
    Task<> loadDistricts();
    QString placeText() const;
    Task<> openPlace();
    Task<> changeIdleLock();
    void refresh();
    void refreshFacts();

    Till& till_;
    Label* name_;
    FactList* facts_;
    Row place_, service_, sending_, lock_, update_;
    RowTile* officeTile_;
    KitButton *office_, *owner_;
    /// Empty until the server has told them.
    std::vector<District> districts_;
    Refresh refresh_;
    Flows flows_;
};

/// Lets an owner sign in with e-mail and password while the till stays open. `why` stands above it.
Task<> showOwnerSignIn(const QWidget* from, Till& till,
                       QString why = QStringLiteral("Энэ хуудсыг эзэмшигч нээнэ"));

}  // namespace zeq
