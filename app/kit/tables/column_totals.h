#pragma once

#include "app/core/device_file.h"
#include "app/core/observable.h"
#include "app/kit/tables/list_column.h"

class QWidget;

namespace zeq {

QString labelOf(ColumnAggregate aggregate);
/// As stored, and at the end of keys: "sum".
QString nameOf(ColumnAggregate aggregate);
std::vector<ColumnAggregate> offeredAggregates(const ListColumn& column);

/// The total's text; none when nothing is asked for. "—": there was no number.
std::optional<QString> computeColumnTotal(const ListColumn& column, ColumnAggregate aggregate,
                                          const RowList& rows);

/// Which total a person chose for which column of which table. With a file it outlives the program.
class TableTotalsStore : public Watchable {
  public:
    TableTotalsStore() = default;
    explicit TableTotalsStore(DeviceFile file);

    std::optional<ColumnAggregate> find(const QString& table, const QString& column) const;
    void set(const QString& table, const QString& column, ColumnAggregate aggregate);

  private:
    std::optional<DeviceFile> file_;
    QMap<QString, ColumnAggregate> choices_;
};

/// Gives a store to the tables below a widget.
class DataTableScope : public QObject {
    Q_OBJECT
  public:
    DataTableScope(QWidget* root, TableTotalsStore& store);
    TableTotalsStore& store() const { return store_; }

  private:
    TableTotalsStore& store_;
};
/// Of the nearest scope; without one a store that the program forgets.
TableTotalsStore& dataTableScopeOf(const QWidget* widget);

}  // namespace zeq
