#pragma once

#include "app/core/host.h"
#include "app/core/observable.h"
#include "app/kit/cards/message_banner.h"
#include "app/kit/marks/pill.h"

namespace zeq {

/// One word on the till's e-receipts, for the head of sale screens. A press shows more, or leads to where
/// they are set up.
class EReceiptChip : public QWidget {
    Q_OBJECT
  public:
    explicit EReceiptChip(const Host& host, QWidget* parent = nullptr);

  private:
    void refresh();

    const Host& host_;
    Pill* pill_;
    Refresh refresh_;
};

/// The same in a sentence, above the branch's settings.
class EReceiptBanner : public QWidget {
    Q_OBJECT
  public:
    explicit EReceiptBanner(const Host& host, QWidget* parent = nullptr);

  private:
    void refresh();

    const Host& host_;
    KitMessageBanner* banner_;
    Refresh refresh_;
};

}  // namespace zeq
