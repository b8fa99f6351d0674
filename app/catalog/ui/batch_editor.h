#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/layout/surface.h"

namespace zeq {

class KitButton;
class Label;

/// Says how many items are ticked, and what can be done with them.
class BatchCard : public KitCard {
    Q_OBJECT
  public:
    explicit BatchCard(QWidget* parent);
    void whenPressed(Work edit, Work tickAll, Work clear);
    /// `all`: how many show; 0 when each of them is ticked.
    void show(int ticked, int all);

  private:
    Label* count_;
    KitButton* edit_;
    KitButton* all_;
    KitButton* clear_;
};

/// Changes a few things in all these items. Gives whether any was changed.
Task<bool> editBatch(const QWidget* from, CatalogDesk desk, QSet<QString> ids);

/// What can be chosen as the taxes of several items: each tax, and each with the city's.
struct TaxChoice {
    QString name;
    QStringList ids;
    bool operator==(const TaxChoice&) const = default;
};
std::vector<TaxChoice> taxChoices(const std::vector<TaxCategory>& taxes);

}  // namespace zeq
