#pragma once

#include "app/bookings/bookings_module.h"
#include "app/kit/action.h"
#include "app/kit/keyed_rows.h"

namespace zeq {

class AmountField;
class ChoiceTiles;
class KitButton;
class KitTextField;
class KitToggleChip;
class Label;
class RowTile;

/// A new appointment in three steps: who, what, and when with whom; beside them what it comes to. What was
/// chosen and typed stands in the module's panel and outlives this screen.
class NewAppointment : public QWidget {
    Q_OBJECT
  public:
    NewAppointment(BookingsModule& bookings, const Host& host, QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

  private:
    struct Day {
        ChoiceTiles* tiles;
        QWidget* row;
    };

    QWidget* makeCustomer();
    QWidget* makeServices();
    QWidget* makeTimes();
    QWidget* makeSummary();
    Label* addFact(Box* lines, const QString& key, const QString& label);

    AppointmentDraft draft() const;
    DraftFacts facts() const;
    template <class Value>
    void set(Value AppointmentDraft::*member, std::type_identity_t<Value> value);
    void typePhone(const QString& text);
    void chooseDay(QDate day);
    Task<> pickOtherDay();
    void nudge(milliseconds way);
    Task<> confirm();

    void refresh();
    void showCustomer(const AppointmentDraft& draft, const DraftFacts& facts);
    void showServices(const DraftFacts& facts);
    void showTimes(const DraftFacts& facts);
    void showSummary(const AppointmentDraft& draft, const DraftFacts& facts);

    BookingsModule& bookings_;
    const Host& host_;
    PhoneSearch search_;
    Alarm searchPause_;
    Live<std::vector<Appointment>> appointments_;

    Box* all_;
    QWidget* summary_;
    KitTextField* phone_;
    Label* found_;
    Box* matchRows_;
    KeyedRows<RowTile> matches_;
    KitToggleChip* newCustomer_;
    KitTextField* name_;
    ChoiceTiles* services_;
    Label* servicesNote_;
    ChoiceTiles* people_;
    ChoiceTiles* days_;
    std::vector<Day> parts_;
    Label* timesNote_;
    KitButton* earlier_;
    KitButton* later_;
    Label* who_;
    Label* day_;
    Label* when_;
    Label* with_;
    Label* length_;
    Label* price_;
    Label* depositLabel_;
    AmountField* deposit_;
    ChoiceTiles* methods_;
    KitButton* confirm_;
    Box* buttons_;
    Label* missing_;
    Action picking_;
    Alarm tick_;
    Refresh refresh_;
};

}  // namespace zeq
