#pragma once

#include "app/bookings/board_facts.h"
#include "app/core/host.h"

class QWidget;

namespace zeq {

class KitButton;

/// In place of the calendar while nobody can be booked: what is missing, and the way to it.
class BookingSetup : public QWidget {
    Q_OBJECT
  public:
    explicit BookingSetup(const Host& host, QWidget* parent = nullptr);
    void setGaps(const std::vector<BookingSetupGap>& gaps);

  private:
    QWidget* makeGap(const QString& key, const QString& message, const QString& hint, const QString& label,
                     const QString& page);

    const Host& host_;
    QWidget* resources_;
    QWidget* hours_;
    /// With the page behind it.
    std::vector<std::pair<KitButton*, QString>> buttons_;
};

}  // namespace zeq
