#pragma once

#include <QWidget>

#include "app/core/observable.h"

namespace zeq {

class Theme;
class Till;

/// What the person at the till has chosen.
struct DisplayPreferences {
    double textScale = 1;
    bool reducedMotion = false;
    bool operator==(const DisplayPreferences&) const = default;
};

/// Takes up what was chosen on this PC before, and keeps every later choice. `owner`: for as long as it
/// lives.
void keepDisplayChoices(QObject* owner, const QString& folder, Theme& theme,
                        Observable<DisplayPreferences>& preferences);

/// Theme, text size and motion at the left, the till's windows at the right.
class DisplaySettingsScreen : public QWidget {
    Q_OBJECT
  public:
    DisplaySettingsScreen(Till& till, Theme& theme, Observable<DisplayPreferences>& preferences,
                          QWidget* parent = nullptr);
};

}  // namespace zeq
