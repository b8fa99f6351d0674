#pragma once

#include <QWidget>

namespace zeq {

/// The programme of points. The server keeps none yet: the page says so.
class LoyaltyPage : public QWidget {
    Q_OBJECT
  public:
    explicit LoyaltyPage(QWidget* parent = nullptr);
};

}  // namespace zeq
