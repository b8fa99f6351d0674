#pragma once

#include <array>

#include "app/kit/painted_parts.h"
#include "app/reports/report_values.h"

namespace zeq {

/// Series take their colours in turn.
struct ChartPalette {
    std::array<QColor, 3> series;
    QColor line;

    QColor of(int place) const { return series[static_cast<size_t>(place) % series.size()]; }
};
ChartPalette chartPaletteOf(const Look& look);

/// Axis labels and other small print of the reports.
TextStyle chartNoteStyle(const Look& look);

/// The base of the report charts. A chart grows in when it first has something to show, tells the figures of
/// the part under the pointer, the finger or the keyboard's choice at once, and says when there is no data.
class Chart : public PartsControl {
    Q_OBJECT
  public:
    Chart(const QString& key, ChartFormat format, int growMilliseconds);

    /// As high as it is itself, the usual height of a card's chart, or all that the layout gives.
    enum class Height { own, usual, filled };
    void setHeight(Height height);

    QAccessible::Role accessibleRole() const override { return QAccessible::Chart; }
    void pressPart(int index) override { showFigures(index); }
    void revealPart(int index) override;

    static constexpr double usualHeight = 240;

  protected:
    virtual double ownHeight() const = 0;
    /// What it can still be drawn in when it fills a low place.
    virtual double lowestHeight() const { return ownHeight(); }
    virtual void paintChart(Canvas& canvas) = 0;
    /// The figures show above it.
    virtual QRectF tipBox(int index) const { return part(index).box; }

    /// Where the chart is drawn.
    QRectF place() const;
    /// 0 to 1 while it grows in.
    double grown() const { return grown_.value(); }
    QString written(qint64 value) const { return format_(value); }
    Part figurePart(int index, const QString& name, const QString& value, QRectF box) const;
    void dataChanged();

    // Around the bars, which have the frame's colour.
    std::optional<FocusMark> partMark(int index) const final {
        return FocusMark{part(index).box, radius(), 3};
    }
    void paint(Canvas& canvas, QRectF box) final;
    QSizeF wishedSize() const final;
    QSizeF leastSize() const final;
    double radius() const override { return 10; }
    int partBeside(int index, int key) const override;
    bool event(QEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;

  private:
    void showFigures(int index);
    void grow();

    ChartFormat format_;
    int growMilliseconds_;
    Height height_ = Height::own;
    Glide grown_;
};

}  // namespace zeq
