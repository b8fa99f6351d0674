#pragma once

#include "app/drawer/ui/drawer_view.h"

namespace zeq {

/// The page of the business day: it is opened, looked after, counted and closed here.
class DrawerPage : public QWidget {
    Q_OBJECT
  public:
    explicit DrawerPage(const DrawerDesk& desk, QWidget* parent = nullptr);

  protected:
    void showEvent(QShowEvent* event) override;
    void hideEvent(QHideEvent* event) override;

  private:
    enum class Step { none, open, day, count, closed };

    void refresh();
    void show(Step step);
    void goTo(Step step);
    DrawerView* makeView(Step step);

    DrawerDesk desk_;
    /// Of closing; none: the day itself decides.
    Step wish_ = Step::none;
    Step step_ = Step::none;
    DrawerDayClose closed_;
    DrawerView* view_ = nullptr;
    Box* place_;
    Alarm midnight_;
    Refresh refresh_;
    /// Only while the page shows: the day's figures take all its sales.
    Watch totals_;
};

}  // namespace zeq
