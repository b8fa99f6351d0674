/*
 * Reads the server's report JSON into a ReportAnswer and gives access to its values.
 * parseReportAnswer goes through the lists of rows, rowOf gathers each row's attributes, measures
 * and quantities, and measureOf reads single figures. The small readers at the top treat a missing
 * member as an empty value, so most gaps pass quietly; an answer without a report, or a count that
 * isn't a whole number, throws. The remaining functions word the notice about missing tills and
 * read decimal texts.
 */
#include "app/reports/report_answer.h"

#include "app/core/day_text.h"
#include "app/core/since_text.h"
#include "app/core/text.h"
#include "app/server/api_failure.h"

namespace zeq {

namespace {

// Never fails: a missing key, or an object that isn't one, gives a shared null. That is why calls
// can be nested without checks. The result refers into `object`, which must stay alive while it is
// used.
const Json& memberOf(const Json& object, const char* key) {
    static const Json none;
    const auto found = object.is_object() ? object.find(key) : object.end();
    return found == object.end() ? none : *found;
}

QString textOf(const Json& object, const char* key) {
    const Json& text = memberOf(object, key);
    return text.is_string() ? text.get<QString>() : QString();
}

std::optional<Instant> timeOf(const Json& object, const char* key) {
    return parseIso(textOf(object, key));
}

/// Null for what isn't a list.
std::vector<const Json*> objectsOf(const Json& list) {
    // The pointers lead into `list` and are good only as long as it lives unchanged. Entries that
    // aren't objects are left out.
    std::vector<const Json*> objects;
    if (!list.is_array()) return objects;
    for (const Json& each : list) {
        if (each.is_object()) objects.push_back(&each);
    }
    return objects;
}

// Takes the amount as it stands, so only an exponent of 0, or none, is accepted. An amount of 500
// with exponent 2 gives nothing here, since 500 would not be its whole value.
std::optional<qint64> wholeOf(const Json& money) {
    const Json &amount = memberOf(money, "amount"), &exponent = memberOf(money, "exponent");
    if (!amount.is_number_integer() || (!exponent.is_null() && exponent != 0)) return {};
    return amount.get<qint64>();
}

// Stricter than the other readers: absent is fine, but a count of another kind throws with its
// key, because a figure silently dropped would look like one the server never sent.
std::optional<qint64> countOf(const Json& measure, const char* key) {
    const Json& count = memberOf(measure, key);
    if (count.is_null()) return {};
    if (!count.is_number_integer()) throw malformedResponseError(QLatin1StringView(key));
    return count.get<qint64>();
}

ReportMeasure measureOf(const Json& json) {
    const Json &money = memberOf(json, "amount"), &partial = memberOf(json, "partial"),
               &seen = memberOf(partial, "observed_amount");
    ReportMeasure measure{.key = textOf(json, "key"),
                          .whole = wholeOf(money),
                          .amount = moneyFrom(money),
                          .observedWhole = wholeOf(seen),
                          .observedAmount = moneyFrom(seen),
                          .observedThrough = timeOf(memberOf(json, "coverage"), "observed_through")};
    // Money comes first and a count only fills the gap. The observed figures, which come from the
    // partial part, follow the same rule but are kept apart from the full ones.
    if (!measure.whole) measure.whole = countOf(json, "count");
    if (!measure.observedWhole) measure.observedWhole = countOf(partial, "observed_count");
    return measure;
}

// Keeps a decimal as text, so no digits are lost to floating point. A JSON number is accepted only
// if it is whole.
std::optional<QString> decimalOf(const Json& object, const char* key) {
    const Json& value = memberOf(object, key);
    if (value.is_string()) return value.get<QString>();
    return value.is_number_integer() ? std::optional(QString::number(value.get<qint64>())) : std::nullopt;
}

/// Attributes and scopes: texts under their names, whatever the server wrote there.
void addAttributes(QMap<QString, QString>& attributes, const Json& object) {
    if (!object.is_object()) return;
    for (const auto& [key, value] : object.items()) {
        if (value.is_null()) continue;
        attributes[QString::fromStdString(key)] = value.is_string() ? value.get<QString>() : jsonText(value);
    }
}

// Gathers the parts that different reports put in different places. Where a name comes twice, the
// later one wins: scope over attrs, and the row's own members over both.
ReportRow rowOf(const Json& json) {
    ReportRow row{.key = textOf(json, "key"), .label = textOf(json, "label")};
    addAttributes(row.attributes, memberOf(json, "attrs"));
    addAttributes(row.attributes, memberOf(json, "scope"));
    // Payment methods, e-receipt states and tills have members of their own.
    for (const char* own : {"method_id", "display_name", "kind", "state", "status", "last_push_at",
                            "drained_at", "last_seen_at"}) {
        if (const auto text = decimalOf(json, own)) row.attributes[QLatin1StringView(own)] = *text;
    }
    const auto add = [&row](const Json& each) {
        const ReportMeasure measure = measureOf(each);
        // A measure without a key couldn't be looked up, so it is dropped.
        if (!measure.key.isEmpty()) row.measures[measure.key] = measure;
    };
    for (const char* list : {"measures", "tallies", "amounts"}) {
        for (const Json* each : objectsOf(memberOf(json, list)))
            add(*each);
    }
    if (const Json& attempts = memberOf(json, "attempts"); attempts.is_object()) {
        // Stored under the fixed name "attempts", whatever key it has inside; the payments table
        // reads its count by that name.
        row.measures[u"attempts"_s] = measureOf(attempts);
    }
    for (const Json* each : objectsOf(memberOf(json, "quantities"))) {
        const QString key = textOf(*each, "key");
        if (!key.isEmpty())
            row.quantities[key] = {key, decimalOf(*each, "value"),
                                   decimalOf(memberOf(*each, "partial"), "observed_value")};
    }
    row.periodStart = timeOf(memberOf(json, "period"), "from");
    return row;
}

ReportCoverage coverageOf(const Json& json) {
    ReportCoverage coverage{.asOf = timeOf(json, "as_of"), .reason = textOf(json, "reason")};
    for (const Json* till : objectsOf(memberOf(json, "missing")))
        coverage.missing.push_back({textOf(*till, "display_name"), timeOf(*till, "since")});
    return coverage;
}

}  // namespace

// Null when the row has no such measure. The pointer leads into the row itself and must not be
// kept beyond it.
const ReportMeasure* ReportRow::measure(const QString& key) const {
    const auto found = measures.find(key);
    return found == measures.end() ? nullptr : &*found;
}

std::optional<qint64> ReportRow::value(const QString& key) const {
    const ReportMeasure* found = measure(key);
    return found ? found->value() : std::nullopt;
}

std::optional<Hundredths> ReportRow::hundredths(const QString& key) const {
    const ReportMeasure* found = measure(key);
    return found ? found->hundredths() : std::nullopt;
}

// Prefers the full value and falls back on the observed one. A missing key gives an empty
// quantity, and so no value.
std::optional<Thousandths> ReportRow::quantity(const QString& key) const {
    const ReportQuantity found = quantities.value(key);
    const auto& text = found.value ? found.value : found.observed;
    return text ? parseDecimalToThousandths(*text) : std::nullopt;
}

ReportAnswer parseReportAnswer(const Json& answer) {
    const Json& report = memberOf(answer, "report");
    if (!report.is_object()) throw ApiFailure(ApiFailureKind::server, {.code = u"unreadable_report"_s});
    ReportAnswer read{.coverage = coverageOf(memberOf(report, "coverage")),
                      .nextCursor = textOf(report, "next_cursor")};
    // Reports name their list of rows differently; whatever is present goes into one list, in this
    // order.
    for (const char* list : {"rows", "methods", "submissions", "devices", "branches"}) {
        for (const Json* row : objectsOf(memberOf(report, list)))
            read.rows.push_back(rowOf(*row));
    }
    // If both are present, "consolidated" replaces "totals", because it is read last.
    for (const char* total : {"totals", "consolidated"}) {
        if (const Json& json = memberOf(report, total); json.is_object()) {
            read.totals = rowOf(json);
            if (read.totals.key.isEmpty()) read.totals.key = u"totals"_s;
        }
    }
    return read;
}

// Empty when no till is missing. One or two tills are named, more are only counted, and the time
// since when is added for a single till alone.
QString missingTillsNotice(const ReportCoverage& coverage) {
    const auto& missing = coverage.missing;
    if (missing.empty()) return {};
    if (missing.size() > 2) return QString::number(missing.size()) + u" касс ороогүй"_s;
    QStringList names;
    for (const MissingTill& till : missing)
        names.push_back(till.name.isEmpty() ? u"Касс"_s : till.name);
    QString notice = names.join(u", "_s) + u" ороогүй"_s;
    if (missing.size() == 1 && missing.front().since) {
        const Instant since = *missing.front().since;
        const QDate day = businessDay(since);
        // "Today" is the day of the report, or the present day if the report doesn't say. On that
        // day the clock time is given, otherwise the date.
        const bool isToday = day == businessDay(coverage.asOf.value_or(now()));
        notice += u" · "_s + (isToday ? sinceClock(since) : sinceDay(day)) + u" хойш"_s;
    }
    return notice;
}

// Accepts an optional minus, digits, and a point with digits behind it. Texts such as "+3", ".5"
// or "1," give nothing.
std::optional<Thousandths> parseDecimalToThousandths(const QString& text) {
    static const QRegularExpression form(u"(-?)([0-9]+)(?:\\.([0-9]+))?"_s);
    if (!matchesWhole(form, text)) return {};
    const QRegularExpressionMatch match = form.match(text);
    // Filled up or cut to four places, one more than is kept, because the fourth alone decides the
    // rounding. "2.5" gives 5000 and "1.23456" gives 2345.
    const QString decimals = match.captured(3).leftJustified(4, u'0', true);
    bool fits = false;
    const qint64 tenThousandths = (match.captured(2) + decimals).toLongLong(&fits);
    if (!fits) return {};
    // Adding 5 before dividing rounds halves up: 1.2345 becomes 12345, then 12350 / 10 = 1235. The
    // sign is put back afterwards, so -1.2345 gives -1235, the same distance from zero.
    const Thousandths value((tenThousandths + 5) / 10);
    return match.captured(1).isEmpty() ? value : -value;
}

}  // namespace zeq
