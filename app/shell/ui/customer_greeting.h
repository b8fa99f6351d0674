#pragma once

#include <QWidget>

#include "app/shell/customer_snapshot.h"

namespace zeq {

class KitListHero;
class Label;

/// Before and after a sale: welcome, or thanks with the change.
class CustomerGreeting : public QWidget {
    Q_OBJECT
  public:
    CustomerGreeting();
    void showSnapshot(const CustomerSnapshot& snapshot);

  private:
    QWidget* mark_;
    QWidget* seal_ = nullptr;
    QWidget* sealPlace_;
    Label* title_;
    Label* subtitle_;
    KitListHero* change_;
};

}  // namespace zeq
