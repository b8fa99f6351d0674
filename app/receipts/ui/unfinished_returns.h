#pragma once

#include "app/kit/layout/keyed_rows.h"
#include "app/receipts/returns.h"

namespace zeq {

class UnfinishedEntry;

/// The returns that haven't ended: how far each has got, and every way on from there.
class UnfinishedReturns : public QWidget {
    Q_OBJECT
  public:
    explicit UnfinishedReturns(const Host& host, QWidget* parent = nullptr);

  private:
    void refresh();

    const Host& host_;
    std::unique_ptr<KeyedRows<UnfinishedEntry>> entries_;
    Refresh refresh_;
    /// An entry goes with its return, before the money has been given.
    Flows flows_;
};

}  // namespace zeq
