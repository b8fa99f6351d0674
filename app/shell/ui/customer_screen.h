#pragma once

#include "app/kit/motion/motion.h"
#include "app/shell/customer_snapshot.h"

#include <QWidget>

namespace zeq {

class CustomerGreeting;
class CustomerOrder;
class KitCard;
class Label;

/// Everything that the customer sees: a greeting, the order while it grows, the payment, the thanks, and the
/// numbers that can be fetched.
class CustomerScreen : public QWidget {
    Q_OBJECT
  public:
    explicit CustomerScreen(QWidget* parent = nullptr);
    void showSnapshot(const CustomerSnapshot& snapshot);

  private:
    CustomerGreeting* greeting_;
    CustomerOrder* order_;
    KitCard* ready_;
    Label* readyNumbers_;
    /// Paying is shown by the view of the order.
    CustomerPhase view_ = CustomerPhase::idle;
    /// The view that has just taken another one's place fades in.
    Glide change_;
};

}  // namespace zeq
