#pragma once

#include "app/bookings/appointment.h"
#include "app/kit/look/canvas.h"

namespace zeq {

/// How much of an appointment its block has room for.
enum class BlockLayout { full, two, line };
struct BlockRoom {
    BlockLayout layout = BlockLayout::line;
    /// Of the services.
    int detailLines = 1;
    bool operator==(const BlockRoom&) const = default;
};
BlockRoom chooseBlockLayout(double textScale, double height);

/// What a block says, worked out once.
struct AppointmentFace {
    QString name;
    QString detail;
    QString time;
    AppointmentState state = AppointmentState::booked;
    bool hasDeposit = false;
    /// Of who takes it, where several share a column.
    std::optional<QColor> stripe = {};
    bool operator==(const AppointmentFace&) const = default;

    /// For blocks that are too narrow for words.
    QString tip() const;
};
AppointmentFace faceOf(const Appointment& appointment, std::optional<QColor> stripe = {});

/// Narrower blocks have no words.
inline constexpr double leastBlockText = 60;
/// `attention`: 0 to 1, while it is hovered or held.
void paintAppointment(Canvas& canvas, QRectF box, const AppointmentFace& face, double attention);

}  // namespace zeq
