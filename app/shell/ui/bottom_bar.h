#pragma once

#include "app/shell/ui/side_menu.h"

namespace zeq {

/// The menu below narrow windows: four sections, and the rest in a sheet.
class BottomBar : public QWidget {
    Q_OBJECT
  public:
    explicit BottomBar(QWidget* parent = nullptr);
    void setModel(const MenuModel& model);
    /// Opens the sheet with the rest.
    void pressMore();

  private:
    Task<> openMore();

    MenuModel model_;
    std::vector<BottomBarItem*> items_;
    BottomBarItem* more_;
    Box* row_;
};

}  // namespace zeq
