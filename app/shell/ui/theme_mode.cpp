/*
 * Turns a theme choice into its word and back; both directions end in light, so "Dark" with a
 * capital reads as light.
 */
#include "app/shell/ui/theme_mode.h"

#include "app/core/literals.h"

namespace zeq {

ThemeModeChoice themeModeNamed(const QString& name) {
    if (name == u"dark") return ThemeModeChoice::dark;
    return name == u"system" ? ThemeModeChoice::system : ThemeModeChoice::light;
}

QString nameOf(ThemeModeChoice mode) {
    if (mode == ThemeModeChoice::dark) return u"dark"_s;
    return mode == ThemeModeChoice::system ? u"system"_s : u"light"_s;
}

}  // namespace zeq
