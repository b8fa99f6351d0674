#pragma once

#include "app/bookings/bookings_module.h"
#include "app/kit/layout/box.h"

namespace zeq {

class ChoiceTiles;
class DraftCustomer;
class DraftSummary;
class DraftTimes;
class KitButton;
class Label;

/// Opens the form of a service, or of a new one without an id.
using ServiceForm = std::function<Task<QString>(const QWidget* from, const QString& id)>;

/// A new appointment in three steps: who, what, and when with whom; beside them what it comes to. What was
/// chosen and typed stands in the module's panel and outlives this screen.
class NewAppointment : public QWidget {
    Q_OBJECT
  public:
    NewAppointment(BookingsModule& bookings, const Host& host, ServiceForm openService,
                   QWidget* parent = nullptr);

  protected:
    void resizeEvent(QResizeEvent* event) override;
    void showEvent(QShowEvent* event) override;

  private:
    QWidget* makeServices();
    DraftFacts factsOf(const AppointmentDraft& draft) const;
    bool isWaiting() const { return !bookings_.book().onTheirWay()->isEmpty(); }
    void refresh();
    void showServices(const DraftFacts& facts);
    Task<> addService();
    void toggleService(const QString& id);
    Task<> confirm();
    /// `id`: of the request.
    void takeRefusal(AppointmentDraft& draft, const Refusal& refusal, const QString& id) const;

    BookingsModule& bookings_;
    const Host& host_;
    ServiceForm openService_;
    ShownDraft draft_;
    PhoneSearch search_;
    Live<std::vector<Appointment>> appointments_;
    /// What they were read for.
    QDate day_ = today();
    /// What shows, and is booked as it shows.
    std::optional<DraftFacts> facts_;
    QWidget* steps_;
    DraftCustomer* customer_;
    ChoiceTiles* services_;
    Label* servicesNote_;
    KitButton* addService_;
    /// Of services of which nobody has said how long they take, the first; empty: there is one that tells.
    QString timeless_;
    DraftTimes* times_;
    DraftSummary* summary_;
    Box* all_;
    Alarm tick_;
    Refresh refresh_;
};

}  // namespace zeq
