#pragma once

#include "app/kit/layout/scroll_box.h"
#include "app/kit/layout/surface.h"

namespace zeq {

/// The large rounded panel that a page's content stands on.
class KitPaddedPanel : public Surface {
    Q_OBJECT
  public:
    explicit KitPaddedPanel(QWidget* content, QWidget* parent = nullptr);
};

/// The parts of a list page. The body is needed, the others are not.
struct ListPageParts {
    QWidget* body = nullptr;
    /// At the top of the side column.
    std::vector<QWidget*> sections = {};
    /// Takes the rest of the side column's height.
    QWidget* filler = nullptr;
    std::vector<QWidget*> bottom = {};
    /// The page's summary: at the end of the side column, and below the list on tall layouts.
    QWidget* hero = nullptr;
    bool narrowSide = false;
};

/// The list on a panel with a column of cards beside it; on tall layouts the list with its summary below.
class KitListPage : public QWidget {
    Q_OBJECT
  public:
    explicit KitListPage(ListPageParts parts, QWidget* parent = nullptr);
    /// Without the side column the list has the whole width.
    void setSideWanted(bool wanted);

  private:
    void reshape();
    void showSide();
    QWidget* makeSide();

    ListPageParts parts_;
    bool isSideWanted_ = true;
    std::optional<ScreenLayout> shape_;
    KitPaddedPanel* panel_;
    Box* heroPlace_;
    QWidget* side_;
    Box* all_;
};

/// The parts above a list. They scroll when they would take more than two fifths of the window, or
/// half of a tall one.
class ListHeaderBox : public ScrollBox {
    Q_OBJECT
  public:
    explicit ListHeaderBox(const std::vector<QWidget*>& parts, QWidget* parent = nullptr);
};

/// The main pane and a side pane of a fixed width.
double sidePaneWidth(ScreenLayout layout, bool narrow);

}  // namespace zeq
