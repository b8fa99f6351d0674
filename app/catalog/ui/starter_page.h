#pragma once

#include "app/catalog/ui/catalog_desk.h"
#include "app/kit/input/action.h"
#include "app/kit/layout/box.h"

namespace zeq {

class DataTableView;
class KitListHero;
class KitSegmentedChoice;
class Label;
class PanelPrimaryAction;
class RowTile;

/// Gives a new shop the categories that shops of its kind have, with their classification codes.
class StarterPage : public QWidget {
    Q_OBJECT
  public:
    explicit StarterPage(const CatalogDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    Task<> load();
    void refresh();
    void refreshTypes(const StarterSet* chosen);
    void choose(const QString& code);
    void apply();
    /// Null: there is none.
    const StarterSet* chosen() const;
    /// Why nothing can be added; empty: something can.
    QString note(const StarterSet* set, size_t missing) const;

    CatalogDesk desk_;
    std::optional<std::vector<StarterSet>> sets_;
    bool isLoading_ = false;
    QString chosen_;
    KitSegmentedChoice* tallTypes_;
    Label* heading_;
    Label* unavailable_;
    DataTableView* table_;
    QWidget* side_;
    std::vector<RowTile*> types_;
    PanelPrimaryAction* apply_;
    KitListHero* hero_;
    Refresh refresh_;
    Flows flows_;
};

}  // namespace zeq
