#pragma once

#include "app/core/observable.h"
#include "app/kit/kit_text_field.h"
#include "app/kit/tables/table_model.h"

namespace zeq {

class Box;

/// Where filter controls stand: low ones in the head of a wide table, ordinary ones in the filter sheet.
enum class FilterPlace { head, sheet };

/// The control that edits one column's filter. It follows the filter when that changes elsewhere. `model`
/// outlives it.
QWidget* buildColumnFilterControl(const TableModel& model, const ListColumn& column, FilterPlace place);

/// An operator and one or two numbers.
class NumberRuleEditor : public QWidget {
    Q_OBJECT
  public:
    NumberRuleEditor(const TableModel& model, const ListColumn& column, FilterPlace place);

  private:
    Task<> chooseOperator();
    void store(const std::function<void(NumberRule&)>& change);
    void refresh();

    ListFilterState& filters_;
    QString column_;
    QString key_;
    Control* operator_;
    KitTextField* first_;
    Control* dash_;
    KitTextField* second_;
};

/// A filter that is chosen: its value, and what a press opens.
class FilterValueRow : public FieldFrame {
    Q_OBJECT
  public:
    FilterValueRow(const QString& key, const QString& name, KitIconName icon, FilterPlace place);
    void setValue(const QString& text, bool isFiltered);
    /// A button in the icon's place while there is a filter.
    void whenCleared(Work clear);

    QAccessible::Role accessibleRole() const override { return QAccessible::ComboBox; }
    QString accessibleValue() const override { return text_; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;

  private:
    QString text_;
    KitIconName icon_;
    bool isFiltered_ = false;
    Control* clear_ = nullptr;
};

}  // namespace zeq
