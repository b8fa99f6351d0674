#pragma once

#include <QPointer>
#include <QWidget>

#include "app/kit/tables/table_model.h"

namespace zeq {

/// The filters below the captions of a wide table: the first one stays, the others scroll with their columns.
class FilterRow : public QWidget {
    Q_OBJECT
  public:
    /// `reached`: the keyboard came to the filter of a shown column.
    FilterRow(const TableModel& model, const std::function<void(int place)>& reached,
              QWidget* parent = nullptr);
    ~FilterRow() override;
    /// After the columns' places changed.
    void arrange();

  protected:
    void resizeEvent(QResizeEvent*) override { arrange(); }
    // The filters are lower than a finger is wide: what hits the row above or below one is meant for it.
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override { passOn(*event); }
    void mouseReleaseEvent(QMouseEvent* event) override { passOn(*event); }

  private:
    void passOn(const QMouseEvent& event);

    const TableModel& model_;
    /// Cuts what scrolls at the first column's edge.
    QWidget* scrolled_;
    /// One for each of the model's columns.
    std::vector<QWidget*> controls_;
    QPointer<QWidget> pressed_;
    bool isPassing_ = false;
};

}  // namespace zeq
