#pragma once

#include <memory>

#include "app/bookings/grid_layout.h"
#include "app/bookings/ui/appointment_block.h"
#include "app/kit/painted_parts.h"

namespace zeq {

/// One person, room or day of a calendar.
struct GridColumn {
    /// Of the place where new appointments are made.
    QString key;
    QString name;
    QDate day;
    bool isClosed = false;
    std::vector<LanePlacement> appointments;
    /// By resource, where several share the column.
    std::map<QString, QColor> stripes;
};

struct GridContent {
    HourRange range;
    std::vector<GridColumn> columns;
    /// The beginning of the hours' keys.
    QString hourKey;
    Instant now;
    /// The line of the present goes across all columns, with its time.
    bool isOneDay = false;
};

/// Where the columns of a calendar stand: beside the hours, equally wide, and never too narrow to read.
struct GridColumns {
    static constexpr double hours = 56;

    int count = 1;
    double width = 0;
    /// Of a column.
    double least = 108;

    double leastWidth() const { return hours + count * least; }
    double columnWidth() const { return (width - hours) / std::max(count, 1); }
    double left(double column) const { return hours + column * columnWidth(); }
};

/// Hours down, people or days across, and an appointment's block at its time. A tap on a free place asks for
/// a new one there.
class TimeGrid : public PartsControl {
    Q_OBJECT
  public:
    explicit TimeGrid(QWidget* parent = nullptr);

    void setContent(GridContent content);
    void whenOpened(std::function<void(const Appointment&)> call) { opened_ = std::move(call); }
    /// Without a time: by the keyboard.
    void whenAsked(std::function<void(int column, std::optional<Instant> start)> call) {
        asked_ = std::move(call);
    }
    /// After it was scrolled sideways or got another width.
    void whenMoved(std::function<void()> call) { moved_ = std::move(call); }
    GridColumns columns() const;

    int partCount() const override;
    Part part(int index) const override;
    int partAt(QPointF place) const override;
    void pressPart(int index) override;
    void revealPart(int index) override;

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override;
    std::optional<FocusMark> partMark(int index) const override;
    void paintEvent(QPaintEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void moveEvent(QMoveEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;

  private:
    struct Block {
        Appointment appointment;
        AppointmentFace face;
        /// Across in columns, down in units: it holds in any width.
        QRectF place;
    };
    struct Way {
        QRectF from;
        std::unique_ptr<Glide> share;
    };

    void makeBlocks(bool glides);
    QRectF boxNow(const Block& block) const;
    QRectF boxOf(QRectF place) const;
    /// Of low blocks the nearest one that a finger at this place means.
    std::optional<int> blockBeside(QPointF place) const;
    QRectF columnBox(int column) const;
    /// From the top; none: it isn't shown.
    std::optional<double> nowOffset() const;
    void paintColumns(Canvas& canvas) const;
    void paintHours(Canvas& canvas) const;
    void paintNow(Canvas& canvas) const;
    void paintNowTime(Canvas& canvas) const;
    /// What hides behind the hours while it is scrolled sideways.
    double scrolled() const;

    GridContent content_;
    std::vector<Block> blocks_;
    std::map<QString, Way> ways_;
    std::optional<QPointF> pressedAt_;
    QRectF dirty_;
    std::function<void(const Appointment&)> opened_;
    std::function<void(int, std::optional<Instant>)> asked_;
    std::function<void()> moved_;
};

}  // namespace zeq
