/*
 * Builds the cells of list columns and three ready-made columns: times, in-use states and money. A
 * blank text becomes a plain dash on its way into a cell, and cellPlainText turns that dash back
 * into an empty string, so searches, filters and sorting treat the row as having no text. The
 * column factories here derive the cell from a row function with mapped().
 */
#include "app/kit/tables/list_column.h"

#include "app/core/date_range.h"
#include "app/core/text.h"

namespace zeq {

// toneTextCell writes it and isDashCell recognises it, so both must use this one constant.
static const QString dash = u"—"_s;

TextCell toneTextCell(const std::optional<QString>& text, Tone tone) {
    if (!text || text->trimmed().isEmpty()) return {.text = dash, .tone = Tone::plain};
    return {.text = *text, .tone = tone};
}

TextCell badgeCell(const QString& text, Tone tone) {
    return {.text = text, .tone = tone, .badge = true};
}

TextCell activeCell(bool active) {
    return active ? badgeCell(u"Идэвхтэй"_s, Tone::good) : badgeCell(u"Идэвхгүй"_s, Tone::plain);
}

bool isDashCell(const TextCell& cell) {
    return !cell.badge && cell.text == dash;
}

QString cellPlainText(const TextCell& cell) {
    return isDashCell(cell) ? QString() : cell.text;
}

FilterKind ListColumn::filterKind() const {
    return filter.value_or(isNumeric() ? FilterKind::number : FilterKind::text);
}

QString ListColumn::plainText(const void* row) const {
    return cell && !action ? cellPlainText(cell(row)) : QString();
}

ListColumn ListColumn::date(RowFunction<std::optional<Instant>> time, const QString& label,
                            const QString& key) {
    ListColumn column{.key = key, .label = label, .filter = FilterKind::date, .time = time};
    column.cell = time.mapped<TextCell>([](const std::optional<Instant>& moment) {
        return toneTextCell(moment ? std::optional(formatSlashDateTime(*moment)) : std::nullopt);
    });
    return column;
}

ListColumn ListColumn::active(const RowFunction<bool>& isActive, std::optional<int> giveWay) {
    ListColumn column{.key = u"state"_s, .label = u"Төлөв"_s, .filter = FilterKind::list, .giveWay = giveWay};
    column.cell = isActive.mapped<TextCell>(activeCell);
    // The option values are the very texts that the cells show, because a list filter without
    // `values` compares the chosen value with plainText().
    for (const bool state : {true, false})
        column.options.push_back({.value = activeCell(state).text, .label = activeCell(state).text});
    return column;
}

ListColumn ListColumn::money(ListColumn column, const RowFunction<std::optional<Tugriks>>& amount) {
    column.cell = amount.mapped<TextCell>([](const std::optional<Tugriks>& money) {
        return money ? toneTextCell(formatMoney(*money), *money < Tugriks() ? Tone::problem : Tone::none)
                     : toneTextCell({});
    });
    // A missing amount gives no figure rather than 0, so the row fails number filters and sorts
    // last.
    column.number = amount.mapped<std::optional<double>>([](const std::optional<Tugriks>& money) {
        return money ? std::optional(double(money->value)) : std::nullopt;
    });
    // The figure may have a fraction, as an average does, and is rounded to a whole amount: 1250.6
    // becomes 1251.
    column.totalText = [](double sum) { return formatMoney(Tugriks(qRound64(sum))); };
    return column;
}

}  // namespace zeq
