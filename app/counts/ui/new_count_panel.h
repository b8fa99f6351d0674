#pragma once

#include "app/core/read_list.h"
#include "app/counts/ui/count_desk.h"
#include "app/inventory/stock.h"
#include "app/inventory/storage.h"
#include "app/kit/cards/list_hero.h"
#include "app/kit/fields/kit_text_field.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/date_fields.h"
#include "app/kit/tables/data_table_view.h"

namespace zeq {

/// Where a stock count begins: what is counted, under which name, and what should be there.
class NewCountPanel : public QWidget {
    Q_OBJECT
  public:
    explicit NewCountPanel(const CountDesk& desk, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    QWidget* makeCard();
    void refresh();
    /// Null: there is none.
    const Storage* storage() const;
    QString suggestedName() const;
    void start();

    const CountDesk desk_;
    /// Those that can be counted.
    std::vector<Storage> storages_;
    QString chosen_;
    /// None: nobody has typed one.
    std::optional<QString> typedName_;
    QDate periodFrom_;

    KitDropdownField* place_;
    KitTextField* name_;
    DateField* period_;
    Label* reason_;
    Label* noStorage_;
    QWidget* page_;
    QWidget* card_;
    Box* top_;
    Box* side_;
    DataTableView* preview_;
    KitListHero* hero_;
    PanelPrimaryAction* start_;
    Refresh refresh_;
    Refresh stock_;
    ReadList<std::vector<StockLevel>> levels_;
};

}  // namespace zeq
