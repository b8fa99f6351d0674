#pragma once

#include "app/kit/painted_parts.h"
#include "app/kit/tables/table_model.h"

namespace zeq {

/// The captions above a table's columns. A press puts the rows in the column's order, a second one turns it
/// round, a third one leaves them as they came.
class TableHeader : public PartsControl {
    Q_OBJECT
  public:
    TableHeader(const TableModel& model, std::function<void(std::optional<TableOrder>)> ordered,
                QWidget* parent = nullptr);

    int partCount() const override { return model_.shownCount(); }
    Part part(int index) const override;
    void pressPart(int index) override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {200, model_.style->headerHeight()}; }

  private:
    const TableModel& model_;
    std::function<void(std::optional<TableOrder>)> ordered_;
};

/// The totals below a table's columns; a press on one chooses what it shows. On narrow tables only those
/// that are chosen show, from the right.
class TotalsRow : public PartsControl {
    Q_OBJECT
  public:
    explicit TotalsRow(const TableModel& model, QWidget* parent = nullptr);

    int partCount() const override { return static_cast<int>(columns().size()); }
    Part part(int index) const override;
    void pressPart(int index) override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {200, model_.style->totalsHeight()}; }
    std::optional<FocusMark> partMark(int index) const override;

  private:
    /// Places in the model's columns.
    std::vector<int> columns() const;
    QRectF cell(int index) const;
    double textWidthOf(int column) const;
    QString caption(int column) const;
    /// Which one says what the row is for; -1: none.
    int hintedPart() const;
    QString hintOf(int index) const;
    /// The part of its cell that a total takes, with the arrow at its end.
    QRectF takenBox(int index) const;
    void paintTotal(Canvas& canvas, int index) const;
    Task<> choose();

    const TableModel& model_;
    int pressed_ = -1;
    /// The list of totals opens at it.
    QWidget* anchor_;
};

}  // namespace zeq
