#pragma once

#include "app/drawer/ui/drawer_view.h"

namespace zeq {

class AmountField;
class AmountPad;
class BanknoteCounter;
class KitIconButton;
class KitListHero;
class PanelPrimaryAction;
class Pill;

/// Opens the day with the cash that is in the drawer: typed, or counted by banknote.
class DayOpenView : public DrawerView {
    Q_OBJECT
  public:
    explicit DayOpenView(const DrawerDesk& desk);
    void refresh() override;

  protected:
    void hideEvent(QHideEvent* event) override;

  private:
    QWidget* makeEntry();
    QWidget* makeLastClose();
    Tugriks openingCash() const;
    void switchMode();
    void refreshLastClose(Tugriks amount);
    void refreshMode();
    Task<> open();
    Task<> printLastClose();

    /// None: the amount is typed.
    std::optional<NoteCounts> counts_;
    Label* question_;
    AmountField* field_;
    AmountPad* pad_;
    QWidget* entryBlock_;
    QWidget* entry_;
    BanknoteCounter* counter_;
    /// What the last close left, and how far the present amount is from it.
    Label* lastDay_;
    Label* keptLabel_;
    Label* kept_;
    Pill* gap_;
    QWidget* lastClose_;
    /// The paper of the last close, for whoever left before it was printed.
    KitIconButton* print_;
    KitIconButton* mode_;
    KitListHero* total_;
    PanelPrimaryAction* open_;
};

}  // namespace zeq
