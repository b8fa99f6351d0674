#pragma once

#include <map>
#include <variant>

#include "app/catalog/product_list.h"
#include "app/inventory/stock.h"
#include "app/inventory/supplier.h"
#include "app/kit/rows/fact_row.h"
#include "app/members/loyalty.h"
#include "app/members/member.h"
#include "app/members/member_tier.h"
#include "app/reports/report_answers.h"
#include "app/reports/report_values.h"
#include "app/reports/till_sums.h"

namespace zeq {

/// What somebody has chosen on a report's tab.
struct ReportTab {
    DateRange days;
    /// In small letters.
    QString search = {};
    /// By the filter's key; none: all.
    QMap<QString, QString> choices = {};

    /// Whether one of the texts fits what is searched.
    bool finds(const QStringList& texts) const;
    bool operator==(const ReportTab&) const = default;
};

struct ReportMetrics {
    std::vector<ReportMetric> metrics;
    bool isCompact = false;
};

/// A few key figures in a strip.
struct ReportStrip {
    QString key;
    std::vector<FactRow> figures;
};

struct ReportChart {
    enum class Kind { bars, ring, columns };

    QString key;
    QString title;
    Kind kind = Kind::bars;
    ChartFormat format;
    std::vector<ChartValue> values = {};
    /// What the bars are shares of; none: the largest fills the width.
    std::optional<qint64> whole = {};
    /// Of `columns`.
    std::vector<ColumnChartBar> columns = {};
};

/// The banner with the one figure that counts.
struct ReportHeadline {
    QString key;
    QString title;
    QString value;
    std::vector<FactRow> lines = {};
    /// Given: a button prints this day's paper again; empty: there is no day.
    std::optional<QString> printsDay = {};
};

struct ReportTitle {
    QString text;
};
/// Why there is nothing to show.
struct ReportNote {
    QString text;
};

/// The statement of one closed day.
struct ReportStatement {
    struct Line {
        QString label;
        QString value;
        Tone tone = Tone::none;
    };
    QString key;
    QString title;
    QString subtitle;
    /// Beside the title; empty: none.
    ReportCell badge;
    std::vector<Line> lines;
    QString linesTitle;
    std::vector<Line> moreLines;
};

using ReportSection = std::variant<ReportTable, ReportMetrics, ReportStrip, ReportChart, ReportHeadline,
                                   ReportTitle, ReportNote, ReportStatement>;

/// Beside the rest on wide windows.
struct ReportSide {
    enum Place { above, below, hidden };
    ReportSection section;
    /// On tall ones.
    Place tallPlace = above;
};

struct ReportContent {
    /// Whose figures they are: "Бүх салбар", "Энэ касс".
    QString source = {};
    /// Why the server can't be asked; empty: it can.
    QString notice = {};
    std::vector<ReportSection> sections;
    std::vector<ReportSide> side = {};
};

/// What reports read of the till's lists. Copies share what is long.
struct ReportLists {
    ProductList products = {};
    std::vector<ProductCategory> categories = {};
    std::vector<Supplier> suppliers = {};
    Members members = {};
    std::vector<MemberTier> tiers = {};
    /// By member.
    std::map<QString, Tugriks> debts = {};
    std::optional<LoyaltyProgram> program = {};
    std::map<QString, qint64> points = {};
};

/// Everything that a tab is worked out from.
struct ReportInputs {
    const Host& host;
    ReportTab tab;
    std::vector<ReportRequest> requests = {};
    /// One for each request.
    std::vector<ReportReading> readings = {};
    /// This till's own; there are none while the server's figures show.
    std::map<SumTopic, std::vector<TillSum>> sums = {};
    StockLevelList stock = {};
    ReportLists lists = {};

    /// Null: the server hasn't answered.
    const ReportAnswer* answer(size_t request = 0) const;
    const std::vector<TillSum>& of(SumTopic topic) const;
};

/// Whether somebody asks for a branch that this till doesn't work for.
bool isOfOtherBranch(const Host& host, const ReportRequest& request);
/// Tells whose figures a report shows, and why when they are this till's alone.
QString sourceOf(const Host& host, const ReportRequest& request, const ReportReading& reading);
QString signInNotice(const ReportReading& reading);

}  // namespace zeq
