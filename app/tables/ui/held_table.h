#pragma once

#include <QWidget>

#include "app/tables/tables_module.h"

namespace zeq {

class Box;
class KitButton;
class KitMessageBanner;
class Label;

/// A table that another till serves: who holds it, and its order. Nothing can be changed here. Without a line
/// the guests may have left long ago: then the waiter opens the table here.
class HeldTable : public QWidget {
    Q_OBJECT
  public:
    HeldTable(const TablesModule& tables, std::function<void()> back, std::function<void()> openHere,
              QWidget* parent = nullptr);
    /// `heardUntil`: the till has heard nothing since then; none: it hears of everything.
    void setTable(const QString& tableId, std::optional<Instant> heardUntil);

  protected:
    void resizeEvent(QResizeEvent* event) override;

  private:
    void showOrder(const RemoteTableOrder* order);

    const TablesModule& tables_;
    Label* title_;
    Label* guests_;
    Label* seated_;
    KitMessageBanner* notice_;
    KitButton* openHere_;
    Label* empty_;
    QWidget* emptyPlace_;
    QWidget* ticket_;
    QWidget* rounds_;
    std::vector<OrderLine> shown_;
    Label* total_;
};

}  // namespace zeq
