#pragma once

#include "app/kit/tables/table_model.h"

namespace zeq {

/// How a row of a narrow table says what its columns hold: a title with up to two lines below it, and one
/// cell at its end.
struct NarrowRow {
    /// Places in the columns.
    int title = 0;
    int end = 0;
    /// In units; 0: nothing stands at the end.
    double endWidth = 0;
    /// Below a figure that says nothing alone.
    QString endLabel;
    double textWidth = 0;
    /// Of the title and what stands below it, in rows that form a tree.
    double indent = 0;
    QStringList details;
};

NarrowRow narrowRow(const TableModel& model, const void* record, double width);

}  // namespace zeq
