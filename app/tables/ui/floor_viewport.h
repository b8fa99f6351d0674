#pragma once

#include "app/kit/painted_parts.h"
#include "app/tables/plan_view.h"

namespace zeq {

class Control;
class Label;

/// A floor plan to be moved and zoomed with fingers, wheel and buttons. What stands on it is painted in the
/// plan's units. Its keys begin with the prefix: "sell-floor-viewport", "sell-floor-zoom-in".
class FloorViewport : public PartsControl {
    Q_OBJECT
  public:
    explicit FloorViewport(const QString& prefix, QWidget* parent = nullptr);

    void setContentSize(QSizeF size);
    /// None: the plan is fitted to the room that it gets, until a person moves it.
    void setView(const std::optional<PlanView>& saved);
    const PlanView& view() const { return view_; }
    /// After a person moved the plan.
    void whenViewChanged(std::function<void(const PlanView&)> call) { viewChanged_ = std::move(call); }

  protected:
    struct Grid {
        double step = 40;
        double strength = 0.18;
        int major = 0;
    };
    void setGrid(const Grid& grid);
    /// False: only with Ctrl, so that the page around the plan scrolls.
    void setWheelZooms(bool zooms) { wheelZooms_ = zooms; }
    virtual void paintPlan(Canvas& canvas) = 0;
    QRectF onScreen(QRectF place) const;
    /// Texts on the plan grow with it; large ones would leave their tables.
    double planTextScale() const { return std::min(look().textScale, 1.25); }
    /// Around a table on the plan.
    FocusMark tableMark(QRectF place, bool isRound) const;
    QPointF onPlan(QPointF pixels) const { return view_.onPlan(pixels / look().scale); }

    /// A press began to move, at a place of the plan. False: it moves the plan.
    virtual bool beginDrag(QPointF) { return false; }
    /// How far since the last call, in the plan's units.
    virtual void drag(QPointF) {}
    virtual void endDrag() {}

    /// The plan follows the keyboard.
    void revealPart(int index) override;
    void focusInEvent(QFocusEvent* event) override;
    void paint(Canvas& canvas, QRectF box) override;
    QSizeF wishedSize() const override { return {640, 420}; }
    QSizeF leastSize() const override { return {200, 160}; }
    bool event(QEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;

  private:
    enum class Gesture { none, pressed, pans, drags };
    void moveTo(const PlanView& view);
    void zoom(QPointF place, double factor);
    void fit();
    void showZoom();
    void arrange();

    QSizeF content_;
    PlanView view_;
    /// Somebody chose it: it stays when the room changes.
    bool isKept_ = false;
    Grid grid_;
    bool wheelZooms_ = true;
    std::function<void(const PlanView&)> viewChanged_;
    Gesture gesture_ = Gesture::none;
    QPointF pressedAt_;
    QPointF lastAt_;
    QWidget* buttons_;
    Label* percent_;
    Control* smaller_;
    Control* larger_;
};

}  // namespace zeq
