#pragma once

#include "app/kit/painted_parts.h"
#include "app/kit/tables/table_model.h"

namespace zeq {

/// The body of a table: it paints the rows that show, and no more. Every row is a part; the check boxes and
/// buttons in its cells follow it as parts of their own.
class TableRows : public PartsControl {
    Q_OBJECT
  public:
    explicit TableRows(const TableModel& model, QWidget* parent = nullptr);

    int rowOf(int part) const { return part < 0 ? -1 : part / stride(); }
    int partOfRow(int row) const { return row * stride(); }
    int rowWithKey(const QString& key) const;
    /// After the model got check boxes or buttons.
    void findActions();
    /// Called with a row that must be scrolled to.
    void whenRevealed(std::function<void(int row)> call) { reveal_ = std::move(call); }

    int partCount() const override { return model_.rows.size() * stride(); }
    Part part(int index) const override;
    int partAt(QPointF place) const override;
    int partWithKey(const QString& key) const override;
    void pressPart(int index) override;
    void revealPart(int index) override;
    QAccessible::Role accessibleRole() const override { return QAccessible::Table; }

  protected:
    std::optional<FocusMark> partMark(int index) const override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {200, 100}; }
    int partBeside(int index, int key) const override;
    bool event(QEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void keyReleaseEvent(QKeyEvent* event) override;

  private:
    void move(QKeyEvent* event);
    void tellReached();
    struct RowLook {
        int row;
        const void* record;
        QRectF box;
        bool isSelected;
        bool isFocused;
    };
    int stride() const { return 1 + static_cast<int>(actionColumns_.size()); }
    QRectF rowBox(int row) const;
    std::optional<CellAction> actionOf(int index) const;
    QRectF actionBox(int row, int column) const;
    RowLook lookOfRow(int row) const;
    QRectF cardOf(const RowLook& look) const;
    QRectF checkMark(QRectF box, int column) const;

    void paintGround(Canvas& canvas, const RowLook& look) const;
    void paintWideRow(Canvas& canvas, const RowLook& look) const;
    void paintNarrowRow(Canvas& canvas, const RowLook& look) const;
    /// `number`: of the column.
    void paintCell(Canvas& canvas, const RowLook& look, int number, QRectF box, bool isFirst,
                   Qt::Alignment side) const;
    void paintAction(Canvas& canvas, const RowLook& look, int number, QRectF box) const;
    /// The whole text of a cell that is cut at this place.
    QString cutTextAt(QPointF place, QRectF* cell) const;

    const TableModel& model_;
    /// Places in the model's columns; -1 stands for the rows' own check boxes.
    std::vector<int> actionColumns_;
    std::function<void(int)> reveal_;
    /// By a key that is held.
    bool isUnderway_ = false;
    QRectF dirty_;
};

}  // namespace zeq
