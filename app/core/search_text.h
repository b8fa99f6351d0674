#pragma once

#include <QString>
#include <compare>
#include <string_view>

namespace zeq {

/// Without the blanks around it, in small letters: how codes and names are compared and searched.
QString normalizedText(const QString& text);

/// The one order of names: as in the Mongolian alphabet, with Ё behind Е, Ө behind О and Ү behind У, whatever
/// the letters' case. Only equal texts are equivalent.
std::strong_ordering compareNames(QStringView first, QStringView second);
/// The same for UTF-8.
std::strong_ordering compareNames(std::string_view first, std::string_view second);

inline constexpr auto nameIsBefore = [](const QString& first, const QString& second) {
    return compareNames(first, second) < 0;
};

}  // namespace zeq
