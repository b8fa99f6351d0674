#pragma once

#include <QColor>
#include <QPointF>
#include <array>
#include <vector>

class QWidget;

namespace zeq {

struct TonePair {
    QColor background;
    QColor foreground;
    bool operator==(const TonePair&) const = default;
};

struct StatusTone {
    QColor wash;
    QColor ink;
    QColor solid;
    bool operator==(const StatusTone&) const = default;
};

struct Shadow {
    QColor colour;
    double down = 0;
    double blur = 0;
    bool operator==(const Shadow&) const = default;
};
using Shadows = std::vector<Shadow>;

/// The colours and shadows of surfaces, text, accents and tones. Two sets exist; a theme carries one.
struct SurfaceTheme {
    QColor canvasTop, canvasBottom;
    QColor card, panel, well;
    QColor ink, inkMuted;
    QColor accent, accentBright, accentDeep, accentTint, accentWash;
    QColor outline, scrim;
    QColor accentLine, accentLineSoft;
    TonePair toneBlue, toneOrange, toneGreen, tonePink, toneViolet, toneTeal;
    StatusTone warningTone, dangerTone;
    QColor warmWash, warmTint, warmInk, warmAccent;
    Shadows shadowRaised, shadowCard, shadowAccentLarge, shadowAccent, shadowOnAccent, shadowOverlay;

    QColor onAccent = QColor(0xFFFFFF);
    QColor dangerSolid = QColor(0xD23F49), onDanger = QColor(0xFFFFFF);
    QColor warningSolid = QColor(0xF4B04A), onWarning = QColor(0x4A2E00);
    QColor successSolid = QColor(0x2FA36B), onSuccess = QColor(0xFFFFFF);
    Shadows glowDanger = {{QColor(0xD2, 0x3F, 0x49, 77), 2, 8}};
    Shadows glowWarning = {{QColor(0xF4, 0xB0, 0x4A, 77), 2, 8}};

    /// Letter avatars, tags and chart series pick theirs by key.
    std::array<TonePair, 6> tones() const {
        return {toneBlue, toneOrange, toneGreen, tonePink, toneViolet, toneTeal};
    }
    bool operator==(const SurfaceTheme&) const = default;
};

/// The colours of text and states in forms, banners and pills.
struct AppColors {
    QColor mutedText, hairline, accentSoft, accentText, dangerSoft, fieldOutline, accentStrong, surface;
    QColor warningText, warningSoft, successText, successSoft;
    bool operator==(const AppColors&) const = default;
};

const SurfaceTheme& surfaceTheme(bool dark);
const AppColors& appColors(bool dark);

QColor withOpacity(QColor colour, double opacity);
/// Disabled text and icons.
QColor fadedThemeColor(const SurfaceTheme& theme);

}  // namespace zeq
