#pragma once

#include <QWidget>

#include "app/core/observable.h"

namespace zeq {

class Host;
class KitTextField;
class Label;
class OrderNumbersModule;
class RowTile;
class SettingsForm;

/// How this till numbers the counter's orders: with a letter of its own or without, and from where each day.
class NumberingPage : public QWidget {
    Q_OBJECT
  public:
    NumberingPage(OrderNumbersModule& numbers, const Host& host, QWidget* parent = nullptr);

  private:
    QWidget* makePrefix();
    QWidget* makeStart();
    void refresh();
    void save();
    void forgetErrors();

    OrderNumbersModule& numbers_;
    const Host& host_;
    bool usesLetter_ = false;
    bool showsErrors_ = false;
    RowTile* none_;
    RowTile* letter_;
    KitTextField* prefix_;
    QWidget* startCard_;
    KitTextField* start_;
    Label* next_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq
