#pragma once

#include <QHash>

#include "app/kit/tables/table_model.h"

namespace zeq {

/// The filters below the captions of a wide table: the first one stays, the others scroll with their columns.
class FilterRow : public QWidget {
    Q_OBJECT
  public:
    explicit FilterRow(const TableModel& model, QWidget* parent = nullptr);
    /// After the columns' places changed.
    void arrange();

  protected:
    void resizeEvent(QResizeEvent*) override { arrange(); }

  private:
    const TableModel& model_;
    /// Cuts what scrolls at the first column's edge.
    QWidget* scrolled_;
    /// One for each of the model's columns.
    std::vector<QWidget*> controls_;
};

}  // namespace zeq
