#pragma once

#include <QtGlobal>
#include <compare>
#include <optional>

namespace zeq {

/// A whole number of one unit. Units don't mix: a sum of tugriks and hundredths doesn't compile.
template <class Unit>
struct Figure {
    qint64 value = 0;

    constexpr Figure() = default;
    constexpr explicit Figure(qint64 value) : value(value) {}

    constexpr auto operator<=>(const Figure&) const = default;
    constexpr Figure operator-() const { return Figure(-value); }
    constexpr Figure& operator+=(Figure other) { return value += other.value, *this; }
    constexpr Figure& operator-=(Figure other) { return value -= other.value, *this; }
    friend constexpr Figure operator+(Figure a, Figure b) { return Figure(a.value + b.value); }
    friend constexpr Figure operator-(Figure a, Figure b) { return Figure(a.value - b.value); }
    constexpr bool isZero() const { return value == 0; }
};

/// Money of sales, prices, tenders and the drawer.
using Tugriks = Figure<struct TugrikUnit>;
/// Money of the tax service: 1 ₮ is 100.
using Hundredths = Figure<struct HundredthUnit>;
/// Quantity of sale lines, carts and papers: one piece is 1000.
using Thousandths = Figure<struct ThousandthUnit>;
/// Quantity of stock tables and of the server: one piece is 1 000 000.
using Millionths = Figure<struct MillionthUnit>;
/// Rate of discounts and charges: 1 % is 100.
using BasisPoints = Figure<struct BasisPointUnit>;

enum class Rounding { halfAwayFromZero, floor, towardZero };

/// a × b ÷ c with the product taken in 128 bits. None: c is 0 or the result passes 64 bits.
std::optional<qint64> multiplyDivide(qint64 a, qint64 b, qint64 c,
                                     Rounding rounding = Rounding::halfAwayFromZero);

std::optional<qint64> checkedAdd(qint64 a, qint64 b);

/// What `quantity` costs at `price` a piece.
std::optional<Tugriks> priceOf(Tugriks price, Thousandths quantity);
std::optional<Tugriks> shareOf(Tugriks amount, BasisPoints rate);

/// Rounds toward minus infinity: −1 millionth is −1 thousandth.
Thousandths toThousandths(Millionths quantity);
/// None: the quantity has no place in 64 bits of millionths.
std::optional<Millionths> toMillionths(Thousandths quantity);

}  // namespace zeq
