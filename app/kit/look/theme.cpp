/*
 * Puts together the complete light and dark themes and decides which of them shows. Both setters
 * of Theme go through `change`, which tells the watchers only if the brightness or the choice came
 * out different.
 */
#include "app/kit/look/theme.h"

namespace zeq {

AppTheme buildAppTheme(bool dark) {
    const QColor text(dark ? 0xEDEDEE : 0x2B2A38);
    const AppColors& colours = appColors(dark);
    return {
        .dark = dark,
        .surface = surfaceTheme(dark),
        .colours = colours,
        .type =
            {
                .display = {32, TextWeight::bold, text},
                .headline = {24, TextWeight::strong, text},
                .title = {16, TextWeight::bold, text},
                .body = {14, TextWeight::regular, text},
                .note = {14, TextWeight::regular, colours.mutedText},
                .label = {14, TextWeight::bold, text},
            },
        .error = QColor(dark ? 0xFF8A80 : 0xB42318),
        .accentGround = dark ? surfaceTheme(dark).accentBright : surfaceTheme(dark).accent,
        .wellLine = withOpacity(colours.fieldOutline, 0.35),
    };
}

const AppTheme& Theme::now() const {
    // Both are built once, so switching only changes which reference is returned. Callers should
    // ask again after a change.
    static const AppTheme light = buildAppTheme(false);
    static const AppTheme dark = buildAppTheme(true);
    return isDark() ? dark : light;
}

void Theme::choose(ThemeModeChoice choice) {
    change([&] { choice_ = choice; });
}

void Theme::setPlatformDark(bool dark) {
    change([&] { platformDark_ = dark; });
}

bool Theme::isDark() const {
    return choice_ == ThemeModeChoice::system ? platformDark_ : choice_ == ThemeModeChoice::dark;
}

template <class Change>
void Theme::change(Change change) {
    // Going from `system` on a dark platform to `dark` keeps the colours but is told. A platform
    // change while the choice is `light` is stored silently.
    const auto before = std::pair(isDark(), choice_);
    change();
    // The choice shows, too, where the colours stay.
    if (std::pair(isDark(), choice_) != before) tellChanged();
}

}  // namespace zeq
