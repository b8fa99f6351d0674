#pragma once

#include "app/kit/motion/motion.h"
#include "app/shell/ui/bottom_bar.h"

namespace zeq {

class AppHeader;

/// Puts the menu where the window has room for it: a bar below, a rail with a panel that slides out, or a
/// menu at the side that folds.
class AppFrame : public QWidget {
    Q_OBJECT
  public:
    /// `folded` outlives the frame: the menu stays as it was after a lock.
    AppFrame(AppHeader* header, QWidget* content, bool& folded, QWidget* parent = nullptr);

    void setModel(const MenuModel& model);
    /// Folds the side menu, or opens the panel of the rail.
    void toggleMenu();

  private:
    void arrange();
    void placeMenu();
    Task<> openPanel();

    MenuModel model_;
    SideMenu* rail_;
    SideMenu* menu_;
    BottomBar* bar_;
    QWidget* page_;
    Glide menuWidth_;
    bool& folded_;
    Action panel_;
};

}  // namespace zeq
