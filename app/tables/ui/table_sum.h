#pragma once

#include <QWidget>

#include "app/core/observable.h"
#include "app/kit/input/action.h"
#include "app/tables/tables_module.h"

namespace zeq {

class KitListHero;
class KitchenProblems;
class PanelPrimaryAction;

/// The current table's order in one line, where the menu has all the room: a press opens it, its button sends
/// what is new to the kitchen.
class TableSum : public QWidget {
    Q_OBJECT
  public:
    TableSum(TablesModule& tables, const Host& host, std::function<void()> open, Work send);

  private:
    void refresh();

    TablesModule& tables_;
    const Host& host_;
    KitchenProblems* problems_;
    KitListHero* sum_;
    PanelPrimaryAction* send_;
    Refresh refresh_;
};

}  // namespace zeq
