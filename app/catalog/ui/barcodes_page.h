#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/catalog/ui/label_card.h"
#include "app/kit/layout/box.h"

namespace zeq {

class PanelPrimaryAction;
class RecordListPage;
struct RecordList;

/// The codes of all goods. Those without one get one here, and price labels are printed.
class BarcodesPage : public QWidget {
    Q_OBJECT
  public:
    explicit BarcodesPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  private:
    RecordList makeList();
    void refresh();
    Task<> generate();
    /// The products that have no code.
    QStringList codeless() const;

    CatalogDesk desk_;
    LabelWish labels_;
    PanelPrimaryAction* generate_;
    RecordListPage* list_;
    int codeless_ = 0;
    Refresh refresh_;
    Refresh details_;
};

}  // namespace zeq
