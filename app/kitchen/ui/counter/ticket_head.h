#pragma once

#include <QWidget>

#include "app/kitchen/order_numbers.h"

namespace zeq {

class KitSegmentedChoice;
class Label;

/// The number that the order will be called with, and where it is eaten.
class TicketHead : public QWidget {
    Q_OBJECT
  public:
    explicit TicketHead(const Host& host, QWidget* parent = nullptr);

  private:
    void refresh();

    const Host& host_;
    Label* number_;
    KitSegmentedChoice* dining_;
    Refresh refresh_;
};

}  // namespace zeq
