#pragma once

#include <QWidget>

#include "app/core/observable.h"

namespace zeq {

class Box;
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

  protected:
    void resizeEvent(QResizeEvent* event) override;
    bool event(QEvent* event) override;

  private:
    void arrange();
    Box* halves_;
};

}  // namespace zeq
