#pragma once

#include "app/printing/ui/hardware_desk.h"

namespace zeq {

/// The kitchen's printers for which nobody has chosen a dish. Where none is served they lack nothing.
QStringList printersWithoutDishes(const HardwareDesk& desk);

/// Says so until somebody chooses some: a new restaurant's food would be ordered, and nobody would cook it.
/// `choose` leads there. Without printers an earlier notice goes.
void tellWithoutDishes(const QWidget* from, const HardwareDesk& desk, const QStringList& printers,
                       std::function<void()> choose);

}  // namespace zeq
