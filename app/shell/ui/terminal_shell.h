#pragma once

#include "app/shell/till.h"
#include "app/shell/ui/app_frame.h"
#include "app/tables/tables.h"

namespace zeq {

class AppHeader;
class KitMessageBanner;
class SyncStatus;

/// What a signed-in person works in: the menu around the present section, its hub or one of its pages. It
/// lives from sign-in to lock.
class TerminalShell : public QWidget {
    Q_OBJECT
  public:
    /// `lock`: back to the sign-in screen.
    TerminalShell(Till& till, bool& menuFolded, std::function<void()> lock, QWidget* parent = nullptr);

    void openSection(MenuSection section);
    void openPage(const MenuPage& page);
    void backToHub();
    MenuSection section() const { return section_; }
    const MenuPage* page() const { return page_; }

  protected:
    bool focusNextPrevChild(bool next) override;

  private:
    struct Shown {
        QString key;
        QWidget* widget;
    };

    MenuFacts facts() const;
    /// Of a section whose hub would show one card; null: it has more, or a screen of its own.
    const MenuPage* onlyPage(const MenuFacts& facts) const;
    /// The day's own screen while it isn't open.
    MenuSection startSection() const;
    void followWish();
    void leaveWhatClosed(const MenuFacts& facts);
    void refresh();
    void refreshMenu(const MenuFacts& facts);
    void refreshHeader();
    /// While a table is open, the header leads back to the floor.
    /// What was changed on a page and not saved is asked about first.
    void lock();
    Task<> lockAfterQuestion(QString pages);
    void showTable(const CurrentTable& table);
    void showContent(const MenuFacts& facts);
    void leavePage(const Shown& page);
    void dropOldPages();
    QWidget* contentFor(const QString& key);
    QString contentKey(const MenuFacts& facts) const;
    void refreshMissing();
    void refreshLateDay();
    /// The branch's, where an owner looks on and nobody has shown it yet.
    void findPlace();
    void bindKeys();
    QString cardKey(const QString& page) const;
    void openNeighbour(int place);

    Till& till_;
    std::function<void()> lock_;
    MenuSection section_;
    const MenuPage* page_ = nullptr;
    QString lastPage_;
    /// Null in a preview, which has no server.
    SyncStatus* sync_;
    AppHeader* header_;
    KitMessageBanner* unread_;
    KitMessageBanner* missing_;
    KitMessageBanner* lateDay_;
    KitMessageBanner* moving_;
    QWidget* place_;
    AppFrame* frame_;
    /// The latest pages stay as they were left: scrolled, with what was searched.
    std::vector<Shown> kept_;
    /// Where the others were scrolled.
    QHash<QString, std::vector<int>> scrolled_;
    Alarm minute_;
    Action leaving_;
    Refresh refresh_;
    Refresh missingRefresh_;
    Flows flows_;
};

}  // namespace zeq
