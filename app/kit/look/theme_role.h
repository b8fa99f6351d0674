#pragma once

#include <functional>

#include "app/kit/look/theme.h"

namespace zeq {

/// A colour that follows the theme: `&SurfaceTheme::card`, `&AppColors::mutedText`, a fixed colour or a
/// function.
class ThemeColour {
  public:
    ThemeColour(QColor SurfaceTheme::*role)
        : look_([role](const AppTheme& theme) { return theme.surface.*role; }) {}
    ThemeColour(QColor AppColors::*role)
        : look_([role](const AppTheme& theme) { return theme.colours.*role; }) {}
    ThemeColour(QColor AppTheme::*role) : look_([role](const AppTheme& theme) { return theme.*role; }) {}
    ThemeColour(QColor colour) : look_([colour](const AppTheme&) { return colour; }) {}
    template <std::invocable<const AppTheme&> Function>
    ThemeColour(Function function) : look_(std::move(function)) {}

    QColor in(const AppTheme& theme) const { return look_(theme); }

  private:
    std::function<QColor(const AppTheme&)> look_;
};

/// A text style that follows the theme: `{.size = 13, .weight = TextWeight::bold, .colour =
/// &SurfaceTheme::inkMuted}`.
struct TextRole {
    int size = 14;
    TextWeight weight = TextWeight::regular;
    ThemeColour colour = &SurfaceTheme::ink;
    bool tabular = false;
    double lineHeight = 1.5;
    double letterSpacing = 0;

    TextStyle in(const AppTheme& theme) const {
        return {size, weight, colour.in(theme), lineHeight, letterSpacing, tabular};
    }
};

}  // namespace zeq
