/*
 * A calendar widget for a day or a range that works on its own copy of the choice and reports
 * through the calls it was built with. Input changes its state first, and `refresh` then carries
 * that state to the child widgets.
 */
#pragma once

#include "app/kit/buttons/icon_button.h"
#include "app/kit/buttons/kit_button.h"
#include "app/kit/choices/segmented_choice.h"
#include "app/kit/marks/label.h"
#include "app/kit/pickers/calendar_choice.h"
#include "app/kit/pickers/month_grid.h"

namespace zeq {

/// The calendar of the date dialogs: it keeps its own choice until "Сонгох" hands it over.
class CalendarPanel : public QWidget {
    Q_OBJECT
  public:
    struct Calls {
        std::function<void(DateRange)> picked;
        std::function<void()> cancelled;
        /// A digit; none: nobody waits for one.
        std::function<void(const QString&)> typed = {};
    };
    CalendarPanel(CalendarChoice choice, QDate today, Calls calls, QWidget* parent = nullptr);

    static double widthIn(const Look& look);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

  private:
    QLayout* head();
    QLayout* buttons(const Calls& calls);
    void addQuickRanges(class Box* all);
    void turnTo(QDate month);
    void refresh();

    // Members are built in this order, and `month_` and `quick_` are worked out from `choice_`, so
    // it has to stand before them.
    CalendarChoice choice_;
    const std::function<void(const QString&)> typed_;
    QDate today_;
    // The first day of the month on show, which may differ from the chosen one's.
    QDate month_;
    std::vector<QuickRange> quick_;
    KitIconButton* previous_;
    KitIconButton* next_;
    Label* title_;
    Label* caption_;
    // Null when no quick range lies within the bounds.
    KitSegmentedChoice* quickChoice_ = nullptr;
    MonthGrid* grid_;
    KitButton* save_;
};

}  // namespace zeq
