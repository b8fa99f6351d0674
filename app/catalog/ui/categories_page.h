#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

class KitButton;

/// The tree of categories, with what belongs to the chosen one.
class CategoriesPage : public QWidget {
    Q_OBJECT
  public:
    explicit CategoriesPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<QWidget*> details(const ProductCategory& category) const;
    void refresh();

    CatalogDesk desk_;
    /// While there are none: the way to those that come ready-made.
    KitButton* ready_;
    RecordListPage* list_;
    Refresh refresh_;
};

}  // namespace zeq
