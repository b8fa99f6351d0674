/*
 * Declares a settings page that keeps one row per weekday. Each row has its own RecordEdits of a
 * DayForm, so edits to one day are tracked apart from those to another.
 */
#pragma once

#include <QWidget>
#include <array>

#include "app/bookings/bookings_module.h"
#include "app/kit/forms/record_edits.h"

namespace zeq {

class KitTextField;
class Label;
class RowTile;
class SettingsForm;

/// When the branch takes appointments, day by day.
class HoursPage : public QWidget {
    Q_OBJECT
  public:
    HoursPage(BookingsModule& bookings, const Host& host, QWidget* parent = nullptr);

  private:
    /// A day as it stands on the page.
    struct DayForm {
        bool isOpen;
        QString opens, closes;
    };
    struct DayRow {
        RowTile* open;
        KitTextField *opens, *closes;
        RecordEdits<DayForm> edits;
    };

    QWidget* makeDay(int weekday);
    DayForm stored(int weekday) const;
    // Value is deduced from the member pointer alone; type_identity_t keeps the argument out of
    // deduction, so anything that converts to the field's type can be passed.
    template <class Value>
    void edit(int weekday, Value DayForm::*member, std::type_identity_t<Value> value);
    void refresh();
    void save();

    BookingsModule& bookings_;
    const Host& host_;
    std::vector<DayRow> days_;
    Label* allClosed_;
    SettingsForm* form_;
    Refresh refresh_;
};

}  // namespace zeq
