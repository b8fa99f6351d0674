#pragma once

#include <QWidget>

namespace zeq {

class Box;
class DishMenu;
class KitButton;

/// A menu beside the order that is taken from it. In tall and narrow windows the menu has all the room, and
/// its order opens from the sum below.
class MenuAndOrder : public QWidget {
    Q_OBJECT
  public:
    struct Parts {
        QWidget* categories;
        DishMenu* menu;
        QWidget* order;
        /// The order in one line, while it isn't open.
        QWidget* sum;
    };
    /// The order's room in a wide window, and its share of a narrower one.
    struct OrderWidth {
        double wide;
        double share;
    };
    /// `prefix`: of its keys, "counter-show-menu".
    MenuAndOrder(const QString& prefix, const Parts& parts, OrderWidth orderWidth);

    void showOrder(bool shown);

  protected:
    /// What is typed anywhere here is searched for in the menu.
    void keyPressEvent(QKeyEvent* event) override;

  private:
    void arrange();

    Parts parts_;
    OrderWidth orderWidth_;
    QWidget* dishes_;
    KitButton* back_;
    Box* all_;
    bool showsOrder_ = false;
};

}  // namespace zeq
