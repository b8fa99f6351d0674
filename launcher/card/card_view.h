#pragma once

#include <QList>
#include <QRectF>
#include <QString>
#include <optional>

namespace zeq::cardwin {

/// The tile above the title.
enum class Mark { logo, success, error, warning };
enum class Kind { secondary, primary, danger };

struct Button {
    int id = 0;
    QString label;
    Kind kind = Kind::secondary;
    bool operator==(const Button&) const = default;
};

/// An on/off switch.
struct Check {
    QString label;
    bool on = false;
    bool operator==(const Check&) const = default;
};

/// What the card shows.
struct View {
    Mark mark = Mark::logo;
    QString title;
    QString line;
    /// A switch takes the bar's place.
    std::optional<Check> check;
    bool bar = false;
    QString barLabel;
    int percent = 0;
    bool barFailed = false;
    /// Enter presses the last one.
    QList<Button> buttons;
    bool operator==(const View&) const = default;
};

/// Where things stand in the window, in logical pixels. The card lies inside; its shadows need the margins.
struct Zones {
    static constexpr QSizeF window{444, 456};
    static constexpr QRectF card{32, 24, 380, 380};

    /// For the mark and the texts.
    QRectF body;
    /// For the bar or the switch; null: neither.
    QRectF band;
    QList<QRectF> buttons;
};
Zones layoutZones(const View& view);

}  // namespace zeq::cardwin
