/*
 * Declares the view that follows the closing of a day; state_ holds how the printing went, and
 * refresh() shows it, which needs buttons_ and so can't run before makeStatus() has set it.
 */
#pragma once

#include "app/drawer/ui/drawer_view.h"

namespace zeq {

class KitButton;
class Pill;

/// The day is closed: its paper prints, and the person leaves.
class DayClosedView : public DrawerView {
    Q_OBJECT
  public:
    DayClosedView(const DrawerDesk& desk, DrawerDayClose close, std::function<void()> done);
    void refresh() override;

  private:
    enum class PrintState { printing, printed, failed, noPrinter };

    static QString textOf(PrintState state);
    QWidget* makePaper();
    QWidget* makeStatus();
    Task<> print();

    DrawerDayClose close_;
    std::function<void()> done_;
    PrintState state_ = PrintState::printing;
    Pill* status_;
    KitButton* again_;
    KitButton* leave_;
    Box* buttons_;
    Flows flows_;
};

}  // namespace zeq
