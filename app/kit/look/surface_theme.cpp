/*
 * Holds the colours and shadows of the light and the dark look, and hands them out by reference.
 * Each look has two parts: a SurfaceTheme, built when surfaceTheme is first called, and the
 * AppColors, built as the program starts. Two helpers derive fainter colours from them. The
 * references stay valid while the program runs, so callers may keep them.
 */
#include "app/kit/look/surface_theme.h"

namespace zeq {

namespace {

// QColor takes no alpha from a plain number and makes it opaque, so alpha is set apart, from 0 to
// 255: 89 is about 35 percent.
QColor colour(QRgb rgb, int alpha = 255) {
    QColor result(rgb);
    result.setAlpha(alpha);
    return result;
}

// Members must be named in the order in which the struct declares them, or this doesn't compile.
// Those that aren't named, such as `onAccent` and the glows, keep the defaults from the header in
// both sets. In a shadow, the numbers after the colour are the way down and the blur.
SurfaceTheme lightSet() {
    return {
        .canvasTop = colour(0xE8E6F1),
        .canvasBottom = colour(0xDCD9E9),
        .card = colour(0xFAF9FD),
        .panel = colour(0xF1EFF8),
        .well = colour(0xE9E6F3),
        .ink = colour(0x26223A),
        .inkMuted = colour(0x6E6987),
        .accent = colour(0x7B6BF4),
        .accentBright = colour(0x8D7FF8),
        .accentDeep = colour(0x4E42A8),
        .accentTint = colour(0xE7E3FD),
        .accentWash = colour(0xF2F0FE),
        .outline = colour(0xD6D2E6),
        .scrim = colour(0x26223A, 89),
        .accentLine = colour(0xC9C1F5),
        .accentLineSoft = colour(0xDCD6F8),
        .toneBlue = {colour(0xDDEBFA), colour(0x3A6AA1)},
        .toneOrange = {colour(0xFBE6D9), colour(0x9C562F)},
        .toneGreen = {colour(0xDDF2E8), colour(0x2B7759)},
        .tonePink = {colour(0xF8E0EA), colour(0xA54470)},
        .toneViolet = {colour(0xE9E4F7), colour(0x6A55B8)},
        .toneTeal = {colour(0xE2EEF0), colour(0x2F7480)},
        .warningTone = {colour(0xFCEFD9), colour(0x995E0D), colour(0xE9A23B)},
        .dangerTone = {colour(0xFBE2E2), colour(0xB0363B), colour(0xDB5A5E)},
        .warmWash = colour(0xFBEDE4),
        .warmTint = colour(0xF3DFD2),
        .warmInk = colour(0x8A6552),
        .warmAccent = colour(0x9A3F2C),
        .shadowRaised = {{colour(0x281E6B, 20), 8, 24}, {colour(0x281E6B, 15), 1, 3}},
        .shadowCard = {{colour(0x281E6B, 18), 3, 10}, {colour(0x281E6B, 10), 1, 1}},
        .shadowAccentLarge = {{colour(0x4E42A8, 56), 6, 22}},
        .shadowAccent = {{colour(0x4E42A8, 51), 4, 12}},
        .shadowOnAccent = {{colour(0x000000, 51), 4, 12}},
        .shadowOverlay = {{colour(0x160F45, 64), 24, 60}, {colour(0x281E6B, 20), 2, 6}},
    };
}

// The shadows have the same offsets and blurs as in the light set, and only their colours differ:
// black, and far denser, as with `shadowRaised` at alpha 102 instead of 20. Here `accentBright` is
// darker than `accent`, the reverse of the light set.
SurfaceTheme darkSet() {
    return {
        .canvasTop = colour(0x1B1A24),
        .canvasBottom = colour(0x13121A),
        .card = colour(0x2A2837),
        .panel = colour(0x22202D),
        .well = colour(0x1A1923),
        .ink = colour(0xEEECF6),
        .inkMuted = colour(0xA9A4BF),
        .accent = colour(0xA497FF),
        .accentBright = colour(0x7060EB),
        .accentDeep = colour(0x4636BE),
        .accentTint = colour(0x353057),
        .accentWash = colour(0x2E2A47),
        .outline = colour(0x45425A),
        .scrim = colour(0x05040A, 153),
        .accentLine = colour(0x4A4380),
        .accentLineSoft = colour(0x38335F),
        .toneBlue = {colour(0x1E2C3D), colour(0x8DB8EA)},
        .toneOrange = {colour(0x3A2A20), colour(0xEDA982)},
        .toneGreen = {colour(0x1B3229), colour(0x7FD1AE)},
        .tonePink = {colour(0x3A2230), colour(0xEC9ABE)},
        .toneViolet = {colour(0x2C2742), colour(0xB7A8F0)},
        .toneTeal = {colour(0x1C3034), colour(0x86C9D3)},
        .warningTone = {colour(0x3A2E17), colour(0xF0C27C), colour(0xD99530)},
        .dangerTone = {colour(0x3D2023), colour(0xFF9A9D), colour(0xD2575B)},
        .warmWash = colour(0x3A2A22),
        .warmTint = colour(0x2F221B),
        .warmInk = colour(0xC9A794),
        .warmAccent = colour(0xF1A08C),
        .shadowRaised = {{colour(0x000000, 102), 8, 24}, {colour(0x000000, 64), 1, 3}},
        .shadowCard = {{colour(0x000000, 77), 3, 10}, {colour(0x000000, 51), 1, 1}},
        .shadowAccentLarge = {{colour(0x000000, 140), 6, 22}},
        .shadowAccent = {{colour(0x000000, 115), 4, 12}},
        .shadowOnAccent = {{colour(0x000000, 89), 4, 12}},
        .shadowOverlay = {{colour(0x000000, 166), 24, 60}, {colour(0x000000, 89), 2, 6}},
    };
}

// Made during the program's start, so static initialisers in other files can't count on appColors.
// `accentText` and `accentStrong` are equal here but differ in the dark set, so one can't stand in
// for the other.
const AppColors lightColours{
    .mutedText = colour(0x5F5D6E),
    .hairline = colour(0xCDCBD7),
    .accentSoft = colour(0xD9D8F3),
    .accentText = colour(0x4E42A8),
    .dangerSoft = colour(0xF3E3E2),
    .fieldOutline = colour(0x7D7B90),
    .accentStrong = colour(0x4E42A8),
    .surface = colour(0xFAF9FC),
    .warningText = colour(0x7A4F0E),
    .warningSoft = colour(0xF5E6C6),
    .successText = colour(0x0B7A5C),
    .successSoft = colour(0xE6F5EF),
};

const AppColors darkColours{
    .mutedText = colour(0xA8AAB1),
    .hairline = colour(0x3F4046),
    .accentSoft = colour(0x2F2C47),
    .accentText = colour(0xC2B9FF),
    .dangerSoft = colour(0x3B2220),
    .fieldOutline = colour(0x787A82),
    .accentStrong = colour(0xA99CFF),
    .surface = colour(0x303136),
    .warningText = colour(0xF0C872),
    .warningSoft = colour(0x3A2F18),
    .successText = colour(0x6FD3AB),
    .successSoft = colour(0x15302A),
};

}  // namespace

const SurfaceTheme& surfaceTheme(bool dark) {
    // The first call builds both sets, whichever is asked for, and later calls return the same
    // objects. Pointers to their shadow lists therefore stay good and compare equal.
    static const SurfaceTheme light = lightSet();
    static const SurfaceTheme darkOne = darkSet();
    return dark ? darkOne : light;
}

const AppColors& appColors(bool dark) {
    return dark ? darkColours : lightColours;
}

// Multiplies the alpha that the colour already has, so calls add up: 0.6 and then 0.5 leave 0.3.
// The caller's colour stays as it was, since this works on a copy.
QColor withOpacity(QColor colour, double opacity) {
    colour.setAlphaF(static_cast<float>(colour.alphaF() * opacity));
    return colour;
}

// Stays translucent, so the result on screen depends on the ground below it.
QColor fadedThemeColor(const SurfaceTheme& theme) {
    return withOpacity(theme.inkMuted, 0.6);
}

}  // namespace zeq
