#pragma once

#include <QRectF>
#include <QString>
#include <map>
#include <optional>
#include <vector>

#include "app/core/names.h"
#include "app/database/database.h"
#include "app/database/rows/dining_tables.h"

namespace zeq {

/// `longTable` is "long" in files and messages: the word belongs to C++.
enum class TableShape { square, round, longTable };
template <>
std::span<const Name<TableShape>> namesOf<TableShape>();
QSize defaultSizeOf(TableShape shape);

/// A table of a branch. Places and sizes are units of the floor plan, whose origin is its top left corner.
struct DiningTable {
    /// Empty: not saved yet.
    QString id;
    QString branchId;
    QString name;
    /// Its hall.
    QString zone;
    int seats = 2;
    qint64 position = 0;
    /// False: archived.
    bool active = true;
    /// None: nobody has placed it, and the plan does.
    std::optional<int> x;
    std::optional<int> y;
    /// None: the shape's own.
    std::optional<int> width;
    std::optional<int> height;
    TableShape shape = TableShape::square;
    bool operator==(const DiningTable&) const = default;

    QSize size() const;
};

DiningTable diningTableFromRow(const MirrorDiningTableRow& row);
/// Of all branches, by place and name.
std::vector<DiningTable> readDiningTables(Database& database);
std::vector<DiningTable> tablesOfBranch(const std::vector<DiningTable>& tables, const QString& branchId);
/// Of one that the office deleted while its guests sat there.
inline const QString goneTableName = QStringLiteral("Устгасан ширээ");
/// Null: there is none.
const DiningTable* tableWithId(const std::vector<DiningTable>& tables, const QString& id);

struct Hall {
    QString name;
    std::vector<DiningTable> tables;
    bool operator==(const Hall&) const = default;
};
/// In the order of their first tables.
std::vector<Hall> tablesByZone(std::vector<DiningTable> tables);

/// Every table's place; those that nobody placed stand in rows below the others.
std::map<QString, QRectF> layoutFloorTables(const std::vector<DiningTable>& tables);
/// What a plan with these tables takes.
QSizeF floorContentSize(const std::map<QString, QRectF>& places);

}  // namespace zeq
