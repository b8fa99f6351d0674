#pragma once

#include <QByteArray>

#include "app/printing/mono_bitmap.h"
#include "app/printing/printer_settings.h"

namespace zeq {

// The commands that receipt printers (ESC/POS) and label printers (TSPL) take.

/// A picture, some feed and a cut.
QByteArray escPosBytes(const MonoBitmap& bitmap);
/// Ends in white whatever picture a printer still waits for; one that waits for none passes over it.
QByteArray restOfPicture();
/// Opens the drawer that hangs on the printer: 50 ms on pin 2.
QByteArray drawerPulse();
QByteArray tsplBytes(const PrinterConfig& printer, const MonoBitmap& bitmap, qint64 copies);

}  // namespace zeq
