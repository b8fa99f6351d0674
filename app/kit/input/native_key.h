#pragma once

#include <QKeyEvent>

#include "app/core/clock.h"

namespace zeq {

/// When the key was pressed, by a clock of the system's own: a busy window hears of keys late and of all at
/// once. Ask once for each press.
milliseconds keyTime(const QKeyEvent& press);

/// Longer than that no press waits: one of the clocks was set.
constexpr milliseconds longestWait = 5s;

/// How long the press lay there before a busy window heard of it. `scale`: the system's pixels in one of Qt's
/// in that window. Ask once for each press.
milliseconds waitOf(const QMouseEvent& press, double scale);

/// The key's place on the keyboard, as PCs have always numbered them: "1" is 2.
quint32 keyPlace(const QKeyEvent& press);

/// What stands at the key's place on American keyboards; null: neither letter, digit, "-", ",", "." nor "*".
/// With Windows' Mongolian layout the digits' keys write №-"₮:._,%?.
QChar latinKey(const QKeyEvent& press);

}  // namespace zeq
