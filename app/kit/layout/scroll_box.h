#pragma once

#include <QScrollArea>

namespace zeq {

/// Scrolls its content up and down, with a finger too. It asks for its content's height and gives way when
/// there is less room.
class ScrollBox : public QScrollArea {
    Q_OBJECT
  public:
    explicit ScrollBox(QWidget* content, QWidget* parent = nullptr);
    /// It takes what is left beside others that must be whole. (Qt's box layout holds the height that follows
    /// from a width for the least one and would squeeze all alike.)
    void takeRest();
    /// Where the bar stands, with a gap before it. Content that must line up with what is above and below it
    /// has this much always; else the room is taken only while the bar shows.
    static constexpr double gutter = 14;
    void keepGutter();

    QSize sizeHint() const override;
    QSize minimumSizeHint() const override;
    bool hasHeightForWidth() const override;
    int heightForWidth(int width) const override;

  protected:
    bool eventFilter(QObject* object, QEvent* event) override;

  private:
    int widthBeside() const;
    bool needsOtherRoom() const;

    bool takesRest_ = false;
    /// What the layout around it knows of its size.
    mutable QSize told_, toldLeast_;
    bool keepsGutter_ = false;
};

/// Scrolls the nearest scroll area above the widget until this place in it (units) shows.
void revealInScrollArea(const QWidget* widget, QRectF place);

/// The kit's scroll bar: thin, over nothing but its own edge. For every scroll area.
void useKitScrollBars(QAbstractScrollArea* area);

}  // namespace zeq
