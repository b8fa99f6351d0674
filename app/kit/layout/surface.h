#pragma once

#include "app/kit/control.h"
#include "app/kit/layout/box.h"
#include "app/kit/look/theme_role.h"

namespace zeq {

/// A rounded surface that holds other controls: cards, panels, wells. With work it is one big button.
class Surface : public Control, public Backdrop {
    Q_OBJECT
  public:
    /// An invalid colour paints nothing, yet shadows of what stands on it are painted.
    explicit Surface(ThemeColour colour, double radius, Shadows SurfaceTheme::*shadow = nullptr,
                     const QString& key = {}, QWidget* parent = nullptr);

    void setColour(ThemeColour colour);
    void setRadius(double radius);
    void setShadow(Shadows SurfaceTheme::*shadow);
    /// A line along the edge; an invalid colour takes it away.
    void setOutline(ThemeColour colour, double width = 1);

    QSize sizeHint() const override { return QWidget::sizeHint(); }
    QSize minimumSizeHint() const override { return QWidget::minimumSizeHint(); }
    int heightForWidth(int width) const override { return QWidget::heightForWidth(width); }
    bool hasHeightForWidth() const override { return QWidget::hasHeightForWidth(); }
    QRegion opaquePart() const override;
    QAccessible::Role accessibleRole() const override {
        return hasWork() ? QAccessible::Button : QAccessible::Grouping;
    }

  protected:
    void paint(Canvas& canvas, QRectF box) override;
    void paintEvent(QPaintEvent* event) override;
    QSizeF wishedSize() const override { return {}; }
    double radius() const override { return radius_; }
    const Shadows* shadows() const override;
    double pressedScale() const override { return 1; }
    void pressureChanged() override;
    /// Without hover and press.
    virtual bool isOpaque() const;

  private:
    ThemeColour colour_;
    ThemeColour outline_ = QColor();
    double outlineWidth_ = 0;
    double radius_;
    Shadows SurfaceTheme::*shadow_;
};

/// A thin line between the parts of a column.
Surface* divider();

enum class KitCardSize { none, small, large };

/// The rounded card that screens are assembled from.
class KitCard : public Surface {
    Q_OBJECT
  public:
    explicit KitCard(KitCardSize size = KitCardSize::small, const QString& key = {},
                     QWidget* parent = nullptr);
};

}  // namespace zeq
