#pragma once

#include "app/bookings/appointment.h"
#include "app/core/host.h"
#include "app/kit/layout/keyed_rows.h"
#include "app/members/member_lookup.h"

namespace zeq {

class Label;
class RowTile;

/// What a guest had before, as far as the server can be asked.
class VisitHistory : public QWidget {
    Q_OBJECT
  public:
    explicit VisitHistory(const Host& host, QWidget* parent = nullptr);
    void setAppointment(const Appointment& appointment);

  private:
    Task<> load(Appointment appointment);
    void tryAgainLater(const Appointment& appointment);
    void show(const QString& note, const std::vector<MemberVisit>& visits);

    const Host& host_;
    Label* note_;
    Box* rows_;
    KeyedRows<RowTile> visits_;
    Flows flows_;
    Alarm later_;
};

}  // namespace zeq
