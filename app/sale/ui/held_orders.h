#pragma once

#include "app/kit/overlays/app_dialog.h"
#include "app/sale/sale.h"

namespace zeq {

class Box;
class RowTile;

/// The orders that were put aside: when, what, by whom and for how much.
class HeldOrderList : public QWidget {
    Q_OBJECT
  public:
    HeldOrderList(Host& host, std::function<void(const QString& number)> chosen, std::function<void()> over);

  private:
    void refresh();
    RowTile* makeRow(const QString& number);
    Task<> drop(QString number);

    Host& host_;
    std::function<void(const QString&)> chosen_;
    /// The last one is gone.
    std::function<void()> over_;
    Box* lines_;
    std::map<QString, RowTile*> rows_;
    Refresh refresh_;
};

/// Its number; empty: there is nothing to put aside.
Task<QString> putOrderAside(const QWidget* from, Host& host);
/// Lets the cashier take a held order up again, or says why none can be. True: it is the current one.
Task<bool> resumeHeldOrder(const QWidget* from, Host& host);

}  // namespace zeq
