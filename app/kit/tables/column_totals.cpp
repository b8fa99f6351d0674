/*
 * Computes the text of a column's total and keeps which total was chosen for which column. Choices
 * are stored by name, so nameOf() and aggregateFrom() must agree on one list of names. A store
 * reads its file when it is built, and each set() changes the memory, writes all choices again and
 * then tells the watchers. Tables find their store through dataTableScopeOf(), which climbs the
 * parents to the nearest scope.
 */
#include "app/kit/tables/column_totals.h"

#include <QSet>
#include <QWidget>

#include "app/core/text.h"

namespace zeq {

namespace {

struct AggregateName {
    const char* name;
    QString label;
};

// An entry's position is the value of its ColumnAggregate, so both must be kept in the same order.
// The Latin names stand in stored files; under a new name an old choice would no longer be
// recognised.
const std::array<AggregateName, 7>& aggregateNames() {
    static const std::array<AggregateName, 7> names{{{"empty", u"Хоосон"_s},
                                                     {"sum", u"Нийлбэр"_s},
                                                     {"average", u"Дундаж"_s},
                                                     {"min", u"Хамгийн бага"_s},
                                                     {"max", u"Хамгийн их"_s},
                                                     {"count", u"Тоо"_s},
                                                     {"distinct", u"Ялгаатай"_s}}};
    return names;
}

std::optional<ColumnAggregate> aggregateFrom(const Json& value) {
    for (size_t i = 0; i < aggregateNames().size(); ++i) {
        if (value == aggregateNames()[i].name) return static_cast<ColumnAggregate>(i);
    }
    // An unknown name or a value that is no text ends here, and the store skips that entry.
    return std::nullopt;
}

int filledCells(const ListColumn& column, const RowList& rows) {
    return static_cast<int>(std::count_if(rows.begin(), rows.end(), [&column](const void* row) {
        // In a numeric column a zero counts as filled; only a missing number doesn't.
        return column.isNumeric() ? column.number(row).has_value() : !column.plainText(row).isEmpty();
    }));
}

int distinctCells(const ListColumn& column, const RowList& rows) {
    QSet<QString> texts;
    for (const void* row : rows)
        texts.insert(column.plainText(row));
    // Empty cells are no value of their own: "A", "A" and "" count as 1.
    texts.remove(QString());
    return static_cast<int>(texts.size());
}

// Rows without a number are left out altogether: 2, nothing and 4 give the sum 6 and the average
// 3, not 2. It is meant for the four aggregates of numbers; any other would come out as the
// largest.
std::optional<double> figure(const ListColumn& column, ColumnAggregate aggregate, const RowList& rows) {
    double sum = 0;
    double least = std::numeric_limits<double>::max();
    double most = std::numeric_limits<double>::lowest();
    int count = 0;
    for (const void* row : rows) {
        const std::optional<double> value = column.number ? column.number(row) : std::nullopt;
        if (!value) continue;
        ++count;
        sum += *value;
        least = std::min(least, *value);
        most = std::max(most, *value);
    }
    // Without a number there would be a division by zero, or the starting values of least and most
    // would be returned.
    if (count == 0) return std::nullopt;
    return aggregate == ColumnAggregate::sum       ? sum
           : aggregate == ColumnAggregate::average ? sum / count
           : aggregate == ColumnAggregate::min     ? least
                                                   : most;
}

}  // namespace

QString labelOf(ColumnAggregate aggregate) {
    return aggregateNames()[static_cast<size_t>(aggregate)].label;
}

QString nameOf(ColumnAggregate aggregate) {
    return QString::fromLatin1(aggregateNames()[static_cast<size_t>(aggregate)].name);
}

std::vector<ColumnAggregate> offeredAggregates(const ListColumn& column) {
    using enum ColumnAggregate;
    if (column.isNumeric()) return {empty, sum, average, min, max, count};
    return {empty, count, distinct};
}

std::optional<QString> computeColumnTotal(const ListColumn& column, ColumnAggregate aggregate,
                                          const RowList& rows) {
    if (aggregate == ColumnAggregate::empty) return std::nullopt;
    if (aggregate == ColumnAggregate::count) return groupedDigits(filledCells(column, rows));
    if (aggregate == ColumnAggregate::distinct) return groupedDigits(distinctCells(column, rows));
    const std::optional<double> total = figure(column, aggregate, rows);
    if (!total) return u"—"_s;
    // Without a text of its own the total is rounded to a whole number, halves away from zero: 2.5
    // becomes 3.
    return column.totalText ? column.totalText(*total) : groupedDigits(qRound64(*total));
}

TableTotalsStore::TableTotalsStore(DeviceFile file) : file_(std::move(file)) {
    const Json stored = file_->readJson().value_or(Json());
    // A missing document counts as null, which is no object, so the store starts empty.
    if (!stored.is_object()) return;
    for (const auto& [key, value] : stored.items()) {
        if (const auto aggregate = aggregateFrom(value))
            choices_.insert(QString::fromStdString(key), *aggregate);
    }
}

std::optional<ColumnAggregate> TableTotalsStore::find(const QString& table, const QString& column) const {
    // Table and column form one key, as in "orders.price"; set() must build it the same way.
    const auto found = choices_.constFind(table + u'.' + column);
    return found == choices_.cend() ? std::nullopt : std::optional(*found);
}

void TableTotalsStore::set(const QString& table, const QString& column, ColumnAggregate aggregate) {
    // A choice of empty is kept like the others, so find() can tell "no total wanted" from
    // "nothing chosen yet".
    choices_[table + u'.' + column] = aggregate;
    if (file_) {
        Json stored = Json::object();
        for (auto choice = choices_.cbegin(); choice != choices_.cend(); ++choice)
            stored[choice.key().toStdString()] = nameOf(*choice);
        try {
            file_->writeJson(stored);
        } catch (const Failure&) {
            // The choice then lasts until the program ends.
            reportFailure(std::current_exception(), u"keep the choice of a column's total"_s);
        }
    }
    tellChanged();
}

// The scope becomes a child of the root, which is how the search from below finds it.
DataTableScope::DataTableScope(QWidget* root, TableTotalsStore& store) : QObject(root), store_(store) {}

TableTotalsStore& dataTableScopeOf(const QWidget* widget) {
    for (; widget; widget = widget->parentWidget()) {
        // Looks at the widget itself first and then at each parent, but only at direct children,
        // so a scope deeper in a neighbouring branch doesn't count.
        if (const auto* scope = widget->findChild<DataTableScope*>({}, Qt::FindDirectChildrenOnly))
            return scope->store();
    }
    // One store without a file, shared by all widgets that have no scope.
    static TableTotalsStore forgotten;
    return forgotten;
}

}  // namespace zeq
