/*
 * Narrows, orders and describes the rows of a list by what a person chose for its columns.
 * ListFilterState keeps the choices by column key and tells its watchers when one changes.
 * applyListFilters turns the choices into tests through testOf and keeps the rows that pass all of
 * them; an empty test means that the column does not filter. choiceOptionsWithCounts runs the same
 * filtering without its own column, to count what each option would leave. The tests refer to the
 * columns they were made from, so they must not outlive them.
 */
#include "app/kit/tables/list_filter.h"

#include <QSet>

#include "app/core/literals.h"
#include "app/core/search_text.h"
#include "app/core/search_words.h"

namespace zeq {

namespace {

using Passes = std::function<bool(const void*)>;

Passes textTest(const ListColumn& column, const QString& typed) {
    const SearchWords words(typed);
    if (words.isEmpty()) return {};
    // `words` is copied, but `column` is held by reference. Where searchText gives none for a row,
    // the cell's text is searched after all.
    return [&column, words](const void* row) {
        std::optional<QString> text;
        if (column.searchText) text = column.searchText(row);
        return words.fit(text ? *text : column.plainText(row));
    };
}

Passes numberTest(const ListColumn& column, const NumberRule& rule) {
    if (!rule.counts()) return {};
    // counts() has just shown that the first value parses; the second may still be missing.
    const double first = *parseFilterNumber(rule.first);
    const std::optional<double> second = parseFilterNumber(rule.second);
    return [&column, first, second, comparison = rule.comparison](const void* row) {
        const std::optional<double> value = column.number ? column.number(row) : std::nullopt;
        // A row without a figure passes no number rule, not even "less".
        if (!value) return false;
        switch (comparison) {
            case NumberOperator::equal:
                return *value == first;
            case NumberOperator::less:
                return *value < first;
            case NumberOperator::more:
                return *value > first;
            case NumberOperator::between:
                break;
        }
        // "Between" with only a first value is a lower bound. The two may be typed in either
        // order: 10 and 5 let 7 pass, since the bounds become 5 and 10.
        if (!second) return *value >= first;
        return *value >= std::min(first, *second) && *value <= std::max(first, *second);
    };
}

// With `values` a row can belong to several options at once; without it the row's text must equal
// the chosen value exactly.
bool belongsTo(const ListColumn& column, const void* row, const QString& value) {
    return column.values ? column.values(row).contains(value) : column.plainText(row) == value;
}

Passes testOf(const ListFilterState& state, const ListColumn& column) {
    switch (column.filterKind()) {
        case FilterKind::none:
            break;
        case FilterKind::text:
            return textTest(column, state.textFilter(column.key));
        case FilterKind::number:
            return numberTest(column, state.columnFilter(column.key));
        case FilterKind::list:
            if (const auto value = state.selectedValue(column.key))
                return [&column, value](const void* row) { return belongsTo(column, row, *value); };
            break;
        case FilterKind::date:
            if (const auto range = state.selectionFor(column.key)) {
                return [&column, range](const void* row) {
                    const std::optional<Instant> time = column.time ? column.time(row) : std::nullopt;
                    if (!time) return false;
                    const QDate day = businessDay(*time);
                    // Both end days belong to the range, and a row is placed by its business day.
                    return day >= range->start && day <= range->end;
                };
            }
    }
    return {};
}

std::vector<PickerOption> optionsOf(const ListColumn& column, const RowList& rows) {
    // currentOptions has the last word even when it gives an empty list; only empty fixed options
    // fall through to the texts of the rows.
    if (auto offered = column.offeredOptions(); !offered.empty() || column.currentOptions) return offered;
    QSet<QString> texts;
    for (const void* row : rows)
        texts.insert(column.plainText(row));
    // Rows that show a dash, a check box or a button have an empty plain text and must not add a
    // blank option.
    texts.remove(QString());
    QStringList sorted(texts.begin(), texts.end());
    std::ranges::sort(sorted, nameIsBefore);
    std::vector<PickerOption> options;
    for (const QString& text : std::as_const(sorted))
        options.push_back({.value = text, .label = text});
    return options;
}

QString withCount(const QString& label, int count) {
    return label + u" ("_s + QString::number(count) + u')';
}

void addCounts(std::vector<PickerOption>& options, const QHash<QString, int>& counts) {
    for (PickerOption& option : options) {
        // The key is settled before the label changes, so rowKey() still sees the label without
        // its count. An option that no row has gets "(0)".
        option.key = option.rowKey();
        option.label = withCount(option.label, counts.value(option.value));
        addCounts(option.children, counts);
    }
}

}  // namespace

const std::array<NumberOperatorName, 4>& numberOperators() {
    // symbolOf() uses the enum's value as the index, so the entries must stand in the order of
    // NumberOperator.
    static const std::array<NumberOperatorName, 4> names{{
        {NumberOperator::equal, "equal", u"="_s, u"Тэнцүү"_s},
        {NumberOperator::less, "less", u"<"_s, u"Бага"_s},
        {NumberOperator::more, "more", u">"_s, u"Их"_s},
        {NumberOperator::between, "between", u"↔"_s, u"Хооронд"_s},
    }};
    return names;
}

QString symbolOf(NumberOperator value) {
    return numberOperators()[static_cast<size_t>(value)].symbol;
}

std::optional<double> parseFilterNumber(const QString& text) {
    QString plain;
    for (const QChar character : text) {
        // The comma is a decimal point even where it was meant to group: "1,500" gives 1.5, and
        // "1,500,000" gives nothing, as two points do not parse.
        if (!character.isSpace() && character != u'₮' && character != u'%')
            plain += character == u',' ? QChar(u'.') : character;
    }
    bool isNumber = false;
    const double value = plain.toDouble(&isNumber);
    return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
}

bool NumberRule::counts() const {
    return parseFilterNumber(first).has_value();
}

std::optional<QString> ListFilterState::selectedValue(const QString& column) const {
    const auto found = values_.constFind(column);
    return found == values_.cend() ? std::nullopt : std::optional(*found);
}

std::optional<DateRange> ListFilterState::selectionFor(const QString& column) const {
    const auto found = dates_.constFind(column);
    return found == dates_.cend() ? std::nullopt : std::optional(*found);
}

bool ListFilterState::isActive() const {
    // Texts and number rules can stay in their maps without filtering, so their content is
    // examined. A value or date range filters by being there at all.
    return std::ranges::any_of(texts_, [](const QString& text) { return !text.isEmpty(); }) ||
           !values_.isEmpty() || std::ranges::any_of(numbers_, &NumberRule::counts) || !dates_.isEmpty();
}

bool ListFilterState::columnHasFilter(const QString& column) const {
    return !textFilter(column).isEmpty() || values_.contains(column) || columnFilter(column).counts() ||
           dates_.contains(column);
}

void ListFilterState::setTextFilter(const QString& column, const QString& text) {
    // As in the other setters, an unchanged choice returns early, so that watchers are told of
    // real changes only.
    if (text == textFilter(column)) return;
    texts_[column] = text;
    tellChanged();
}

void ListFilterState::setSelectedValue(const QString& column, const std::optional<QString>& value) {
    if (value == selectedValue(column)) return;
    // None must remove the entry, because testOf() and isActive() take the presence of a value for
    // a filter.
    value ? void(values_[column] = *value) : void(values_.remove(column));
    tellChanged();
}

void ListFilterState::setNumberRule(const QString& column, const NumberRule& rule) {
    if (rule == columnFilter(column)) return;
    // The rule is kept and announced even while its first value is no number; counts() keeps it
    // from filtering until then.
    numbers_[column] = rule;
    tellChanged();
}

void ListFilterState::setDateRange(const QString& column, const std::optional<DateRange>& range) {
    if (range == selectionFor(column)) return;
    range ? void(dates_[column] = *range) : void(dates_.remove(column));
    tellChanged();
}

// Clears only the kind of filter that the column uses now, through the setters, so watchers are
// told just when something was set.
void ListFilterState::clearColumnFilter(const ListColumn& column) {
    switch (column.filterKind()) {
        case FilterKind::none:
            break;
        case FilterKind::text:
            return setTextFilter(column.key, {});
        case FilterKind::number:
            return setNumberRule(column.key, {});
        case FilterKind::list:
            return setSelectedValue(column.key, {});
        case FilterKind::date:
            return setDateRange(column.key, {});
    }
}

void ListFilterState::clearAllFilters() {
    if (!isActive()) return;
    texts_.clear();
    values_.clear();
    numbers_.clear();
    dates_.clear();
    // Told once, after all four maps are empty, so that watchers see no half-cleared state.
    tellChanged();
}

RowList applyListFilters(const ListFilterState& state, const std::vector<ListColumn>& columns,
                         const RowList& rows, const QString& except) {
    std::vector<Passes> tests;
    for (const ListColumn& column : columns) {
        if (column.key == except) continue;
        if (auto test = testOf(state, column)) tests.push_back(std::move(test));
    }
    if (tests.empty()) return rows;
    return rows.kept([&tests](const void* row) {
        return std::ranges::all_of(tests, [row](const Passes& passes) { return passes(row); });
    });
}

// Sorts the rows that have a key and puts those without one behind them, in their former order,
// whichever the direction.
template <class Key, class Before>
static std::vector<const void*> inOrder(const RowList& rows, const RowFunction<std::optional<Key>>& keyOf,
                                        bool isDescending, Before isBefore) {
    struct Keyed {
        Key key;
        const void* row;
    };
    // Asked for once each: a sorting compares some twenty times.
    std::vector<Keyed> keyed;
    std::vector<const void*> others;
    keyed.reserve(size_t(rows.size()));
    for (const void* row : rows) {
        if (auto key = keyOf(row))
            keyed.push_back({std::move(*key), row});
        else
            others.push_back(row);
    }
    // Descending swaps the arguments instead of reversing the result, so rows with equal keys keep
    // their former order both ways.
    std::ranges::stable_sort(keyed, [&](const Keyed& a, const Keyed& b) {
        return isDescending ? isBefore(b.key, a.key) : isBefore(a.key, b.key);
    });
    std::vector<const void*> ordered;
    ordered.reserve(size_t(rows.size()));
    for (const Keyed& entry : keyed)
        ordered.push_back(entry.row);
    ordered.insert(ordered.end(), others.begin(), others.end());
    return ordered;
}

RowList orderedRows(const RowList& rows, const ListColumn& column, bool isDescending) {
    // Figures go before times and times before texts: money sorts by amount, not by its written
    // form, where "900" would stand after "1000".
    if (column.number) return rows.replaced(inOrder(rows, column.number, isDescending, std::less()));
    if (column.time) return rows.replaced(inOrder(rows, column.time, isDescending, std::less()));
    // A dash gives an empty plain text and so no key, which sends the row to the end.
    const auto text = column.cell.mapped<std::optional<QString>>([](const TextCell& cell) {
        const QString text = cellPlainText(cell);
        return text.isEmpty() ? std::nullopt : std::optional(text);
    });
    return rows.replaced(inOrder(rows, text, isDescending, nameIsBefore));
}

QString everyValue() {
    // The leading null character keeps this value apart from the texts of ordinary rows, even from
    // a row that reads "every".
    return QChar(u'\0') + u"every"_s;
}

std::vector<PickerOption> choiceOptions(const ListColumn& column, const RowList& rows,
                                        const QString& keyPrefix) {
    std::vector<PickerOption> options = optionsOf(column, rows);
    options.insert(options.begin(),
                   {.value = everyValue(), .label = u"Бүгд"_s, .key = keyPrefix + u"-all"_s});
    return options;
}

std::vector<PickerOption> choiceOptionsWithCounts(const ListFilterState& state,
                                                  const std::vector<ListColumn>& columns,
                                                  const ListColumn& column, const RowList& rows,
                                                  const QString& keyPrefix) {
    // The column's own filter is left out; otherwise, once one value was chosen, the other options
    // would fall to 0.
    const RowList counted = applyListFilters(state, columns, rows, column.key);
    QHash<QString, int> counts;
    for (const void* row : counted) {
        const QStringList values = column.values ? column.values(row) : QStringList{column.plainText(row)};
        for (const QString& value : values)
            ++counts[value];
    }
    // This is the number of rows, not the sum of the options: a row with the values A and B adds
    // one to each but only one here.
    counts.insert(everyValue(), counted.size());
    // The options come from all rows, not the counted ones, so an option stays on offer with "(0)"
    // when other filters leave it no rows.
    std::vector<PickerOption> options = choiceOptions(column, rows, keyPrefix);
    addCounts(options, counts);
    return options;
}

QString filterChipLabel(const ListFilterState& state, const ListColumn& column) {
    switch (column.filterKind()) {
        case FilterKind::none:
            break;
        case FilterKind::text:
            return state.textFilter(column.key);
        case FilterKind::number: {
            const NumberRule rule = state.columnFilter(column.key);
            // With 5 and 10 the chip reads "label 5 – 10"; while the second value is empty it
            // falls to the line below and reads "label ↔ 5".
            if (rule.comparison == NumberOperator::between && !rule.second.isEmpty())
                return column.label + u' ' + rule.first + u" – "_s + rule.second;
            return column.label + u' ' + symbolOf(rule.comparison) + u' ' + rule.first;
        }
        case FilterKind::list: {
            const QString value = state.selectedValue(column.key).value_or(QString());
            // Options collected from rows are not found here, but their label equals their value,
            // so showing the value gives the same text.
            const auto options = column.offeredOptions();
            const PickerOption* option = findOption(options, value);
            return option ? option->label : value;
        }
        case FilterKind::date:
            if (const auto range = state.selectionFor(column.key)) return formatDateRange(*range);
    }
    return column.label;
}

}  // namespace zeq
