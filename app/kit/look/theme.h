#pragma once

#include "app/core/observable.h"
#include "app/kit/look/surface_theme.h"
#include "app/text/text_style.h"

namespace zeq {

enum class ThemeModeChoice { light, dark, system };

/// The type scale. `body` is what screens derive nearly all other styles from.
struct TypeScale {
    TextStyle display;   // 32 / 700
    TextStyle headline;  // 24 / 600
    TextStyle title;     // 16 / 700: dialog titles, buttons
    TextStyle body;      // 14 / 500
    TextStyle note;      // 14 / 500, muted
    TextStyle label;     // 14 / 700
    bool operator==(const TypeScale&) const = default;
};

/// Everything that a look in one brightness consists of.
struct AppTheme {
    bool dark = false;
    SurfaceTheme surface;
    AppColors colours;
    TypeScale type;
    QColor error;
    /// The accent behind white text: the dark set's own accent is too light for it.
    QColor accentGround;
    /// Along the edge of a well, which has nearly the page's colour.
    QColor wellLine;
    bool operator==(const AppTheme&) const = default;
};

AppTheme buildAppTheme(bool dark);

/// The theme that a window shows. It changes live: controls are told and paint again.
class Theme : public Watchable {
  public:
    explicit Theme(ThemeModeChoice choice = ThemeModeChoice::light) : choice_(choice) {}

    const AppTheme& now() const;
    ThemeModeChoice choice() const { return choice_; }
    void choose(ThemeModeChoice choice);
    /// What the operating system shows; counts while the choice is `system`.
    void setPlatformDark(bool dark);

  private:
    bool isDark() const;
    template <class Change>
    void change(Change change);

    ThemeModeChoice choice_;
    bool platformDark_ = false;
};

}  // namespace zeq
