#pragma once

#include <QWidget>

#include "app/core/observable.h"

namespace zeq {

class Theme;
class Till;

/// What the till looks like for this run of the program: nothing of it is kept.
struct DisplayPreferences {
    double textScale = 1;
    bool reducedMotion = false;
    bool operator==(const DisplayPreferences&) const = default;
};

/// Theme, text size and motion at the left, the till's windows at the right.
class DisplaySettingsScreen : public QWidget {
    Q_OBJECT
  public:
    DisplaySettingsScreen(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences,
                          QWidget* parent = nullptr);
};

}  // namespace zeq
