#pragma once

#include "app/bookings/ui/time_grid.h"

namespace zeq {

/// What stands above a column of a calendar.
struct GridHeadCell {
    QString key;
    /// Of the second line.
    QString noteKey;
    QString title;
    QString note;
    /// Where the note is too long.
    QString shortNote = {};
    /// A badge with the initials, for people and rooms.
    std::optional<QColor> colour = {};
    QString initials = {};
    /// How much of the day is taken.
    std::optional<double> load = {};
    bool isToday = false;
    bool operator==(const GridHeadCell&) const = default;
};

/// The heads of the columns, which stay while the calendar below scrolls.
class GridHead : public PartsControl {
    Q_OBJECT
  public:
    explicit GridHead(const TimeGrid& grid, QWidget* parent = nullptr);

    void setCells(std::vector<GridHeadCell> cells);
    /// Without it the heads only tell.
    void whenChosen(std::function<void(int column)> call) { chosen_ = std::move(call); }

    int partCount() const override { return int(cells_.size()); }
    Part part(int index) const override;
    int partWithKey(const QString& key) const override;
    void pressPart(int index) override { chosen_(index); }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    std::optional<FocusMark> partMark(int index) const override { return FocusMark{cellBox(index), 14, -2}; }
    QSizeF leastSize() const override { return {80, wishedSize().height()}; }

  private:
    QRectF cellBox(int index) const;
    void paintCell(Canvas& canvas, QRectF box, const GridHeadCell& cell) const;
    TextStyle titleStyle() const;
    TextStyle noteStyle() const;

    const TimeGrid& grid_;
    std::vector<GridHeadCell> cells_;
    std::function<void(int)> chosen_;
};

}  // namespace zeq
