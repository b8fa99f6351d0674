#pragma once

#include "app/core/clock.h"
#include "app/tables/dining_table.h"
#include "app/tables/ui/floor_viewport.h"

namespace zeq {

/// A hall's plan on which tables are moved and sized with the pointer and the arrows. It reports the wish and
/// shows what is stored.
class FloorCanvas : public FloorViewport {
    Q_OBJECT
  public:
    explicit FloorCanvas(const QString& key, QWidget* parent = nullptr);

    void setTables(std::vector<DiningTable> tables);
    void setSelected(const QString& tableId);
    void setSnaps(bool snaps);
    void whenSelected(std::function<void(const QString&)> call) { selectedCall_ = std::move(call); }
    /// Without it the plan can only be looked at.
    void whenMoved(std::function<void(const QString&, const QRect&)> call) { moved_ = std::move(call); }

    /// The tables, then the handles that size them.
    int partCount() const override { return int(tables_.size()) * (moved_ ? 2 : 1); }
    Part part(int index) const override;
    int partAt(QPointF place) const override;
    void pressPart(int index) override;

  protected:
    void paintPlan(Canvas& canvas) override;
    std::optional<FocusMark> partMark(int index) const override;
    QSizeF wishedSize() const override { return {720, heightFor(720)}; }
    std::optional<double> heightAt(double width) const override { return heightFor(width); }
    bool beginDrag(QPointF place) override;
    void drag(QPointF way) override;
    void endDrag() override;
    void focusInEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;

  private:
    double heightFor(double width) const;
    QRectF placeOf(const DiningTable& table) const;
    QRectF handleOf(const DiningTable& table) const;
    const DiningTable* touched() const { return tableWithId(tables_, touched_); }
    void touch(const QString& tableId);
    void commit();

    std::vector<DiningTable> tables_;
    std::map<QString, QRectF> places_;
    QSizeF content_;
    QString selected_;
    QString touched_;
    bool snaps_ = true;
    bool resizes_ = false;
    /// Where the pointer has taken the table, before it snaps.
    QRectF dragged_;
    /// Not stored yet.
    std::optional<QRectF> pending_;
    Alarm nudge_;
    std::function<void(const QString&)> selectedCall_;
    std::function<void(const QString&, const QRect&)> moved_;
};

}  // namespace zeq
