#pragma once

#include <functional>

#include "app/sale/order.h"

namespace zeq {

/// A line with the part of it that the kitchen hasn't got.
struct UnsentLine {
    OrderLine line;
    Thousandths quantity;
    bool operator==(const UnsentLine&) const = default;

    /// What this part costs, before discounts and taxes on top.
    Tugriks amount() const;
};
std::vector<UnsentLine> unsentLines(const std::vector<OrderLine>& lines);

/// What went to the kitchen at one time.
struct SendRound {
    struct Entry {
        OrderLine line;
        Thousandths quantity;
        /// Empty: none.
        QString station;
        bool operator==(const Entry&) const = default;
    };
    /// None: what was sent before times were kept.
    std::optional<Instant> at;
    int number = 0;
    std::vector<Entry> entries;
    bool operator==(const SendRound&) const = default;

    /// "2-р илгээлт · 12:05"
    QString title() const;
    /// "Гал тогоо · Бар"
    QString stations() const;
};
/// The oldest first. `stationOf` tells for what no batch tells of.
std::vector<SendRound> sendRounds(const std::vector<OrderLine>& lines,
                                  const std::function<QString(const Product&)>& stationOf);

/// "Суусан 12:00 · 45 мин · Болд"; the name may be empty.
QString seatedSummary(Instant openedAt, Instant now, const QString& waiter);

}  // namespace zeq
