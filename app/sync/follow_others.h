#pragma once

#include <QObject>

#include "app/core/host.h"

namespace zeq {

/// Asks the server for what other tills do, every few seconds while the screen shows. It lives as long as the
/// screen.
class FollowOthers : public QObject {
  public:
    FollowOthers(QObject* screen, const Host& host);

    bool eventFilter(QObject* screen, QEvent* event) override;

  private:
    Task<> follow();

    const Host& host_;
    Flows flows_;
};

}  // namespace zeq
