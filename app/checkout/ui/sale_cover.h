#pragma once

#include "app/kit/overlays/layer.h"

namespace zeq {

class Host;

/// Keeps hands off the window from "pay" until the sale is kept or given up. What is scanned during the
/// checks comes into the order; once it is paid, it is the next customer's. It stays when the screen that
/// took the payment goes: whoever signs in meanwhile would put goods into an order that ends with the sale.
/// `giveUp`: for Escape, until somebody has paid.
void coverWhilePaid(const QWidget* screen, Host& host, std::function<void()> giveUp);

/// The same while something else has to be over before the next sale; until this ends.
class SaleCover {
  public:
    SaleCover(const QWidget* screen, Host& host, const QString& text);
    ~SaleCover() { overlay_.close(); }
    SaleCover(const SaleCover&) = delete;

  private:
    Overlay overlay_;
};

}  // namespace zeq
