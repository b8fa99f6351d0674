#pragma once

#include "app/kit/layout/surface.h"
#include "app/kit/rows/fact_row.h"

namespace zeq {

class Label;
class TonedTile;

/// For screen readers.
QString spokenFacts(const std::vector<FactRow>& facts);

/// Labelled values on a card. Each value's key is the list's, "-" and its label.
class FactList : public KitCard {
    Q_OBJECT
  public:
    explicit FactList(const QString& key, QWidget* parent = nullptr);

    void setFacts(const std::vector<FactRow>& facts);
    /// A control in place of a value; the list owns it. Null: the value comes back.
    void setTrailing(const QString& label, QWidget* widget);

  private:
    struct Row {
        FactRow fact;
        QWidget* widget;
        Label* label;
        Label* value;
        QWidget* trailing = nullptr;
    };
    Row makeRow(const FactRow& fact);
    void fitValues();

    std::vector<Row> rows_;
    int valueSize_ = 22;
    QBoxLayout* lines_;
};

/// Small figure cards, three to a row.
class InfoTiles : public Control {
    Q_OBJECT
  public:
    explicit InfoTiles(const QString& key, int columns = 3, QWidget* parent = nullptr);
    void setFacts(std::vector<FactRow> facts);

    std::vector<Cast> partShadows() const override;
    QAccessible::Role accessibleRole() const override { return QAccessible::Grouping; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {columns_ * 72.0, wishedSize().height()}; }

  private:
    QRectF tile(int index) const;
    double tileHeight() const;

    int columns_;
    std::vector<FactRow> facts_;
};

}  // namespace zeq
