#pragma once

#include <QDate>
#include <QRegularExpression>
#include <QString>
#include <optional>

#include "app/core/clock.h"
#include "app/core/literals.h"
#include "app/core/values.h"

namespace zeq {

/// "1 234 567 ₮": the one money text of screens.
QString formatMoney(Tugriks amount);
/// The digits in groups of three, parted by blanks: "-25 000".
QString groupedDigits(qint64 value);

/// "1.5": no grouping, no zeros at the end.
QString formatThousandths(Thousandths quantity);
QString formatMillionths(Millionths quantity);
/// "+500 ₮", "-500 ₮", "0 ₮".
QString changeText(Tugriks change);
/// "+1.5", "-2", "0".
QString changeText(Thousandths change);
/// "12.5" for 1250.
QString formatPercent(BasisPoints rate);

/// Takes up to 12 whole digits and 6 decimals, with a sign and blanks around them.
std::optional<Millionths> parseDecimalMillionths(const QString& text);

/// "2026-12-31", the form of every stored day. None: not such a text, or no such day.
QString dayText(QDate day);
std::optional<QDate> parseDay(const QString& text);
/// "09:05", the time of day in Ulaanbaatar.
QString clockText(Instant moment);

/// Whether the whole text has the form. A line feed at its end is part of the text, unlike with "$".
bool matchesWhole(const QRegularExpression& form, const QString& text);

/// The first `length` characters, counted in UTF-16 units; never half a character.
QString truncated(const QString& text, int length);
/// The first `count` characters, however many units each takes.
QString firstCharacters(const QString& text, int count);

}  // namespace zeq
