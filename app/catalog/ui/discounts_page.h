#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// The discounts that the till gives by itself, and what the chosen one covers.
class DiscountsPage : public QWidget {
    Q_OBJECT
  public:
    explicit DiscountsPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<QWidget*> details(const DiscountRule& rule) const;
    QWidget* coveredCategories(const DiscountRule& rule) const;
    void refresh();

    CatalogDesk desk_;
    RecordListPage* list_;
    Refresh refresh_;
    /// A new day may begin or end a discount.
    Alarm midnight_;
};

}  // namespace zeq
