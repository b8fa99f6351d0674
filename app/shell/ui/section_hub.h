#pragma once

#include <QWidget>

#include "app/shell/menu.h"

namespace zeq {

class HubGrid;
class KitEmptyState;

/// The cards of a section's pages.
class SectionHub : public QWidget {
    Q_OBJECT
  public:
    SectionHub(MenuSection section, std::function<void(const MenuPage&)> open, QWidget* parent = nullptr);
    void setPages(const std::vector<const MenuPage*>& pages);
    /// Shows in place of the cards when there are none.
    void setReason(const QString& reason);

  private:
    std::function<void(const MenuPage&)> open_;
    HubGrid* grid_;
    KitEmptyState* empty_;
};

}  // namespace zeq
