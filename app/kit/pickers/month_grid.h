#pragma once

#include <set>

#include "app/core/date_range.h"
#include "app/kit/painted_parts.h"

namespace zeq {

enum class MonthLook {
    sheet,   // round days on a raised panel, for calendar panels
    plain,   // rounded squares on nothing, for calendars inside a screen
    compact  // the same, small
};

struct MonthDays {
    /// Any day of the month that shows.
    QDate month;
    QDate today;
    std::optional<DateRange> chosen = {};
    DayBounds bounds = {};
    /// They carry a dot.
    std::set<QDate> marked = {};
    bool operator==(const MonthDays&) const = default;
};

/// A day's place in what is chosen.
enum class RangeRole { none, only, start, end, inside };
RangeRole rangeRole(const std::optional<DateRange>& chosen, QDate day);

/// Six weeks of days, from the Monday on or before the first of the month: the one grid behind all
/// calendars. It keeps no choice; a press reports the day.
class MonthGrid : public PartsControl {
    Q_OBJECT
  public:
    explicit MonthGrid(MonthLook look, QWidget* parent = nullptr);
    /// With square cells.
    static double widthIn(const Look& look, MonthLook kind);

    void setDays(MonthDays days);
    const MonthDays& days() const { return days_; }
    void whenChosen(std::function<void(QDate)> call) { chosen_ = std::move(call); }
    /// Behind the choice, when it was made by Enter.
    void whenSubmitted(std::function<void()> call) { submitted_ = std::move(call); }
    /// A key leads to a day outside these weeks: whoever holds the grid shows its month.
    void whenLeft(std::function<void(QDate)> call) { left_ = std::move(call); }

    int partCount() const override { return 42; }
    Part part(int index) const override;
    int partAt(QPointF place) const override;
    /// Also "…-marked", while the day carries a dot.
    int partWithKey(const QString& key) const override;
    void pressPart(int index) override;
    QAccessible::Role accessibleRole() const override { return QAccessible::Table; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override;
    double radius() const override { return 22; }
    const Shadows* shadows() const override;
    int partBeside(int index, int key) const override;
    std::optional<FocusMark> partMark(int index) const override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    QDate day(int index) const { return start_.addDays(index); }
    int placeOf(QDate day) const;
    double rowHeight() const;
    QRectF cell(int index) const;
    QRectF markBox(QRectF cell) const;
    void paintBand(Canvas& canvas, int week) const;
    void paintDay(Canvas& canvas, int index) const;
    /// How far its fill has come: 0 to 1.
    double fillShare(QDate day) const;

    MonthLook look_;
    MonthDays days_;
    QDate start_;
    std::optional<DateRange> chosenBefore_;
    Glide change_;
    std::function<void(QDate)> chosen_;
    std::function<void()> submitted_;
    std::function<void(QDate)> left_;
};

/// "Да" to "Ня" above a grid.
class WeekdayRow : public Control {
    Q_OBJECT
  public:
    explicit WeekdayRow(bool small = false, QWidget* parent = nullptr);
    QAccessible::Role accessibleRole() const override { return QAccessible::StaticText; }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    QSizeF leastSize() const override { return {7 * 24, wishedSize().height()}; }

  private:
    TextStyle style() const;
    bool small_;
};

}  // namespace zeq
