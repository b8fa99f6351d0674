#pragma once

#include <optional>

#include "app/core/task.h"
#include "app/kit/overlays/layer.h"
#include "app/kit/painted_parts.h"
#include "app/kit/rows/row_painting.h"

namespace zeq {

struct PopupRow {
    QString key;
    QString text;
    /// Behind the text, muted.
    QString note = {};
    std::optional<KitIconName> icon = {};
    bool enabled = true;
    bool checked = false;
    bool danger = false;
    /// Below the text.
    QString subtitle = {};
    RowMark mark = {};
    int indent = 0;
    /// Such as "Enter"; shows while the row is the current one.
    QString hint = {};
};

/// The list behind drop-downs, menus, pickers and suggestions.
class PopupList : public PartsControl {
    Q_OBJECT
  public:
    explicit PopupList(const QString& key = {}, QWidget* parent = nullptr);

    void setRows(std::vector<PopupRow> rows);
    const std::vector<PopupRow>& rows() const { return rows_; }
    void setChecked(int index, bool checked);
    void whenChosen(std::function<void(int)> call) { chosen_ = std::move(call); }
    /// The current row is marked even while the focus is in a field above.
    void setLedFromOutside(bool led);
    /// To the next row that can be chosen, round the ends.
    void moveCurrent(int step);

    int partCount() const override { return static_cast<int>(rows_.size()); }
    Part part(int index) const override;
    int partAt(QPointF place) const override;
    void pressPart(int index) override;
    void revealPart(int index) override;
    QAccessible::Role accessibleRole() const override { return QAccessible::List; }
    bool hasHeightForWidth() const override { return true; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {80, 44}; }
    std::optional<double> heightAt(double width) const override;
    bool event(QEvent* event) override;

  private:
    struct Measured {
        double width = -1;
        /// Where each row begins, and the end of the last.
        std::vector<double> tops;
    };
    const std::vector<double>& tops(double width) const;
    QRectF rowBox(int index) const;
    void paintRowAt(Canvas& canvas, int index) const;

    std::vector<PopupRow> rows_;
    std::function<void(int)> chosen_;
    bool led_ = false;
    mutable Measured measured_;
};

/// Opens the list at the anchor and waits for a choice: the row's index. For drop-downs and menus.
Task<std::optional<int>> chooseFromList(QWidget* anchor, std::vector<PopupRow> rows, QString key = {});

/// Shows a list below a field that keeps the focus: suggestions. The field leads it with `setCurrentPart` and
/// `runPart`, and closes the overlay.
Overlay showListBelow(QWidget* field, PopupList* list);

/// Has a button open a menu below itself. The rows are asked for each time.
void opensMenu(Control* button, std::function<std::vector<PopupRow>()> rows, std::function<void(int)> chosen);

}  // namespace zeq
