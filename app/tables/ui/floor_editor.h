#pragma once

#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/tables/tables_module.h"

namespace zeq {

class Box;
class DataTableView;
class FilterSummary;
class FloorCanvas;
class KitDropdownField;
class KitEmptyState;
class KitIconButton;
class KitSearchField;
class KitToggleChip;
class Label;
class RowTile;
class ScrollBox;

/// Where a manager lays out the halls and tables of the branch, as plans or as a list.
class FloorEditor : public QWidget {
    Q_OBJECT
  public:
    FloorEditor(TablesModule& tables, const Host& host, QWidget* parent = nullptr);

  private:
    /// A hall on the page.
    struct HallPart {
        QString name;
        QWidget* all;
        Label* title;
        Label* note;
        FloorCanvas* canvas;
    };
    QWidget* makeHead();
    QWidget* makeBody();
    HallPart makeHall(size_t place);
    void refresh();
    void showFilters(const std::vector<Hall>& halls);
    void showHalls(const std::vector<Hall>& halls);
    void showHall(HallPart& part, const Hall& hall, std::vector<DiningTable> shown);
    bool isFound(const DiningTable& table) const;
    bool isShown(const DiningTable& table) const;
    bool isFiltered() const;
    void clearFilters();
    Task<> edit(QString tableId);

    TablesModule& tables_;
    const Host& host_;
    bool isList_ = false;
    bool snaps_ = true;
    /// None: all halls.
    std::optional<QString> hall_;
    /// None: all, else only active or only archived tables.
    std::optional<bool> active_;
    QString opened_;

    Label* help_;
    KitSearchField* search_;
    KitDropdownField* hallChoice_;
    KitDropdownField* viewChoice_;
    KitToggleChip* snap_;
    KitIconButton* new_;
    Label* refusal_;
    FilterSummary* summary_;
    std::vector<KitToggleChip*> states_;
    KitEmptyState* empty_;
    ScrollBox* scroll_;
    Box* hallRows_;
    std::vector<HallPart> halls_;
    DataTableView* list_;
    Action action_;
    Refresh refresh_;
};

}  // namespace zeq
