/*
 * Turns mirrored rows into tables, groups them by hall and works out where they stand on the floor
 * plan. readDiningTables() passes each row through diningTableFromRow(), which bounds its numbers,
 * and callers then filter, search or group the vector they got. layoutFloorTables() keeps the
 * places that are set and finds one for each table without, and floorContentSize() measures the
 * outcome. Nothing is remembered between calls.
 */
#include "app/tables/dining_table.h"

#include <algorithm>

#include "app/core/search_text.h"

namespace zeq {

template <>
std::span<const Name<TableShape>> namesOf<TableShape>() {
    static constexpr Name<TableShape> names[] = {{TableShape::square, u"square", u"Дөрвөлжин"},
                                                 {TableShape::round, u"round", u"Дугуй"},
                                                 {TableShape::longTable, u"long", u"Урт"}};
    return names;
}

QSize defaultSizeOf(TableShape shape) {
    switch (shape) {
        case TableShape::round:
            return {120, 120};
        case TableShape::longTable:
            return {420, 84};
        case TableShape::square:
            break;
    }
    // Squares leave the switch to get here, and so would a value outside the enum.
    return {150, 110};
}

// Each side falls back alone: a round table with only a width of 200 is 200 by 120.
QSize DiningTable::size() const {
    const QSize usual = defaultSizeOf(shape);
    return {width.value_or(usual.width()), height.value_or(usual.height())};
}

DiningTable diningTableFromRow(const MirrorDiningTableRow& row) {
    // Clamped while still 64 bits wide, so 5'000'000'000 becomes 100'000 instead of wrapping in
    // the cast, and -5 becomes 0. None stays none, which the layout reads as not placed.
    const auto number = [](const std::optional<qint64>& value) {
        return value ? std::optional(int(std::clamp<qint64>(*value, 0, 100'000))) : std::nullopt;
    };
    return {.id = row.id,
            .branchId = row.branchId,
            .name = row.name,
            .zone = row.zone,
            .seats = int(row.seats),
            .position = row.position,
            .active = row.active,
            .x = number(row.x),
            .y = number(row.y),
            .width = number(row.width),
            .height = number(row.height),
            .shape = fromWire<TableShape>(row.shape.value_or(QString())).value_or(TableShape::square)};
}

std::vector<DiningTable> readDiningTables(Database& database) {
    std::vector<DiningTable> tables;
    for (const auto& row : database.all<MirrorDiningTableRow>("ORDER BY position, name COLLATE NAMES"))
        tables.push_back(diningTableFromRow(row));
    return tables;
}

std::vector<DiningTable> tablesOfBranch(const std::vector<DiningTable>& tables, const QString& branchId) {
    std::vector<DiningTable> own;
    std::ranges::copy_if(tables, std::back_inserter(own),
                         [&](const DiningTable& table) { return table.branchId == branchId; });
    return own;
}

// The pointer leads into the given vector: keep that vector alive and unchanged while using it.
const DiningTable* tableWithId(const std::vector<DiningTable>& tables, const QString& id) {
    const auto found = std::ranges::find(tables, id, &DiningTable::id);
    return found == tables.end() ? nullptr : &*found;
}

std::vector<Hall> tablesByZone(std::vector<DiningTable> tables) {
    std::ranges::stable_sort(tables, [](const DiningTable& a, const DiningTable& b) {
        return a.position != b.position ? a.position < b.position : nameIsBefore(a.name, b.name);
    });
    std::vector<Hall> halls;
    for (DiningTable& table : tables) {
        auto hall = std::ranges::find(halls, table.zone, &Hall::name);
        // The search ended at end(), so this appends, and halls come in the order of their first
        // tables. The zone is copied here, before the table is moved from below.
        if (hall == halls.end()) hall = halls.insert(hall, Hall{table.zone, {}});
        hall->tables.push_back(std::move(table));
    }
    return halls;
}

// Two passes: the first finds the lowest edge of the placed tables, the second fills rows beneath
// it. With four unplaced squares and nothing else, they stand at 24, 198, 372 and 546 from the
// left, 24 from the top; a fifth would end at 870 and starts a new row at 24 + 110 + 24 = 158.
std::map<QString, QRectF> layoutFloorTables(const std::vector<DiningTable>& tables) {
    constexpr double gap = 24, widest = 720;
    std::map<QString, QRectF> places;
    double top = 0;
    for (const DiningTable& table : tables) {
        // One coordinate without the other counts as not placed, in both passes.
        if (!table.x || !table.y) continue;
        const QRectF place(QPointF(*table.x, *table.y), QSizeF(table.size()));
        places[table.id] = place;
        top = std::max(top, place.bottom());
    }
    top += gap;
    double left = gap, tallest = 0;
    for (const DiningTable& table : tables) {
        if (table.x && table.y) continue;
        const QSizeF size = table.size();
        // The first table of a row is never wrapped, so one wider than the plan gets a row to
        // itself without an empty row above.
        if (left > gap && left + size.width() > widest) {
            top += tallest + gap;
            left = gap;
            tallest = 0;
        }
        places[table.id] = {QPointF(left, top), size};
        left += size.width() + gap;
        tallest = std::max(tallest, size.height());
    }
    return places;
}

QSizeF floorContentSize(const std::map<QString, QRectF>& places) {
    QSizeF size(320, 200);
    for (const auto& [id, place] : places)
        size = size.expandedTo({place.right() + 24, place.bottom() + 24});
    return size;
}

}  // namespace zeq
