#pragma once

#include <QWidget>

#include "app/sale/sale.h"

namespace zeq {

class KitIconButton;
class KitToggleChip;

/// What customers often ask for, for the line that was touched last.
class QuickNotes : public QWidget {
    Q_OBJECT
  public:
    QuickNotes(SaleOrderController& order, QWidget* parent = nullptr);

  private:
    /// Null: the order is empty.
    const OrderLine* currentLine() const;
    void refresh();
    Task<> edit();

    SaleOrderController& order_;
    std::vector<KitToggleChip*> chips_;
    KitIconButton* edit_;
    Refresh refresh_;
};

/// The note with the wish, or without it when it stands there: "Халуун, Том".
QString withWish(const QString& note, const QString& wish);

}  // namespace zeq
