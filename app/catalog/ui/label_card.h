#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/surface.h"

namespace zeq {

class KitButton;
class KitStepper;

/// How many labels a page prints of the product that it shows. It belongs to the page: the card is made anew
/// whenever anything in the list changes.
struct LabelWish {
    LabelWish(QWidget* page, std::function<void()> changed) : page(page), changed(std::move(changed)) {}

    QWidget* page;
    std::function<void()> changed;
    QString productId = {};
    int count = 1;
    /// The card shows that it runs.
    Action action{page, changed};
    /// The next number may be typed while the last labels come out.
    Action typing{page};
};

/// Prints price labels of a product, so many at a time, or says why it can't.
class LabelCard : public KitCard {
    Q_OBJECT
  public:
    LabelCard(const CatalogDesk& desk, const Product& product, LabelWish& wish);

  private:
    void refresh();

    LabelWish& wish_;
    KitStepper* copies_;
    KitButton* print_;
};

constexpr int mostCopies = 999;
/// Lets a person type how many labels; none: as many as before.
Task<std::optional<int>> askForCopies(const QWidget* from, int now);
/// Shows how many, and lets it be stepped or typed.
void setCopies(KitStepper& stepper, int now, const std::function<void(int)>& choose,
               std::function<void()> type);

}  // namespace zeq
