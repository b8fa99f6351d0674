/*
 * Orders names by a table of places instead of by code point. Both compareNames() go through one
 * template, which reads a character from each side with the next() for its encoding and stops at
 * the first two places that differ. The table is built at the first comparison and only read
 * afterwards.
 */
#include "app/core/search_text.h"

#include <array>

namespace zeq {

namespace {

constexpr char32_t lettersEnd = 0x500;

/// By character, up to the last Cyrillic letter: two places for each, so that another one fits behind it.
std::array<char16_t, lettersEnd> makePlaces() {
    std::array<char16_t, lettersEnd> places{};
    for (char32_t character = 0; character < lettersEnd; ++character)
        places[character] = char16_t(2 * QChar::toLower(character));
    const std::pair<char16_t, char16_t> behind[] = {{u'ё', u'е'}, {u'ө', u'о'}, {u'ү', u'у'}};
    for (const auto& [letter, before] : behind) {
        // "е" is 1077 and gets 2154, so "ё" gets 2155 and "ж", 1078, follows with 2156.
        places[letter] = char16_t(2 * before + 1);
        places[QChar::toUpper(letter)] = places[letter];
    }
    return places;
}

char32_t placeOf(char32_t character) {
    static const auto places = makePlaces();
    return character < lettersEnd ? places[character] : 2 * character;
}

char32_t next(QStringView text, qsizetype& at) {
    return text[at++].unicode();
}

/// Broken bytes stand for themselves.
char32_t next(std::string_view text, size_t& at) {
    // Past the end it reads 0, so a sequence that is cut off is still decoded. `at` may then lie
    // beyond the size, which is why compare() asks for less and not for unequal.
    const auto byte = [&](size_t place) { return place < text.size() ? char32_t(uchar(text[place])) : 0; };
    const char32_t lead = byte(at);
    const int length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    // "ё" is D1 91: 0xD1 & 0x1F is 0x11, and 0x11 << 6 | 0x11 is 0x451.
    char32_t character = length == 1 ? lead : lead & (0x7F >> length);
    for (int i = 1; i < length; ++i)
        character = character << 6 | (byte(at + size_t(i)) & 0x3F);
    at += size_t(length);
    return character;
}

template <class Place, class Text>
std::strong_ordering compare(Text first, Text second) {
    const auto firstSize = Place(first.size()), secondSize = Place(second.size());
    Place a = 0, b = 0;
    while (a < firstSize && b < secondSize) {
        const auto order = placeOf(next(first, a)) <=> placeOf(next(second, b));
        if (order != 0) return order;
    }
    // The shorter one first.
    if (a < firstSize) return std::strong_ordering::greater;
    if (b < secondSize) return std::strong_ordering::less;
    // Names that differ only in case have the same places. The plain comparison parts them, so
    // that only equal texts are equivalent.
    return first.compare(second) <=> 0;
}

}  // namespace

QString normalizedText(const QString& text) {
    return text.trimmed().toLower();
}

std::strong_ordering compareNames(QStringView first, QStringView second) {
    return compare<qsizetype>(first, second);
}

std::strong_ordering compareNames(std::string_view first, std::string_view second) {
    return compare<size_t>(first, second);
}

}  // namespace zeq
