#pragma once

#include <QWidget>
#include <set>

#include "app/kit/input/action.h"
#include "app/kitchen/order_numbers.h"

class QScrollArea;

namespace zeq {

class Label;
class NumberGrid;
class Pill;

/// Paid orders: those being prepared, and those that are called out, the newest first. Where they are too
/// many to show, whoever has waited longest stands below the others. A tap moves a number on.
class CallingBoard : public QWidget {
    Q_OBJECT
  public:
    explicit CallingBoard(const Host& host, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;

  private:
    struct Column {
        NumberGrid* grid;
        Pill* count;
        QScrollArea* scroll;
        Label* empty;
        /// Of those that don't show otherwise.
        QWidget* oldest;
        NumberGrid* oldestGrid;
        /// What the numbers stand in.
        QWidget* place = nullptr;
    };
    NumberGrid* makeGrid(const QString& key);
    Column makeColumn(const QString& key);
    QWidget* cardOf(const QString& key, const QString& title, const Column& column);
    void refresh();
    void show(const Column& column, std::vector<OrderNumber> numbers);
    Task<> cancel(OrderNumber number);

    const Host& host_;
    Column preparing_;
    Column ready_;
    /// What this board has shown being prepared: it pulses once it is ready.
    std::set<QString> seenPreparing_;
    /// The minutes go on.
    Alarm minute_;
    Action action_;
    Refresh refresh_;
};

}  // namespace zeq
