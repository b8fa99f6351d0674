#pragma once

#include <QMap>
#include <optional>
#include <vector>

#include "app/core/clock.h"
#include "app/core/json.h"
#include "app/core/values.h"

namespace zeq {

/// A figure of the server's: whole tugriks or a count, and the same in hundredths when it is money. What it
/// has only seen a part of comes as observed.
struct ReportMeasure {
    QString key;
    std::optional<qint64> whole = {};
    std::optional<Hundredths> amount = {};
    std::optional<qint64> observedWhole = {};
    std::optional<Hundredths> observedAmount = {};
    std::optional<Instant> observedThrough = {};

    std::optional<qint64> value() const { return whole ? whole : observedWhole; }
    std::optional<Hundredths> hundredths() const { return amount ? amount : observedAmount; }
    bool operator==(const ReportMeasure&) const = default;
};

/// A decimal text: "1.5".
struct ReportQuantity {
    QString key;
    std::optional<QString> value = {};
    std::optional<QString> observed = {};
    bool operator==(const ReportQuantity&) const = default;
};

/// A product, a cashier, a payment method, a day: whatever the report lists.
struct ReportRow {
    QString key;
    QString label;
    QMap<QString, QString> attributes;
    QMap<QString, ReportMeasure> measures;
    QMap<QString, ReportQuantity> quantities;
    /// Of a day's or an hour's row.
    std::optional<Instant> periodStart;

    /// Null: the server told none.
    const ReportMeasure* measure(const QString& key) const;
    /// None: no such measure, or one without a value.
    std::optional<qint64> value(const QString& key) const;
    std::optional<Hundredths> hundredths(const QString& key) const;
    /// None: no such quantity, or none that can be read.
    std::optional<Thousandths> quantity(const QString& key) const;
    QString attribute(const QString& key) const { return attributes.value(key); }
    bool operator==(const ReportRow&) const = default;
};

/// A till whose sales the server hasn't all got.
struct MissingTill {
    QString name;
    std::optional<Instant> since;
    bool operator==(const MissingTill&) const = default;
};

/// How far the server's figures reach.
struct ReportCoverage {
    std::optional<Instant> asOf;
    std::vector<MissingTill> missing;
    /// For people; empty: none.
    QString reason;
    bool operator==(const ReportCoverage&) const = default;
};

struct ReportAnswer {
    ReportCoverage coverage;
    std::vector<ReportRow> rows;
    ReportRow totals;
    /// Where a long list goes on; empty: nowhere.
    QString nextCursor = {};
    bool operator==(const ReportAnswer&) const = default;
};

/// Reads any of the server's reports, whatever it calls its rows. Throws for anything that isn't one.
ReportAnswer parseReportAnswer(const Json& answer);

/// "Касс 2, Касс 3 ороогүй"; empty: all tills are in.
QString missingTillsNotice(const ReportCoverage& coverage);
/// Rounds the fourth decimal half up. None: not a decimal.
std::optional<Thousandths> parseDecimalToThousandths(const QString& text);

}  // namespace zeq
