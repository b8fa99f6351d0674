#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/core/read_list.h"
#include "app/fiscal/classification_rows.h"
#include "app/kit/tables/record_list_page.h"

namespace zeq {

/// The code that each category and product bears on e-receipts, and where it comes from. Those without one
/// come first: they can't be sold on a receipt.
class ClassificationPage : public QWidget {
    Q_OBJECT
  public:
    explicit ClassificationPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    std::vector<QWidget*> details(const ClassificationRow& row) const;
    void refresh();

    CatalogDesk desk_;
    QSet<QString> codelessIds_;
    RecordListPage* list_;
    int codeless_ = 0;
    Refresh refresh_;
    ReadList<std::vector<ClassificationRow>> rows_;
};

}  // namespace zeq
