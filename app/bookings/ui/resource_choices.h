#pragma once

#include "app/bookings/booking_resource.h"
#include "app/core/host.h"
#include "app/kit/layout/keyed_rows.h"

namespace zeq {

class ColorDot;
class RowTile;

/// The colour of a person or room that takes appointments, and what they do. Its keys begin with the prefix:
/// "staff-color-7361E6", "staff-service-ID".
class ResourceChoices : public QWidget {
    Q_OBJECT
  public:
    ResourceChoices(const QString& prefix, const Host& host, QWidget* parent = nullptr);

    void setColour(const QString& colour);
    /// None chosen: everything.
    void setServices(const QStringList& ids);
    void whenColourChosen(std::function<void(const QString&)> call) { colourChosen_ = std::move(call); }
    void whenServicesChosen(std::function<void(const QStringList&)> call) {
        servicesChosen_ = std::move(call);
    }

  private:
    QString prefix_;
    const Host& host_;
    std::vector<ColorDot*> dots_;
    QStringList chosen_;
    Box* serviceRows_;
    KeyedRows<RowTile> services_;
    QWidget* noServices_;
    std::function<void(const QString&)> colourChosen_;
    std::function<void(const QStringList&)> servicesChosen_;
};

}  // namespace zeq
