#pragma once

#include "app/core/task.h"
#include "app/kit/painted_parts.h"
#include "app/kit/tables/table_model.h"

namespace zeq {

/// The filters that are in force, each as a chip that takes itself away.
class FilterChips : public PartsControl {
    Q_OBJECT
  public:
    explicit FilterChips(const TableModel& model, QWidget* parent = nullptr);

    int partCount() const override { return static_cast<int>(chips_.size()); }
    Part part(int index) const override;
    void pressPart(int index) override;
    void revealPart(int index) override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return wishedSize(); }

  private:
    struct Chip {
        const ListColumn* column;
        QString label;
    };
    void refresh();
    double chipWidth(int index) const;
    QRectF chipBox(int index) const;
    TextStyle style() const;

    const TableModel& model_;
    std::vector<Chip> chips_;
};

/// What a narrow table has in place of filters under its captions: chips, and the button of the sheet.
QWidget* buildFilterStrip(std::shared_ptr<const TableModel> model);

/// Every column's filter one below the other. They work while it is open.
Task<> showFilterSheet(const QWidget* from, std::shared_ptr<const TableModel> model);

}  // namespace zeq
