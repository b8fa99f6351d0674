#pragma once

#include "app/kit/layout/keyed_rows.h"
#include "app/shell/ui/menu_entry.h"

namespace zeq {

class Label;

/// What every form of the main menu shows.
struct MenuModel {
    std::vector<MenuEntry> entries;
    /// Empty: none of them.
    QString selected;
    QString title;
    QString subtitle;
    SignedInPerson person;
    std::function<void(const QString& id)> select;
};

/// The name, the clock and the lock.
class PersonPanel : public QWidget {
    Q_OBJECT
  public:
    explicit PersonPanel(std::function<void()> lock, QWidget* parent = nullptr);
    void setPerson(const SignedInPerson& person);

  private:
    PersonMark* mark_;
    Label* name_;
    Label* clock_;
};

/// The menu at the left edge: a full one, a rail of icons, or the content of the slide-out panel.
class SideMenu : public QWidget {
    Q_OBJECT
  public:
    struct Actions {
        /// On the brand tile; none: it does nothing.
        Work tile;
        /// None: the menu can't be folded.
        std::function<void()> fold;
    };
    SideMenu(const QString& key, Actions actions, QWidget* parent = nullptr);

    void setModel(const MenuModel& model);
    void setCompact(bool compact);

  private:
    void showCompact();

    Actions actions_;
    std::function<void(const QString&)> select_;
    std::function<void()> lock_;
    Label* title_;
    Label* subtitle_;
    QWidget* heading_;
    BrandTile* brand_;
    Box* rows_;
    KeyedRows<MenuEntryButton> entries_;
    QStringList ids_;
    MenuEntryButton* fold_ = nullptr;
    PersonMark* mark_;
    QWidget* smallLock_;
    PersonPanel* person_;
    bool compact_ = false;
    bool shownCompact_ = false;
};

}  // namespace zeq
